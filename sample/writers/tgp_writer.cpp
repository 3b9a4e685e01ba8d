#include "sample/writers/tgp_writer.h"

#include <algorithm>

#include "sample/writers/byte_writer.h"

namespace {

constexpr size_t kUnusedHeaderBytes = 32;

// Control bits gather in words of 32, the highest first; each word is placed where its first bit is asked for.
class CPacker {
public:
    explicit CPacker(std::vector<uint8_t>& out) : out(out) {}

    void Literal(uint8_t byte) {
        Bit(1);
        out.push_back(byte);
    }

    // Repeats what stands `distance` bytes back, 3 to 257 bytes long.
    void Match(size_t distance, size_t length) {
        const bool isShort = length <= kLongestInWord;
        LongMatch(distance, isShort ? length - 2 : 0);
        if (!isShort) {
            out.push_back(static_cast<uint8_t>(length - 2));
        }
    }

    void End() {
        LongMatch(8192, 0);
        out.push_back(0);
    }

private:
    static constexpr size_t kLongestInWord = 9;

    void LongMatch(size_t distance, size_t lengthBits) {
        Bit(0);
        Bit(1);
        const size_t word = (8192 - distance) << 3 | lengthBits;
        out.push_back(static_cast<uint8_t>(word));
        out.push_back(static_cast<uint8_t>(word >> 8));
    }

    void Bit(uint32_t bit) {
        if (left == 0) {
            wordPosition = out.size();
            out.resize(out.size() + sizeof(uint32_t));
            left = 32;
        }
        --left;
        out[wordPosition + static_cast<size_t>(left) / 8] |= static_cast<uint8_t>(bit << left % 8);
    }

    std::vector<uint8_t>& out;
    size_t wordPosition = 0;
    int left = 0;
};

}  // namespace

std::vector<uint8_t> PackLZ(std::span<const uint8_t> bytes) {
    // Pixels take two bytes, so that plain areas repeat what stands two bytes back.
    constexpr size_t kDistance = 2;
    constexpr size_t kShortestMatch = 3;
    constexpr size_t kLongestMatch = 257;

    std::vector<uint8_t> packed;
    CPacker packer(packed);
    size_t position = 0;
    while (position < bytes.size()) {
        const size_t limit = std::min(bytes.size(), position + kLongestMatch);
        size_t end = position;
        while (position >= kDistance && end < limit && bytes[end] == bytes[end - kDistance]) {
            ++end;
        }
        if (end - position >= kShortestMatch) {
            packer.Match(kDistance, end - position);
            position = end;
        } else {
            packer.Literal(bytes[position++]);
        }
    }
    packer.End();
    return packed;
}

std::string WriteTgp(uint32_t width, uint32_t height, std::span<const uint16_t> pixels) {
    const std::vector<uint8_t> packed = PackLZ({reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size_bytes()});
    CByteWriter file;
    file.Put(width);
    file.Put(height);
    file.PutText(std::string(kUnusedHeaderBytes, '\0'));
    file.Put(static_cast<uint32_t>(packed.size()));
    file.PutText({reinterpret_cast<const char*>(packed.data()), packed.size()});
    return file.Bytes();
}
