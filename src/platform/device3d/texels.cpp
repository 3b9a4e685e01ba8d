#include "platform/device3d/texels.h"

#include <algorithm>
#include <array>
#include <bit>

#include "platform/system/worker_pool.h"

namespace plat {
namespace {

constexpr int kRowsAtOnce = 32;

// Every value of a 16-bit format, or every byte of a 32-bit format's channel, widened to eight bits by one table or
// shift. A channel that the format lacks is full.
struct Channel {
    int shift = 0;
    uint32_t mask = 0;
    uint32_t scale = 0;  // 16.16
    uint32_t missing = 0;

    Channel(uint32_t bits, uint32_t value) {
        if (bits == 0) {
            missing = value;
            return;
        }
        shift = std::countr_zero(bits);
        mask = bits >> shift;
        scale = (255u << 16) / mask;
    }
    uint32_t Read(uint32_t pixel) const { return ((pixel >> shift & mask) * scale + 0x8000) >> 16 | missing; }
};

template <class Pixel>
void ReadRow(const uint8_t* source, uint32_t* out, int width, const std::array<Channel, 4>& channels) {
    const auto* in = reinterpret_cast<const Pixel*>(source);
    const auto [red, green, blue, alpha] = channels;
    for (int x = 0; x < width; ++x) {
        const uint32_t pixel = in[x];
        out[x] = alpha.Read(pixel) << 24 | red.Read(pixel) << 16 | green.Read(pixel) << 8 | blue.Read(pixel);
    }
}

}  // namespace

Texels ReadTexels(const uint8_t* pixels, ptrdiff_t pitch, int width, int height, const DDPIXELFORMAT& format,
                  bool wraps) {
    Texels texels;
    texels.width = width;
    texels.height = height;
    texels.pitch = width + 2;
    texels.pixels.resize(static_cast<size_t>(texels.pitch) * (height + 2));
    const std::array<Channel, 4> channels = {
        Channel(format.dwRBitMask, 0), Channel(format.dwGBitMask, 0), Channel(format.dwBBitMask, 0),
        Channel(format.dwFlags & DDPF_ALPHAPIXELS ? format.dwRGBAlphaBitMask : 0, 255)};

    const auto row = [&](int y) { return texels.pixels.data() + static_cast<size_t>(y + 1) * texels.pitch; };
    ForEachOnAllCores((height + kRowsAtOnce - 1) / kRowsAtOnce, [&](int part) {
        for (int y = part * kRowsAtOnce; y < std::min(height, (part + 1) * kRowsAtOnce); ++y) {
            uint32_t* out = row(y);
            if (format.dwRGBBitCount == 16) {
                ReadRow<uint16_t>(pixels + y * pitch, out + 1, width, channels);
            } else {
                ReadRow<uint32_t>(pixels + y * pitch, out + 1, width, channels);
            }
            out[0] = out[wraps ? width : 1];
            out[width + 1] = out[wraps ? 1 : width];
        }
    });
    std::copy_n(row(wraps ? height - 1 : 0), texels.pitch, row(-1));
    std::copy_n(row(wraps ? 0 : height - 1), texels.pitch, row(height));
    return texels;
}

}  // namespace plat
