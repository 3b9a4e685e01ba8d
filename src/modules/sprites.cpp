// The sprite module behind both names that the program asks for.
//
// The body of a sprite file, little-endian:
//     u32 flags            0
//     u32 frame count
//     frames               for each: u16 width, u16 height, s16 x, s16 y (the frame's own place)
//     pixels               for each frame, row after row: u32 0xAARRGGBB
//
// On a 16-bit screen Prepare rewrites the pixels of each frame in place: first its colours as the screen has them, then
// the coverage of each pixel. Drawing then blends whole rows without a question for each pixel.
#include <algorithm>
#include <cstring>
#include <map>
#include <string>
#include <vector>

#include "imaging/sprite_abi.h"
#include "platform/blend16.h"
#include "platform/kernel.h"

namespace {

struct Header {
    uint32_t flags;
    uint32_t frameCount;
};

struct Frame {
    uint16_t width, height;
    int16_t x, y;

    size_t PixelCount() const { return size_t{width} * height; }
};

struct Rect {
    int64_t left, top, right, bottom;  // inclusive
};

uint8_t g_mode = kSprMode565;

int FrameCount(const void* body) {
    return static_cast<int>(static_cast<const Header*>(body)->frameCount);
}

const Frame* Frames(const void* body) {
    return reinterpret_cast<const Frame*>(static_cast<const Header*>(body) + 1);
}

// Null for a number that the file does not have.
const Frame* FindFrame(const void* body, int32_t index) {
    return index >= 0 && index < FrameCount(body) ? Frames(body) + index : nullptr;
}

const uint8_t* PixelsOf(const void* body, const Frame& frame) {
    const Frame* first = Frames(body);
    size_t before = 0;
    for (const Frame* f = first; f != &frame; ++f) {
        before += f->PixelCount();
    }
    return reinterpret_cast<const uint8_t*>(first + FrameCount(body)) + before * sizeof(uint32_t);
}

Rect ZoneOf(const Frame& frame, int32_t x, int32_t y) {
    const int64_t left = int64_t{x == kSprNoPosition ? 0 : x} + frame.x;
    const int64_t top = int64_t{y == kSprNoPosition ? 0 : y} + frame.y;
    return {left, top, left + frame.width - 1, top + frame.height - 1};
}

void SplitPixels(uint8_t* pixels, size_t count) {
    if (count == 0) {
        return;
    }
    std::vector<uint32_t> source(count);
    std::memcpy(source.data(), pixels, count * sizeof(uint32_t));
    auto* colors = reinterpret_cast<uint16_t*>(pixels);
    uint8_t* coverage = pixels + count * sizeof(uint16_t);
    for (size_t i = 0; i < count; ++i) {
        const uint32_t argb = source[i];
        colors[i] = plat::Pack16(argb >> 16 & 0xFF, argb >> 8 & 0xFF, argb & 0xFF, g_mode == kSprMode555);
        coverage[i] = plat::CoverageOf(argb >> 24);
    }
}

uint32_t Blend32(uint32_t under, uint32_t over) {
    const uint32_t share = (over >> 24) + (over >> 31);  // 0 to 256
    const auto blend = [&](uint32_t channels) {
        return (((over & channels) * share + (under & channels) * (256 - share)) >> 8) & channels;
    };
    return blend(0xFF00FF) | blend(0xFF00);
}

void BlendPictureRow32(uint32_t* to, const uint32_t* from, int count) {
    for (int i = 0; i < count; ++i) {
        to[i] = Blend32(to[i], from[i]);
    }
}

int8_t Init(const char*, const SprScreenInfo* screen, int32_t) {
    g_mode = screen->mode;
    return 0;
}

void Free() {}

uint8_t Prepare(void* body, uint32_t size) {
    if (size < sizeof(Header)) {
        return 0;
    }
    const size_t frameCount = static_cast<const Header*>(body)->frameCount;
    size_t left = size - sizeof(Header);
    if (frameCount > left / sizeof(Frame)) {
        return 0;
    }
    left -= frameCount * sizeof(Frame);
    const Frame* frames = Frames(body);
    size_t pixelCount = 0;
    for (size_t i = 0; i < frameCount; ++i) {
        pixelCount += frames[i].PixelCount();
    }
    if (pixelCount > left / sizeof(uint32_t)) {
        return 0;
    }
    if (g_mode != kSprMode32) {
        uint8_t* pixels = reinterpret_cast<uint8_t*>(const_cast<Frame*>(frames + frameCount));
        for (size_t i = 0; i < frameCount; ++i) {
            SplitPixels(pixels, frames[i].PixelCount());
            pixels += frames[i].PixelCount() * sizeof(uint32_t);
        }
    }
    return 1;
}

uint8_t Draw(const void* body, const SprDestination* to, int32_t x, int32_t y, int32_t index) {
    const Frame* frame = FindFrame(body, index);
    if (!frame) {
        return 0;
    }
    const Rect zone = ZoneOf(*frame, x, y);
    const int64_t left = std::max<int64_t>(zone.left, to->left);
    const int64_t top = std::max<int64_t>(zone.top, to->top);
    const int64_t right = std::min<int64_t>(zone.right, to->right);
    const int64_t bottom = std::min<int64_t>(zone.bottom, to->bottom);
    if (left > right) {
        return 1;
    }
    const int width = static_cast<int>(right - left + 1);
    const uint8_t* pixels = PixelsOf(body, *frame);
    const auto* colors = reinterpret_cast<const uint16_t*>(pixels);
    const uint8_t* coverage = pixels + frame->PixelCount() * sizeof(uint16_t);
    const auto blend =
        g_mode == kSprMode555 ? plat::BlendPictureRow16<plat::Layout555> : plat::BlendPictureRow16<plat::Layout565>;
    for (int64_t row = top; row <= bottom; ++row) {
        const int64_t from = (row - zone.top) * frame->width + (left - zone.left);
        const int64_t first = row * to->pitch + left;
        if (g_mode == kSprMode32) {
            BlendPictureRow32(static_cast<uint32_t*>(to->pixels) + first,
                              reinterpret_cast<const uint32_t*>(pixels) + from, width);
        } else {
            blend(static_cast<uint16_t*>(to->pixels) + first, colors + from, coverage + from, width);
        }
    }
    return 1;
}

int32_t GetZone(const void* body, const SprDestination*, int32_t x, int32_t y, int32_t index, int32_t* zone) {
    const Frame* frame = FindFrame(body, index);
    const Rect place = frame ? ZoneOf(*frame, x, y) : Rect{};
    zone[0] = static_cast<int32_t>(place.left);
    zone[1] = static_cast<int32_t>(place.top);
    zone[2] = static_cast<int32_t>(place.right);
    zone[3] = static_cast<int32_t>(place.bottom);
    return frame != nullptr;
}

int32_t GetSize(const void* body, int32_t index, int32_t* size) {
    const Frame* frame = FindFrame(body, index);
    size[0] = frame ? frame->width : 0;
    size[1] = frame ? frame->height : 0;
    return frame != nullptr;
}

int32_t GetCount(const void* body) {
    return FrameCount(body);
}

// Our files hold nothing to convert, and the program calls none of the other entries.
int32_t Nothing(void*) {
    return 0;
}

std::map<std::string, void*> Entries() {
    std::map<std::string, void*> entries = {
        {"SprDll_Init", plat::EntryOf<SprInitFn>(Init)},       {"SprDll_Free", plat::EntryOf<SprFreeFn>(Free)},
        {"SPR_PREPARE", plat::EntryOf<SprPrepareFn>(Prepare)}, {"AFF_SPR", plat::EntryOf<SprDrawFn>(Draw)},
        {"GET_SPRZ", plat::EntryOf<SprZoneFn>(GetZone)},       {"GET_SPRT", plat::EntryOf<SprSizeFn>(GetSize)},
        {"GET_NBSPR", plat::EntryOf<SprCountFn>(GetCount)},
    };
    for (const char* name :
         {"AFF_SPRZOOM", "AFF_SPW", "AFF_SPRTRS50", "AFF_SPRTRS", "AFF_SPRALPHA", "AFF_SPRECL", "AFF_SPROMB",
          "SPR_CONVPAL32", "SPR_CONVPAL16", "GET_SPWZ", "MOD_SPROFF", "GET_SPROFF", "CONV_SPR32_64", "SPR_RESTOPAL",
          "SPR_SAVPAL", "SPR_OMBREPAL", "SPR_REPAL", "SPR_COLLISION", "SPW_COLLISION"}) {
        entries[name] = plat::EntryOf<SprConvertFn>(Nothing);
    }
    return entries;
}

[[maybe_unused]] const bool g_added =
    plat::AddModule("spr_p5.dll", Entries()) && plat::AddModule("spr_p6.dll", Entries());

}  // namespace
