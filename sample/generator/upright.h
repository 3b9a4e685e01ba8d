#pragma once

#include "base/quaternion.h"

// Models have z up; this stands them into the world, where y points down.
constexpr CQuaternion kUpright{0.70710678f, 0, 0, 0.70710678f};
