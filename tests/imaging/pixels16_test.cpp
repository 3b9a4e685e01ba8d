#include "imaging/pixels16.h"

#include <gtest/gtest.h>

#include "support/test_image.h"

namespace {

using Pixels = std::vector<uint32_t>;

TEST(Pixels16, BlendHalfAndHalfInTheScreensFormat) {
    const struct {
        int code;
        uint32_t half;
    } cases[] = {{kFormatR5G6B5, 0x7BEF}, {kFormatR5G5B5, 0x3DEF}};
    for (const auto& c : cases) {
        g_ScreenPixelFormat.SetFromCode(c.code);
        CTestImage image(21, 3, c.code);
        BlendHLine16(image, 0xFFFFFF, 0, 20, 1);
        BlendVLine16(image, 0xFFFFFF, 0, 0, 4);
        BlendPixel16(image, 0xFFFFFF, 5, 2);
        Pixels expected(63, 0);
        std::fill_n(expected.begin() + 21, 21, c.half);
        expected[4] = expected[42 + 5] = c.half;
        EXPECT_EQ(image.Pixels(), expected) << image.format.GetName();
    }
}

TEST(Pixels16, LinesAreCutAtTheImage) {
    g_ScreenPixelFormat.SetFromCode(kFormatR5G6B5);
    CTestImage image(3, 3, kFormatR5G6B5);
    DrawHLine16(image, 0xFF, -5, 1, 0);
    DrawHLine16(image, 0xFF, 2, 9, 1);
    DrawHLine16(image, 0xFF, 0, 2, 3);
    DrawHLine16(image, 0xFF, 7, 9, 2);
    DrawVLine16(image, 0xFF0000, -1, 9, 1);
    DrawVLine16(image, 0xFF0000, 0, 2, -1);
    PutPixel16(image, 0xFF00, 2, 2);
    PutPixel16(image, 0xFF00, 3, 2);
    EXPECT_EQ(image.Pixels(), (Pixels{0x1F, 0xF800, 0, 0, 0xF800, 0x1F, 0, 0xF800, 0x7E0}));
}

TEST(Pixels16, RectanglesKeepToTheirColumns) {
    CTestImage image(20, 3, kFormatR5G6B5, Pixels(60, 0xFFFF));
    BlendRect16(image.RowAs<uint16_t>(1) + 1, image.pitch, 17, 1, 0xF7DE);
    FillRect16(image.RowAs<uint16_t>(0), image.pitch, 1, 2, 0x0821);
    BlendRect16(image.RowAs<uint16_t>(0), image.pitch, 1, 2, 0xF7DE);
    BlendRect16(image.RowAs<uint16_t>(0), image.pitch, 0, 3, 0xF7DE);
    FillRect16(image.RowAs<uint16_t>(0), image.pitch, -1, 3, 0);
    Pixels expected(60, 0xFFFF);
    std::fill_n(expected.begin() + 21, 17, 0x7BEF);
    expected[0] = expected[20] = 0;
    EXPECT_EQ(image.Pixels(), expected);
}

TEST(Pixels16, RowsAreCopiedUpsideDown) {
    const char source[] = "aaaabbbbcccc";
    char destination[13] = {};
    CopyRowsFlipped(source, destination, 4, 3);
    EXPECT_STREQ(destination, "ccccbbbbaaaa");
}

}  // namespace
