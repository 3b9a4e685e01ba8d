#include "walkthrough/legs.h"

#include <cmath>
#include <vector>

#include "base/errors.h"
#include "decor/dec_man.h"
#include "decor/waypoints.h"
#include "walkthrough/seat.h"
#include "walkthrough/sight.h"

using namespace sight;

namespace {

// Metres. A step that has begun is taken to its end, so the keys are let go ahead of the goal.
constexpr float kStep = 0.6f;
constexpr float kRunningStop = 2.5f;
constexpr float kWaypointReach = 0.8f;
constexpr float kBoxReach = 0.45f;
constexpr float kTalkingDistance = 1.25f;
constexpr float kJump = 2.0f;  // in one frame: a teleport

// Degrees. She turns by 17 in a frame.
constexpr float kStraightEnough = 10;
constexpr float kTurnOnTheSpot = 40;

const CDecMan& Decor() {
    return Quest().World().DecMan();
}

const Placement& PlaceOf(const CDecorBox* box, const char* kind, int32_t id) {
    if (!box) {
        throw Stuck(FormatText("this area has no %s %d", kind, id));
    }
    return box->GetFrame().World();
}

// A trigger tells only whether a point is inside, so the ground around the heroine is sounded for it.
CVector3 MiddleOfTrigger(int32_t id) {
    constexpr float kRange = 15, kMesh = 0.25f;
    const CTrigger* trigger = Decor().FindGameTrigger(id);
    const Placement& frame = PlaceOf(trigger, "trigger", id);
    const CVector3 around = HeroinePlace();
    CVector3 sum = {0, 0, 0};
    float count = 0;
    for (float x = -kRange; x < kRange; x += kMesh) {
        for (float z = -kRange; z < kRange; z += kMesh) {
            const CVector3 point = around + CVector3{x, 0, z};
            if (PointInPlaneSet(frame.orientation.RotateInverse(point - frame.position), trigger->volume.Planes)) {
                sum = sum + point;
                ++count;
            }
        }
    }
    if (count == 0) {
        throw Stuck(FormatText("trigger %d is not near", id));
    }
    return sum * (1 / count);
}

float DistanceTo(const CVector3& point) {
    return LevelDistance(HeroinePlace(), point);
}

// Without those at its ends that would be a detour.
std::vector<CVector3> WaypointsTo(const CVector3& goal) {
    std::vector<CVector3> way;
    if (const CWaypointGraph* graph = Decor().GetWaypointGraph()) {
        for (const Waypoint* waypoint :
             graph->FindPath(graph->FindNearestWaypoint(HeroinePlace()), graph->FindNearestWaypoint(goal))) {
            way.push_back(waypoint->position);
        }
    }
    const CVector3 second = way.size() > 1 ? way[1] : goal;
    if (!way.empty() && DistanceTo(second) < LevelDistance(way.front(), second) + kStep) {
        way.erase(way.begin());
    }
    const CVector3 beforeLast = way.size() > 1 ? way[way.size() - 2] : HeroinePlace();
    if (!way.empty() && LevelDistance(beforeLast, goal) < LevelDistance(beforeLast, way.back()) + kStep) {
        way.pop_back();
    }
    return way;
}

}  // namespace

void CLegs::WalkTo(const CVector3& goal, Pace pace) {
    Approach(goal, kBoxReach, pace);
}

void CLegs::WalkToBox(int32_t box, Pace pace) {
    WalkTo(CVector3(PlaceOf(Decor().FindPositionBox(box), "position box", box).position), pace);
}

void CLegs::WalkToEntity(int32_t entity, Pace pace) {
    const CVector3 place = EntityPlace(entity);
    if (Approach(place, kTalkingDistance, pace)) {
        Face(place);
    }
}

void CLegs::WalkIntoTrigger(int32_t trigger, Pace pace) {
    WalkTo(MiddleOfTrigger(trigger), pace);
}

void CLegs::Bump(int32_t entity) {
    HeadFor(EntityPlace(entity), Pace::kWalk, [entity] { return Objects().EntityListHas(kPlayerEntity, entity); });
    Halt();
}

void CLegs::LeaveBy(int32_t entryBox, Pace pace) {
    const Placement entry = PlaceOf(Decor().FindEntryBox(entryBox), "entry box", entryBox);
    if (Approach(entry.position, kStep, pace)) {
        HeadFor(entry.position + entry.orientation.Rotate({0, 0, 6}), Pace::kWalk, [] { return false; });
        Halt();
    }
}

void CLegs::Face(const CVector3& point) {
    seat.Await("her to be free", IsFree);
    seat.Repeat(
        "her to turn", [&] { return std::abs(Bearing(point)) <= kStraightEnough; },
        [&] {
            seat.Hold(Scan::kLeft, Bearing(point) > 0);
            seat.Hold(Scan::kRight, Bearing(point) < 0);
            seat.NextFrame();
        });
    Halt();
}

bool CLegs::Approach(const CVector3& goal, float reach, Pace pace) {
    seat.Await("her to be free", IsFree);
    bool goesOn = true;
    for (const CVector3& waypoint : WaypointsTo(goal)) {
        goesOn = goesOn && HeadFor(waypoint, pace, [&] {
                     return DistanceTo(waypoint) < kWaypointReach || DistanceTo(goal) < kRunningStop / 2 + reach;
                 });
    }
    goesOn = goesOn && HeadFor(goal, pace, [&] { return DistanceTo(goal) < kRunningStop + reach; }) &&
             HeadFor(goal, Pace::kWalk, [&] { return DistanceTo(goal) < kStep + reach; });
    Halt();
    // The rest step by step.
    for (int tries = 0; goesOn && DistanceTo(goal) > reach && tries < 3; ++tries) {
        goesOn = HeadFor(goal, Pace::kWalk, [] { return !IsAtRest(); });
        Halt();
    }
    return goesOn;
}

bool CLegs::HeadFor(const CVector3& point, Pace pace, const Condition& isThere) {
    const int32_t area = Area();
    CVector3 last = HeroinePlace();
    const auto isTakenOver = [&] {
        return Area() != area || Quest().World().IsPaused() || !Objects().Player() ||
               Objects().IsEntityLocked(kPlayerEntity) || (HeroinePlace() - last).LengthSquared() > kJump * kJump;
    };
    seat.Repeat(
        FormatText("her to get to x %.2f z %.2f", point.x, point.z), [&] { return isTakenOver() || isThere(); },
        [&] {
            last = HeroinePlace();
            Steer(point, pace);
            seat.NextFrame();
        });
    return !isTakenOver();
}

void CLegs::Steer(const CVector3& point, Pace pace) {
    const float bearing = Bearing(point);
    seat.Hold(Scan::kShift, pace == Pace::kRun);
    seat.Hold(Scan::kLeft, bearing > kStraightEnough);
    seat.Hold(Scan::kRight, bearing < -kStraightEnough);
    seat.Hold(Scan::kUp, std::abs(bearing) < (IsAtRest() ? kStraightEnough : kTurnOnTheSpot));
}

void CLegs::Halt() {
    for (const Scan key : {Scan::kUp, Scan::kLeft, Scan::kRight, Scan::kShift}) {
        seat.Hold(key, false);
    }
    seat.NextFrame();
    seat.Await("her to stand",
               [] { return Quest().World().IsPaused() || Objects().IsEntityLocked(kPlayerEntity) || IsAtRest(); });
}
