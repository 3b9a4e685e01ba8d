// All that lies beyond the village: hills over the loch, the afterglow, clouds and the first stars.
#pragma once

#include "base/vector.h"

// Where the sun went down.
constexpr CVector3 kSunset{0.27f, 0.06f, 0.96f};

// Light from a direction, in even steps.
CVector3 SkyLight(const CVector3& direction);
// The same with the hills before it and the stars in it; `direction` has length 1.
CVector3 Backdrop(const CVector3& direction);
