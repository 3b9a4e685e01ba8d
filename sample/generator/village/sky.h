// All that lies beyond the village: hills over the loch, the afterglow, clouds and the first stars.
#pragma once

#include "base/vector.h"

// Where the sun went down.
constexpr CVector3 kSunset{0.27f, 0.06f, 0.96f};

// Light from a direction, in even steps.
CVector3 SkyLight(const CVector3& direction);
// The same with the hills before it and the stars in it; `direction` has length 1.
CVector3 Backdrop(const CVector3& direction);
// The same for a panorama, which also looks away from the sunset.
CVector3 BackdropAllRound(const CVector3& direction);

// From even steps of light to what a screen shows: bright lights lose their colour slowly instead of being cut.
CVector3 Developed(const CVector3& light);
