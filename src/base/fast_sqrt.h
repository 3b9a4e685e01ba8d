// Square roots by table: 16 significant bits from the lowest exponent bit and the top 11 mantissa bits.
#pragma once

#include <bit>
#include <cstdint>

#include "base/vector.h"

// The top 16 mantissa bits of each result. Entries 0 to 2047 serve the range 2 to 4, the others 1 to 2.
extern uint16_t g_SqrtTable[4096];
extern uint16_t g_InvSqrtTable[4096];

// Fills both tables. Runs by itself before main.
void InitSqrtTables();

// The root of x, 0 for 0. x must not be negative.
inline float FastSqrt(float x) {
    if (x == 0.0f) {
        return 0.0f;
    }
    const uint32_t bits = std::bit_cast<uint32_t>(x);
    const uint32_t exponent = ((bits + 0x3F800000) >> 1) & 0x7F800000;
    return std::bit_cast<float>(exponent | uint32_t{g_SqrtTable[(bits >> 12) & 0xFFF]} << 7);
}

// 1 / the root of x, 0 for 0. x must not be negative.
inline float FastInvSqrt(float x) {
    if (x == 0.0f) {
        return 0.0f;
    }
    const uint32_t bits = std::bit_cast<uint32_t>(x);
    const uint32_t exponent = (0x5F000000 - ((bits >> 23) << 22)) & 0xFF800000;
    return std::bit_cast<float>(exponent | uint32_t{g_InvSqrtTable[(bits >> 12) & 0xFFF]} << 7);
}

// The zero vector stays zero.
inline CVector3 FastNormalize(const CVector3& v) {
    return v * FastInvSqrt(v.LengthSquared());
}
