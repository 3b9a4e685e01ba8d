#include "game/quest/scenes/opening_walk.h"

#include "adventure/aengine.h"
#include "entities/auto_events.h"
#include "framework/callback_node.h"
#include "game/quest/scenes/fixed_scene.h"
#include "world/eng.h"

namespace {

constexpr int32_t kLookoutBox = 13;
constexpr int32_t kDoorBox = 15;
constexpr int32_t kDoor = 1;
constexpr int32_t kSkipBox = 19;  // before the master
constexpr int32_t kSkipCamera = 4;

// Milliseconds.
constexpr int32_t kSilence = 2000;
constexpr int32_t kStepsThroughDoor = 2000;
constexpr int32_t kBeforeLastLine = 3000;

}  // namespace

COpeningWalk::COpeningWalk(CAEngine& engine, CSceneTimer& timer)
    : engine(engine), objects(engine.World().ObjMan()), timer(timer) {}

bool COpeningWalk::Step(bool skip) {
    if (skip && beat > kStart && beat < kArriving) {
        JumpToMaster();
        beat = kOver;
        BeginBeat();
    } else if (beat == kThroughDoor && !timer.HasReached(kStepsThroughDoor)) {
        objects.SendEntityEvent(AutoEvent::walk, kPupil);
    } else if (IsBeatOver()) {
        beat = static_cast<Beat>(beat + 1);
        BeginBeat();
    }
    return beat == kOver;
}

bool COpeningWalk::IsBeatOver() const {
    const bool silent = engine.CurrentLine() == kNone;
    const bool atRest = objects.TestEntityState(kPupil);
    switch (beat) {
        case kStart:
            return true;
        case kFirstLine:
        case kSecondLine:
        case kLastLine:
        case kGreeting:
            return silent;
        case kFirstSilence:
        case kListening:
            return timer.HasReached(kSilence);
        case kWalkToLookout:
        case kWalkToDoor:
            return arrived && atRest;
        case kThirdLine:
            return silent && atRest;
        case kDoorOpening:
            return objects.GetDoorFlag(kDoor);
        case kThroughDoor:
            return atRest;
        case kWalkToMaster:
            return timer.HasReached(kBeforeLastLine);
        case kArriving:
            return arrived;
        case kMasterLooksUp:
            return objects.TestEntityState(kMaster);
        case kMasterTurns:
            return !objects.TestEntityFlagB(kMaster);
        case kOver:
            break;
    }
    return false;
}

void COpeningWalk::BeginBeat() {
    timer.Restart();
    switch (beat) {
        case kFirstLine:
            lock.Take(objects);
            AllowFidgeting(false);
            engine.QueueComment(22);
            WalkToBox(kLookoutBox);
            break;
        case kSecondLine:
            engine.QueueComment(23);
            break;
        case kListening:
            objects.SendEntityEvent(AutoEvent::found, kPupil);
            break;
        case kThirdLine:
            engine.QueueComment(24);
            break;
        case kWalkToDoor:
            WalkToBox(kDoorBox);
            engine.QueueComment(25);
            break;
        case kDoorOpening:
            objects.SendEntityEvent(AutoEvent::reachForDoor, kPupil);
            engine.QueueComment(26);
            engine.OpenDoor(Scope::kChapter, kDoor, kSceneArea, false);
            break;
        case kThroughDoor:
            objects.SendEntityEvent(AutoEvent::walk, kPupil);
            break;
        case kWalkToMaster:
            ExpectArrival();
            arrived = !objects.GotoEntity(kPupil, kMaster, 0, true) || arrived;
            break;
        case kLastLine:
            engine.QueueComment(27);
            break;
        case kMasterLooksUp:
            objects.SendEntityEvent(AutoEvent::attention, kMaster);
            break;
        case kMasterTurns:
            objects.OrientEntityTowards(kMaster, kPupil);
            break;
        case kGreeting:
            engine.QueueComment(28);
            break;
        case kOver:
            AllowFidgeting(true);
            lock.Release();
            break;
        default:
            break;
    }
}

// Whoever then begins the walk counts a refused one as arrived: nothing else would ever end the wait.
void COpeningWalk::ExpectArrival() {
    waiters.Cancel();
    arrived = false;
    objects.AddGotoWaiter(waiters.MakeWaiter(nullptr, [this] { arrived = true; }), kPupil);
}

void COpeningWalk::WalkToBox(int32_t box) {
    ExpectArrival();
    arrived = !objects.GotoBox(kPupil, box, 0, true) || arrived;
}

void COpeningWalk::AllowFidgeting(bool on) {
    objects.SetEntityValue(kPupil, on);
    objects.SetEntityValue(kMaster, on);
}

void COpeningWalk::JumpToMaster() {
    waiters.Cancel();
    objects.SendEntityEvent(AutoEvent::attention, kMaster);
    engine.StopLine();
    objects.StopEntityMove(kPupil);
    objects.PutEntityOnBox(kPupil, kSkipBox, true);
    objects.PlayEntityAnim(kPupil, "pause");
    engine.World().ForceCamera(kSkipCamera, -1, true);
    engine.World().UnlockCamera();
}
