#include "panorama/depth_codec.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <string>
#include <vector>

#include "sample/writers/byte_writer.h"
#include "sample/writers/panorama_writer.h"
#include "support/damage.h"

namespace {

constexpr uint32_t kUntouched = 0xDEADBEEF;

std::span<const uint8_t> Bytes(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// An 8 x 8 picture between the four corner samples, then opcodes.
std::vector<uint32_t> UnpackBlock(std::initializer_list<uint16_t> corners, const std::string& opcodes) {
    CByteWriter data;
    for (const uint16_t corner : corners) {
        data.Put(corner);
    }
    data.PutText(opcodes);
    std::vector<uint32_t> pixels(64, kUntouched);
    EXPECT_TRUE(UnpackBlockImage16(Bytes(data.Bytes()), pixels.data(), 8, 8));
    return pixels;
}

constexpr uint16_t Sample(int exponent, int mantissa) {
    return static_cast<uint16_t>(exponent << 11 | mantissa);
}

TEST(DepthCodec, BlocksLieBetweenTheirCorners) {
    EXPECT_EQ(UnpackBlock({Sample(1, 0), Sample(1, 0), Sample(1, 0), Sample(1, 0)}, "\2"),
              std::vector<uint32_t>(64, 2));
    EXPECT_EQ(UnpackBlock({5, 6, 7, 8}, "\2"), std::vector<uint32_t>(64, 1)) << "without an exponent all are 1";
    // 1024 at the top left, 64 more for each column, 128 for each row.
    const auto slope = UnpackBlock({Sample(10, 0), Sample(10, 1024), Sample(11, 0), Sample(11, 512)}, "\2");
    for (uint32_t i = 0; i < 64; ++i) {
        EXPECT_EQ(slope[i], 1024 + i % 8 * 64 + i / 8 * 128) << i;
    }
}

TEST(DepthCodec, OpcodesReplaceBlocks) {
    CByteWriter rows;
    rows.PutText("\6\7");  // an opcode without meaning first
    rows.Put(uint16_t{0});
    for (int row = 0; row < 8; ++row) {
        rows.Put(Sample(row, 0));
    }
    const auto pixels = UnpackBlock({0, 0, 0, 0}, rows.Bytes());
    EXPECT_EQ(pixels[7], 1u);
    EXPECT_EQ(pixels[8 * 7], 128u);
}

// Both packings keep a picture with a wall, a slope and an edge.
std::vector<float> PictureWithEdge(uint32_t width, uint32_t height) {
    std::vector<float> depths;
    for (uint32_t i = 0; i < width * height; ++i) {
        const float x = static_cast<float>(i % width);
        const float y = static_cast<float>(i / width);
        depths.push_back(x > 0.4f * static_cast<float>(width) && y > 5 ? 0.45f : 0.1f + 0.001f * x + 0.002f * y);
    }
    return depths;
}

void ExpectSame(const std::vector<uint32_t>& unpacked, const std::vector<float>& depths) {
    float worst = 0;
    for (size_t i = 0; i < depths.size(); ++i) {
        worst = std::max(worst, std::fabs(static_cast<float>(unpacked[i]) / 2147483648.0f / depths[i] - 1));
    }
    EXPECT_LT(worst, 0.011f);
}

TEST(DepthCodec, WhatWasPackedComesBack) {
    constexpr uint32_t kWidth = 64, kHeight = 32;
    const std::vector<float> depths = PictureWithEdge(kWidth, kHeight);
    std::vector<uint32_t> unpacked(depths.size());
    EXPECT_TRUE(UnpackBlockImage16(Bytes(PackDepthBlocks(depths, kWidth, kHeight)), unpacked.data(), kWidth, kHeight));
    ExpectSame(unpacked, depths);

    const PackedGrid grid = PackDepthGrid(depths, kWidth, kHeight, {}, 2, 50);
    Zb3Header header;
    std::memcpy(&header, grid.header.data(), sizeof header);
    std::fill(unpacked.begin(), unpacked.end(), 0);
    EXPECT_EQ(DecodeDepthZB3(Bytes(grid.data), unpacked.data(), &header), kDepthDone);
    ExpectSame(unpacked, depths);
}

// Four cells at the farthest distance, of which the first has residuals: one byte and one word.
TEST(DepthCodec, ResidualsAreAddedToTheGrid) {
    CByteWriter data;
    data.PutText({"\x80\x09\0", 3});  // an empty run, then nine zeros
    data.Put(uint32_t{0xC0000000});   // the first cell has a mask of 32 bits
    data.Put(int8_t{0});              // the smallest that is stored
    data.Put(int16_t{1000});
    data.Put(uint32_t{0b1011} << 28);  // the first pixel a byte, the second a word
    Zb3Header header;
    header.width = header.height = 8;
    header.nearDistance = 1;
    header.farDistance = 2;
    header.samplesStart = 3;
    header.cellModeBytes = 4;
    header.byteResidualBytes = 1;
    header.wordResidualBytes = 2;
    std::vector<uint32_t> pixels(64);
    ASSERT_EQ(DecodeDepthZB3(Bytes(data.Bytes()), pixels.data(), &header), kDepthDone);
    const auto depthOf = [](int steps) { return 512.0 * (4194304.0 / 2 - 1 + 64.0 * steps * 0.5); };
    EXPECT_EQ(pixels[0], depthOf(header.deadZone + 1));
    EXPECT_EQ(pixels[1], depthOf(1000));
    EXPECT_EQ(pixels[2], depthOf(0));
    EXPECT_EQ(pixels[63], depthOf(0));
}

TEST(DepthCodec, DamagedDataLeavesThePictureOrFillsIt) {
    constexpr uint32_t kWidth = 16, kHeight = 8;
    const std::vector<float> depths = PictureWithEdge(kWidth, kHeight);
    const auto check = [](auto decode) {
        std::vector<uint32_t> pixels(kWidth * kHeight, kUntouched);
        if (!decode(pixels.data())) {
            EXPECT_EQ(pixels, std::vector<uint32_t>(kWidth * kHeight, kUntouched));
        }
    };
    ForEachDamage(PackDepthBlocks(depths, kWidth, kHeight), [&](const std::string& data) {
        check([&](uint32_t* pixels) { return UnpackBlockImage16(Bytes(data), pixels, kWidth, kHeight); });
    });
    const PackedGrid grid = PackDepthGrid(depths, kWidth, kHeight, {}, 2, 50);
    ForEachDamage(grid.header + grid.data, [&](const std::string& file) {
        Zb3Header header;
        if (file.size() >= sizeof header) {
            std::memcpy(&header, file.data(), sizeof header);
            if (header.width * uint64_t{header.height} <= kWidth * kHeight) {  // as the caller makes sure
                check([&](uint32_t* pixels) {
                    return DecodeDepthZB3(Bytes(file).subspan(sizeof header), pixels, &header) == kDepthDone;
                });
            }
        }
    });
}

}  // namespace
