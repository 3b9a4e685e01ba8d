// Leads an entity along a path and turns it towards points, as a player would: by posting the events of the arrow keys.
// What moves it is its automaton.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/vector.h"

class CEntityAnimator;
class CEntityBody;
class CPendingEvents;
class CWaypointGraph;

class CEntityWalk {
public:
    struct Turn {
        CVector3 point;
        int32_t tolerance;
    };

    CEntityWalk(CEntityBody& body, const CEntityAnimator& animator, CPendingEvents& events)
        : body(body), animator(animator), events(events) {}

    // By the waypoints, or straight when they give no way. It stops some way before the goal, and `margin` further.
    void Begin(const CVector3& goal, const CWaypointGraph* waypoints, float margin, bool orientAtEnd);
    // Along these points, from the first. For a walk that was saved.
    void Resume(std::vector<CVector3> points, float newMargin, bool orientAtEnd);
    // The points that it still has to do with: the last that it has passed, and those before it.
    std::span<const CVector3> PathLeft() const { return std::span(path).subspan(segment - 1); }
    float Margin() const { return margin; }
    bool EndsWithTurn() const { return endsWithTurn; }
    // False when there was nothing to stop.
    bool Stop();
    bool IsUnderWay() const { return phase != Phase::kIdle; }  // with the turn at its end
    // Once a frame. True when the walk has ended in it.
    bool Step();

    // Once a frame: whether it has got no nearer to its goal for so long that it never will.
    bool IsBarred(double seconds);
    const CVector3& Goal() const { return path.back(); }
    // Level, to where it would have stopped.
    CVector3 WayBackFromGoal() const;
    // Ends the walk here, with the turn at its end.
    void Arrive();

    // Whether it faces the point within `tolerance` degrees, whatever its height. If not, it turns there at once and
    // does, or posts the event for one frame's turn.
    bool TurnTowards(const CVector3& point, int32_t tolerance, bool immediate);
    // A turn that RetryTurn carries on, once a frame. False while there is one.
    bool StartTurn(const CVector3& point, int32_t tolerance);
    void RetryTurn();
    void CancelTurn() { turn.reset(); }
    bool HasPendingTurn() const { return turn.has_value(); }
    // It was sent somewhere, or told to turn, and is still at it.
    bool HasErrand() const { return IsUnderWay() || HasPendingTurn(); }
    const std::optional<Turn>& PendingTurn() const { return turn; }

private:
    enum class Phase {
        kIdle,
        kOrienting,  // on the spot, before the first step
        kWalking,
        kArrived,  // until the automaton comes to rest
        kFinalTurn,
    };

    bool IsOnLastSegment() const { return segment + 1 == path.size(); }
    float Progress() const;
    float WayLeft() const;
    bool IsSegmentDone() const;
    void FollowPath();

    CEntityBody& body;
    const CEntityAnimator& animator;
    CPendingEvents& events;

    Phase phase = Phase::kIdle;
    std::vector<CVector3> path;  // from the start to the goal
    size_t segment = 0;          // the point that it is heading for
    float margin = 0.0f;
    float leastWayLeft = 0.0f;
    double secondsLost = 0.0;  // since then
    bool endsWithTurn = false;
    std::optional<Turn> turn;
};
