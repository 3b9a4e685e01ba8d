#include "script/scripted_game.h"

#include "base/save_archive.h"
#include "script/compiler/compiler.h"
#include "script/reader/script_reader.h"

namespace {

constexpr uint32_t kUsualVariables = 3;
constexpr char kUsualNames[] = R"(SECTION DECLARE
$a
$b
$notes
_NONE       143165576
_AREA       2
_OTHER_AREA 5
_ENTRY      1
_HERO       1
_PARTNER    2
_STRANGER   3
_CUP        10
_CRATE      11
_OBJECTS    0
SECTION END
)";

constexpr char kHeroEnters[] = R"(#OBJ.LOAD(_HERO, 1, _AREA, 1, 1, 1)
#INV.ADD(_HERO, _OBJECTS)
#INT.CONTROL(_HERO)
#CAM.TRACK(_HERO))";

}  // namespace

std::string Section(const std::string& name, const std::string& lines) {
    return "SECTION " + name + "\n" + lines + "\nSECTION END\n";
}

std::string Block(const std::string& head, const std::string& lines) {
    return head + "\n{\n" + lines + "\n}\n";
}

std::string Note(int digit) {
    return FormatText("MUL $notes, 10\nADD $notes, %d\n", digit);
}

ScriptedGame::ScriptedGame() {
    extras.quests = {0, 1};
    WriteGameHeader("");
    WriteQuestHeader(0, 1);
}

void ScriptedGame::WriteScript(const std::string& name, const std::string& text) const {
    sandbox.Write("Scenario/" + name, text);
}

void ScriptedGame::WriteGameHeader(const std::string& sections, int quests) const {
    WriteScript("GH_C.snr", "SCRIPT_GHEAD\n" + Section("DECLARE", FormatText("_FIRST 0\n_NBR %d", quests)) +
                                kUsualNames + sections);
}

void ScriptedGame::WriteQuestHeader(int quest, int chapters, const std::string& sections) const {
    WriteScript(FormatText("Q%02dH_C.snr", quest),
                "SCRIPT_QHEAD\n" + Section("DECLARE", FormatText("_FIRST 1\n_NBR %d\n_AREA 2", chapters)) +
                    Section("INIT", kHeroEnters) + sections);
}

void ScriptedGame::WriteChapter(int quest, int chapter, const std::string& sections) const {
    WriteScript(FormatText("Q%02dC%02d_C.snr", quest, chapter), "SCRIPT_CHAPTER\n" + sections);
    WriteChapterTexts(quest, chapter);
}

void ScriptedGame::NewInterp(ScriptPosition start) {
    interp.reset();
    NewGame();
    interp = std::make_unique<CInterp>(*engine, *world, ScriptPath("").c_str(), start);
}

bool ScriptedGame::Start(const std::string& firstChapter) {
    WriteChapter(0, 1, firstChapter);
    NewInterp();
    return interp->LoadScripts();
}

std::string ScriptedGame::Save() {
    EXPECT_TRUE(CSaveArchive::OpenArchive("Saves/", 1, 1, 'C', false) && world->Save() && engine->Save());
    interp->Save();
    EXPECT_TRUE(CSaveArchive::Close());
    return sandbox.Read(kSaveFile);
}

bool ScriptedGame::Restore(const std::string& save) {
    interp.reset();
    NewGame();
    sandbox.Write(kSaveFile, save);
    // Not by OpenRead, which would keep a damaged position from the interpreter.
    g_SaveReader = std::make_unique<CTextFile>();
    EXPECT_TRUE(g_SaveReader->Open(kSaveFile));
    interp = std::make_unique<CInterp>(*engine, *world, ScriptPath("").c_str());
    return interp->Restore() && engine->Restore() && world->Restore() && engine->RebuildAfterRestore();
}

void ScriptedGame::StepGame() {
    engine->Update();
    lastResult = interp->Run();
}

RunResult ScriptedGame::Step() {
    Frame();
    return lastResult;
}

void ScriptedGame::Steps(int count) {
    for (int step = 0; step < count; ++step) {
        Frame();
    }
}

// On a copy of the usual variables, which it returns.
std::vector<int32_t> ScriptedGame::RunAside(const std::string& statements) {
    sandbox.Write("aside.snr", "SCRIPT_CHAPTER\n" + (kUsualNames + Section("INIT", statements)));
    CScriptReader reader;
    EXPECT_TRUE(reader.Load("SCRIPT_CHAPTER", "aside.snr"));
    ScriptState state{*engine, *world};
    for (uint32_t number = 0; number < kUsualVariables; ++number) {
        state.variables.push_back(interp->GetVar(number));
    }
    const ScriptCode code = CompileScript(reader.records, {reader.records, nullptr}, Scope::kChapter, "aside.snr");
    for (const auto& node : code.init) {
        node->Execute(state);
    }
    return state.variables;
}

void ScriptedGame::Do(const std::string& statements) {
    uint32_t number = 0;
    for (const int32_t value : RunAside(statements)) {
        interp->SetVar(number++, value);
    }
}

int32_t ScriptedGame::Value(const std::string& operand) {
    return RunAside("SET $a, " + operand).front();
}

int32_t ScriptedGame::Var(const char* name) const {
    return interp->GetVar(interp->FindVar(name).value());
}

int32_t ScriptedGame::TakeNotes() {
    const int32_t notes = Var("notes");
    interp->SetVar(*interp->FindVar("notes"), 0);
    return notes;
}
