#include "base/fast_sqrt.h"

#include <cmath>

uint16_t g_SqrtTable[4096];
uint16_t g_InvSqrtTable[4096];

namespace {

uint16_t TopMantissaBits(float value) {
    return static_cast<uint16_t>(std::bit_cast<uint32_t>(value) >> 7);
}

[[maybe_unused]] const bool g_Filled = (InitSqrtTables(), true);

}  // namespace

void InitSqrtTables() {
    constexpr uint32_t kHalf = 2048;
    for (uint32_t i = 0; i < 2 * kHalf; ++i) {
        // The index holds the lowest exponent bit, so its upper half stands for the odd exponent of 1 to 2.
        const uint32_t exponent = i < kHalf ? 0x40000000 : 0x3F800000;
        const float root = std::sqrt(std::bit_cast<float>(exponent | (i % kHalf) << 12));
        g_SqrtTable[i] = TopMantissaBits(root);
        g_InvSqrtTable[i] = TopMantissaBits(1.0f / root);
    }
    // 1 / sqrt(1) is the one result outside the exponent of 0.5 to 1: the largest value below it stands in.
    g_InvSqrtTable[kHalf] = 0xFFFF;
}
