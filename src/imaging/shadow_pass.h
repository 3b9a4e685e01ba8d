// Darkens a 16-bit picture where a smaller shadow image holds a shadow.
#pragma once

#include "imaging/image.h"
#include "imaging/region_mask.h"

// A shadow pixel holds the light that is left to the picture, of which no shadow takes more than half. This is all of
// it.
constexpr uint16_t kNoShadow = 4095;

// Looks only at the covered cells of the region, which has the size of the shadow image.
void ApplyShadowMask16(CImageBase& destination, CImageBase& shadow, const RegionMask& region);
