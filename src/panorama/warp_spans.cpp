#include "panorama/warp_spans.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "raster/fill/span_walk.h"
#include "raster/screen_region.h"
#include "raster/span_modes.h"

WarpRegisters g_Warp;

namespace {

using F32x8 = float __attribute__((vector_size(32)));

constexpr F32x8 kLaneF = {0, 1, 2, 3, 4, 5, 6, 7};
constexpr float kDepthOne = 2147483648.0f;      // the stored depth of distance 1
constexpr float kLargestDepth = 2147483520.0f;  // below it, and exact in a float

RASTER_INLINE F32x8 Clamp(const F32x8& value, float low, float high) {
    const F32x8 above = value > low ? value : F32x8{} + low;
    return above < high ? above : F32x8{} + high;
}

// How texture coordinates stand in a pen's words: see SpanRegisters.
struct TexelGrid {
    uint32_t uMask = g_Raster.TexUMask;
    uint32_t vMask = g_Raster.TexVMask;
    uint32_t shift = g_Raster.TexShift;
    uint32_t rowShift = static_cast<uint32_t>(std::countr_zero(g_Raster.TexVMask));

    RASTER_INLINE U32x8 Index(const U32x8& u, const U32x8& v) const { return ((u & uMask) | (v & vMask)) >> shift; }
};

// Calls draw(target, u, v, done) for each eight pixels of a piece. Where fewer are left they are drawn in a copy.
template <class Pixel, class Draw>
RASTER_INLINE void ForEachLanes(Pixel*& target, const SpanPiece& piece, Draw draw) {
    U32x8 us = piece.u + kLane32 * piece.uStep;
    U32x8 vs = piece.v + kLane32 * piece.vStep;
    int32_t done = 0;
    for (; done + kLanes <= piece.length; done += kLanes) {
        draw(target + done, us, vs, done);
        us += piece.uStep * kLanes;
        vs += piece.vStep * kLanes;
    }
    if (done < piece.length) {
        Pixel rest[kLanes];
        draw(rest, us, vs, done);
        CopyPixels(rest, target + done, piece.length - done);
    }
    target += piece.length;
}

template <class Pixel>
class DepthPen {
public:
    RASTER_INLINE explicit DepthPen(int32_t first) : target(reinterpret_cast<Pixel*>(g_Raster.ZRow) + first) {}

    RASTER_INLINE void Draw(const SpanPiece& piece) {
        // Along a row of the screen the ratio of the two depths changes evenly.
        const auto length = static_cast<uint32_t>(piece.length);
        const float from = ViewRatio(piece.u, piece.v);
        const float to = ViewRatio(piece.u + length * piece.uStep, piece.v + length * piece.vStep);
        const float step = (to - from) / static_cast<float>(length);
        ForEachLanes(
            target,
            piece, [&](Pixel * to, const U32x8& us, const U32x8& vs, int32_t done) __attribute__((always_inline)) {
                const F32x8 ratio = from + step * (kLaneF + static_cast<float>(done));
                Put(to, FaceDepths(us, vs) * ratio);
            });
    }

private:
    // What a face's reciprocal depth has to be multiplied by.
    RASTER_INLINE float ViewRatio(uint32_t u, uint32_t v) const {
        const float column = static_cast<float>(u >> (grid.shift - 8)) * (1.0f / 256);
        const float row = static_cast<float>(v >> (grid.rowShift - 8)) * (1.0f / 256);
        return 1.0f / (g_Warp.FaceRatio0 + column * g_Warp.FaceRatioU + row * g_Warp.FaceRatioV);
    }

    RASTER_INLINE F32x8 FaceDepths(const U32x8& us, const U32x8& vs) const {
        alignas(32) uint32_t index[kLanes];
        Store(index, grid.Index(us, vs));
        const I32x8 halved = {Half(index[0]), Half(index[1]), Half(index[2]), Half(index[3]),
                              Half(index[4]), Half(index[5]), Half(index[6]), Half(index[7])};
        return __builtin_convertvector(halved, F32x8) * 2.0f;
    }
    RASTER_INLINE int32_t Half(uint32_t index) const { return static_cast<int32_t>(depths[index] >> 1); }

    RASTER_INLINE static void Put(uint32_t* to, const F32x8& depth) {
        Store(to, __builtin_convertvector(Clamp(depth, 0, kLargestDepth), I32x8));
    }
    RASTER_INLINE static void Put(uint16_t* to, const F32x8& depth) {
        const F32x8 stored = 65536.0f * (g_Warp.DepthA - g_Warp.DepthB / kDepthOne * depth);
        const I32x8 whole = __builtin_convertvector(Clamp(stored, 0, 65535), I32x8);
        Store(to, __builtin_convertvector(whole, U16x8));
    }

    Pixel* target;
    TexelGrid grid;
    const uint32_t* depths = reinterpret_cast<const uint32_t*>(g_Raster.TexPixels);
};

class DepthCopyPen {
public:
    RASTER_INLINE explicit DepthCopyPen(int32_t first) : target(reinterpret_cast<uint32_t*>(g_Raster.ZRow) + first) {}

    RASTER_INLINE void Draw(const SpanPiece& piece) {
        const auto* depths = reinterpret_cast<const uint32_t*>(g_Raster.TexPixels);
        ForEachLanes(
            target,
            piece, [&](uint32_t * to, const U32x8& us, const U32x8& vs, int32_t) __attribute__((always_inline)) {
                alignas(32) uint32_t index[kLanes];
                Store(index, grid.Index(us, vs));
                for (int lane = 0; lane < kLanes; ++lane) {
                    to[lane] = depths[index[lane]];
                }
            });
    }

private:
    uint32_t* target;
    TexelGrid grid;
};

// The share of each texel is counted in 256ths, across and down.
class FilterPen {
public:
    RASTER_INLINE explicit FilterPen(int32_t first)
        : target(reinterpret_cast<uint16_t*>(g_Raster.DestRow) + first),
          redShift(std::countr_zero(g_Raster.DestRedMask)),
          greenMask(static_cast<int16_t>(g_Raster.DestGreenMask >> 5)) {}

    RASTER_INLINE void Draw(const SpanPiece& piece) {
        ForEachLanes(
            target,
            piece, [&](uint16_t * to, const U32x8& us, const U32x8& vs, int32_t) __attribute__((always_inline)) {
                // At the last column and row the neighbour gets next to nothing, but must be there.
                const U32x8 x = Least((us & grid.uMask) >> (grid.shift - 8), LastPlace(g_Raster.TexWidth));
                const U32x8 y = Least(vs >> (grid.rowShift - 8), LastPlace(g_Raster.TexHeight));
                alignas(32) uint32_t index[kLanes];
                Store(index, (y >> 8) * static_cast<uint32_t>(g_Raster.TexPitch) + (x >> 8));
                const U32x8 across = Shares(x & 0xFF);
                const U32x8 down = Shares(y & 0xFF);
                __m128i halves[2];
                for (int half = 0; half < 2; ++half) {
                    halves[half] = Mix(index + 4 * half, Half(across, half), Half(down, half));
                }
                Store(to, _mm_packs_epi32(halves[0], halves[1]));
            });
    }

private:
    RASTER_INLINE static U32x8 Least(const U32x8& a, uint32_t b) { return a < b ? a : U32x8{} + b; }
    static uint32_t LastPlace(int32_t texels) { return static_cast<uint32_t>(texels - 1) * 256 - 1; }
    // Of the first texel in the low half of each word, of the second in the high half.
    RASTER_INLINE static U32x8 Shares(const U32x8& second) { return (256 - second) | second << 16; }
    RASTER_INLINE static __m128i Half(const U32x8& value, int half) {
        __m128i halves[2];
        std::memcpy(halves, &value, sizeof value);
        return halves[half];
    }

    // A texel and its right neighbour.
    RASTER_INLINE int32_t Pair(uint32_t index) const {
        int32_t pair;
        std::memcpy(&pair, texels + index, sizeof pair);
        return pair;
    }
    RASTER_INLINE __m128i Pairs(const uint32_t* index, uint32_t offset) const {
        return _mm_setr_epi32(Pair(index[0] + offset), Pair(index[1] + offset), Pair(index[2] + offset),
                              Pair(index[3] + offset));
    }

    // Four pixels, each in the low half of a word, with its top bit repeated above.
    RASTER_INLINE __m128i Mix(const uint32_t* index, __m128i across, __m128i down) const {
        const __m128i upper = Pairs(index, 0);
        const __m128i lower = Pairs(index, static_cast<uint32_t>(g_Raster.TexPitch));
        const auto channel = [&](int shift, int16_t mask) __attribute__((always_inline)) {
            const auto row = [&](__m128i pairs) __attribute__((always_inline)) {
                return _mm_madd_epi16(_mm_and_si128(_mm_srli_epi16(pairs, shift), _mm_set1_epi16(mask)), across);
            };
            const __m128i both = _mm_or_si128(row(upper), _mm_slli_epi32(row(lower), 16));
            return _mm_srli_epi32(_mm_add_epi32(_mm_madd_epi16(both, down), _mm_set1_epi32(0x8000)), 16);
        };
        const __m128i red = _mm_slli_epi32(channel(redShift, 0x1F), redShift);
        const __m128i green = _mm_slli_epi32(channel(5, greenMask), 5);
        const __m128i pixels = _mm_or_si128(_mm_or_si128(red, green), channel(0, 0x1F));
        return _mm_srai_epi32(_mm_slli_epi32(pixels, 16), 16);
    }

    uint16_t* target;
    int redShift;
    int16_t greenMask;
    TexelGrid grid;
    const uint16_t* texels = reinterpret_cast<const uint16_t*>(g_Raster.TexPixels);
};

template <class Pen, Build kBuild>
RASTER_INLINE void FillWith(int32_t first, int32_t end, const EdgeRecord& start) {
    using Real = typename Arithmetic<kBuild>::Real;
    const Real across = static_cast<Real>(first + 1) - start.X;  // from the edge to the first pixel's centre
    Pen pen(first);
    DrawPerspective<kBuild>(pen, PerspectivePoint<Real>{start.U, start.V, start.Z}.After(across), end - first);
}

template <WarpFill kFill, Build kBuild>
RASTER_INLINE void FillFace(int32_t first, int32_t end, const EdgeRecord& start) {
    if constexpr (kFill == WarpFill::kColour) {
        FillTextured<kTexture16.perspective, kBuild>(first, end, start);
    } else if constexpr (kFill == WarpFill::kFiltered) {
        FillWith<FilterPen, kBuild>(first, end, start);
    } else if constexpr (kFill == WarpFill::kDepth32) {
        FillWith<DepthPen<uint32_t>, kBuild>(first, end, start);
    } else if constexpr (kFill == WarpFill::kDepth16) {
        FillWith<DepthPen<uint16_t>, kBuild>(first, end, start);
    } else {
        FillWith<DepthCopyPen, kBuild>(first, end, start);
    }
}

template <WarpFill kFill>
void FillPortable(int32_t first, int32_t end, const EdgeRecord& start) {
    FillFace<kFill, Build::kPortable>(first, end, start);
}

template <WarpFill kFill>
void FillVector(int32_t first, int32_t end, const EdgeRecord& start) {
    FillFace<kFill, Build::kMmx>(first, end, start);
}

template <WarpFill kFill>
[[gnu::target("avx2")]] void FillAvx2(int32_t first, int32_t end, const EdgeRecord& start) {
    FillFace<kFill, Build::kMmx>(first, end, start);
}

template <WarpFill kFill>
SpanFiller Choose(bool portable) {
    static const bool hasAvx2 = __builtin_cpu_supports("avx2");
    return portable ? FillPortable<kFill> : hasAvx2 ? FillAvx2<kFill> : FillVector<kFill>;
}

// Takes the place of a span filler: hands on the parts of the span that lie in marked cells.
SpanFiller g_FillCells;

void FillMarkedCells(int32_t first, int32_t end, const EdgeRecord& start) {
    const CScreenRegion& region = *g_Warp.Region;
    const int shift = std::countr_zero(region.CellWidth);
    uint64_t cells = region.Rows[static_cast<size_t>((g_Raster.ZRow - g_Raster.ZPixels) / g_Raster.ZPitch)];
    for (int cell = 0; cells != 0;) {
        const int gap = std::countl_zero(cells);
        const int marked = std::countl_one(cells << gap);
        const int32_t from = std::max(first, (cell + gap) << shift);
        cell += gap + marked;
        const int32_t to = std::min(end, cell << shift);
        if (from < to) {
            g_FillCells(from, to, start);
        }
        cells = gap + marked < 64 ? cells << (gap + marked) : 0;
    }
}

}  // namespace

SpanFiller WarpFillerFor(WarpFill fill, bool portable) {
    switch (fill) {
        case WarpFill::kColour:
            return Choose<WarpFill::kColour>(portable);
        case WarpFill::kFiltered:
            return Choose<WarpFill::kFiltered>(portable);
        case WarpFill::kDepth32:
            return Choose<WarpFill::kDepth32>(portable);
        case WarpFill::kDepth16:
            return Choose<WarpFill::kDepth16>(portable);
        case WarpFill::kDepthCopy:
            return Choose<WarpFill::kDepthCopy>(portable);
    }
    return nullptr;
}

void WalkMarkedCells(EdgeRecord* start, EdgeRecord* end, int32_t partEnd) {
    g_FillCells = std::exchange(g_Raster.SpanFillerPtr, FillMarkedCells);
    g_Warp.WholeRows(start, end, partEnd);
    g_Raster.SpanFillerPtr = g_FillCells;
}
