#include <gtest/gtest.h>

#include "raster/span_modes.h"
#include "support/raster_target.h"

namespace {

constexpr int kSize = 16;
constexpr uint16_t kLit = 4095;
constexpr uint16_t kShadowed = 0x777;

// The projector sees the same 16 x 16 points as the viewer, at w 1.
void ProjectStraight() {
    SpanRegisters& r = g_Raster;
    r.ShadowRdx = r.ShadowRdy = r.ShadowR0 = 0;
    r.ShadowSdx = r.ShadowTdy = 0.5f;  // the receiver lies at w 2
    r.ShadowSdy = r.ShadowTdx = r.ShadowS0 = r.ShadowT0 = 0;
    r.ShadowRAdd = 1;
    r.ShadowSAdd = r.ShadowTAdd = -7.5f;
    r.ShadowOffsetS = r.ShadowOffsetT = kSize / 2;
    r.ShadowLowS = r.ShadowLowT = -kSize / 2;
    r.ShadowHighS = r.ShadowHighT = kSize / 2;
    r.ShadowThreshold = 158;
}

}  // namespace

TEST(Shadow, MarksWhatLiesBehindTheCaster) {
    for (const uint32_t cpu : {kPortableCpu, kPentium2Cpu, kSseCpu, kK63dCpu}) {
        CImage caster;
        FillTexture(caster, kSize, kSize, kFormatZ16, [](int x, int y) -> uint16_t {
            if (y == 0) {
                return x == 3 ? 32767 + 158 : x == 4 ? 32767 + 159 : 0;  // at the threshold, and just nearer
            }
            return x >= 5 && x <= 9 && y >= 6 && y <= 12 ? 40000 : 0;
        });
        RasterTarget target(kSize, kSize, cpu, kFormatA4R4G4B4);
        std::fill_n(&target.Pixel(0, 0), kSize * kSize, kLit);
        std::fill_n(&target.Depth(0, 0), kSize * kSize, 0x40000000);
        target.Depth(7, 8) = 0;  // nothing stands here
        target.raster.SetColor(0x7F7F7F7F);
        target.raster.SetTexture(&caster);
        target.raster.SelectMode(kShadowFlat);
        ProjectStraight();
        DrawPolygon({Vertex(0, 0), Vertex(kSize, 0), Vertex(kSize, kSize), Vertex(0, kSize)});
        for (int y = 0; y < kSize; y++) {
            for (int x = 0; x < kSize; x++) {
                const bool behind = x >= 5 && x <= 9 && y >= 6 && y <= 12 && !(x == 7 && y == 8);
                const uint16_t expected = behind || (x == 4 && y == 0) ? kShadowed : kLit;
                ASSERT_EQ(target.Pixel(x, y), expected) << x << ", " << y << " with " << g_Raster.CurName;
            }
        }
    }
}

TEST(DepthOnly, KeepsTheNearer) {
    const struct {
        uint32_t cpu;
        float z;
        uint32_t depth32, depth16;
    } cases[] = {{kPortableCpu, 0.25f, 0x20000000, 0x2000}, {kSseCpu, 0.25f, 0x20000000, 0x2000},
                 {kK63dCpu, 0.25f, 0x20000000, 0x2000},     {kPortableCpu, 1.5f, 0xC0000000, 0xC000},
                 {kSseCpu, 1.5f, 0x80000000, 0x8000},       {kK63dCpu, 1.5f, 0x7FFFFFFF, 0x7FFF}};
    for (const auto& c : cases) {
        RasterTarget target(4, 2, c.cpu);
        CImage depths16;
        CreateLocked(depths16, 4, 2, kFormatZ16);
        const uint32_t nearer = 0xD0000000;
        target.Depth(1, 0) = nearer;
        depths16.RowAs<uint16_t>(0)[1] = nearer >> 16;
        target.raster.SetDestination(nullptr);
        const auto draw = [&](uint32_t mode) {
            target.raster.Begin();
            target.raster.SelectMode(mode);
            DrawPolygon({Vertex(0, 0, c.z), Vertex(4, 0, c.z), Vertex(4, 2, c.z), Vertex(0, 2, c.z)});
        };
        draw(kDepthOnly32);
        EXPECT_EQ(target.Depth(0, 0), c.depth32) << c.z << " on " << std::hex << c.cpu;
        EXPECT_EQ(target.Depth(1, 0), nearer) << std::hex << c.cpu;
        target.raster.SetZBuffer(&depths16);
        draw(kDepthOnly16);
        EXPECT_EQ(depths16.RowAs<uint16_t>(1)[3], c.depth16) << c.z << " on " << std::hex << c.cpu;
        EXPECT_EQ(depths16.RowAs<uint16_t>(0)[1], nearer >> 16) << std::hex << c.cpu;
    }
}

TEST(Flat, FillsWithAndWithoutDepth) {
    RasterTarget target(8, 4, kSseCpu);
    target.raster.SetColor(0xFF00FF00);
    target.Depth(2, 1) = 0x40000000;  // equal depths stay
    for (const uint32_t mode : {kFlatZ32, kFlat}) {
        target.raster.SelectMode(mode);
        DrawPolygon({Vertex(1, 1, 0.5f), Vertex(7, 1, 0.5f), Vertex(7, 3, 0.5f), Vertex(1, 3, 0.5f)});
        EXPECT_EQ(target.Pixel(1, 1), 0x7E0);
        EXPECT_EQ(target.Pixel(2, 1), mode == kFlat ? 0x7E0 : 0);
        EXPECT_EQ(target.Pixel(0, 1), 0);
        EXPECT_EQ(target.Pixel(1, 3), 0);
    }
}

TEST(Wireframe, OutlinesEachTriangleOfTheFan) {
    RasterTarget target(20, 20, kSseCpu);
    target.raster.SetViewport({0, 15, 15, 0});
    target.raster.SelectMode(kTexture16.linear);  // without a texture
    DrawPolygon({Vertex(-0.7f, -0.7f), Vertex(10.9f, 0), Vertex(10, 10), Vertex(0, 40)});
    for (const auto& [x, y, white] : {std::tuple{0, 0, true},
                                      {10, 0, true},
                                      {10, 5, true},
                                      {5, 5, true},
                                      {0, 15, true},
                                      {0, 16, false},
                                      {5, 2, false}}) {
        EXPECT_EQ(target.Pixel(x, y) == 0xFFFF, white) << x << ", " << y;
    }
    target.raster.SetDestination(nullptr);
    DrawPolygon({Vertex(0, 0), Vertex(10, 0), Vertex(10, 10)});  // has nowhere to draw
}
