#pragma once

#include <algorithm>
#include <cstdint>

// All four edges belong to the rectangle.
struct CRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;

    constexpr CRect() = default;
    constexpr CRect(int32_t left, int32_t top, int32_t right, int32_t bottom)
        : left(left), top(top), right(right), bottom(bottom) {}
    constexpr bool operator==(const CRect&) const = default;

    constexpr CRect Moved(int32_t dx, int32_t dy) const { return {left + dx, top + dy, right + dx, bottom + dy}; }

    // Becomes what `a` and `b` have in common. False, and no change, when that is nothing.
    constexpr bool Intersect(const CRect& a, const CRect& b) {
        const CRect common(std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                           std::min(a.bottom, b.bottom));
        if (common.left > common.right || common.top > common.bottom) {
            return false;
        }
        *this = common;
        return true;
    }
};
