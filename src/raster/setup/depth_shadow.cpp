// The processor builds' fillers of depth-only and shadow rows.

#include <algorithm>
#include <limits>

#include "raster/builds.h"
#include "raster/span_registers.h"

namespace {

struct DoubleArithmetic {
    using Real = double;
    static int32_t Truncate(double value) { return TruncateIndefinite(value); }
};

struct SingleArithmetic {
    using Real = float;
    static int32_t Truncate(float value) { return TruncateIndefinite(value); }
};

struct SaturatingArithmetic {
    using Real = float;
    static int32_t Truncate(float value) { return TruncateSaturating(value); }
};

// The entry keeps the upper bits of a 32-bit depth.
template <class Entry, class Arithmetic>
void FillDepth(int32_t first, int32_t end, const EdgeRecord& start) {
    using Real = typename Arithmetic::Real;
    constexpr int kShift = 32 - std::numeric_limits<Entry>::digits;
    const Real across = static_cast<Real>(first + 1) - start.X;
    const auto step = static_cast<uint32_t>(g_Raster.ZStep);
    auto z = static_cast<uint32_t>(Arithmetic::Truncate(start.Z + across * g_Raster.dZdx));
    Entry* depth = reinterpret_cast<Entry*>(g_Raster.ZRow) + first;
    for (; first < end; first++, depth++, z += step) {
        *depth = std::max(*depth, static_cast<Entry>(z >> kShift));
    }
}

// Carries each pixel into the shadow image and marks it when something nearer to the projector stands there.
template <class Arithmetic>
void FillShadowed(int32_t first, int32_t end) {
    using Real = typename Arithmetic::Real;
    const SpanRegisters& g = g_Raster;
    const auto colour = static_cast<uint16_t>(g.FlatColor);
    uint16_t* pixel = reinterpret_cast<uint16_t*>(g.DestRow) + first;
    const auto* depth = reinterpret_cast<const int32_t*>(g.ZRow) + first;
    const float column = static_cast<float>(first);
    float r = g.ShadowRowR + g.ShadowRdx * column;
    float s = g.ShadowRowS + g.ShadowSdx * column;
    float t = g.ShadowRowT + g.ShadowTdx * column;
    for (; first < end; first++, pixel++, depth++) {
        if (*depth != 0) {  // nothing was drawn here
            const Real distance = Real{2147483520.0} / static_cast<Real>(*depth);
            const Real nearness = 1 / (g.ShadowRAdd + r * distance);
            const int32_t u = Arithmetic::Truncate((g.ShadowSAdd + s * distance) * nearness + g.ShadowOffsetS);
            const int32_t v = Arithmetic::Truncate((g.ShadowTAdd + t * distance) * nearness + g.ShadowOffsetT);
            if (IsInTexture(u, v)) {
                const auto* row = reinterpret_cast<const uint16_t*>(g.TexPixels + (ptrdiff_t{v} << g.TexPitchLog2));
                const int64_t nearer = int64_t{row[u]} - Arithmetic::Truncate(32767 * nearness);
                if (nearer > g.ShadowThreshold) {
                    *pixel = colour;
                }
            }
        }
        r += g.ShadowRdx;
        s += g.ShadowSdx;
        t += g.ShadowTdx;
    }
}

}  // namespace

void FillZ32Mmx(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint32_t, DoubleArithmetic>(first, end, start);
}

void FillZ16Mmx(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint16_t, DoubleArithmetic>(first, end, start);
}

void FillZ32K63d(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint32_t, SaturatingArithmetic>(first, end, start);
}

void FillZ16K63d(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint16_t, SaturatingArithmetic>(first, end, start);
}

void FillShadowPentium2(int32_t first, int32_t end, const EdgeRecord&) {
    FillShadowed<DoubleArithmetic>(first, end);
}

// In single precision, but with exact quotients: the estimates of processors differ from maker to maker.
void FillShadowSse(int32_t first, int32_t end, const EdgeRecord&) {
    FillShadowed<SingleArithmetic>(first, end);
}

void FillShadowK63d(int32_t first, int32_t end, const EdgeRecord&) {
    FillShadowed<SaturatingArithmetic>(first, end);
}
