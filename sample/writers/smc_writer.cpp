#include "sample/writers/smc_writer.h"

#include <array>
#include <vector>

#include "sample/writers/byte_writer.h"
#include "sample/writers/tgp_writer.h"

std::string WriteSmc(uint32_t width, uint32_t height,
                     const std::function<bool(uint32_t column, uint32_t row)>& isInShade) {
    std::vector<uint8_t> lit((width * height + 7) / 8);
    for (uint32_t pixel = 0; pixel < width * height; ++pixel) {
        if (!isInShade(pixel % width, pixel / width)) {
            lit[pixel / 8] |= static_cast<uint8_t>(1 << pixel % 8);
        }
    }
    CByteWriter out;
    out.Put(width);
    out.Put(height);
    out.Put(std::array<uint8_t, 36>{});
    for (const uint8_t byte : PackLZ(lit)) {
        out.Put(byte);
    }
    return out.Bytes();
}
