// The portable fillers without texture colours: flat and shadow spans.

#include <algorithm>

#include "raster/arithmetic.h"
#include "raster/builds.h"
#include "raster/span_registers.h"

namespace {

uint16_t* Pixels(int32_t first) {
    return reinterpret_cast<uint16_t*>(g_Raster.DestRow) + first;
}

uint32_t* Depths(int32_t first) {
    return reinterpret_cast<uint32_t*>(g_Raster.ZRow) + first;
}

}  // namespace

void FillFlat(int32_t first, int32_t end, const EdgeRecord&) {
    std::fill_n(Pixels(first), end - first, static_cast<uint16_t>(g_Raster.FlatColor));
}

void FillFlatZ32(int32_t first, int32_t end, const EdgeRecord& start) {
    const auto colour = static_cast<uint16_t>(g_Raster.FlatColor);
    const auto step = static_cast<uint32_t>(g_Raster.ZStep);
    uint16_t* pixel = Pixels(first);
    uint32_t* depth = Depths(first);
    const double across = double(first + 1) - start.X;
    auto z = static_cast<uint32_t>(TruncateWrapping(start.Z + across * g_Raster.dZdx));
    for (; first < end; first++, pixel++, depth++, z += step) {
        if (z > *depth) {
            *pixel = colour;
            *depth = z;
        }
    }
}

// A pixel lies in shadow when the shadow image, seen from the projector, holds something nearer at its place.
void FillShadow(int32_t first, int32_t end, const EdgeRecord&) {
    const SpanRegisters& g = g_Raster;
    const auto* texels = reinterpret_cast<const uint16_t*>(g.TexPixels);
    const auto colour = static_cast<uint16_t>(g.FlatColor);
    uint16_t* pixel = Pixels(first);
    const uint32_t* depth = Depths(first);
    const float column = static_cast<float>(first);
    float r = column * g.ShadowRdx + g.ShadowRowR;
    float s = column * g.ShadowSdx + g.ShadowRowS;
    float t = column * g.ShadowTdx + g.ShadowRowT;
    for (; first < end; first++, pixel++, depth++) {
        const double w = 1.0 / (*depth * 0x1p-31);
        const float den = static_cast<float>(w * r + g.ShadowRAdd);
        const float sn = static_cast<float>(w * s + g.ShadowSAdd);
        const float tn = static_cast<float>(w * t + g.ShadowTAdd);
        r += g.ShadowRdx;
        s += g.ShadowSdx;
        t += g.ShadowTdx;
        if (!(g.ShadowLowS * den < sn && g.ShadowHighS * den > sn && g.ShadowLowT * den < tn &&
              g.ShadowHighT * den > tn)) {
            continue;
        }
        const double inverse = 1.0 / den;
        const int32_t u = TruncateIndefinite(sn * inverse + g.ShadowOffsetS);
        const int32_t v = TruncateIndefinite(tn * inverse + g.ShadowOffsetT);
        if (!IsInTexture(u, v)) {  // the bounds above are rounded
            continue;
        }
        const uint16_t texel = texels[v * g.TexPitch + u];
        if (texel != 0 && TruncateIndefinite(texel - 32767.0 * inverse) > g.ShadowThreshold) {
            *pixel = colour;
        }
    }
}
