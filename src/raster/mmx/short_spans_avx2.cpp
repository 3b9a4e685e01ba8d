// Small triangles have short spans, and a span filler spends most of its time on one waiting for its own divisions and
// conversions. Here that work is done first, for many rows and four at a time. The pixels are the span filler's.

#include <immintrin.h>

#include "raster/builds.h"
#include "raster/fill/span_walk.h"

namespace {

constexpr int kBatch = 32;  // rows
constexpr int kTogether = 4;

using F32x4 = float __attribute__((vector_size(16)));
using F64x4 = double __attribute__((vector_size(32)));
using I32x4 = int32_t __attribute__((vector_size(16)));
using U32x4 = uint32_t __attribute__((vector_size(16)));

#define AVX2_INLINE [[gnu::target("avx2")]] RASTER_INLINE

AVX2_INLINE F64x4 Exact(F32x4 value) {
    return _mm256_cvtps_pd(value);
}

AVX2_INLINE F64x4 Exact(I32x4 value) {
    return _mm256_cvtepi32_pd(reinterpret_cast<__m128i>(value));
}

AVX2_INLINE F64x4 InSinglePrecision(F64x4 value) {
    return Exact(_mm256_cvtpd_ps(value));
}

// Like TruncateIndefinite.
AVX2_INLINE U32x4 Truncate(F64x4 value) {
    return reinterpret_cast<U32x4>(_mm256_cvttpd_epi32(value));
}

AVX2_INLINE U32x4 FixedPoints(F64x4 coordinates) {
    return Truncate(coordinates) << 6;
}

AVX2_INLINE I32x4 ColumnInViewport(F32x4 x) {
    const F32x4 left = F32x4{} + static_cast<float>(g_Raster.ClipLeft);
    const F32x4 right = F32x4{} + static_cast<float>(g_Raster.ClipRight);
    x = x > left ? x : left;
    return __builtin_convertvector(x < right ? x : right, I32x4);
}

// The edges' values on each row of a batch.
struct EdgeRows {
    float x[kBatch], z[kBatch], u[kBatch], v[kBatch], shade[kBatch], endX[kBatch];

    // Moves the edges on.
    template <bool kShaded>
    RASTER_INLINE void Walk(EdgeRecord& start, EdgeRecord& end, int rows) {
        for (int row = 0; row < rows; row++) {
            x[row] = std::exchange(start.X, start.X + start.dXdy);
            z[row] = std::exchange(start.Z, start.Z + start.dZdy);
            u[row] = std::exchange(start.U, start.U + start.dUdy);
            v[row] = std::exchange(start.V, start.V + start.dVdy);
            if constexpr (kShaded) {
                shade[row] = std::exchange(start.Shade, start.Shade + start.dShadedy);
            }
            endX[row] = std::exchange(end.X, end.X + end.dXdy);
        }
    }

    EdgeRecord Start(int row) const {
        EdgeRecord edge{};
        edge.X = x[row];
        edge.Z = z[row];
        edge.U = u[row];
        edge.V = v[row];
        edge.Shade = shade[row];
        return edge;
    }
};

// The span of each row as one piece, which it is up to kBlock pixels.
struct SpanRows {
    int32_t first[kBatch], length[kBatch], shade[kBatch];
    uint32_t z[kBatch], u[kBatch], v[kBatch], uStep[kBatch], vStep[kBatch];

    // The sums of FillTextured and SpanCutter, for the four rows from `row` on.
    template <uint32_t kMode>
    AVX2_INLINE void Cut(const EdgeRows& edges, int row) {
        const SpanRegisters& r = g_Raster;
        const F32x4 x = Load<F32x4>(edges.x + row);
        const I32x4 firsts = ColumnInViewport(x);
        const I32x4 lengths = ColumnInViewport(Load<F32x4>(edges.endX + row)) - firsts;
        Store(first + row, firsts);
        Store(length + row, lengths);

        const F64x4 across = Exact(firsts + 1) - Exact(x);
        const F64x4 atU = Exact(Load<F32x4>(edges.u + row)) + across * double{r.dUdx};
        const F64x4 atV = Exact(Load<F32x4>(edges.v + row)) + across * double{r.dVdx};
        const F64x4 atQ = Exact(Load<F32x4>(edges.z + row)) + across * double{r.dZdx};
        if constexpr (kMode & kModeShade) {
            Store(shade + row, Truncate(Exact(Load<F32x4>(edges.shade + row)) + across * double{r.dShadeDx}));
        }
        if constexpr (kMode & kModePerspective) {
            const I32x4 steps = lengths - 1;
            const F64x4 perStep = Exact(steps > 0 ? 1.0f / __builtin_convertvector(steps, F32x4) : F32x4{});
            const F64x4 fromW = 1.0 / atQ;
            const F64x4 toW = 1.0 / (atQ + Exact(steps) * double{r.dZdx});
            const F64x4 toU = (atU + Exact(steps) * double{r.dUdx}) * toW;
            const F64x4 toV = (atV + Exact(steps) * double{r.dVdx}) * toW;
            Store(z + row, Truncate(InSinglePrecision(atQ) * 2147483648.0));
            Store(u + row, FixedPoints(atU * fromW));
            Store(v + row, FixedPoints(atV * fromW));
            Store(uStep + row, FixedPoints((toU - InSinglePrecision(atU * fromW)) * perStep));
            Store(vStep + row, FixedPoints((toV - InSinglePrecision(atV * fromW)) * perStep));
        } else {
            Store(z + row, Truncate(atQ));
            Store(u + row, FixedPoints(atU));
            Store(v + row, FixedPoints(atV));
            Store(uStep + row, I32x4{} + r.UStep);
            Store(vStep + row, I32x4{} + r.VStep);
        }
    }
};

template <uint32_t kMode>
[[gnu::target("avx2")]] void FillRows(EdgeRecord& start, EdgeRecord& end, int32_t rows) {
    SpanRegisters& r = g_Raster;
    static EdgeRows edges;  // so that the rows behind the last hold numbers, too
    SpanRows spans;
    for (; rows > 0; rows -= kBatch) {
        const int count = std::min(rows, kBatch);
        edges.Walk<(kMode & kModeShade) != 0>(start, end, count);
        for (int row = 0; row < count; row += kTogether) {
            spans.Cut<kMode>(edges, row);
        }
        for (int row = 0; row < count; row++, r.DestRow += r.DestPitch, r.ZRow += r.ZPitch) {
            const int32_t first = spans.first[row];
            const int32_t length = spans.length[row];
            if (length <= 0) {
                continue;
            }
            if (length > kBlock || first + length + kLanes > r.ClipRight) {
                r.SpanFillerPtr(first, first + length, edges.Start(row));
                continue;
            }
            SpanPen<kMode, Build::kMmx> pen(first, spans.z[row], kMode & kModeShade ? spans.shade[row] : 0);
            pen.DrawShort({length, spans.u[row], spans.v[row], spans.uStep[row], spans.vStep[row]});
        }
    }
}

template <uint32_t kMode>
constexpr RowsFiller RowsFillerOf() {
    if constexpr ((kMode & kModeZTest) && !(kMode & kModeBlends)) {
        return FillRows<kMode>;
    }
    return nullptr;
}

}  // namespace

const std::array<RowsFiller, kProcessorTexturedRows>& MmxRowsFillersAvx2() {
    static constexpr auto fillers = []<size_t... kRow>(std::index_sequence<kRow...>) {
        return std::array{RowsFillerOf<ProcessorTexturedModes()[kRow]>()...};
    }
    (std::make_index_sequence<kProcessorTexturedRows>());
    return fillers;
}
