// What the builds calculate with. They differ in precision and in what values out of range become.
#pragma once

#include <emmintrin.h>

#include <cstdint>

// Conversions toward zero. They differ in what a value outside the 32-bit range becomes, and a plain cast of such a
// value is undefined.
inline int32_t TruncateWrapping(double value) {
    return static_cast<int32_t>(_mm_cvttsd_si64(_mm_set_sd(value)));  // the low 32 bits
}
inline int32_t TruncateIndefinite(double value) {
    return _mm_cvttsd_si32(_mm_set_sd(value));  // 0x80000000
}
inline int32_t TruncateSaturating(float value) {
    return value >= 2147483648.0f ? INT32_MAX : _mm_cvttss_si32(_mm_set_ss(value));  // the nearest bound
}

// The Pentium II build calculates like the MMX build.
enum class Build { kPortable, kMmx, kK63d };

template <Build kBuild>
struct Arithmetic;

template <>
struct Arithmetic<Build::kPortable> {
    using Real = double;
    static int32_t Truncate(double value) { return TruncateWrapping(value); }
};

template <>
struct Arithmetic<Build::kMmx> {
    using Real = double;
    static int32_t Truncate(double value) { return TruncateIndefinite(value); }
};

template <>
struct Arithmetic<Build::kK63d> {
    using Real = float;
    static int32_t Truncate(float value) { return TruncateSaturating(value); }
};
