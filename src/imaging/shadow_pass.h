// Darkens a 16-bit picture where a smaller shadow image holds a shadow.
#pragma once

#include "imaging/image.h"
#include "imaging/region_mask.h"

// The value of shadow pixels without a shadow.
constexpr uint16_t kNoShadow = 4095;

// Looks only at the covered cells of the region, which has the size of the shadow image.
void ApplyShadowMask16(CImageBase& destination, CImageBase& shadow, const RegionMask& region);
