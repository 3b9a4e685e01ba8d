#pragma once

#include <cstdint>

// A rectangle of pixels with all four bounds inclusive. Mind the order: it differs from CRect.
struct ViewportRect {
    int32_t top, bottom, right, left;
};
