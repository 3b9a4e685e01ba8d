#include "panorama/warp_spans.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "raster/fill/span_walk.h"
#include "raster/screen_region.h"

WarpRegisters g_Warp;

namespace {

using F32x8 = float __attribute__((vector_size(32)));

constexpr F32x8 kLaneF = {0, 1, 2, 3, 4, 5, 6, 7};
constexpr float kQuarterDepth = 536870912.0f;  // a quarter of the stored depth of distance 1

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

// Draws a span eight pixels at a time. Pen::Put(to, u, v) writes eight of them; where fewer are left they are drawn in
// a copy.
template <class Pen, class Pixel>
class LanePen {
public:
    RASTER_INLINE explicit LanePen(Pixel* target) : target(target) {}

    RASTER_INLINE void Draw(const SpanPiece& piece) {
        const U32x8 uStep = U32x8{} + piece.uStep;
        const U32x8 vStep = U32x8{} + piece.vStep;
        U32x8 us = piece.u + kLane32 * uStep;
        U32x8 vs = piece.v + kLane32 * vStep;
        // Nearly all pieces are whole blocks. The compiler unrolls the loop whose length it knows.
        if (piece.length == kBlock) {
            DrawEights(kBlock / kLanes, us, vs, uStep, vStep);
            return;
        }
        DrawEights(piece.length / kLanes, us, vs, uStep, vStep);
        if (const int32_t count = piece.length % kLanes; count > 0) {
            Pixel rest[kLanes];
            static_cast<Pen&>(*this).Put(rest, us, vs);
            CopyPixels(rest, target, count);
            target += count;
        }
    }

protected:
    const TexelGrid grid;

private:
    RASTER_INLINE void DrawEights(int32_t count, U32x8& us, U32x8& vs, const U32x8& uStep, const U32x8& vStep) {
        for (int32_t i = 0; i < count; ++i) {
            static_cast<Pen&>(*this).Put(target, us, vs);
            us += uStep * kLanes;
            vs += vStep * kLanes;
            target += kLanes;
        }
    }

    Pixel* target;
};

class ColourPen : public LanePen<ColourPen, uint16_t> {
public:
    RASTER_INLINE ColourPen(int32_t first, float) : LanePen(reinterpret_cast<uint16_t*>(g_Raster.DestRow) + first) {}

    RASTER_INLINE void Put(uint16_t* to, const U32x8& us, const U32x8& vs) const {
        Store(to, Gather<U16x8>(texels, grid.Index(us, vs)));
    }

private:
    const uint16_t* texels = reinterpret_cast<const uint16_t*>(g_Raster.TexPixels);
};

// On the cube around the eye, a point of a face is kCubeDistance before the face's camera and w before the viewer: its
// reciprocal depth has to be multiplied by kCubeDistance / w.
template <class Pixel>
class DepthPen : public LanePen<DepthPen<Pixel>, Pixel> {
public:
    RASTER_INLINE DepthPen(int32_t first, float inverseW)
        : LanePen<DepthPen, Pixel>(reinterpret_cast<Pixel*>(g_Raster.ZRow) + first),
          ratios(kScale * (inverseW + kLaneF * g_Raster.dZdx)),
          ratioStep(kScale * kLanes * g_Raster.dZdx) {}

    RASTER_INLINE void Put(Pixel* to, const U32x8& us, const U32x8& vs) {
        Write(to, HalfDepths(us, vs) * ratios);
        ratios += ratioStep;
    }

private:
    // Depths are halved and come out as a quarter, to fit signed integers. Panoramas begin at the distance 1: up to 60
    // degrees beside the camera's axis the whole depth then fits an unsigned one.
    static constexpr float kScale = kCubeDistance / 2;

    RASTER_INLINE F32x8 HalfDepths(const U32x8& us, const U32x8& vs) const {
        const auto stored = Gather<U32x8>(depths, this->grid.Index(us, vs));
        return __builtin_convertvector(reinterpret_cast<I32x8>(stored >> 1), F32x8);
    }

    RASTER_INLINE static void Write(uint32_t* to, const F32x8& depth) {
        Store(to, reinterpret_cast<U32x8>(__builtin_convertvector(depth, I32x8)) << 2);
    }
    RASTER_INLINE static void Write(uint16_t* to, const F32x8& depth) {
        const F32x8 stored = 65536.0f * (g_Warp.DepthA - g_Warp.DepthB / kQuarterDepth * depth);
        const I32x8 whole = __builtin_convertvector(Clamp(stored, 0, 65535), I32x8);
        Store(to, __builtin_convertvector(whole, U16x8));
    }

    const uint32_t* depths = reinterpret_cast<const uint32_t*>(g_Raster.TexPixels);
    F32x8 ratios;
    float ratioStep;
};

class DepthCopyPen : public LanePen<DepthCopyPen, uint32_t> {
public:
    RASTER_INLINE DepthCopyPen(int32_t first, float) : LanePen(reinterpret_cast<uint32_t*>(g_Raster.ZRow) + first) {}

    RASTER_INLINE void Put(uint32_t* to, const U32x8& us, const U32x8& vs) const {
        Store(to, Gather<U32x8>(depths, grid.Index(us, vs)));
    }

private:
    const uint32_t* depths = reinterpret_cast<const uint32_t*>(g_Raster.TexPixels);
};

// The share of each texel is counted in 256ths, across and down.
class FilterPen : public LanePen<FilterPen, uint16_t> {
public:
    RASTER_INLINE FilterPen(int32_t first, float)
        : LanePen(reinterpret_cast<uint16_t*>(g_Raster.DestRow) + first),
          redShift(std::countr_zero(g_Raster.DestRedMask)),
          greenMask(static_cast<int16_t>(g_Raster.DestGreenMask >> 5)) {}

    RASTER_INLINE void Put(uint16_t* to, const U32x8& us, const U32x8& vs) const {
        // From the middle of a texel to that of the next.
        const U32x8 x = Least(((us & grid.uMask) >> (grid.shift - 8)) - 128, LastPlace(g_Raster.TexWidth));
        const U32x8 y = Least((vs >> (grid.rowShift - 8)) - 128, LastPlace(g_Raster.TexHeight));
        alignas(32) uint32_t index[kLanes];
        Store(index, (y >> 8) * static_cast<uint32_t>(g_Raster.TexPitch) + (x >> 8));
        const U32x8 across = Shares(x & 0xFF);
        const U32x8 down = Shares(y & 0xFF);
        Store(to, _mm_packs_epi32(Mix(index, Half(across, 0), Half(down, 0)),
                                  Mix(index + 4, Half(across, 1), Half(down, 1))));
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

    // Texels with their right neighbours.
    RASTER_INLINE __m128i Pairs(const uint32_t* index, int32_t offset) const {
        int32_t pairs[4];
        for (int i = 0; i < 4; ++i) {
            std::memcpy(&pairs[i], texels + index[i] + offset, sizeof pairs[i]);
        }
        return Load<__m128i>(pairs);
    }

    // Each channel of one row of texels, mixed across.
    RASTER_INLINE static __m128i MixRow(__m128i pairs, int shift, int16_t mask, __m128i across) {
        return _mm_madd_epi16(_mm_and_si128(_mm_srli_epi16(pairs, shift), _mm_set1_epi16(mask)), across);
    }

    // Four pixels, each in the low half of a word, with its top bit repeated above.
    RASTER_INLINE __m128i Mix(const uint32_t* index, __m128i across, __m128i down) const {
        const __m128i upper = Pairs(index, 0);
        const __m128i lower = Pairs(index, g_Raster.TexPitch);
        const struct {
            int shift;
            int16_t mask;
        } channels[] = {{redShift, 0x1F}, {5, greenMask}, {0, 0x1F}};
        __m128i pixels = _mm_setzero_si128();
        for (const auto& [shift, mask] : channels) {
            const __m128i rows = _mm_or_si128(MixRow(upper, shift, mask, across),
                                              _mm_slli_epi32(MixRow(lower, shift, mask, across), 16));
            const __m128i sum = _mm_add_epi32(_mm_madd_epi16(rows, down), _mm_set1_epi32(0x8000));
            pixels = _mm_or_si128(pixels, _mm_slli_epi32(_mm_srli_epi32(sum, 16), shift));
        }
        return _mm_srai_epi32(_mm_slli_epi32(pixels, 16), 16);
    }

    int redShift;
    int16_t greenMask;
    const uint16_t* texels = reinterpret_cast<const uint16_t*>(g_Raster.TexPixels);
};

template <class Pen, Build kBuild>
RASTER_INLINE void FillWith(int32_t first, int32_t end, const EdgeRecord& start) {
    using Real = typename Arithmetic<kBuild>::Real;
    const Real across = static_cast<Real>(first + 1) - start.X;  // from the edge to the first pixel's centre
    const PerspectivePoint<Real> at = PerspectivePoint<Real>{start.U, start.V, start.Z}.After(across);
    Pen pen(first, static_cast<float>(at.q));
    DrawPieces(pen, SpanCutter<kBuild>(at, end - first, true));
}

template <WarpFill kFill, Build kBuild>
RASTER_INLINE void FillFace(int32_t first, int32_t end, const EdgeRecord& start) {
    if constexpr (kFill == WarpFill::kColour) {
        FillWith<ColourPen, kBuild>(first, end, start);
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
    const int32_t row = static_cast<int32_t>(g_Raster.ZRow - g_Raster.ZPixels) / g_Raster.ZPitch;
    uint64_t cells = region.Rows[static_cast<size_t>(row)];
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
