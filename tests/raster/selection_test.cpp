#include <gtest/gtest.h>

#include <string>

#include "raster/span_modes.h"
#include "raster/span_table.h"
#include "support/raster_target.h"

namespace {

constexpr uint32_t kNoTarget = 0;

// The row that a mode finds with every input bound.
std::string NameOf(uint32_t mode, uint32_t pixelClass, uint32_t processor) {
    CImage image, depth16;
    CreateLocked(image, 8, 8, kFormatR5G6B5);
    CreateLocked(depth16, 8, 8, kFormatZ16);
    CSoftRasterizer raster;
    raster.SetZBuffer(&depth16);
    raster.SetTexture(&depth16);
    raster.SetTexture(&image);
    raster.SetShadeTable(&image);
    raster.SelectRow(mode, pixelClass | processor);
    return g_Raster.CurName;
}

}  // namespace

TEST(SpanTable, HoldsEachModeOncePerFamilyBehindItsLinearTwin) {
    const std::span<const SpanTableRow> table = SpanTable();
    ASSERT_EQ(table.size(), 422u);
    for (size_t i = 0; i < table.size(); i++) {
        const SpanTableRow& row = table[i];
        EXPECT_TRUE(row.scanConverter) << i;
        EXPECT_EQ(i == 0, row.edgeRoutine == nullptr) << i;
        EXPECT_EQ(i == 0, row.spanFiller == nullptr) << i;
        for (size_t other = 0; other < i; other++) {
            EXPECT_FALSE(table[other].format == row.format && table[other].mode == row.mode) << other << " and " << i;
        }
        if (row.mode & kModeLinearTwin) {
            uint32_t twin = row.mode & ~(kModeLinearTwin | kModePerspective);
            twin &= row.mode & kModeZTest ? ~0u : ~kModeZ;
            EXPECT_EQ(table[i - 1].mode, twin) << i;
            EXPECT_EQ(table[i - 1].format, row.format) << i;
        }
    }
}

TEST(SpanTable, FindsTheRowOfModeTargetAndProcessor) {
    const struct {
        uint32_t mode, pixelClass, processor;
        const char* name;
    } cases[] = {
        {0x1, kPixelClass565, kProcessorPortable, "FlatC"},
        {0x1, kPixelClass565, kProcessorMmx, "FlatC"},
        {0x6, kNoTarget, kProcessorPortable, "Zi32b32C"},
        {0x6, kNoTarget, kProcessorMmx, "Zi32b32C"},
        {0x6, kNoTarget, kProcessorPentium2, "Zi32b32C"},
        {0x6, kNoTarget, kProcessorSse, "Zi32b32AsmMMX3"},
        {0x6, kNoTarget, kProcessorK63d, "Zi32b32AsmMMX3"},
        {0x806, kNoTarget, kProcessorMmx, "Zi32b15AsmMMX3"},
        {0x806, kNoTarget, kProcessorPentium2, "Zi32b15C"},
        {0x10117, kPixelClassOther16, kProcessorPortable, "ShadowFlatC"},
        {0x10117, kPixelClassOther16, kProcessorMmx, "ShadowFlatC"},
        {0x10117, kPixelClassOther16, kProcessorPentium2, "ShadowFlatPII"},
        {0x10117, kPixelClassOther16, kProcessorSse, "ShadowFlatP!!!"},
        {0x10117, kPixelClassOther16, kProcessorK63d, "ShadowFlatK63D"},
        {0x10117, kPixelClass565, kProcessorSse, "wireframe"},
        {0x20010E, kPixelClass555, kProcessorSse, "Zi32Texture16FastPerspective1516II"},
        {0x4020010E, kPixelClass565, kProcessorPentium2, "Zi32Texture16FastPerspective1516II"},
        {0x20010E, kPixelClass565, kProcessorMmx, "Zi32Texture16FastPerspective1516MX"},
        {0x20010E, kPixelClass565, kProcessorFpu, "Zi32Texture1516FastPerspective1516C"},
        {0x508008, kPixelClass565, kProcessorK63d, "Texture8LinearGouraudmonoOpacity1516K63D"},
        {0x1420810E, kPixelClass565, kProcessorK63d, "Zi32Texture8FastPerspectiveSrcSubDestVarTransparency1516II"},
        {0x2100008, kPixelClass565, kProcessorSse, "Texture16LinearAddTransparencyGouraudmono1516II"},
        {0x2100008, kPixelClass565, kProcessorFpu, "wireframe"},
        {0x8, kPixelClass32, kProcessorSse, "wireframe"},
        {0x28, kPixelClass565, kProcessorSse, "wireframe"},  // an input that nothing provides
    };
    for (const auto& c : cases) {
        EXPECT_EQ(NameOf(c.mode, c.pixelClass, c.processor), c.name) << std::hex << c.mode << " on " << c.processor;
    }
}

TEST(Selection, TakesTheProcessorFromItsFeatures) {
    const struct {
        uint32_t features, processor;
    } cases[] = {{0, kProcessorPortable},  {1, kProcessorFpu},
                 {kMmxCpu, kProcessorMmx}, {kPentium2Cpu, kProcessorPentium2},
                 {kSseCpu, kProcessorSse}, {kSseCpu | kK63dCpu, kProcessorK63d}};
    CSoftRasterizer raster;
    for (const auto& c : cases) {
        raster.ProcessorClass(c.features);
        EXPECT_EQ(raster.RowIndex() & 0xFF, c.processor) << std::hex << c.features;
    }
}

TEST(Selection, KnowsTheTargetByItsFormat) {
    const struct {
        int format;
        uint32_t pixelClass;
    } cases[] = {{kFormatR3G3B2, kPixelClass8},   {kFormatR5G5B5, kPixelClass555},
                 {kFormatR5G6B5, kPixelClass565}, {kFormatA4R4G4B4, kPixelClassOther16},
                 {kFormatR8G8B8, kPixelClass24},  {kFormatX8R8G8B8, kPixelClass32}};
    CSoftRasterizer raster;
    for (const auto& c : cases) {
        CImage image;
        CreateLocked(image, 4, 4, c.format);
        raster.SetDestination(&image);
        EXPECT_EQ(raster.RowIndex() & 0xFF00, c.pixelClass) << c.format;
    }
    raster.SetDestination(nullptr);
    EXPECT_EQ(raster.RowIndex() & 0xFF00, 0u);
}

TEST(Selection, CountsWhatIsBoundAtThatMoment) {
    RasterTarget target(8, 8, kSseCpu);
    CImage texture;
    CreateLocked(texture, 8, 8, kFormatR5G6B5);
    target.raster.SelectMode(kTexture16.linear);
    EXPECT_STREQ(g_Raster.CurName, "wireframe");
    target.raster.SetTexture(&texture);
    target.raster.SelectMode(kTexture16.linear);
    EXPECT_STREQ(g_Raster.CurName, "wireframe") << "the same request changes nothing";
    target.raster.SelectMode(kFlat);
    target.raster.SelectMode(kTexture16.linear);
    EXPECT_STREQ(g_Raster.CurName, "Texture16Linear1516II");
}

// What was bound before may be gone.
TEST(Selection, DrawsNoColoursWithoutADestination) {
    for (const uint32_t cpu : {kPortableCpu, kSseCpu}) {
        RasterTarget target(8, 8, cpu);
        target.raster.SetColor(0xFFFFFFFF);
        target.raster.SetDestination(nullptr);
        for (const uint32_t mode : {kFlat, kFlatZ32}) {
            target.raster.SelectMode(mode);
            EXPECT_STREQ(g_Raster.CurName, mode == kFlat ? "FlatC" : "Zi32FlatC");
            DrawPolygon({Vertex(0, 0), Vertex(8, 0), Vertex(8, 8), Vertex(0, 8)});
            EXPECT_EQ(target.Pixel(4, 4), 0);
        }
    }
}

TEST(Selection, BindsTexturesOfEverySize) {
    const struct {
        int width, height;
        float uScale, vScale;
        uint32_t shift;
    } cases[] = {
        {64, 64, 0x1p20f, 0x1p26f, 20}, {100, 60, 0x1p13f * 100, 0x1p20f * 60, 19}, {256, 1, 0x1p26f, 0x1p26f, 24}};
    CSoftRasterizer raster;
    for (const auto& c : cases) {
        CImage texture;
        CreateLocked(texture, c.width, c.height, kFormatR5G6B5);
        raster.SetTexture(&texture);
        EXPECT_EQ(g_Raster.UScale, c.uScale) << c.width;
        EXPECT_EQ(g_Raster.VScale, c.vScale) << c.width;
        EXPECT_EQ(g_Raster.TexShift, c.shift) << c.width;
    }
}

TEST(Selection, PacksColoursAndKeys) {
    RasterTarget target(8, 8, kSseCpu, kFormatR5G5B5);
    CImage texture;
    CreateLocked(texture, 8, 8, kFormatR5G6B5);
    target.raster.SetTexture(&texture);
    target.raster.SetColor(0xFFFF0000);
    target.raster.SetKeyColor(0xFFFF0000);
    EXPECT_EQ(g_Raster.FlatColor, 0x7C00u);
    EXPECT_EQ(g_Raster.KeyColor, 0xF800u);
    target.raster.SetKeyColor8(0x1A5);
    EXPECT_EQ(g_Raster.KeyColor, 0xA5u);
    target.raster.SetBlendColor(1.0f, 0.5f, 0.99f, 0);
    EXPECT_EQ(g_Raster.BlendRed, 32);
    EXPECT_EQ(g_Raster.BlendGreen, 16);
    EXPECT_EQ(g_Raster.BlendBlue, 31);
}

// Small triangles go through the row before their own. It has no perspective, which the prepared z gives away.
TEST(Selection, DrawsSmallTrianglesWithTheLinearTwin) {
    const struct {
        float x[3];
        bool linear;
    } cases[] = {{{0, 32.9f, 10}, true}, {{0, 33, 10}, false}, {{40, 39, 0}, false}, {{0, 0, 32}, true}};
    for (const auto& c : cases) {
        RasterTarget target(64, 64, kSseCpu);
        CImage texture;
        CreateLocked(texture, 8, 8, kFormatR5G6B5);
        target.raster.SetTexture(&texture);
        target.raster.SelectMode(kZi32Texture16.perspective | kModeLinearTwin);
        WritePolygon({Vertex(c.x[0], 0, 0.5f), Vertex(c.x[1], 20, 0.5f), Vertex(c.x[2], 40, 0.5f)});
        target.raster.DrawTriangle();
        EXPECT_EQ(g_Raster.VertexArray[0].Z, c.linear ? 0x1p30f : 0.5f) << c.x[1];
        EXPECT_STREQ(g_Raster.CurName, "Zi32Texture16FastPerspective1516II");
    }
}

// The second state asks for what the registers already hold, so its own row is still the outlines at the table's begin.
TEST(Selection, ServesTwoStatesThatAskForTheSameMode) {
    RasterTarget first(64, 64, kSseCpu);
    RasterTarget second(64, 64, kSseCpu);
    CImage texture;
    FillTexture(texture, 8, 8, kFormatR5G6B5, [](int, int) { return 0x1234; });
    first.raster.SetTexture(&texture);
    second.raster.SetTexture(&texture);
    first.raster.SelectMode(kTexture16.perspective | kModeLinearTwin);
    second.raster.SelectMode(kTexture16.perspective | kModeLinearTwin);
    WritePolygon({Vertex(0, 0, 1), Vertex(20, 0, 1), Vertex(0, 20, 1)});
    second.raster.DrawTriangle();
    EXPECT_EQ(second.Pixel(4, 4), 0x1234);
}
