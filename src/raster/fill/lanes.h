// Eight pixels side by side. The fillers work on eight at a time, whatever the processor: the compiler makes the most
// of its vector registers.
#pragma once

#include <emmintrin.h>

#include <cstdint>
#include <cstring>

#define RASTER_INLINE [[gnu::always_inline]] inline

constexpr int kLanes = 8;

using I16x8 = int16_t __attribute__((vector_size(16)));
using U16x8 = uint16_t __attribute__((vector_size(16)));
using I32x8 = int32_t __attribute__((vector_size(32)));
using U32x8 = uint32_t __attribute__((vector_size(32)));

constexpr I16x8 kLane16 = {0, 1, 2, 3, 4, 5, 6, 7};
constexpr U32x8 kLane32 = {0, 1, 2, 3, 4, 5, 6, 7};

template <class Vector>
RASTER_INLINE Vector Load(const void* from) {
    Vector value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

template <class Vector>
RASTER_INLINE void Store(void* to, const Vector& value) {
    std::memcpy(to, &value, sizeof value);
}

// Eight 32-bit values as 16-bit ones, held within their range. Masks stay masks.
RASTER_INLINE I16x8 Narrow(const I32x8& value) {
    __m128i halves[2];
    std::memcpy(halves, &value, sizeof value);
    return reinterpret_cast<I16x8>(_mm_packs_epi32(halves[0], halves[1]));
}

RASTER_INLINE I32x8 Widen(I16x8 value) {
    return __builtin_convertvector(value, I32x8);
}

RASTER_INLINE bool Any(I16x8 mask) {
    return _mm_movemask_epi8(reinterpret_cast<__m128i>(mask)) != 0;
}

RASTER_INLINE I16x8 Min(I16x8 a, I16x8 b) {
    return a < b ? a : b;
}

RASTER_INLINE I16x8 Max(I16x8 a, I16x8 b) {
    return a > b ? a : b;
}

// The values at eight indices. These leave the vector register in pairs, which is quicker than one by one.
template <class Vector, class Value>
RASTER_INLINE Vector Gather(const Value* from, const U32x8& index) {
    uint64_t pairs[kLanes / 2];
    Store(pairs, index);
    Vector values;
    for (int i = 0; i < kLanes / 2; i++) {
        values[2 * i] = from[static_cast<uint32_t>(pairs[i])];
        values[2 * i + 1] = from[pairs[i] >> 32];
    }
    return values;
}

// A few values, one by one.
template <class Value>
void CopyPixels(const Value* from, Value* to, int32_t count) {
    for (int32_t i = 0; i < count; i++) {
        to[i] = from[i];
    }
}
