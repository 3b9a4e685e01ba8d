#include "imaging/pixel_format.h"

#include <gtest/gtest.h>

namespace {

CPixelFormat Format(int code) {
    return CPixelFormat().SetFromCode(code);
}

TEST(PixelFormat, ItsCodeLeadsBackToIt) {
    const struct {
        int code;
        const char* name;
    } cases[] = {{128, "unknown"}, {138, "r5g6b5"}, {154, "a8r8g8b8"}, {168, "z32"}, {173, "d15s1"}, {181, "dxt5"}};
    for (const auto& c : cases) {
        EXPECT_EQ(Format(c.code).GetCode(), c.code);
        EXPECT_EQ(Format(c.code).GetName(), c.name);
    }
}

TEST(PixelFormat, ACodeWithoutFormatChangesNothing) {
    CPixelFormat format = Format(kFormatR5G6B5);
    EXPECT_EQ(format.SetFromCode(143), Format(kFormatR5G6B5));
}

TEST(PixelFormat, AnUnknownOneDescribesItself) {
    CPixelFormat format;
    format.Set(16, 0x5, 0, 0xF800, 0x7E0, 0x1F, 0);
    EXPECT_EQ(format.GetCode(), kFormatUnknown);
    EXPECT_EQ(format.GetName(), "unknown : rgb alpha (5), bpp 16, r f800, g 7e0, b 1f, a 0");
    format.Set(0, 0x20, 0x32595559, 0, 0, 0, 0);
    EXPECT_EQ(format.GetName(), "unknown : bpp 0, fourCC YUY2, r 0, g 0, b 0, a 0");
}

TEST(PixelFormat, PacksTheTopBitsOfAColour) {
    const struct {
        int code;
        uint32_t colour, pixel;
    } cases[] = {{kFormatR5G5B5, 0xFFFFFF, 0x7FFF},
                 {kFormatR5G6B5, 0xFFFFFF, 0xFFFF},
                 {kFormatR5G5B5, 0x808080, 0x4210},
                 {149 /* b8g8r8 */, 0x123456, 0x563412},
                 {kFormatA8R8G8B8, 0xFF123456, 0x123456},
                 {kFormatPalette8, 77, 77},
                 {158 /* l8 */, 0xFFFFFF, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(Format(c.code).PackColor(c.colour), c.pixel) << Format(c.code).GetName();
    }
}

TEST(PixelFormat, ConvertsSinglePixels) {
    const struct {
        int from, to;
        uint32_t value, result;
    } cases[] = {{kFormatR5G6B5, kFormatR5G5B5, 0xFFFF, 0x7FFF},
                 {kFormatR5G5B5, kFormatA8R8G8B8, 0x7FFF, 0xF8F8F8},
                 {kFormatA8R8G8B8, kFormatA4R4G4B4, 0x89ABCDEF, 0x8ACE},
                 {kFormatA8R8G8B8, 155 /* a8b8g8r8 */, 0x80112233, 0x80332211},
                 {kFormatA1R5G5B5, kFormatA8R8G8B8, 0x8000, 0x80000000},
                 {kFormatR5G6B5, kFormatZ32, 0xFFFF, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(ConvertPixel(Format(c.to), Format(c.from), c.value), c.result) << c.from << " to " << c.to;
    }
}

}  // namespace
