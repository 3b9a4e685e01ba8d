#include "render/soft/shade_filler.h"

#include <algorithm>

#include "entities/texture.h"
#include "raster/arithmetic.h"
#include "raster/span_registers.h"

namespace {

constexpr float kDepthScale = 2147483648.0f;  // from 1/w to the z image

const CShadeFiller* g_Filler = nullptr;  // a span filler has no argument to find it by

// Both in the screen's format.
uint16_t Darken(uint16_t pixel, uint16_t texel, float share) {
    const CPixelFormat& format = g_ScreenPixelFormat;
    uint32_t result = 0;
    for (const uint32_t mask : {format.redMask, format.greenMask, format.blueMask}) {
        const float left = std::max(0.0f, 1.0f - share * static_cast<float>(texel & mask) / static_cast<float>(mask));
        const float halfStep = 0.5f * static_cast<float>(mask & -mask);
        result |= static_cast<uint32_t>(static_cast<float>(pixel & mask) * left + halfStep) & mask;
    }
    return static_cast<uint16_t>(result);
}

}  // namespace

CShadeFiller::CShadeFiller(const CTexture& texture, float share)
    : texture(texture), share(share), replaced(g_Raster.SpanFillerPtr) {
    g_Filler = this;
    g_Raster.SpanFillerPtr = [](int32_t first, int32_t end, const EdgeRecord& start) {
        g_Filler->Fill(first, end, start);
    };
}

CShadeFiller::~CShadeFiller() {
    g_Raster.SpanFillerPtr = replaced;
}

void CShadeFiller::Fill(int32_t first, int32_t end, const EdgeRecord& start) const {
    const SpanRegisters& r = g_Raster;
    auto* pixels = reinterpret_cast<uint16_t*>(r.DestRow);
    const auto* depths = reinterpret_cast<const uint32_t*>(r.ZRow);
    for (int32_t x = first; x < end; ++x) {
        const float across = static_cast<float>(x + 1) - start.X;
        const float q = start.Z + across * r.dZdx;
        if (q * kDepthScale >= static_cast<float>(depths[x])) {
            const float u = (start.U + across * r.dUdx) / (q * r.UScale);
            const float v = (start.V + across * r.dVdx) / (q * r.VScale);
            pixels[x] = Darken(pixels[x], Texel(u, v), share);
        }
    }
}

uint16_t CShadeFiller::Texel(float u, float v) const {
    const auto index = [](float at, int size) {
        return std::clamp(TruncateSaturating(at * static_cast<float>(size)), 0, size - 1);
    };
    const int column = index(u, texture.width);
    const int row = index(v, texture.height);
    return texture.IsPaletted() ? texture.palette.RowAs<uint16_t>(0)[texture.RowAs<uint8_t>(row)[column]]
                                : texture.RowAs<uint16_t>(row)[column];
}
