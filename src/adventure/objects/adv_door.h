// What the scripts have done to a door.
#pragma once

#include <cstdint>

#include "adventure/adv_object.h"
#include "decor/decor_objects.h"

class CEng;

// Each operation gives the world's answer in the current area, true in another, and false while no area is current.
// The world does not open a locked door, but the wish is remembered.
class CAdvDoor final : public CAdvObject {
public:
    CAdvDoor(Scope scope, int32_t id, int32_t area, CEng& world) : CAdvObject(scope, id, area), world(world) {}

    const DoorState& State() const { return state; }
    bool SetLocked(bool on);
    bool Open(bool atOnce) { return SetOpen(true, atOnce); }
    bool Close(bool atOnce) { return SetOpen(false, atOnce); }
    bool Reapply() override;
    void Save() const;

private:
    bool SetOpen(bool on, bool atOnce);

    CEng& world;
    DoorState state;  // closed and unlocked at first, whatever the decor says
};
