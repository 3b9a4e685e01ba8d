// How the textured fillers of each build find the texture coordinates along a span.
#pragma once

#include <utility>

#include "raster/arithmetic.h"
#include "raster/fill/span_pen.h"

constexpr int kBlock = 32;  // pixels between two exact perspective points

// Fixed-point coordinates: the top bits are the texel's row in v and its column in u.
constexpr uint32_t FixedPoint(int32_t coordinate) {
    return static_cast<uint32_t>(coordinate) << 6;
}

// u/w, v/w and 1/w at one pixel.
template <class Real>
struct PerspectivePoint {
    Real u, v, q;

    PerspectivePoint operator+(const PerspectivePoint& step) const { return {u + step.u, v + step.v, q + step.q}; }
    PerspectivePoint After(Real pixels) const {
        return {u + pixels * g_Raster.dUdx, v + pixels * g_Raster.dVdx, q + pixels * g_Raster.dZdx};
    }
};

template <Build kBuild>
struct TexturePoint {
    using Real = typename Arithmetic<kBuild>::Real;

    Real u, v;  // exact
    int32_t wholeU, wholeV;

    TexturePoint(const PerspectivePoint<Real>& point, Real q) {
        const Real w = Real{1} / q;
        u = point.u * w;
        v = point.v * w;
        wholeU = Arithmetic<kBuild>::Truncate(u);
        wholeV = Arithmetic<kBuild>::Truncate(v);
    }
};

// 1 / n in single precision, 0 for n = 0.
struct ReciprocalTable {
    float of[kBlock + 1] = {};
    constexpr ReciprocalTable() {
        for (int n = 1; n <= kBlock; n++) {
            of[n] = 1.0f / static_cast<float>(n);
        }
    }
};
inline constexpr ReciprocalTable kReciprocal;

// The step over one pixel of a block whose ends are known.
template <Build kBuild>
uint32_t BlockStep(int32_t from, int32_t to, typename Arithmetic<kBuild>::Real difference) {
    if constexpr (kBuild == Build::kPortable) {
        return FixedPoint(static_cast<int32_t>(static_cast<uint32_t>(to) - static_cast<uint32_t>(from)) >> 5);
    } else if constexpr (kBuild == Build::kMmx) {
        return ((static_cast<uint32_t>(to) >> 5) - (static_cast<uint32_t>(from) >> 5)) << 6;
    } else {
        return FixedPoint(Arithmetic<kBuild>::Truncate(difference) >> 5);
    }
}

// The step over one pixel of the last piece, whose end lies `steps` pixels after its begin.
template <Build kBuild>
uint32_t RestStep(int32_t from, int32_t to, typename Arithmetic<kBuild>::Real exactFrom,
                  typename Arithmetic<kBuild>::Real exactTo, int32_t steps) {
    if constexpr (kBuild == Build::kPortable) {
        const auto difference = static_cast<int32_t>(static_cast<uint32_t>(to) - static_cast<uint32_t>(from));
        return FixedPoint(TruncateWrapping(difference * double{kReciprocal.of[steps]}));
    } else {
        return FixedPoint(
            Arithmetic<kBuild>::Truncate((exactTo - static_cast<float>(exactFrom)) * kReciprocal.of[steps]));
    }
}

// Cuts a span into pieces along which the texture coordinates change evenly. Without perspective that is the whole
// span. With it, blocks of 32 pixels begin at exact points, and the last piece holds what is left: 0 to 31 pixels, in
// the MMX build 1 to 32. The portable build aims it at the pixel after the span, the others at the last pixel.
template <Build kBuild>
class SpanCutter {
public:
    using Real = typename Arithmetic<kBuild>::Real;

    SpanCutter(const PerspectivePoint<Real>& start, int32_t count, bool perspective)
        : at(start), from(start, perspective ? start.q : Real{1}), count(count), perspective(perspective) {}

    SpanPiece Next() {
        const uint32_t u = FixedPoint(from.wholeU);
        const uint32_t v = FixedPoint(from.wholeV);
        if (!perspective) {
            return {std::exchange(count, 0), u, v, static_cast<uint32_t>(g_Raster.UStep),
                    static_cast<uint32_t>(g_Raster.VStep)};
        }
        constexpr int32_t kLongestRest = kBuild == Build::kMmx ? kBlock : kBlock - 1;
        const bool whole = count > kLongestRest;
        const int32_t length = whole ? kBlock : count;
        const int32_t steps = whole || kBuild == Build::kPortable ? length : length - 1;
        at = whole ? at + blockStep : at.After(static_cast<Real>(steps));
        const TexturePoint<kBuild> to(at, at.q);
        const uint32_t uStep = whole ? BlockStep<kBuild>(from.wholeU, to.wholeU, to.u - from.u)
                                     : RestStep<kBuild>(from.wholeU, to.wholeU, from.u, to.u, steps);
        const uint32_t vStep = whole ? BlockStep<kBuild>(from.wholeV, to.wholeV, to.v - from.v)
                                     : RestStep<kBuild>(from.wholeV, to.wholeV, from.v, to.v, steps);
        from = to;
        count -= length;
        return {length, u, v, uStep, vStep};
    }

    bool IsDone() const { return count == 0; }

private:
    // Kept here: the compiler can't know that the pixels written between two pieces leave the registers alone.
    const PerspectivePoint<Real> blockStep{g_Raster.dUdx32, g_Raster.dVdx32, g_Raster.dZdx32};
    PerspectivePoint<Real> at;
    TexturePoint<kBuild> from;
    int32_t count;
    bool perspective;
};

template <Build kBuild, class Pen>
RASTER_INLINE void DrawPieces(Pen& pen, SpanCutter<kBuild> cutter) {
    SpanPiece next = cutter.Next();
    for (bool last = false; !last;) {
        const SpanPiece piece = next;
        last = cutter.IsDone();
        if (!last) {
            next = cutter.Next();  // its division runs while this piece is drawn
        }
        pen.Draw(piece);
    }
}

// The whole filler of a textured mode. Perspective is no part of kMode: the pixels are drawn by the same code with and
// without it, and that code is long.
template <uint32_t kMode, Build kBuild>
RASTER_INLINE void FillTextured(int32_t first, int32_t end, const EdgeRecord& start, bool perspective) {
    using Real = typename Arithmetic<kBuild>::Real;
    const auto truncate = Arithmetic<kBuild>::Truncate;
    const Real across = static_cast<Real>(first + 1) - start.X;  // from the edge to the first pixel's centre
    const PerspectivePoint<Real> at = PerspectivePoint<Real>{start.U, start.V, start.Z}.After(across);
    int32_t z = 0;
    if constexpr (kMode & kModeZTest) {
        // Perspective leaves 1/w unscaled. The processor builds keep only its 24 leading bits.
        const Real q = kBuild == Build::kPortable ? at.q : static_cast<Real>(static_cast<float>(at.q));
        z = truncate(perspective ? q * Real{2147483648.0} : at.q);
    }
    const int32_t shade = kMode & kModeShade ? truncate(start.Shade + across * g_Raster.dShadeDx) : 0;
    SpanPen<kMode, kBuild> pen(first, static_cast<uint32_t>(z), shade);
    DrawPieces(pen, SpanCutter<kBuild>(at, end - first, perspective));
}
