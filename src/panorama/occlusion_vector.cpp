// Four texels, or four pixels of four rows, at a time. Depths of 0x8000 count as 0x7FFF.
#include <emmintrin.h>

#include <bit>

#include "panorama/occlusion_forms.h"

namespace {

__m128i Load(const void* from) {
    return _mm_loadu_si128(static_cast<const __m128i*>(from));
}

// The high halves of eight depths.
__m128i Packed(const uint32_t* depths) {
    return _mm_packs_epi32(_mm_srli_epi32(Load(depths), 16), _mm_srli_epi32(Load(depths + 4), 16));
}

// Each value in the place of its right neighbour.
__m128i Neighbours(__m128i values) {
    return _mm_srli_epi32(values, 16);
}

// The low halves of eight words.
__m128i LowHalves(__m128i a, __m128i b) {
    const auto widened = [](__m128i words) { return _mm_srai_epi32(_mm_slli_epi32(words, 16), 16); };
    return _mm_packs_epi32(widened(a), widened(b));
}

void Farthest(const CImageBase& face, uint16_t* cells, int32_t size) {
    if (face.width != 4 * size || face.height != 4 * size || size % 4 != 0) {
        kPlainOcclusion.farthest(face, cells, size);
        return;
    }
    for (int32_t y = 0; y < size; ++y) {
        const uint32_t* rows[4];
        for (int row = 0; row < 4; ++row) {
            rows[row] = face.RowAs<uint32_t>(4 * y + row);
        }
        for (int32_t x = 0; x < 4 * size; x += 16, cells += 4) {
            __m128i columns[2];
            for (int half = 0; half < 2; ++half) {
                const int32_t at = x + 8 * half;
                columns[half] = _mm_min_epi16(_mm_min_epi16(Packed(rows[0] + at), Packed(rows[1] + at)),
                                              _mm_min_epi16(Packed(rows[2] + at), Packed(rows[3] + at)));
                columns[half] = _mm_min_epi16(columns[half], Neighbours(columns[half]));
            }
            const __m128i pairs = LowHalves(columns[0], columns[1]);
            const __m128i blocks = _mm_min_epi16(pairs, Neighbours(pairs));
            _mm_storel_epi64(reinterpret_cast<__m128i*>(cells), LowHalves(blocks, blocks));
        }
    }
}

void FirstLevel(const uint16_t* cells, uint32_t* texels, int32_t size) {
    if (size % 8 != 0) {
        kPlainOcclusion.firstLevel(cells, texels, size);
        return;
    }
    const __m128i low = _mm_set1_epi32(0xFFFF);
    for (int32_t y = 0; y < size; y += 2, cells += 2 * size) {
        for (int32_t x = 0; x < size; x += 8, texels += 4) {
            const __m128i upper = Load(cells + x);
            const __m128i lower = Load(cells + x + size);
            const __m128i nearest = _mm_max_epi16(upper, lower);
            const __m128i farthest = _mm_min_epi16(upper, lower);
            const __m128i nearestOfPair = _mm_and_si128(_mm_max_epi16(nearest, Neighbours(nearest)), low);
            const __m128i farthestOfPair = _mm_slli_epi32(_mm_min_epi16(farthest, Neighbours(farthest)), 16);
            const __m128i counted = _mm_andnot_si128(farthestOfPair, _mm_slli_epi32(low, 16));
            _mm_storeu_si128(reinterpret_cast<__m128i*>(texels), _mm_or_si128(nearestOfPair, counted));
        }
    }
}

// Of both halves the larger one counts. Those above begin with 0x8000 and more, so the signs are turned.
void NextLevel(const uint32_t* below, uint32_t* texels, int32_t size) {
    if (size % 8 != 0) {
        kPlainOcclusion.nextLevel(below, texels, size);
        return;
    }
    const __m128i signs = _mm_set1_epi16(INT16_MIN);
    const auto larger = [](__m128i a, __m128i b) { return _mm_max_epi16(a, b); };
    const auto pick = [](__m128i a, __m128i b, bool odd) {
        const __m128 x = _mm_castsi128_ps(a);
        const __m128 y = _mm_castsi128_ps(b);
        return _mm_castps_si128(odd ? _mm_shuffle_ps(x, y, 0xDD) : _mm_shuffle_ps(x, y, 0x88));
    };
    for (int32_t y = 0; y < size; y += 2, below += 2 * size) {
        for (int32_t x = 0; x < size; x += 8, texels += 4) {
            __m128i columns[2];
            for (int half = 0; half < 2; ++half) {
                const uint32_t* at = below + x + 4 * half;
                columns[half] = larger(_mm_xor_si128(Load(at), signs), _mm_xor_si128(Load(at + size), signs));
            }
            const __m128i blocks = larger(pick(columns[0], columns[1], false), pick(columns[0], columns[1], true));
            _mm_storeu_si128(reinterpret_cast<__m128i*>(texels), _mm_xor_si128(blocks, signs));
        }
    }
}

const uint32_t* FindFarther(const uint32_t* row, TexelSpan span, uint16_t depth) {
    // Only the upper halves are compared: they are as large as the farthest depth is small.
    const __m128i wanted = _mm_set1_epi32(0xFFFF - depth - 1);
    int32_t x = span.first;
    for (; x + 4 <= span.last + 1; x += 4) {
        const __m128i farther = _mm_cmpgt_epi32(_mm_srli_epi32(Load(row + x), 16), wanted);
        const int found = _mm_movemask_ps(_mm_castsi128_ps(farther));
        if (found != 0) {
            return row + x + std::countr_zero(static_cast<unsigned>(found));
        }
    }
    return x <= span.last ? kPlainOcclusion.findFarther(row, {x, span.last}, depth) : nullptr;
}

}  // namespace

const OcclusionForm kVectorOcclusion = {Farthest, FirstLevel, NextLevel, FindFarther};
