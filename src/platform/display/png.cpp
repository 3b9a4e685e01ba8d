#include "platform/png.h"

#include <algorithm>
#include <array>
#include <fstream>
#include <string_view>

namespace {

std::string BigEndian(uint32_t value) {
    return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
            static_cast<char>(value)};
}

constexpr std::array<uint32_t, 256> kCrcTable = [] {
    std::array<uint32_t, 256> table = {};
    for (uint32_t i = 0; i < 256; ++i) {
        table[i] = i;
        for (int bit = 0; bit < 8; ++bit) {
            table[i] = table[i] >> 1 ^ (table[i] & 1 ? 0xEDB88320 : 0);
        }
    }
    return table;
}();

std::string Chunk(const std::string& typeAndData) {
    uint32_t crc = 0xFFFFFFFF;
    for (const char c : typeAndData) {
        crc = kCrcTable[(crc ^ static_cast<uint8_t>(c)) & 0xFF] ^ crc >> 8;
    }
    return BigEndian(static_cast<uint32_t>(typeAndData.size() - 4)) + typeAndData + BigEndian(~crc);
}

// A zlib stream whose blocks are stored as they are.
std::string Store(std::string_view data) {
    constexpr size_t kMaxBlock = 0xFFFF;
    std::string stream = "\x78\x01";
    uint32_t a = 1, b = 0;
    for (const char c : data) {
        a = (a + static_cast<uint8_t>(c)) % 65521;
        b = (b + a) % 65521;
    }
    while (!data.empty()) {
        const size_t size = std::min(data.size(), kMaxBlock);
        const auto low = static_cast<char>(size), high = static_cast<char>(size >> 8);
        stream += size == data.size() ? '\1' : '\0';
        stream += {low, high, static_cast<char>(~low), static_cast<char>(~high)};
        stream += data.substr(0, size);
        data.remove_prefix(size);
    }
    return stream + BigEndian(b << 16 | a);
}

}  // namespace

bool plat::WritePng(const std::string& file, int width, int height, const std::vector<uint32_t>& rgb) {
    std::string rows;
    for (int y = 0; y < height; ++y) {
        rows += '\0';  // no filter
        for (int x = 0; x < width; ++x) {
            const uint32_t pixel = rgb[static_cast<size_t>(y) * width + x];
            rows += {static_cast<char>(pixel >> 16), static_cast<char>(pixel >> 8), static_cast<char>(pixel)};
        }
    }
    std::ofstream out(file, std::ios::binary);
    constexpr std::string_view kRgbOf8Bits("\x08\x02\x00\x00\x00", 5);
    out << "\x89PNG\r\n\x1A\n"
        << Chunk("IHDR" + BigEndian(width) + BigEndian(height) + std::string(kRgbOf8Bits))
        << Chunk("IDAT" + Store(rows)) << Chunk("IEND");
    return static_cast<bool>(out.flush());
}
