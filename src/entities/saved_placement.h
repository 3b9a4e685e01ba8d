// A place to come back to.
#pragma once

#include <cstdint>

#include "scene/frame.h"

struct SavedPlacement {
    Placement placement = {};
    int32_t module = 0;

    // Its keys in the block that is open. Restore answers false without them.
    void Save() const;
    bool Restore();
};
