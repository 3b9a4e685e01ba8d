// The rasterizer's own blends can only subtract, and grey taken from a brown floor leaves it blood red. This filler
// takes a share of each pixel away, as the 3D device does.
#pragma once

#include <cstdint>

#include "raster/raster_routines.h"

class CTexture;

// While it lives, it fills the spans of the selected mode, which must be one with perspective and a depth test that has
// this texture bound.
class CShadeFiller {
public:
    // A white texel takes `share` of the pixel away.
    CShadeFiller(const CTexture& texture, float share);
    CShadeFiller(const CShadeFiller&) = delete;
    CShadeFiller& operator=(const CShadeFiller&) = delete;
    ~CShadeFiller();

private:
    void Fill(int32_t first, int32_t end, const EdgeRecord& start) const;
    uint16_t Texel(float u, float v) const;

    const CTexture& texture;
    float share;
    SpanFiller replaced;
};
