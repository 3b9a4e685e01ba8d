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
    CPixelFormat format = Format(138);
    EXPECT_EQ(format.SetFromCode(143), Format(138));
}

TEST(PixelFormat, AnUnknownOneDescribesItself) {
    CPixelFormat format;
    format.Set(16, 0x5, 0, 0xF800, 0x7E0, 0x1F, 0);
    EXPECT_EQ(format.GetCode(), 128);
    EXPECT_EQ(format.GetName(), "unknown : rgb alpha (5), bpp 16, r f800, g 7e0, b 1f, a 0");
    format.Set(0, 0x20, 0x32595559, 0, 0, 0, 0);
    EXPECT_EQ(format.GetName(), "unknown : bpp 0, fourCC YUY2, r 0, g 0, b 0, a 0");
}

TEST(PixelFormat, PacksTheTopBitsOfAColour) {
    const struct {
        int code;
        uint32_t colour, pixel;
    } cases[] = {{136, 0xFFFFFF, 0x7FFF},   {138, 0xFFFFFF, 0xFFFF},     {136, 0x808080, 0x4210},
                 {149, 0x123456, 0x563412}, {154, 0xFF123456, 0x123456}, {132, 77, 77},
                 {158, 0xFFFFFF, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(Format(c.code).PackColor(c.colour), c.pixel) << Format(c.code).GetName();
    }
}

TEST(PixelFormat, ConvertsSinglePixels) {
    const struct {
        int from, to;
        uint32_t value, result;
    } cases[] = {{138, 136, 0xFFFF, 0x7FFF},         {136, 154, 0x7FFF, 0xF8F8F8},   {154, 140, 0x89ABCDEF, 0x8ACE},
                 {154, 155, 0x80112233, 0x80332211}, {142, 154, 0x8000, 0x80000000}, {138, 168, 0xFFFF, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(ConvertPixel(Format(c.to), Format(c.from), c.value), c.result) << c.from << " to " << c.to;
    }
}

}  // namespace
