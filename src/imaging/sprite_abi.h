// What passes between the program and a sprite module ("spr_p5.dll", "spr_p6.dll").
#pragma once

#include <cstdint>

// The screen's pixels as the module needs them. Bytes between the channel widths are 0.
struct SprScreenInfo {
    uint8_t mode;  // one of kSprMode...
    uint8_t pad0;
    uint8_t redBits;
    uint8_t pad1;
    uint8_t greenBits;
    uint8_t pad2;
    uint8_t blueBits;
};
static_assert(sizeof(SprScreenInfo) == 7);

constexpr uint8_t kSprMode565 = 0;
constexpr uint8_t kSprMode555 = 1;
constexpr uint8_t kSprMode32 = 2;

// Where a sprite is drawn: the image's first pixel, its pitch in pixels and the inclusive clip rectangle.
struct SprDestination {
    void* pixels;
    int32_t pitch;
    int32_t top, bottom, left, right;
};

// As x and y: the sprite has no position, each frame stands at its own place.
constexpr int32_t kSprNoPosition = INT32_MIN;

// The flag word that begins the body of a sprite file: conversions that the loader asks the module for.
constexpr uint32_t kSprConvPal32 = 0x04;
constexpr uint32_t kSprConvPal16 = 0x08;
constexpr uint32_t kSprConv32To64 = 0x80;

extern "C" {
using SprInitFn = int8_t(const char* processor, const SprScreenInfo* screen, int32_t flags);  // 0 = good
using SprFreeFn = void();
using SprDrawFn = uint8_t(const void* body, const SprDestination* to, int32_t x, int32_t y, int32_t frame);  // 0 = not
using SprZoneFn = int32_t(const void* body, const SprDestination* to, int32_t x, int32_t y, int32_t frame,
                          int32_t* zone);                                   // left, top, right, bottom
using SprSizeFn = int32_t(const void* body, int32_t frame, int32_t* size);  // width, height
using SprCountFn = int32_t(const void* body);
using SprConvertFn = int32_t(void* body);
// Optional entry "SPR_PREPARE": checks a body just read and makes it ready for drawing. 0 = damaged.
using SprPrepareFn = uint8_t(void* body, uint32_t size);
}
