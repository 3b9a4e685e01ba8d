// The fillers of the depth-only rows, and the processor builds' fillers of the shadow rows.

#include <algorithm>
#include <limits>

#include "raster/arithmetic.h"
#include "raster/builds.h"
#include "raster/span_registers.h"

namespace {

struct SseArithmetic {
    using Real = float;
    static int32_t Truncate(float value) { return TruncateIndefinite(value); }
};

// The entry keeps the upper bits of a 32-bit depth.
template <class Entry, Build kBuild>
void FillDepth(int32_t first, int32_t end, const EdgeRecord& start) {
    using Real = typename Arithmetic<kBuild>::Real;
    constexpr int kShift = 32 - std::numeric_limits<Entry>::digits;
    const Real across = static_cast<Real>(first + 1) - start.X;
    const auto step = static_cast<uint32_t>(g_Raster.ZStep);
    auto z = static_cast<uint32_t>(Arithmetic<kBuild>::Truncate(start.Z + across * g_Raster.dZdx));
    Entry* depth = reinterpret_cast<Entry*>(g_Raster.ZRow) + first;
    for (; first < end; first++, depth++, z += step) {
        *depth = std::max(*depth, static_cast<Entry>(z >> kShift));
    }
}

// Carries each pixel into the shadow image and marks it when something nearer to the projector stands there.
template <class Numbers>
void FillShadowed(int32_t first, int32_t end) {
    using Real = typename Numbers::Real;
    const SpanRegisters& g = g_Raster;
    const auto colour = static_cast<uint16_t>(g.FlatColor);
    uint16_t* pixel = reinterpret_cast<uint16_t*>(g.DestRow) + first;
    const auto* depth = reinterpret_cast<const int32_t*>(g.ZRow) + first;
    const float column = static_cast<float>(first);
    float r = g.ShadowRowR + g.ShadowRdx * column;
    float s = g.ShadowRowS + g.ShadowSdx * column;
    float t = g.ShadowRowT + g.ShadowTdx * column;
    for (; first < end; first++, pixel++, depth++) {
        if (*depth != 0) {  // else nothing was drawn here
            const Real distance = Real{2147483520.0} / static_cast<Real>(*depth);
            const Real nearness = 1 / (g.ShadowRAdd + r * distance);
            const int32_t u = Numbers::Truncate((g.ShadowSAdd + s * distance) * nearness + g.ShadowOffsetS);
            const int32_t v = Numbers::Truncate((g.ShadowTAdd + t * distance) * nearness + g.ShadowOffsetT);
            if (IsInTexture(u, v)) {
                const auto* row = reinterpret_cast<const uint16_t*>(g.TexPixels + (ptrdiff_t{v} << g.TexPitchLog2));
                const int64_t nearer = int64_t{row[u]} - Numbers::Truncate(32767 * nearness);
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

void FillZ32(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint32_t, Build::kPortable>(first, end, start);
}

void FillZ16(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint16_t, Build::kPortable>(first, end, start);
}

void FillZ32Mmx(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint32_t, Build::kMmx>(first, end, start);
}

void FillZ16Mmx(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint16_t, Build::kMmx>(first, end, start);
}

void FillZ32K63d(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint32_t, Build::kK63d>(first, end, start);
}

void FillZ16K63d(int32_t first, int32_t end, const EdgeRecord& start) {
    FillDepth<uint16_t, Build::kK63d>(first, end, start);
}

void FillShadowPentium2(int32_t first, int32_t end, const EdgeRecord&) {
    FillShadowed<Arithmetic<Build::kMmx>>(first, end);
}

// In single precision, but with exact quotients: the estimates of processors differ from maker to maker.
void FillShadowSse(int32_t first, int32_t end, const EdgeRecord&) {
    FillShadowed<SseArithmetic>(first, end);
}

void FillShadowK63d(int32_t first, int32_t end, const EdgeRecord&) {
    FillShadowed<Arithmetic<Build::kK63d>>(first, end);
}
