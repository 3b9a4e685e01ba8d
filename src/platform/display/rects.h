// Rectangles whose right and bottom edges lie outside.
#pragma once

#include <algorithm>

#include "platform/types.h"

namespace plat {

// What both have in common; empty, but never turned over, when that is nothing.
inline RECT Intersect(const RECT& a, const RECT& b) {
    const LONG left = std::max(a.left, b.left), top = std::max(a.top, b.top);
    return {left, top, std::max(left, std::min(a.right, b.right)), std::max(top, std::min(a.bottom, b.bottom))};
}

}  // namespace plat
