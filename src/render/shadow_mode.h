// What the player sees under characters and things.
#pragma once

#include <cstdint>

// The settings hold these numbers.
enum class ShadowMode : int32_t {
    None = 0,
    GroundShade = 1,  // a dark patch at the feet
    ShadowMaps = 2,   // the caster's true outline
};
