// The question that every game object asks before it touches the world.
#pragma once

#include <cstdint>

#include "decor/dec_man.h"
#include "world/eng.h"

inline bool IsCurrentArea(const CEng& world, int32_t area) {
    int32_t current = 0;
    return world.DecMan().GetCurrentArea(current) && current == area;
}
