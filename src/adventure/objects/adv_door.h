// What the scripts have done to a door.
#pragma once

#include <cstdint>

#include "adventure/adv_object.h"

class CEng;

// It begins closed and unlocked. Each operation gives the world's answer in the current area, true in another, and
// false while no area is current. The world does not open a locked door, but the wish is remembered.
class CAdvDoor final : public CAdvObject {
public:
    CAdvDoor(Scope scope, int32_t id, int32_t area, CEng& world) : CAdvObject(scope, id, area), world(world) {}

    bool IsLocked() const { return locked; }
    bool SetLocked(bool on);
    bool Open(bool atOnce) { return SetClosed(false, atOnce); }
    bool Close(bool atOnce) { return SetClosed(true, atOnce); }
    bool Reapply() override;
    void Save() const;

private:
    bool SetClosed(bool on, bool atOnce);

    CEng& world;
    bool locked = false;
    bool closed = true;
};
