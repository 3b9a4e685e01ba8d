#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "raster/builds.h"
#include "support/raster_target.h"

namespace {

// A texture whose texels are their own indices.
void FillWithIndices(CImage& texture, int width, int height) {
    FillTexture(texture, width, height, kFormatR5G6B5,
                [&](int x, int y) { return static_cast<uint16_t>(y * width + x); });
}

// One row of pixels, from z and u at its left end to those at its right.
void DrawRow(int length, float leftZ, float rightZ, float leftU, float rightU, float leftShade = 1,
             float rightShade = 1) {
    const float right = static_cast<float>(length);
    DrawPolygon({Vertex(0, 0, leftZ, leftU, 0, leftShade), Vertex(right, 0, rightZ, rightU, 0, rightShade),
                 Vertex(right, 1, rightZ, rightU, 0, rightShade), Vertex(0, 1, leftZ, leftU, 0, leftShade)});
}

}  // namespace

// Blocks of 32 pixels with a rest of every length: the texels stay next to the exact ones.
TEST(TexturedSpan, FollowsThePerspective) {
    constexpr int kWidth = 4096;
    CImage texture;
    FillWithIndices(texture, kWidth, 1);
    for (const uint32_t cpu : kBuilds) {
        for (const int length : {1, 2, 7, 8, 9, 31, 32, 33, 63, 64, 65, 200}) {
            RasterTarget target(256, 1, cpu);
            target.raster.SetTexture(&texture);
            target.raster.SelectMode(kZi32Texture16.perspective);
            const float scale = static_cast<float>(length) / 256;  // the same slope for every length
            const float rightZ = 0.9f - 0.4f * scale;
            DrawRow(length, 0.9f, rightZ, 0, 0.1f * scale);
            for (int x = 0; x < length; x++) {
                const double part = (x + 0.5) / length;
                const double z = 0.9 + (double{rightZ} - 0.9) * part;
                const double texel = 0.1 * scale * rightZ * part / z * kWidth;
                ASSERT_NEAR(target.Pixel(x, 0), texel, 1.5) << x << " of " << length << " on " << std::hex << cpu;
                ASSERT_NEAR(target.Depth(x, 0) * 0x1p-31, z, 1e-5)
                    << x << " of " << length << " on " << std::hex << cpu;
            }
            EXPECT_EQ(target.Pixel(length, 0), 0) << length << " on " << std::hex << cpu;
            EXPECT_EQ(target.Depth(length, 0), 0u) << length << " on " << std::hex << cpu;
        }
    }
}

TEST(TexturedSpan, WrapsAtTheNextPowerOfTwo) {
    const struct {
        int width;
        float u;  // at the first pixel's centre
        int texel;
    } cases[] = {{64, 0.5f, 32}, {64, 1.25f, 16}, {64, -0.25f, 48}, {48, 0.99f, 47}, {48, 1.1f, 0}, {1, 0.7f, 0}};
    for (const uint32_t cpu : kBuilds) {
        for (const auto& c : cases) {
            RasterTarget target(8, 1, cpu);
            CImage texture;
            FillWithIndices(texture, c.width, 1);
            target.raster.SetTexture(&texture);
            target.raster.SelectMode(kTexture16.linear);
            DrawRow(1, 1, 1, c.u, c.u);
            EXPECT_EQ(target.Pixel(0, 0), c.texel) << c.width << " at " << c.u << " on " << std::hex << cpu;
        }
    }
}

TEST(TexturedSpan, TestsAndWritesDepthByKind) {
    constexpr uint32_t kZ = 0x40000000;
    const struct {
        uint32_t kind;
        uint32_t stored;
        bool keyed, draws, writesZ;
    } cases[] = {{kKindPlain, kZ, false, true, true},
                 {kKindPlain, kZ - 1, false, true, true},
                 {kKindPlain, kZ + 1, false, false, false},
                 {kKindPlain, 0xC0000000, false, false, false},
                 {kKindOpacity, 0, true, false, false},
                 {kKindOpacity, 0, false, true, true},
                 {kKindAdd, 0, false, true, false},
                 {kKindVarOpacityShade, 0, false, true, false},
                 {kKindVarOpacityShade, 0, true, false, false}};
    for (const uint32_t cpu : kBuilds) {
        for (const auto& c : cases) {
            RasterTarget target(16, 1, cpu);
            CImage texture;
            FillTexture(texture, 4, 4, kFormatR5G6B5, [](int, int) { return 0xFFFF; });
            target.raster.SetTexture(&texture);
            target.raster.SetKeyColor(c.keyed ? 0xFFFFFF : 0);
            target.raster.SetBlendColor(1, 1, 1, 0);
            target.raster.SelectMode(kZi32Texture16.linear | c.kind);
            target.Depth(1, 0) = c.stored;
            DrawRow(3, 0.5f, 0.5f, 0, 0);
            EXPECT_EQ(target.Pixel(1, 0) != 0, c.draws) << std::hex << c.kind << " over " << c.stored << " on " << cpu;
            EXPECT_EQ(target.Depth(1, 0), c.writesZ ? kZ : c.stored) << std::hex << c.kind << " on " << cpu;
            EXPECT_EQ(target.Pixel(2, 0) != 0, !c.keyed) << "the next pixel, " << std::hex << c.kind << " on " << cpu;
        }
    }
}

// Processor builds keep 24 bits of the first z on perspective rows.
TEST(TexturedSpan, BeginsWithTheDepthOfTheFirstCentre) {
    const struct {
        uint32_t cpu;
        float z;
        uint32_t depth;
    } cases[] = {{kPortableCpu, 0.5f, 1074278694}, {kSseCpu, 0.5f, 1074278656}, {kK63dCpu, 0.5f, 1074278656},
                 {kPortableCpu, 1.5f, 0xC0083126}, {kSseCpu, 1.5f, 0x80000000}, {kK63dCpu, 1.5f, 0x7FFFFFFF}};
    for (const auto& c : cases) {
        RasterTarget target(16, 1, c.cpu);
        CImage texture;
        FillWithIndices(texture, 8, 8);
        target.raster.SetTexture(&texture);
        target.raster.SelectMode(kZi32Texture16.perspective);
        g_Raster.DestRow = g_Raster.DestPixels;
        g_Raster.ZRow = g_Raster.ZPixels;
        g_Raster.dUdx = g_Raster.dVdx = 0;
        g_Raster.dZdx = 0.001f;
        EdgeRecord edge{};
        edge.X = 5.75f;
        edge.Z = c.z;
        g_Raster.SpanFillerPtr(5, 6, edge);
        EXPECT_EQ(target.Depth(5, 0), c.depth) << c.z << " on " << std::hex << c.cpu;
    }
}

// Eight-bit texels are coloured by the table before them, whose rows 3 to 34 are the shade levels.
TEST(TexturedSpan, ShadesIndexedTexelsThroughTheirTable) {
    CPixelFormat screen = CPixelFormat().SetFromCode(kFormatR5G6B5);
    CImage texture;
    texture.CreatePaletted(8, 8, CPixelFormat().SetFromCode(kFormatPalette8), 256, 35, screen);
    for (int row = 0; row < 35; row++) {
        for (int index = 0; index < 256; index++) {
            texture.palette.RowAs<uint16_t>(row)[index] = static_cast<uint16_t>(row << 8 | index);
        }
    }
    std::fill_n(texture.pixels, 64, 0x42);
    const struct {
        uint32_t kind;
        float left, right;  // shade
        int firstRow, lastRow;
    } cases[] = {{kKindPlain, 1, 0, 0, 0},  {kKindShade, 1, 1, 34, 34}, {kKindShade, 0, 0, 3, 3},
                 {kKindShade, 0, 1, 3, 34}, {kKindShade, 5, 5, 34, 34}, {kKindShade, -3, -3, 3, 3}};
    for (const uint32_t cpu : kBuilds) {
        for (const auto& c : cases) {
            RasterTarget target(128, 1, cpu);
            target.raster.SetTexture(&texture);
            target.raster.SetShadeTable(&texture.palette);
            target.raster.SelectMode(kTexture8.perspective | c.kind);
            DrawRow(97, 1, 1, 0, 1, c.left, c.right);
            EXPECT_EQ(target.Pixel(0, 0), c.firstRow << 8 | 0x42) << c.left << " on " << std::hex << cpu;
            EXPECT_EQ(target.Pixel(96, 0), c.lastRow << 8 | 0x42) << c.right << " on " << std::hex << cpu;
        }
    }
}

// Processors with wider registers run another form of the same fillers.
TEST(TexturedSpan, LooksTheSameOnEveryProcessor) {
    if (!__builtin_cpu_supports("avx2")) {
        GTEST_SKIP() << "this processor runs one form only";
    }
    constexpr int kWidth = 160;
    std::mt19937 random(5);
    const auto within = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
    CImage texture;
    texture.CreatePaletted(64, 64, CPixelFormat().SetFromCode(kFormatPalette16), 256, 35,
                           CPixelFormat().SetFromCode(kFormatR5G6B5));
    std::generate_n(texture.palette.RowAs<uint16_t>(0), 256 * 35 + 64 * 64, std::ref(random));
    const auto modes = ProcessorTexturedModes();
    for (size_t i = 0; i < modes.size(); i++) {
        for (int round = 0; round < 10; round++) {
            RasterTarget target(kWidth, 2, kSseCpu, round % 2 ? kFormatR5G6B5 : kFormatR5G5B5);
            target.raster.SetTexture(&texture);
            target.raster.SetKeyColor8(7);
            target.raster.SetBlendColor(0.7f, 0.3f, 1, 0);
            for (int x = 0; x < kWidth; x++) {
                target.Pixel(x, 0) = target.Pixel(x, 1) = static_cast<uint16_t>(random());
                target.Depth(x, 0) = target.Depth(x, 1) = static_cast<uint32_t>(random() >> 1);
            }
            SpanRegisters& r = g_Raster;
            const EdgeRecord start = {.FirstRow = 0,
                                      .EndRow = 1,
                                      .X = 3.25f,
                                      .Z = 0.6f,
                                      .dXdy = 0,
                                      .dZdy = 0,
                                      .U = within(0, 1e8f),
                                      .V = within(0, 1e8f),
                                      .dUdy = 0,
                                      .dVdy = 0,
                                      .Shade = within(0, 32767),
                                      .dShadedy = 0};
            r.dZdx = within(-0.001f, 0.001f);
            r.dUdx = within(-1e6f, 1e6f);
            r.dVdx = within(-1e6f, 1e6f);
            r.dZdx32 = 32 * r.dZdx;
            r.dUdx32 = 32 * r.dUdx;
            r.dVdx32 = 32 * r.dVdx;
            r.dShadeDx = within(-300, 300);
            r.ZStep = static_cast<int32_t>(random());
            r.UStep = static_cast<int32_t>(random());
            r.VStep = static_cast<int32_t>(random());
            r.ShadeStep = static_cast<int32_t>(r.dShadeDx);
            const int32_t end = 4 + static_cast<int32_t>(random() % (kWidth - 4));
            r.DestRow = r.DestPixels;
            r.ZRow = r.ZPixels;
            MmxFillers()[i](3, end, start);
            r.DestRow += r.DestPitch;
            r.ZRow += r.ZPitch;
            MmxFillersAvx2()[i](3, end, start);
            for (int x = 0; x < kWidth; x++) {
                ASSERT_EQ(target.Pixel(x, 0), target.Pixel(x, 1))
                    << x << " to " << end << " in " << std::hex << modes[i];
                ASSERT_EQ(target.Depth(x, 0), target.Depth(x, 1))
                    << x << " to " << end << " in " << std::hex << modes[i];
            }
        }
    }
}

// Triangles of all sizes, some over the viewport's sides and some with depths that no camera gives.
TEST(TexturedSpan, LooksTheSameWhenManyRowsAreFilledAtOnce) {
    if (!__builtin_cpu_supports("avx2")) {
        GTEST_SKIP() << "this processor fills row by row";
    }
    constexpr int kSide = 96;
    CImage texture;
    texture.CreatePaletted(64, 64, CPixelFormat().SetFromCode(kFormatPalette16), 256, 35,
                           CPixelFormat().SetFromCode(kFormatR5G6B5));
    std::generate_n(texture.palette.RowAs<uint16_t>(0), 256 * 35 + 64 * 64, std::mt19937(3));
    const auto draw = [&](uint32_t mode, bool rowByRow) {
        RasterTarget target(kSide, kSide, kSseCpu);
        target.raster.SetViewport({.top = 2, .bottom = kSide - 3, .right = kSide - 3, .left = 2});
        target.raster.SetTexture(&texture);
        target.raster.SetShadeTable(&texture.palette);
        target.raster.SetKeyColor8(7);
        target.raster.SelectMode(mode);
        EXPECT_NE(std::exchange(g_Raster.RowsFillerPtr, rowByRow ? nullptr : g_Raster.RowsFillerPtr), nullptr);
        std::mt19937 random(9);
        const auto within = [&](float from, float to) {
            return std::uniform_real_distribution<float>(from, to)(random);
        };
        std::vector<uint64_t> sums;  // of the picture and its depths after each triangle
        for (int i = 0; i < 150; i++) {
            const float x = within(0, kSide), y = within(0, kSide), reach = within(1, 45);
            const auto corner = [&] {
                return Vertex(x + within(-reach, reach), y + within(-reach, reach), within(i < 140 ? 0.1f : -1, 0.9f),
                              within(-2, 2), within(-2, 2), within(0, 1));
            };
            DrawPolygon({corner(), corner(), corner()});
            uint64_t& sum = sums.emplace_back();
            for (int at = 0; at < kSide * kSide; at++) {
                sum = (sum * 31 + target.Pixel(at, 0)) * 31 + target.Depth(at, 0);
            }
        }
        return sums;
    };
    for (const TextureGroup& group : {kZi32Texture8, kZi32Texture16}) {
        for (const uint32_t kind : {kKindPlain, kKindShade, kKindOpacity, kKindOpacityShade}) {
            for (const uint32_t mode : {group.linear | kind, group.perspective | kind}) {
                EXPECT_EQ(draw(mode, false), draw(mode, true)) << std::hex << mode;
            }
        }
    }
}
