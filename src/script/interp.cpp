#include "script/interp.h"

#include <algorithm>
#include <utility>

#include "base/errors.h"
#include "entities/entite.h"
#include "script/runtime/controller_run.h"
#include "script/runtime/walk.h"
#include "world/eng.h"

namespace {

// Numbers from a save may be wild.
int32_t Following(int32_t number) {
    return static_cast<int32_t>(static_cast<uint32_t>(number) + 1);
}

}  // namespace

CInterp::CInterp(CAEngine& engine, CEng& world, const char* folder, ScriptPosition start)
    : folder(folder), position(start), state{engine, world} {}

CInterp::~CInterp() = default;

RunResult CInterp::Run(bool runLoop) {
    if (state.stopped) {
        controller.reset();  // OVER stood in one of its programs
        return RunResult::kStopped;
    }
    const WalkResult walk = Step(runLoop);
    if (!controller && walk.end != WalkEnd::kControllerAsked && walk.end != WalkEnd::kExitPending) {
        FreeNewHero();
    }
    RunResult result = RunResult::kNothing;
    if (runLoop) {
        publicVariables.Publish(state);
        result = Follow(walk);
    }
    clock.Restart();
    return result;
}

WalkResult CInterp::Step(bool runLoop) {
    if (std::exchange(controllerRequested, false)) {
        BeginController();
        controllerFinished = !controller;
        return {};
    }
    if (controller) {
        return StepController();
    }
    if (!runLoop) {
        return {};
    }
    const ScriptNodes& loop = scopes[Scope::kChapter].code.loop;
    return resumePoint ? ResumeList(loop, std::exchange(resumePoint, nullptr), state) : WalkList(loop, state);
}

// A controller ends in the frame after its last program has run out, and the LOOP goes on in that frame.
WalkResult CInterp::StepController() {
    if (!controller->IsOver()) {
        controller->Step(state, clock.Elapsed());
        return {};
    }
    controller.reset();
    controllerFinished = true;
    state.pendingController = kNone;
    const WalkResult rest = ResumeList(scopes[Scope::kChapter].code.loop, std::exchange(resumePoint, nullptr), state);
    // An ENDC in a program must not depend on the LOOP having another statement to run.
    return state.chapterEnded ? WalkResult{WalkEnd::kChapterEnded} : rest;
}

// Scenes have ended. When they have handed the game over, a script may have locked the new hero as well: before the
// RUN, in a program or right behind the RUN. That lock has been for the scenes, and ends with them.
void CInterp::FreeNewHero() {
    CEntite* hero = state.world.ObjMan().Player();
    const std::optional<int32_t> before = std::exchange(heroBefore, std::nullopt);
    if (before && hero && hero->id != before && hero->locks.byScripts > 0) {
        hero->locks.Change(false, /*byScript=*/true);
    }
}

RunResult CInterp::Follow(const WalkResult& walk) {
    switch (walk.end) {
        case WalkEnd::kChapterEnded:
            return EndChapter();
        case WalkEnd::kStopped:
            return RunResult::kStopped;
        case WalkEnd::kControllerAsked:
            resumePoint = walk.last;
            BeginController();
            break;
        case WalkEnd::kExitPending:
            resumePoint = walk.last;
            break;
        case WalkEnd::kFinished:
            break;
    }
    return RunResult::kNothing;
}

const CScriptController* CInterp::FindController(int32_t id) const {
    const std::vector<CScriptController>& controllers = scopes[Scope::kChapter].code.controllers;
    const auto found = std::ranges::find(controllers, id, &CScriptController::id);
    return found == controllers.end() ? nullptr : &*found;
}

bool CInterp::StartController(int32_t id) {
    if (!FindController(id)) {
        return false;
    }
    const ScriptNodes& loop = scopes[Scope::kChapter].code.loop;
    resumePoint = loop.empty() ? nullptr : loop.front().get();
    state.pendingController = id;
    controllerRequested = true;
    return true;
}

bool CInterp::TakeControllerFinished() {
    return std::exchange(controllerFinished, false);
}

void CInterp::BeginController() {
    controller.reset();
    const CScriptController* found = FindController(std::exchange(state.pendingController, kNone));
    if (!found || found->programs.empty()) {
        resumePoint = nullptr;
        return;
    }
    heroBefore = heroBefore.value_or(state.world.GetPlayerId());
    state.world.ObjMan().ForgetSpareUnlocks();
    controller = std::make_unique<CControllerRun>(*found, state.world.ObjMan());
}

RunResult CInterp::EndChapter() {
    state.chapterEnded = false;
    // A program may have ended it: what the statement behind the RUN has asked for would break off the next sections.
    state.pendingController = kNone;
    state.stopped = false;
    state.world.ObjMan().DropExits();
    if (!RunSection(Scope::kChapter, scopes[Scope::kChapter].code.exit)) {
        return RunResult::kFailed;
    }
    state.engine.CloseChapter();
    position.chapter = Following(position.chapter);
    if (chapters.EndsBefore(position.chapter)) {
        return EndQuest();
    }
    return BeginChapter() ? RunResult::kNextChapter : RunResult::kFailed;
}

RunResult CInterp::EndQuest() {
    if (!questEndCallbacks.Run(CurrentQuest()) || !RunSection(Scope::kQuest, scopes[Scope::kQuest].code.exit)) {
        return RunResult::kFailed;
    }
    position.quest = Following(position.quest);
    if (quests.EndsBefore(position.quest)) {
        return RunSection(Scope::kGame, scopes[Scope::kGame].code.exit) ? RunResult::kGameEnded : RunResult::kFailed;
    }
    if (!LoadQuestHeader(kNone, CAEngine::FightZone::kPrepare)) {
        return RunResult::kFailed;
    }
    position.chapter = static_cast<int32_t>(chapters.first);
    return BeginChapter() ? RunResult::kNextQuest : RunResult::kFailed;
}

// Its INIT may name the player.
bool CInterp::BeginChapter() {
    const bool begun = LoadChapter();
    if (begun) {
        state.engine.KeepPlayer();
    }
    return begun;
}

// INIT and EXIT have no later frame to go on in.
bool CInterp::RunSection(Scope scope, const ScriptNodes& section) {
    if (WalkList(section, state).end == WalkEnd::kFinished) {
        return true;
    }
    RaiseWarning("%s,\n\nENDC, OVER, RUN, INT.GOZI ou INT.GOLAND dans une section INIT ou EXIT.",
                 ScriptPath(scope).c_str());
    return false;
}
