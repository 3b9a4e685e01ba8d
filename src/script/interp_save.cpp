#include "base/errors.h"
#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "script/interp.h"
#include "world/eng.h"

namespace {

constexpr char kSection[] = "Int";

[[noreturn]] void FailOnKey(const char* key, char separator) {
    RaiseDamagedSave("CInterp::CInterp(): archive corrompue%c(clé '%s' introuvable ou valeur invalide)", separator,
                     key);
}

}  // namespace

CInterp::CInterp(CAEngine& engine, CEng& world, const char* folder) : CInterp(engine, world, folder, {}) {
    if (!CSaveArchive::SeekSection(kSection, false)) {
        RaiseDamagedSave("CInterp::CInterp(): archive corrompue\n(section 'Int' introuvable)");
    }
    uint32_t side = 0;
    if (!CSaveArchive::ReadUInt("Side", side)) {
        FailOnKey("Side", '\n');
    }
    position.paladin = side != 0;
    if (!CSaveArchive::ReadUInt("Quest", position.quest)) {
        FailOnKey("Quest", ' ');
    }
    if (!CSaveArchive::ReadUInt("Chapt", position.chapter)) {
        FailOnKey("Chapt", ' ');
    }
    if (!CSaveArchive::ReadInt("Area", restoredArea.emplace())) {
        FailOnKey("Area", '\n');
    }
}

bool CInterp::GetRestoredPosition(ScriptPosition& saved, int32_t& area) const {
    if (!restoredArea) {
        return false;
    }
    saved = position;
    area = *restoredArea;
    return true;
}

void CInterp::Save() {
    CSaveArchive::WriteSection(kSection);
    CSaveArchive::WriteUInt("Side", position.paladin);
    CSaveArchive::WriteUInt("Quest", static_cast<uint32_t>(position.quest));
    CSaveArchive::WriteUInt("Chapt", static_cast<uint32_t>(position.chapter));
    CSaveArchive::WriteInt("Area", state.engine.GetCurrentArea());
    for (const Scope scope : kScopes) {
        scopes[scope].Save(state);
    }
}

bool CInterp::LoadSavedScripts(int32_t area, CAEngine::FightZone fightZone) {
    restoredArea = area;
    if (!LoadScripts(area, fightZone)) {
        return false;
    }
    restoredArea.reset();
    return true;
}

// A script that its header counts has to be there, whatever the save says. One beyond the count may be an author's
// trial.
void CInterp::CheckSavedScript(Scope scope) const {
    const bool isQuest = scope == Scope::kQuest;
    const bool isCounted = isQuest ? quests.Holds(position.quest) : chapters.Holds(position.chapter);
    if (restoredArea && scope != Scope::kGame && !isCounted && !FileExists(ScriptPath(scope).c_str())) {
        FailOnKey(isQuest ? "Quest" : "Chapt", ' ');
    }
}

void CInterp::CheckSavedArea() const {
    if (restoredArea && state.world.DecMan().LacksArea(*restoredArea)) {
        FailOnKey("Area", '\n');
    }
}

// The scripts are loaded as for a new game, INIT sections and all; then the saved values take over.
bool CInterp::Restore() {
    if (!LoadSavedScripts(restoredArea.value(), CAEngine::FightZone::kPrepare)) {
        return false;
    }
    int restored = 0;
    const auto restoreScope = [&](const CStr& className) {
        return className == "Scope" && restored < kScopeCount && scopes[kScopes[restored++]].Restore(state);
    };
    if (!CSaveArchive::SeekSection(kSection, false) || !CSaveArchive::ForEachBlock(restoreScope) ||
        restored != kScopeCount) {
        RaiseDamagedSave("archive corrompue\n(section '%s' invalide)", kSection);
    }
    publicVariables.Publish(state);
    return true;
}
