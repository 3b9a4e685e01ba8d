// The interpreter of the narrative scripts: it tells the story of one game.
//
// Three scripts are open at a time: the side's game header "GH_C.snr", a quest header "Q01H_C.snr" and a chapter
// "Q01C02_C.snr". Each is read into records (reader/); its items become events, dialogues and fights of the engine and
// its statements become nodes (compiler/); the nodes run (runtime/) and act through externals (externs/). INIT runs
// when a script opens and EXIT when it ends; the chapter's LOOP is walked in every frame.
//
// Life: construct, add the callbacks, LoadScripts or Restore, then Run after each CAEngine::Update. Engine and world
// must outlive it.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "adventure/aengine.h"
#include "adventure/engine_clock.h"
#include "script/interp_scope.h"
#include "script/public_variables.h"
#include "script/quest_callbacks.h"
#include "script/runtime/script_state.h"

class CControllerRun;
enum class WalkEnd;
struct WalkResult;

enum class RunResult {
    kFailed = -1,  // the next script did not load, a callback refused, or an EXIT section did not run to its end
    kNothing = 0,
    kNextChapter = 1,
    kNextQuest = 2,
    kStopped = 3,    // by OVER, and in every step from then on; see StopValue
    kGameEnded = 4,  // the last quest is over: do not step again
};

struct ScriptPosition {
    bool paladin = false;
    int32_t quest = 0;
    int32_t chapter = 0;

    bool operator==(const ScriptPosition&) const = default;
};

class CInterp {
public:
    // `folder` holds the scripts and ends with its separator.
    CInterp(CAEngine& engine, CEng& world, const char* folder, ScriptPosition start);
    // At the position of the save that is open for reading. A save without one raises CDamagedSave.
    CInterp(CAEngine& engine, CEng& world, const char* folder);
    CInterp(const CInterp&) = delete;
    CInterp& operator=(const CInterp&) = delete;
    ~CInterp();

    // Called while a quest header loads, before the engine opens the quest.
    void AddQuestCallback(QuestCallback callback) { questStartCallbacks.Add(std::move(callback)); }
    // Called when a quest's last chapter has been closed, before the header's EXIT.
    void AddQuestEndCallback(QuestCallback callback) { questEndCallbacks.Add(std::move(callback)); }

    // Opens the three scripts, and with them the quest, its start area (unless `area` names another) and the chapter.
    // A load that fails has told the player why, unless a callback refused;
    // most errors in a script end the program instead.
    bool LoadScripts(int32_t area = kNone, CAEngine::FightZone fightZone = CAEngine::FightZone::kPrepare);
    // The same for a position and an area that come from a save: one that the game does not have raises CDamagedSave.
    bool LoadSavedScripts(int32_t area, CAEngine::FightZone fightZone);
    // The last step of that. The engine must have closed the chapter before.
    bool LoadChapter();

    // One frame: the running controller, or else the LOOP, and after ENDC the way to the next chapter. Without
    // `runLoop` no walk of the LOOP begins: it serves the controller of StartController, whose end lets the LOOP go on,
    // once, behind its first statement.
    RunResult Run(bool runLoop = true);

    const ScriptPosition& Position() const { return position; }
    int32_t StopValue() const { return state.stopValue; }
    // The LOOP rests, for a controller or until the area has changed.
    bool IsWaiting() const { return resumePoint || controller; }
    // A save holds neither the place at which the LOOP rests, nor an OVER that the next step has yet to report.
    bool CanBeSaved() const { return !IsWaiting() && !state.stopped; }
    // $PUB0 to $PUB4 of the game header, as of the last step.
    int32_t PublicValue(uint32_t slot) const { return publicVariables.Value(slot); }

    // A variable as the chapter sees it, by its name without the "$".
    std::optional<uint32_t> FindVar(std::string_view name) const { return scopes[Scope::kChapter].names.FindVar(name); }
    int32_t GetVar(uint32_t number) const { return state.GetVar(number); }
    bool SetVar(uint32_t number, int32_t value) { return state.SetVar(number, value); }

    // Has the next step begin that controller. False when the chapter has none of this id.
    bool StartController(int32_t id);
    // True once after a controller has ended.
    bool TakeControllerFinished();

    // The time that SYNCTIME counts. Pauses do not nest.
    void PauseClock() { clock.Pause(); }
    void ResumeClock() { clock.Resume(); }

    // The section "Int": position, variables and handlers. After a restore the LOOP begins at its top.
    // CSaveArchive::Close tells whether it was written.
    void Save();
    // In place of LoadScripts, before the engine's and the world's Restore, and false like that. A section that is
    // damaged raises CDamagedSave.
    bool Restore();
    // False unless it was made from a save and is not restored yet.
    bool GetRestoredPosition(ScriptPosition& saved, int32_t& area) const;

private:
    // The quests of the game, or the chapters of a quest.
    struct Range {
        uint32_t first = 0;
        uint32_t count = 0;

        bool Holds(int32_t number) const { return static_cast<uint32_t>(number) - first < count; }
        bool EndsBefore(int32_t number) const { return static_cast<uint32_t>(number) == first + count; }
    };

    // interp_load.cpp
    bool LoadGameHeader();
    bool LoadQuestHeader(int32_t area, CAEngine::FightZone fightZone);
    std::string ScriptPath(Scope scope) const;
    std::optional<ScriptRecords> OpenScope(Scope scope);
    bool StartScope(Scope scope, const ScriptRecords& records);
    int32_t SystemConstant(Scope scope, const char* name) const;
    Range DeclaredRange(Scope scope) const;

    // interp_save.cpp
    void CheckSavedScript(Scope scope) const;
    void CheckSavedArea() const;

    // interp.cpp
    WalkResult Step(bool runLoop);
    WalkResult StepController();
    void FreeNewHero();
    RunResult Follow(const WalkResult& walk);
    const CScriptController* FindController(int32_t id) const;
    void BeginController();
    RunResult EndChapter();
    RunResult EndQuest();
    bool BeginChapter();
    bool RunSection(Scope scope, const ScriptNodes& section);
    QuestInfo CurrentQuest() const { return {position.quest, position.paladin, volume}; }

    std::string folder;
    ScriptPosition position;
    Range quests;
    Range chapters;
    int32_t volume = 1;
    std::optional<int32_t> restoredArea;
    CQuestCallbacks questStartCallbacks;
    CQuestCallbacks questEndCallbacks;

    ScriptState state;
    PerScope<CInterpScope> scopes;
    CPublicVariables publicVariables;

    const CScriptNode* resumePoint = nullptr;  // the statement of the LOOP behind which it goes on
    std::unique_ptr<CControllerRun> controller;
    std::optional<int32_t> heroBefore;  // who was played as the first of the scenes began that the LOOP waits for
    bool controllerRequested = false;
    bool controllerFinished = false;
    CEngineClock clock;
};
