#include "base/errors.h"
#include "script/compiler/builders.h"
#include "script/compiler/compiler.h"
#include "script/interp.h"
#include "script/reader/script_reader.h"
#include "script/runtime/controller_run.h"

namespace {

constexpr PerScope<const char*> kKindLines = {{"SCRIPT_GHEAD", "SCRIPT_QHEAD", "SCRIPT_CHAPTER"}};

}  // namespace

bool CInterp::LoadScripts(int32_t area, CAEngine::FightZone fightZone) {
    const bool begun = LoadGameHeader() && LoadQuestHeader(area, fightZone) && LoadChapter();
    if (begun && !restoredArea) {
        state.engine.KeepPlayer();
    }
    return begun;
}

bool CInterp::LoadGameHeader() {
    const std::optional<ScriptRecords> records = OpenScope(Scope::kGame);
    if (!records) {
        return false;
    }
    publicVariables.Bind(scopes[Scope::kGame].names);
    quests = DeclaredRange(Scope::kGame);
    return StartScope(Scope::kGame, *records);
}

bool CInterp::LoadQuestHeader(int32_t area, CAEngine::FightZone fightZone) {
    const std::optional<ScriptRecords> records = OpenScope(Scope::kQuest);
    if (!records) {
        return false;
    }
    chapters = DeclaredRange(Scope::kQuest);
    volume = scopes[Scope::kQuest].names.FindOwnConst("VOL").value_or(1);
    if (!questStartCallbacks.Run(CurrentQuest())) {
        return false;
    }
    if (area == kNone && !restoredArea) {
        area = SystemConstant(Scope::kQuest, "AREA");
    }
    // A quest in which nobody fights may lack the fight zone. Without its decor it lacks the start area, too.
    state.engine.OpenQuest(position.quest, position.paladin, fightZone);
    if (!state.engine.GotoArea(area)) {
        CheckSavedArea();
        RaiseWarning("%s,\n\nimpossible d'entrer dans la zone #%d du décor Q%03u.sdc.",
                     ScriptPath(Scope::kQuest).c_str(), area, static_cast<uint32_t>(position.quest));
        return false;
    }
    return StartScope(Scope::kQuest, *records);
}

bool CInterp::LoadChapter() {
    const std::optional<ScriptRecords> records = OpenScope(Scope::kChapter);
    if (!records) {
        return false;
    }
    state.engine.OpenChapter(position.chapter);
    const bool started = StartScope(Scope::kChapter, *records);
    clock.Restart();
    return started;
}

std::string CInterp::ScriptPath(Scope scope) const {
    const char side = position.paladin ? 'P' : 'C';
    const auto quest = static_cast<uint32_t>(position.quest);
    const auto chapter = static_cast<uint32_t>(position.chapter);
    if (scope == Scope::kGame) {
        return folder + FormatText("GH_%c.snr", side);
    }
    if (scope == Scope::kQuest) {
        return folder + FormatText("Q%02uH_%c.snr", quest, side);
    }
    return folder + FormatText("Q%02uC%02u_%c.snr", quest, chapter, side);
}

// Reads the script. Its declarations then stand in place of the script that was open at that level and of all inside
// it.
std::optional<ScriptRecords> CInterp::OpenScope(Scope scope) {
    CheckSavedScript(scope);
    const std::string path = ScriptPath(scope);
    CScriptReader reader;
    if (!reader.Load(kKindLines[scope], path.c_str())) {
        if (!reader.HasReportedError()) {
            RaiseWarning("%s,\n\nscript introuvable, ou sans la ligne %s.", path.c_str(), kKindLines[scope]);
        }
        return std::nullopt;
    }

    controller.reset();
    heroBefore.reset();
    controllerRequested = false;
    resumePoint = nullptr;
    state.chapterEnded = false;
    state.stopped = false;
    state.pendingController = kNone;

    const CDeclarations* outer = nullptr;
    for (const Scope other : kScopes) {
        if (other < scope) {
            outer = &scopes[other].names;
        } else {
            scopes[other] = {};
        }
    }
    const CDeclarations& names = scopes[scope].names = CDeclarations(reader.records, outer);
    state.variables.resize(names.Base());
    for (const CScriptDecl& variable : names.Variables()) {
        state.variables.push_back(variable.value);
    }
    return std::move(reader.records);
}

// Makes the script's objects and nodes, and runs its INIT.
bool CInterp::StartScope(Scope scope, const ScriptRecords& records) {
    CInterpScope& script = scopes[scope];
    const BuildContext context{state.engine, script.names, scope};
    BuildEvents(context, records);
    BuildDialogs(context, records);
    BuildFights(context, records);
    script.code = CompileScript(records, script.names, scope, ScriptPath(scope).c_str());
    if (!RunSection(scope, script.code.init)) {
        return false;
    }
    publicVariables.Publish(state);
    return true;
}

// One that the header must declare itself.
int32_t CInterp::SystemConstant(Scope scope, const char* name) const {
    if (const std::optional<int32_t> value = scopes[scope].names.FindOwnConst(name)) {
        return *value;
    }
    const std::string header =
        scope == Scope::kGame ? "jeu" : FormatText("quête #%u", static_cast<uint32_t>(position.quest));
    RaiseError(1, "Entête de %s voie %s:\nconstante système _%s non déclarée...\n", header.c_str(),
               position.paladin ? "paladin" : "celte", name);
}

CInterp::Range CInterp::DeclaredRange(Scope scope) const {
    const auto count = static_cast<uint32_t>(SystemConstant(scope, "NBR"));
    return {static_cast<uint32_t>(SystemConstant(scope, "FIRST")), count};
}
