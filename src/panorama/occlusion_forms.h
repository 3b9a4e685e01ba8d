// The loops of the occlusion map, in a plain form and in one for processors with vector registers.
#pragma once

#include <cstdint>

#include "imaging/image.h"

struct TexelSpan {
    int32_t first, last;
};

struct OcclusionForm {
    // The farthest depth of each block of a "z32" face, in units of 1/32768. `cells` has `size` a row.
    void (*farthest)(const CImageBase& face, uint16_t* cells, int32_t size);
    // The first texels above the map, and each further level from the one below. `size` is that of the source.
    void (*firstLevel)(const uint16_t* cells, uint32_t* texels, int32_t size);
    void (*nextLevel)(const uint32_t* below, uint32_t* texels, int32_t size);
    // The first texel of a row whose block reaches as far as `depth`; null when all of them end before it.
    const uint32_t* (*findFarther)(const uint32_t* row, TexelSpan span, uint16_t depth);
};

extern const OcclusionForm kPlainOcclusion;
extern const OcclusionForm kVectorOcclusion;

// A texel of the levels above the map.
constexpr uint32_t OcclusionTexel(uint16_t nearest, uint16_t farthest) {
    return static_cast<uint32_t>(0xFFFF - farthest) << 16 | nearest;
}
constexpr uint16_t NearestOf(uint32_t texel) {
    return static_cast<uint16_t>(texel);
}
constexpr uint16_t FarthestOf(uint32_t texel) {
    return static_cast<uint16_t>(0xFFFF - (texel >> 16));
}
