// Unpacks the depth pictures of packed panoramas. Pixels are 2^31 / distance: larger is nearer.
#pragma once

#include <cstdint>
#include <span>

#include "base/vector.h"

// What a "ZB3" depth picture begins with.
struct Zb3Header {
    char magic[4] = {'Z', 'B', '3', 0};
    char version[4] = {'0', '1', '0', '0'};
    CVector3 origin;
    float unused1[3] = {};
    uint32_t unused2 = 0;
    uint32_t width = 0;
    uint32_t height = 0;
    float nearDistance = 100.0f;
    float farDistance = 10000.0f;
    float unused3 = 10.0f;
    int32_t deadZone = 31;      // byte residuals of this magnitude and below are never stored
    uint32_t samplesStart = 0;  // from the start of the data; the runs lie before it
    // Bytes of the parts, one after another; the masks of 32 bits take the rest.
    uint32_t sampleBytes = 0;
    uint32_t cellModeBytes = 0;
    uint32_t byteResidualBytes = 0;
    uint32_t wordResidualBytes = 0;
    uint32_t maskBytes = 0;
    uint32_t unused4 = 0;
};
static_assert(sizeof(Zb3Header) == 88);

enum DepthResult { kDepthDone = 0, kDepthNoData = 1, kDepthNoHeader = 2, kDepthDamaged = 3 };

// Both fill width x height pixels, multiples of 8. Damaged data leaves them as they were.
bool UnpackBlockImage16(std::span<const uint8_t> data, uint32_t* pixels, uint32_t width, uint32_t height);
DepthResult DecodeDepthZB3(std::span<const uint8_t> data, uint32_t* pixels, const Zb3Header* header);

// Fills each block of the picture from the four grid values at its corners.
void InterpolateBlockGrid(uint32_t width, uint32_t height, uint32_t blockSize, const uint32_t* grid, uint32_t* pixels);
