#include "panorama/depth_codec.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/byte_reader.h"

namespace {

constexpr uint32_t kBlock = 8;
constexpr uint32_t kMostPixels = 1 << 24;  // far more than a face has

bool IsPossible(uint32_t width, uint32_t height) {
    return width > 0 && height > 0 && width % kBlock == 0 && height % kBlock == 0 &&
           uint64_t{width} * height <= kMostPixels;
}

// 5 bits of exponent, then 11 bits below a leading one.
uint32_t ExpandSample(uint16_t sample) {
    const int exponent = sample >> 11;
    const uint64_t mantissa = sample & 0x7FF;
    return (1u << exponent) + static_cast<uint32_t>(mantissa << exponent >> 11);
}

// Bits of a stream of words, the highest of each word first.
template <class Word>
class BitWords {
public:
    explicit BitWords(std::span<const uint8_t> bytes) : reader(bytes) {}

    uint32_t Next(int count) {
        if (left == 0) {
            word = reader.Read<Word>();
            left = 8 * sizeof(Word);
        }
        left -= count;
        return static_cast<uint32_t>(word >> left) & ((1u << count) - 1);
    }
    bool Ok() const { return reader.Ok(); }

private:
    CByteReader reader;
    Word word = 0;
    int left = 0;
};

enum BlockOpcode : uint8_t { kEnd = 2, kPixels = 5, kRows = 7 };

// Replaces blocks that the interpolation does not meet.
bool PatchBlocks(CByteReader& data, uint32_t* pixels, uint32_t width, uint32_t height) {
    while (data.Left() > 0) {
        const auto opcode = data.Read<uint8_t>();
        if (opcode == kEnd) {
            return true;
        }
        if (opcode != kPixels && opcode != kRows) {
            continue;
        }
        const uint32_t block = data.Read<uint16_t>();
        const uint32_t blocksAcross = width / kBlock;
        if (!data.Ok() || block >= blocksAcross * (height / kBlock)) {
            return false;
        }
        uint32_t* row = pixels + block / blocksAcross * kBlock * width + block % blocksAcross * kBlock;
        for (uint32_t i = 0; i < kBlock; ++i, row += width) {
            if (opcode == kRows) {
                std::fill_n(row, kBlock, ExpandSample(data.Read<uint16_t>()));
            } else {
                std::generate_n(row, kBlock, [&] { return ExpandSample(data.Read<uint16_t>()); });
            }
        }
    }
    return data.Ok();
}

class Zb3Decoder {
public:
    Zb3Decoder(std::span<const uint8_t> data, const Zb3Header& header)
        : header(header),
          width(header.width),
          height(header.height),
          runs(data),
          samples(Part(data, header.sampleBytes)),
          cellModes(Part(data, header.cellModeBytes)),
          byteResiduals(Part(data, header.byteResidualBytes)),
          wordResiduals(Part(data, header.wordResidualBytes)),
          masks16(Part(data, header.maskBytes)),
          masks32(data.subspan(std::min<size_t>(partStart, data.size()))) {}

    bool Decode(uint32_t* pixels) {
        if (!partsFit || !ReadGrid()) {
            return false;
        }
        values.resize(size_t{width} * height);
        for (uint32_t y = 0; y < height; y += kCell) {
            for (uint32_t x = 0; x < width; x += kCell) {
                Interpolate(x, y);
                AddResiduals(&values[size_t{y} * width + x]);
            }
        }
        if (!cellModes.Ok() || !byteResiduals.Ok() || !wordResiduals.Ok() || !masks16.Ok() || !masks32.Ok()) {
            return false;
        }
        Convert(pixels);
        return true;
    }

private:
    static constexpr uint32_t kCell = 4;

    std::span<const uint8_t> Part(std::span<const uint8_t> data, uint32_t bytes) {
        partsFit = partsFit && partStart <= data.size() && bytes <= data.size() - partStart;
        const std::span<const uint8_t> part = partsFit ? data.subspan(partStart, bytes) : std::span<const uint8_t>();
        partStart += bytes;
        return part;
    }

    // Runs of zeros and of stored samples, up to a zero byte.
    bool ReadGrid() {
        const size_t count = size_t{width / kCell + 1} * (height / kCell + 1);
        while (const auto run = runs.Read<uint8_t>()) {
            const size_t length = run & 0x7F;
            if (length > count - grid.size()) {
                return false;
            }
            for (size_t i = 0; i < length; ++i) {
                grid.push_back(run & 0x80 ? samples.Read<uint16_t>() : uint16_t{0});
            }
        }
        grid.resize(count);
        return runs.Ok() && samples.Ok();
    }

    // 64 times the value between the corners, at the middle of each pixel.
    void Interpolate(uint32_t x, uint32_t y) {
        const uint32_t stride = width / kCell + 1;
        const uint16_t* corner = &grid[size_t{y / kCell} * stride + x / kCell];
        const int32_t topLeft = corner[0], topRight = corner[1];
        const int32_t bottomLeft = corner[stride], bottomRight = corner[stride + 1];
        const int32_t twist = bottomRight - bottomLeft - topRight + topLeft;
        for (int32_t row = 0; row < static_cast<int32_t>(kCell); ++row) {
            int32_t* value = &values[size_t{y + static_cast<uint32_t>(row)} * width + x];
            for (int32_t column = 0; column < static_cast<int32_t>(kCell); ++column) {
                const int32_t down = 2 * row + 1;
                const int32_t across = 2 * column + 1;
                value[column] = 64 * topLeft + 8 * down * (bottomLeft - topLeft) + 8 * across * (topRight - topLeft) +
                                across * down * twist;
            }
        }
    }

    void AddResiduals(int32_t* cell) {
        const uint32_t mode = cellModes.Next(2);
        if (mode < 2) {
            return;
        }
        for (uint32_t row = 0; row < kCell; ++row, cell += width) {
            for (uint32_t column = 0; column < kCell; ++column) {
                const uint32_t kind = mode == 2 ? masks16.Next(1) << 1 : masks32.Next(2);
                if (kind & 2) {
                    cell[column] += 64 * (kind & 1 ? wordResiduals.Read<int16_t>() : ByteResidual());
                }
            }
        }
    }

    int32_t ByteResidual() {
        const int32_t residual = byteResiduals.Read<int8_t>();
        const int32_t deadZone = std::clamp(header.deadZone, 0, 0xFFFF);
        return residual >= 0 ? residual + deadZone + 1 : residual - deadZone;
    }

    // From steps of 1/z between the near and the far distance.
    void Convert(uint32_t* pixels) const {
        const float inverseFar = 1.0f / header.farDistance;
        const float base = 4194304.0f * inverseFar - 1.0f;
        const float step = inverseFar - 1.0f / header.nearDistance;
        for (const int32_t value : values) {
            const float depth = 512.0f * (base - static_cast<float>(value) * step);
            *pixels++ = depth > 0 ? static_cast<uint32_t>(std::min(std::nearbyint(depth), 4294967040.0f)) : 0;
        }
    }

    const Zb3Header& header;
    const uint32_t width;
    const uint32_t height;
    size_t partStart = header.samplesStart;
    bool partsFit = true;
    CByteReader runs;
    CByteReader samples;
    BitWords<uint32_t> cellModes;
    CByteReader byteResiduals;
    CByteReader wordResiduals;
    BitWords<uint16_t> masks16;
    BitWords<uint32_t> masks32;
    std::vector<uint16_t> grid;
    std::vector<int32_t> values;
};

}  // namespace

void InterpolateBlockGrid(uint32_t width, uint32_t height, uint32_t blockSize, const uint32_t* grid, uint32_t* pixels) {
    const uint32_t stride = width / blockSize + 1;
    for (uint32_t y = 0; y < height; ++y) {
        const int64_t row = y % blockSize;
        const uint32_t* corner = grid + y / blockSize * stride;
        for (uint32_t x = 0; x < width; ++x) {
            const uint32_t* at = corner + x / blockSize;
            const int64_t column = x % blockSize;
            const int64_t topLeft = at[0], topRight = at[1], bottomLeft = at[stride], bottomRight = at[stride + 1];
            // The block is two triangles, split from its top left to its bottom right corner.
            const int64_t value =
                column < row
                    ? topLeft + row * ((bottomLeft - topLeft) >> 3) + column * ((bottomRight - bottomLeft) >> 3)
                    : topLeft + row * ((bottomRight - topLeft) >> 3) + (column - row) * ((topRight - topLeft) >> 3);
            *pixels++ = static_cast<uint32_t>(value);
        }
    }
}

bool UnpackBlockImage16(std::span<const uint8_t> data, uint32_t* pixels, uint32_t width, uint32_t height) {
    if (!IsPossible(width, height)) {
        return false;
    }
    CByteReader reader(data);
    std::vector<uint32_t> grid(size_t{width / kBlock + 1} * (height / kBlock + 1));
    std::generate(grid.begin(), grid.end(), [&] { return ExpandSample(reader.Read<uint16_t>()); });
    std::vector<uint32_t> unpacked(size_t{width} * height);
    InterpolateBlockGrid(width, height, kBlock, grid.data(), unpacked.data());
    if (!reader.Ok() || !PatchBlocks(reader, unpacked.data(), width, height)) {
        return false;
    }
    std::copy(unpacked.begin(), unpacked.end(), pixels);
    return true;
}

DepthResult DecodeDepthZB3(std::span<const uint8_t> data, uint32_t* pixels, const Zb3Header* header) {
    if (data.empty()) {
        return kDepthNoData;
    }
    if (!header) {
        return kDepthNoHeader;
    }
    const bool possible =
        IsPossible(header->width, header->height) && header->nearDistance > 0 && header->farDistance > 0;
    return possible && Zb3Decoder(data, *header).Decode(pixels) ? kDepthDone : kDepthDamaged;
}
