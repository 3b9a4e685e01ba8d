// The base of everything that the scripts put into the game.
#pragma once

#include <cstdint>

#include "adventure/adventure_types.h"

// A game object belongs to one area and one scope. The world holds only the current area, so an object remembers what
// was asked of it and tells the world again when its area is entered.
class CAdvObject {
public:
    const int32_t id;
    const Scope scope;
    int32_t area;  // of an object in a linker list, only the list changes it

    CAdvObject(Scope scope, int32_t id, int32_t area, bool active = true)
        : id(id), scope(scope), area(area), active(active) {}
    CAdvObject(const CAdvObject&) = delete;
    CAdvObject& operator=(const CAdvObject&) = delete;
    virtual ~CAdvObject() = default;

    bool IsActive() const { return active; }
    virtual void SetActive(bool on) { active = on; }
    // Tells the world what the object remembers.
    virtual bool Reapply() { return true; }

private:
    bool active;
};
