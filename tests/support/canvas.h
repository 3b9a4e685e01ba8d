// A 5-6-5 picture with a device context on it, to see what was drawn.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "platform/text/gdi_dc.h"

class Canvas {
public:
    static constexpr uint16_t kMagenta = 0xF81F;

    Canvas(int width, int height, uint16_t background = 0)
        : width(width), height(height), background(background), pixels(size_t(width) * height, background) {
        PlatDc target;
        target.pixels = reinterpret_cast<uint8_t*>(pixels.data());
        target.pitch = width * ptrdiff_t{2};
        target.width = width;
        target.height = height;
        target.backMode = TRANSPARENT;
        target.textColor = 0xFFFFFF;
        dc = plat::CreateDc(target);
    }
    ~Canvas() { plat::DeleteDc(dc); }
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    uint16_t At(int x, int y) const { return pixels[size_t(y) * width + x]; }

    // The smallest rectangle around all that differs from the background; empty = {width, height, 0, 0}.
    RECT Drawn() const {
        RECT drawn = {width, height, 0, 0};
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                if (At(x, y) != background) {
                    drawn = {std::min(drawn.left, x), std::min(drawn.top, y), std::max(drawn.right, x + 1),
                             std::max(drawn.bottom, y + 1)};
                }
            }
        }
        return drawn;
    }

    const int width, height;
    const uint16_t background;
    std::vector<uint16_t> pixels;
    HDC dc;
};
