#include "imaging/lz.h"

#include <algorithm>

#include "base/byte_reader.h"

namespace {

// The control bits come in words of 32, the highest bit first. Each word stands where its first bit is needed, between
// the bytes that the bits before it asked for.
class CControlBits {
public:
    explicit CControlBits(CByteReader& reader) : reader(reader) {}

    uint32_t Take() {
        if (left == 0) {
            word = reader.Read<uint32_t>();
            left = 32;
        }
        --left;
        return word >> left & 1;
    }

private:
    CByteReader& reader;
    uint32_t word = 0;
    int left = 0;
};

struct Match {
    size_t distance;  // back from the end of the output
    size_t length;    // 0 ends the data
};

Match ReadMatch(CByteReader& reader, CControlBits& bits) {
    if (bits.Take() == 0) {
        const uint32_t high = bits.Take();
        const uint32_t low = bits.Take();
        return {256u - reader.Read<uint8_t>(), 2 + 2 * high + low};
    }
    const uint32_t word = reader.Read<uint16_t>();
    const size_t distance = 8192 - (word >> 3);
    if (word & 7) {
        return {distance, (word & 7) + 2};
    }
    const uint32_t length = reader.Read<uint8_t>();
    return {distance, length ? length + 2 : 0};
}

}  // namespace

size_t UnpackLZ(std::span<const uint8_t> packed, std::span<uint8_t> destination) {
    CByteReader reader(packed);
    CControlBits bits(reader);
    size_t written = 0;
    while (written < destination.size()) {
        if (bits.Take() == 1) {
            const auto literal = reader.Read<uint8_t>();
            if (!reader.Ok()) {
                break;
            }
            destination[written++] = literal;
            continue;
        }
        const Match match = ReadMatch(reader, bits);
        if (!reader.Ok() || match.length == 0 || match.distance > written) {
            break;
        }
        // Byte by byte: a match may repeat what it has just written.
        const size_t end = std::min(written + match.length, destination.size());
        for (; written < end; ++written) {
            destination[written] = destination[written - match.distance];
        }
    }
    return written;
}
