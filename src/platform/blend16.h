// Colours as 16-bit pixels, and laid over others by coverage: the edges of letters and sprites.
#pragma once

#include <cstdint>

namespace plat {

// Coverage runs from 0 (nothing) to 32 (the colour itself): as fine as a 16-bit pixel can show.
constexpr int kFullCoverage = 32;

constexpr uint8_t CoverageOf(unsigned alpha255) {
    return static_cast<uint8_t>((alpha255 * kFullCoverage + 127) / 255);
}

// The pixel of a colour with 8 bits a channel.
constexpr uint16_t Pack16(uint32_t red, uint32_t green, uint32_t blue, bool is555) {
    return static_cast<uint16_t>(is555 ? red >> 3 << 10 | green >> 3 << 5 | blue >> 3
                                       : red >> 3 << 11 | green >> 2 << 5 | blue >> 3);
}

struct Layout565 {
    static constexpr int kRedShift = 11;
    static constexpr int kGreenMask = 0x3F;
    static constexpr uint16_t kMagenta = 0xF81F;
};

struct Layout555 {
    static constexpr int kRedShift = 10;
    static constexpr int kGreenMask = 0x1F;
    static constexpr uint16_t kMagenta = 0x7C1F;
};

// Blends `count` colours over the pixels at `to`; color(i) gives the i-th. Magenta is the key colour of the surfaces
// that are copied over others later: a soft edge over it would stay as a pink fringe, so there a pixel is taken whole
// from half coverage on, and else left alone. Without branches, so that the compiler works on eight pixels at a time.
template <typename Layout, typename Color>
inline void BlendRow16(uint16_t* __restrict to, Color color, const uint8_t* __restrict coverage, int count) {
    for (int i = 0; i < count; ++i) {
        const uint16_t under = to[i];
        const uint16_t over = color(i);
        const int16_t whole = coverage[i] >= kFullCoverage / 2 ? kFullCoverage : 0;
        const int16_t share = under == Layout::kMagenta ? whole : coverage[i];
        const int16_t red = under >> Layout::kRedShift;
        const int16_t green = under >> 5 & Layout::kGreenMask;
        const int16_t blue = under & 0x1F;
        const int16_t addRed = static_cast<int16_t>(((over >> Layout::kRedShift) - red) * share) >> 5;
        const int16_t addGreen = static_cast<int16_t>(((over >> 5 & Layout::kGreenMask) - green) * share) >> 5;
        const int16_t addBlue = static_cast<int16_t>(((over & 0x1F) - blue) * share) >> 5;
        to[i] = static_cast<uint16_t>((red + addRed) << Layout::kRedShift | (green + addGreen) << 5 | (blue + addBlue));
    }
}

template <typename Layout>
void BlendColorRow16(uint16_t* to, uint16_t color, const uint8_t* coverage, int count) {
    BlendRow16<Layout>(
        to, [color](int) { return color; }, coverage, count);
}

template <typename Layout>
void BlendPictureRow16(uint16_t* to, const uint16_t* colors, const uint8_t* coverage, int count) {
    BlendRow16<Layout>(
        to, [colors](int i) { return colors[i]; }, coverage, count);
}

}  // namespace plat
