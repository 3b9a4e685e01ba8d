#pragma once

#include <algorithm>
#include <cstdint>

// 0xAARRGGBB.
struct CColor {
    uint32_t value = 0;

    constexpr CColor() = default;
    constexpr explicit CColor(uint32_t argb) : value(argb) {}
    // Channels above 255 count as 255.
    constexpr CColor(uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha)
        : value(Channel(alpha) << 24 | Channel(red) << 16 | Channel(green) << 8 | Channel(blue)) {}
    constexpr bool operator==(const CColor&) const = default;

private:
    static constexpr uint32_t Channel(uint32_t level) { return std::min(level, 255u); }
};
