// Pixels of every width as plain values, for loops that are written once and made for each width.
#pragma once

#include <cstdint>
#include <cstring>

// Three bytes, the lowest first.
class CPixel24 {
public:
    CPixel24() = default;
    explicit CPixel24(uint32_t value)
        : bytes{static_cast<uint8_t>(value), static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value >> 16)} {}
    operator uint32_t() const { return bytes[0] | bytes[1] << 8 | bytes[2] << 16; }

private:
    uint8_t bytes[3];
};

// Calls work(a pixel of that width); false, and no call, for a width that images do not have.
template <class Work>
bool WithPixelType(uint32_t bitsPerPixel, Work work) {
    switch (bitsPerPixel) {
        case 8:
            work(uint8_t{});
            return true;
        case 16:
            work(uint16_t{});
            return true;
        case 24:
            work(CPixel24{});
            return true;
        case 32:
            work(uint32_t{});
            return true;
        default:
            return false;
    }
}

// Eight 16-bit pixels that the processor works on at once. An operator does the same to each of them.
using PixelLanes = uint16_t __attribute__((vector_size(16)));

template <class Lane>
Lane LoadPixels(const uint16_t* pixels) {
    Lane lane;
    std::memcpy(&lane, pixels, sizeof lane);
    return lane;
}

template <class Lane>
void StorePixels(uint16_t* pixels, Lane lane) {
    std::memcpy(pixels, &lane, sizeof lane);
}

// Runs work(column, lane) over a row: with PixelLanes for eight pixels from that column on, then with uint16_t for each
// of the rest. So one formula, written for either type, serves them all.
template <class Work>
void ForRow16(int count, Work work) {
    constexpr int kLanes = sizeof(PixelLanes) / sizeof(uint16_t);
    int x = 0;
    for (; x + kLanes <= count; x += kLanes) {
        work(x, PixelLanes{});
    }
    for (; x < count; ++x) {
        work(x, uint16_t{});
    }
}
