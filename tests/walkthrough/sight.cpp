#include "walkthrough/sight.h"

#include <cmath>
#include <numbers>

#include "adventure/events/event_server.h"
#include "adventure/talk/dial_event.h"
#include "base/errors.h"
#include "entities/entite.h"
#include "game/quest/scenes/opening.h"
#include "shell/task_list.h"
#include "walkthrough/seat.h"

namespace sight {
namespace {

const CEntite& Entity(int32_t id) {
    const CEntite* entity = Objects().FindEntity(id);
    if (!entity) {
        throw Stuck(FormatText("there is no entity %d", id));
    }
    return *entity;
}

}  // namespace

IQuest& Quest() {
    if (!IQuest::Find()) {
        throw Stuck("no game is being played");
    }
    return *IQuest::Find();
}

CObjMan& Objects() {
    return Quest().World().ObjMan();
}

const CEvent& Event(int32_t id) {
    const CEvent* event = Quest().Engine().Events().FindEvent(id);
    if (!event) {
        throw Stuck(FormatText("there is no event %d", id));
    }
    return *event;
}

bool IsIn(QuestPhase phase) {
    return IQuest::Find() && Quest().Phase() == phase;
}

int32_t Area() {
    return Quest().Engine().GetCurrentArea();
}

bool IsFree() {
    if (!IsIn(QuestPhase::kPlaying) && !IsIn(QuestPhase::kOpening)) {
        return false;
    }
    IQuest& quest = Quest();
    const bool inScene = quest.Opening() ? quest.Opening()->IsBusy() : !quest.Interp() || quest.Interp()->IsWaiting();
    return !inScene && !IsModalTaskRunning() && !quest.IsInTransition() && !quest.World().IsPaused() &&
           quest.World().HasView() && !Objects().IsExitPending() && !Objects().IsEntityLocked(kPlayerEntity) &&
           IsAtRest();
}

bool IsAtRest() {
    return Objects().TestEntityState(kPlayerEntity);
}

bool IsTalking() {
    const auto* talk = dynamic_cast<const CEvtDial*>(Quest().Engine().Events().Focus());
    return talk && talk->Status() == EventStatus::kPerforming;
}

CVector3 HeroinePlace() {
    return EntityPlace(kPlayerEntity);
}

CVector3 EntityPlace(int32_t id) {
    return Entity(id).body.Pivot().World().position;
}

float Bearing(const CVector3& point) {
    const Placement& facing = Entity(kPlayerEntity).body.Facing().World();
    const CVector3 direction = facing.orientation.RotateInverse(point - facing.position);
    return std::atan2(direction.x, -direction.z) * 180 / std::numbers::pi_v<float>;
}

float LevelDistance(const CVector3& a, const CVector3& b) {
    return std::hypot(a.x - b.x, a.z - b.z);
}

std::string Whereabouts() {
    if (!IQuest::Find() || !Objects().Player()) {
        return "outside the story";
    }
    CAEngine& engine = Quest().Engine();
    const CVector3 place = HeroinePlace();
    const CEvent* focus = engine.Events().Focus();
    CStr state;
    Objects().GetEntityLabel(kPlayerEntity, state);
    return FormatText("quest %d, chapter %d, area %d, at x %.2f z %.2f, \"%s\"%s, focus on event %d",
                      engine.Position().quest, engine.Position().chapter, Area(), place.x, place.z, state.text,
                      Objects().IsEntityLocked(kPlayerEntity) ? ", locked" : "", focus ? focus->id : 0);
}

}  // namespace sight
