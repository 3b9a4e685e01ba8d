// What the player sees under characters and things.
#pragma once

#include <cstdint>

// The settings hold these numbers.
enum class ShadowMode : int32_t {
    kNone = 0,
    kGroundShade = 1,  // a dark patch at the feet
    kShadowMaps = 2,   // the caster's true outline
};
