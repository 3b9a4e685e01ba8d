#include <gtest/gtest.h>

#include "raster/span_modes.h"
#include "support/raster_target.h"

namespace {

struct Pixel {
    int red, green, blue;
};

struct BlendCase {
    const char* what;
    uint32_t kind;
    int format;
    Pixel texel, stands;
    Pixel factors;  // of 32
    int shade;      // 0 to 32767
    Pixel portable, processors;
};

uint16_t Packed(const Pixel& pixel, int format) {
    return static_cast<uint16_t>(pixel.red << (format == kFormatR5G6B5 ? 11 : 10) | pixel.green << 5 | pixel.blue);
}

// One pixel of a texture that has one colour, through the filler of the mode.
uint16_t Draw(uint32_t cpu, const BlendCase& c) {
    RasterTarget target(16, 1, cpu, c.format);
    CImage texture;
    FillTexture(texture, 1, 1, c.format, [&](int, int) { return Packed(c.texel, c.format); });
    target.raster.SetTexture(&texture);
    target.raster.SetKeyColor(0xFF00FF);
    target.raster.SetBlendColor(c.factors.red / 32.0f, c.factors.green / 32.0f, c.factors.blue / 32.0f, 0);
    target.raster.SelectMode(kTexture16.linear | c.kind);
    target.Pixel(3, 0) = Packed(c.stands, c.format);
    g_Raster.DestRow = g_Raster.DestPixels;
    EdgeRecord edge{};
    edge.Shade = static_cast<float>(c.shade);
    g_Raster.dShadeDx = 0;
    g_Raster.ShadeStep = 0;
    g_Raster.SpanFillerPtr(3, 4, edge);
    EXPECT_EQ(target.Pixel(2, 0), 0) << c.what;
    EXPECT_EQ(target.Pixel(4, 0), 0) << c.what;
    return target.Pixel(3, 0);
}

}  // namespace

TEST(PixelStage, ShadesAndBlendsEachChannel) {
    constexpr int k565 = kFormatR5G6B5;
    constexpr int k555 = kFormatR5G5B5;
    constexpr Pixel half = {16, 16, 16};
    constexpr Pixel full = {32, 32, 32};
    constexpr int bright = 32767;
    const BlendCase cases[] = {
        {"copy", kKindPlain, k565, {3, 40, 9}, {31, 63, 31}, half, 0, {3, 40, 9}, {3, 40, 9}},
        {"keyed", kKindOpacity, k565, {31, 0, 31}, {1, 2, 3}, half, 0, {1, 2, 3}, {1, 2, 3}},
        {"key is compared before shading",
         kKindOpacityShade,
         k565,
         {31, 0, 31},
         {1, 2, 3},
         half,
         0,
         {1, 2, 3},
         {1, 2, 3}},
        {"full shade", kKindShade, k565, {31, 63, 31}, {}, half, bright, {30, 62, 30}, {30, 61, 30}},
        {"5-5-5 loses a red bit", kKindShade, k555, {31, 31, 31}, {}, half, bright, {30, 30, 30}, {29, 30, 30}},
        {"the shade's low bits", kKindShade, k565, {31, 0, 31}, {}, half, 2047, {1, 0, 1}, {0, 0, 0}},
        {"with a key five bits of shade", kKindOpacityShade, k565, {31, 0, 30}, {}, half, 2047, {0, 0, 0}, {0, 0, 0}},
        {"add", kKindAdd, k565, {1, 40, 1}, {31, 40, 0}, half, 0, {31, 63, 1}, {31, 63, 1}},
        {"source - target", kKindSrcSubDest, k565, {9, 9, 9}, {10, 4, 9}, half, 0, {0, 5, 0}, {0, 5, 0}},
        {"target - source", kKindDestSubSrc, k555, {9, 9, 9}, {10, 4, 9}, half, 0, {1, 0, 0}, {1, 0, 0}},
        {"add scaled", kKindAddVar, k565, {7, 20, 7}, {3, 5, 2}, half, 0, {10, 25, 9}, {9, 25, 8}},
        {"blue rounds green up", kKindAddVar, k565, {0, 1, 0}, {0, 10, 16}, {0, 8, 0}, 0, {0, 10, 16}, {0, 11, 16}},
        {"and does not", kKindAddVar, k565, {0, 1, 0}, {0, 10, 15}, {0, 8, 0}, 0, {0, 10, 15}, {0, 10, 15}},
        {"twice an odd red", kKindAddVar, k555, {3, 0, 0}, {}, full, 0, {6, 0, 0}, {4, 0, 0}},
        {"scaled - target", kKindSrcSubDestVar, k565, {31, 0, 0}, {5, 0, 0}, full, 0, {26, 0, 0}, {26, 0, 0}},
        {"target - scaled", kKindDestSubSrcVar, k565, {31, 44, 7}, {18, 11, 4}, {3, 18, 20}, 0, {12, 0, 0}, {14, 0, 0}},
        {"a fraction counts whole", kKindDestSubSrcVar, k565, {0, 1, 0}, {0, 5, 0}, {0, 8, 0}, 0, {0, 4, 0}, {0, 5, 0}},
        {"halfway up", kKindVarShade, k565, {31, 62, 31}, {0, 0, 0}, half, bright, {15, 30, 15}, {15, 30, 15}},
        {"halfway down", kKindVarShade, k565, {0, 0, 0}, {31, 63, 31}, half, bright, {15, 31, 15}, {15, 31, 15}},
        {"not at all", kKindVarShade, k555, {1, 2, 3}, {31, 30, 29}, {}, bright, {31, 30, 29}, {31, 30, 29}},
    };
    for (const BlendCase& c : cases) {
        EXPECT_EQ(Draw(kPortableCpu, c), Packed(c.portable, c.format)) << c.what << " (portable)";
        for (const uint32_t cpu : {kMmxCpu, kSseCpu, kK63dCpu}) {
            EXPECT_EQ(Draw(cpu, c), Packed(c.processors, c.format)) << c.what << " on " << std::hex << cpu;
        }
    }
}

TEST(PixelStage, AddsShadedTexelsInTheProcessorBuilds) {
    const BlendCase c = {"", kKindAddShade, kFormatR5G6B5, {2, 4, 2}, {31, 0, 31}, {}, 16384, {}, {31, 2, 31}};
    for (const uint32_t cpu : {kMmxCpu, kSseCpu, kK63dCpu}) {
        EXPECT_EQ(Draw(cpu, c), Packed(c.processors, c.format)) << std::hex << cpu;
    }
}

// The bit above the 5-5-5 fields survives copying, and nothing else.
TEST(PixelStage, KeepsTheTopBitOfCopiesAlone) {
    BlendCase c = {"", kKindPlain, kFormatR5G5B5, {32, 0, 1}, {}, {}, 0, {}, {}};
    EXPECT_EQ(Draw(kSseCpu, c), 0x8001);
    c.kind = kKindAdd;
    EXPECT_EQ(Draw(kSseCpu, c), 0x0001);
}
