#include "entities/figure/walk.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "decor/waypoints.h"
#include "entities/animation/animator.h"
#include "entities/figure/body.h"

namespace {

constexpr float kGoalRadius = 0.5f;
constexpr float kSegmentDone = 0.95f;  // of its length
constexpr float kLookAhead = 0.2f;     // the same
constexpr float kUnderfoot = 0.05f;    // a point as near as this has no direction

// Who has not come that much nearer within that many seconds is barred.
constexpr float kHeadway = 0.1f;
constexpr double kPatience = 5.0;

// Tolerances. Scripts were tuned with this slightly odd degree, so it stays.
constexpr float kDegreesPerRadian = 180.0f / 3.14f;
constexpr int32_t kSettingOffDegrees = 25;
constexpr int32_t kSteeringDegrees = 15;
constexpr int32_t kFinalDegrees = 30;

CVector3 Level(const CVector3& v) {
    return {v.x, 0.0f, v.z};
}

bool IsStep(std::string_view state) {
    return state == "marche gauche - marche droite" || state == "marche droite - marche gauche";
}

}  // namespace

void CEntityWalk::Begin(const CVector3& goal, const CWaypointGraph* waypoints, float newMargin, bool orientAtEnd) {
    const CVector3 start = body.Pivot().World().position;
    std::vector<CVector3> points = {start};
    if (waypoints) {
        for (const Waypoint* waypoint :
             waypoints->FindPath(waypoints->FindNearestWaypoint(start), waypoints->FindNearestWaypoint(goal))) {
            points.push_back(waypoint->position);
        }
    }
    points.push_back(goal);
    Resume(std::move(points), newMargin, orientAtEnd);
}

void CEntityWalk::Resume(std::vector<CVector3> points, float newMargin, bool orientAtEnd) {
    path = std::move(points);
    segment = 1;
    margin = newMargin;
    endsWithTurn = orientAtEnd;
    phase = Phase::kOrienting;
    leastWayLeft = WayLeft();
    secondsLost = 0.0;
}

bool CEntityWalk::Stop() {
    return std::exchange(phase, Phase::kIdle) != Phase::kIdle;
}

bool CEntityWalk::Step() {
    if (phase == Phase::kOrienting || phase == Phase::kWalking) {
        FollowPath();
        return false;
    }
    if (phase == Phase::kArrived && animator.IsStandby()) {
        phase = Phase::kFinalTurn;
    }
    if (phase != Phase::kFinalTurn || (endsWithTurn && !TurnTowards(path.back(), kFinalDegrees, false))) {
        return false;
    }
    phase = Phase::kIdle;
    return true;
}

// How much of the segment lies behind, from 0 to 1.
float CEntityWalk::Progress() const {
    const CVector3 along = Level(path[segment] - path[segment - 1]);
    if (along.LengthSquared() < kUnderfoot * kUnderfoot) {
        return 1.0f;
    }
    const CVector3 walked = body.Pivot().World().position - path[segment - 1];
    return std::clamp(Dot(walked, along) / along.LengthSquared(), 0.0f, 1.0f);
}

float CEntityWalk::WayLeft() const {
    float left = 0.0f;
    CVector3 from = body.Pivot().World().position;
    for (size_t next = segment; next < path.size(); from = path[next++]) {
        left += std::sqrt(Level(path[next] - from).LengthSquared());
    }
    return left;
}

bool CEntityWalk::IsBarred(double seconds) {
    if (phase != Phase::kOrienting && phase != Phase::kWalking) {
        return false;
    }
    if (const float left = WayLeft(); left < leastWayLeft - kHeadway) {
        leastWayLeft = left;
        secondsLost = 0.0;
    } else if (animator.IsStandby() || animator.IsInStride()) {  // else a gesture has to end first
        secondsLost += seconds;
    }
    return secondsLost >= kPatience;
}

CVector3 CEntityWalk::WayBackFromGoal() const {
    const CVector3 back = Level(path[path.size() - 2] - Goal());
    const float length = std::sqrt(back.LengthSquared());
    return length > margin ? back * (margin / length) : back;
}

void CEntityWalk::Arrive() {
    if (endsWithTurn) {
        TurnTowards(Goal(), kFinalDegrees, true);
    }
    phase = Phase::kIdle;
}

bool CEntityWalk::IsSegmentDone() const {
    const float remaining = std::sqrt(Level(path[segment] - body.Pivot().World().position).LengthSquared());
    return Progress() >= kSegmentDone || (IsOnLastSegment() && remaining < kGoalRadius + margin);
}

void CEntityWalk::FollowPath() {
    while (IsSegmentDone()) {
        if (IsOnLastSegment()) {
            phase = Phase::kArrived;
            return;
        }
        ++segment;
    }
    const CVector3& from = path[segment - 1];
    const CVector3 aim = from + (path[segment] - from) * std::min(Progress() + kLookAhead, 1.0f);
    if (phase == Phase::kOrienting && !TurnTowards(aim, kSettingOffDegrees, false)) {
        return;
    }
    phase = Phase::kWalking;
    if (IsStep(animator.StateName())) {
        TurnTowards(aim, kSteeringDegrees, false);
    }
    events.Post(AutoEvent::walk);
}

bool CEntityWalk::TurnTowards(const CVector3& point, int32_t tolerance, bool immediate) {
    const Placement& facing = body.Facing().World();
    const CVector3 offset = Level(point - facing.position);
    if (offset.LengthSquared() < kUnderfoot * kUnderfoot) {
        return true;
    }
    const CVector3 direction = facing.orientation.RotateInverse(offset).Normalized();
    const float angle = std::acos(std::clamp(-direction.z, -1.0f, 1.0f));
    if (static_cast<float>(tolerance) >= angle * kDegreesPerRadian) {
        return true;
    }
    const bool isLeft = direction.x >= 0.0f;
    if (immediate) {
        body.Top().Rotate(&body.Top(), CQuaternion({0.0f, -1.0f, 0.0f}, isLeft ? angle : -angle));
    } else {
        events.Post(isLeft ? AutoEvent::turnLeft : AutoEvent::turnRight);
    }
    return immediate;
}

bool CEntityWalk::StartTurn(const CVector3& point, int32_t tolerance) {
    if (turn) {
        return false;
    }
    turn = Turn{point, tolerance};
    RetryTurn();
    return true;
}

void CEntityWalk::RetryTurn() {
    if (turn && TurnTowards(turn->point, turn->tolerance, false)) {
        turn.reset();
    }
}
