#include "game/quest/scenes/fixed_scene.h"

#include "adventure/aengine.h"
#include "base/errors.h"
#include "world/eng.h"

namespace {

constexpr int32_t kTimer = 0;

}  // namespace

bool OpenFixedScene(CAEngine& engine, StoryPosition position, bool paladin) {
    if (!engine.OpenQuest(position.quest, paladin, CAEngine::FightZone::kLeaveOut) || !engine.GotoArea(kSceneArea)) {
        RaiseWarning("Q%03d.sdc,\n\nimpossible d'entrer dans la zone #%d.", position.quest, kSceneArea);
        return false;
    }
    engine.OpenChapter(position.chapter);
    return true;
}

// The scripts may have left one behind, and have paused it.
CSceneTimer::CSceneTimer(CEng& world) : world(world) {
    world.DeleteTimer(kTimer);
    world.AddTimer(kTimer);
}

CSceneTimer::~CSceneTimer() {
    world.DeleteTimer(kTimer);
}

void CSceneTimer::Restart() {
    world.StartTimer(kTimer);
}

bool CSceneTimer::HasReached(int32_t milliseconds) const {
    return world.GetTimerValue(kTimer) >= milliseconds;
}
