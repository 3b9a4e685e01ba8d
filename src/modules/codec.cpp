// The picture decoder behind the eight names that the program asks for. Each name has a state of its own, so that a
// film never disturbs the decoder of the panorama.
#include <algorithm>
#include <cstring>
#include <utility>

#include "movie/codec_abi.h"
#include "platform/kernel.h"

namespace {

struct PictureSize {
    int32_t depth = 0;
    size_t pixels = 0;  // 0 until VXMPI_Init
};

uint16_t ToScreen(uint16_t r5g6b5, int32_t depth) {
    return depth == 15 ? static_cast<uint16_t>((r5g6b5 >> 1 & 0x7FE0) | (r5g6b5 & 0x1F)) : r5g6b5;
}

void Keep(const uint16_t* previous, uint16_t* out, size_t done, size_t count) {
    if (previous) {
        std::copy_n(previous + done, count, out + done);
    } else {
        std::fill_n(out + done, count, uint16_t{0});
    }
}

// What a damaged picture leaves open stays as it was.
int32_t Decode(const PictureSize& size, const uint8_t* data, const uint16_t* previous, uint16_t* out) {
    size_t done = 0;
    while (done < size.pixels) {
        const uint8_t kind = data[0];
        const size_t count = std::min<size_t>(data[1], size.pixels - done);
        data += 2;
        if (count == 0 || kind < kVxmKeep || kind > kVxmFill) {
            Keep(previous, out, done, size.pixels - done);
            return 0;
        }
        if (kind == kVxmKeep) {
            Keep(previous, out, done, count);
        } else if (kind == kVxmPixels) {
            std::memcpy(out + done, data, count * sizeof(uint16_t));
            if (size.depth == 15) {
                std::transform(out + done, out + done + count, out + done, [](uint16_t p) { return ToScreen(p, 15); });
            }
            data += count * sizeof(uint16_t);
        } else {
            uint16_t color;
            std::memcpy(&color, data, sizeof color);
            std::fill_n(out + done, count, ToScreen(color, size.depth));
            data += sizeof color;
        }
        done += count;
    }
    return size.pixels > 0;
}

template <int kModule>
struct Module {
    static inline PictureSize size;

    static int32_t Init(int32_t depth, int32_t height, int32_t width, const void*) {
        const bool isKnown = (depth == 15 || depth == 16) && height > 0 && width > 0;
        size = isKnown ? PictureSize{depth, size_t(height) * size_t(width)} : PictureSize{};
        return isKnown;
    }
    static int32_t DecodeFrame(const void* picture, const void* previous, void* pixels) {
        return Decode(size, static_cast<const uint8_t*>(picture), static_cast<const uint16_t*>(previous),
                      static_cast<uint16_t*>(pixels));
    }
    static void Cleanup() { size = {}; }
};

template <int kModule>
bool Add(const char* name) {
    // The types are those that the program calls by.
    return plat::AddModule(name, {{kVxmInitName, plat::EntryOf<VxmInitFn>(Module<kModule>::Init)},
                                  {kVxmDecodeFrameName, plat::EntryOf<VxmDecodeFrameFn>(Module<kModule>::DecodeFrame)},
                                  {kVxmCleanupName, plat::EntryOf<VxmCleanupFn>(Module<kModule>::Cleanup)}});
}

constexpr const char* kNames[] = {"KQ6_512.dll",    "KQ6_640.dll",    "KQ6_800.dll",    "KQ6_1024.dll",
                                  "KQ6_512x16.dll", "KQ6_640x16.dll", "KQ6_800x16.dll", "KQ6_1024x16.dll"};

template <int... kModules>
bool AddAll(std::integer_sequence<int, kModules...>) {
    return (Add<kModules>(kNames[kModules]) && ...);
}

[[maybe_unused]] const bool g_added = AddAll(std::make_integer_sequence<int, std::size(kNames)>());

}  // namespace
