// The inside of a device context: what surfaces fill in and text is drawn by.
#pragma once

#include <cstddef>

#include "platform/gdi.h"

struct PlatDc {
    // The surface's pixels, 16 bits each; null for a context that only measures.
    uint8_t* pixels = nullptr;
    ptrdiff_t pitch = 0;  // bytes from row to row
    int width = 0;
    int height = 0;
    bool is555 = false;  // 5-5-5, else 5-6-5

    HFONT font = nullptr;  // null = the default font
    COLORREF textColor = 0;
    COLORREF backColor = 0xFFFFFF;
    int backMode = OPAQUE;
    bool clipped = false;
    RECT clip = {};  // when clipped
};

namespace plat {
// A new context over the pixels that `target` describes. The surface keeps them where they are until DeleteDc.
HDC CreateDc(const PlatDc& target);
// Lets go of the objects that are selected into it.
void DeleteDc(HDC dc);
}  // namespace plat
