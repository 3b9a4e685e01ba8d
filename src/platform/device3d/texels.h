// A texture as the rasterizer reads it: one format for all, with a border, so that a filtered texel finds its
// neighbours without looking where the edge is.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "platform/ddraw.h"

namespace plat {

struct Texels {
    int width = 0, height = 0;
    int pitch = 0;  // texels from row to row
    // 0xAARRGGBB, row -1 first. The border repeats the edge, or the opposite edge where the texture wraps.
    std::vector<uint32_t> pixels;
};

Texels ReadTexels(const uint8_t* pixels, ptrdiff_t pitch, int width, int height, const DDPIXELFORMAT& format,
                  bool wraps);

}  // namespace plat
