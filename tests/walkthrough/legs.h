// Getting about by the arrow keys.
#pragma once

#include <cstdint>
#include <functional>

#include "base/vector.h"

class CSeat;

enum class Pace { kWalk, kRun };

class CLegs {
public:
    explicit CLegs(CSeat& seat) : seat(seat) {}

    // Along the area's waypoints. Each ends early in another area, or when the story takes over.
    void WalkTo(const CVector3& goal, Pace pace);
    void WalkToBox(int32_t box, Pace pace);
    void WalkToEntity(int32_t entity, Pace pace);  // near enough to talk
    void WalkIntoTrigger(int32_t trigger, Pace pace);
    // Straight on, until she touches it.
    void Bump(int32_t entity);
    // To an entry box, and on through the doorway or up the ladder that lies behind it.
    void LeaveBy(int32_t entryBox, Pace pace);

    void Face(const CVector3& point);

private:
    using Condition = std::function<bool()>;

    // False when the walk was ended early.
    bool Approach(const CVector3& goal, float reach, Pace pace);
    bool HeadFor(const CVector3& point, Pace pace, const Condition& isThere);
    void Steer(const CVector3& point, Pace pace);
    void Halt();

    CSeat& seat;
};
