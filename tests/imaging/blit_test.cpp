#include "imaging/blit.h"

#include <gtest/gtest.h>

#include "support/test_image.h"

namespace {

using Pixels = std::vector<uint32_t>;

// Every colour format of the table. The widths are odd, so that vectors and single pixels both have their share.
constexpr int kColourFormats[] = {134, 135, 136, 137, 138, 139, 140, 141, 142, 148, 149, 150, 151, 152, 153, 154, 155};

TEST(Blit, ConvertsBetweenAllColourFormats) {
    constexpr int kWidth = 37;
    for (const int from : kColourFormats) {
        for (const int to : kColourFormats) {
            CTestImage source(kWidth, 2, from);
            CTestImage destination(kWidth, 2, to);
            uint32_t value = 12345;
            Pixels expected;
            for (int i = 0; i < 2 * kWidth; ++i) {
                value = value * 1664525 + 1013904223;
                source.Set(i % kWidth, i / kWidth, value);
                const uint32_t pixel = source.At(i % kWidth, i / kWidth);
                const uint32_t opaque = source.format.Has(kPixelAlpha) ? 0 : destination.format.alphaMask;
                expected.push_back(from == to ? pixel
                                              : ConvertPixel(destination.format, source.format, pixel) | opaque);
            }
            CopyImage(destination, source);
            ASSERT_EQ(destination.Pixels(), expected)
                << source.format.GetName() << " to " << destination.format.GetName();
        }
    }
}

TEST(Blit, TurnsTheKeyIntoTransparentBlack) {
    const struct {
        int from;
        uint32_t pixel, key;
        int to;
        uint32_t result;
    } cases[] = {
        {kFormatR5G6B5, 0xF81F, 0xF81F, kFormatR5G6B5, 0},
        {kFormatR5G6B5, 0xF81F, 0xF81F, kFormatA8R8G8B8, 0},
        {kFormatR5G6B5, 0xF81F, 0x001F, kFormatA8R8G8B8, 0xFFF800F8},
        {kFormatR8G8B8, 0xFF00FF, 0xFF00FF, kFormatA1R5G5B5, 0},
        {kFormatR8G8B8, 0xFF00FF, 0x1FF00FF, kFormatA1R5G5B5, 0xFC1F},
        {kFormatA8R8G8B8, 0x80FF00FF, 0x80FF00FF, 155 /* a8b8g8r8 */, 0x80FF00FF},
        {kFormatA8R8G8B8, 0x80FF00FF, 0x80FF00FF, kFormatX8R8G8B8, 0xFF00FF},
    };
    for (const auto& c : cases) {
        CTestImage source(9, 1, c.from, Pixels(9, c.pixel));
        CTestImage destination(9, 1, c.to, Pixels(9, 1));
        CopyImageKeyed(destination, source, c.key);
        EXPECT_EQ(destination.Pixels(), Pixels(9, c.result)) << c.from << " to " << c.to << " key " << c.key;
    }
}

TEST(Blit, CopiesWhatBothImagesHave) {
    CTestImage source(3, 2, kFormatR5G6B5, {1, 2, 3, 4, 5, 6});
    CTestImage destination(2, 3, kFormatR5G6B5, Pixels(6, 9), 5);
    CopyImage(destination, source);
    EXPECT_EQ(destination.Pixels(), (Pixels{1, 2, 4, 5, 9, 9}));
}

TEST(Blit, LeavesTheDestinationAloneWithoutAConversion) {
    CTestImage source(1, 1, kFormatPalette8, {1});
    CTestImage destination(1, 1, kFormatR5G6B5, {7});
    CopyImage(destination, source);
    EXPECT_EQ(destination.At(0, 0), 7u);
}

TEST(Blit, LooksColoursUpInThePalette) {
    CTestImage source(4, 1, kFormatPalette8, {0, 1, 2, 3});
    CTestImage palette(3, 1, kFormatR5G6B5, {0xFFFF, 0xF800, 0x001F});  // index 3 has no colour

    CTestImage same(4, 1, kFormatR5G6B5);
    CopyImagePaletted(same, source, palette);
    EXPECT_EQ(same.Pixels(), (Pixels{0xFFFF, 0xF800, 0x001F, 0}));

    CTestImage converted(4, 1, kFormatA8R8G8B8);
    CopyImagePaletted(converted, source, palette);
    EXPECT_EQ(converted.Pixels(), (Pixels{0, 0xFFF80000, 0xFF0000F8, 0}));

    CopyImagePalettedKeyed(converted, source, palette, 1);
    EXPECT_EQ(converted.Pixels(), (Pixels{0xFFF8FCF8, 0, 0xFF0000F8, 0}));
}

TEST(Blit, ConvertsFloatDepth) {
    CTestImage source(6, 1, kFormatD32);
    const float depths[] = {0, 0.25f, 0.5f, 1, 1.5f * 0.5f, std::numeric_limits<float>::quiet_NaN()};
    std::copy(std::begin(depths), std::end(depths), source.RowAs<float>(0));
    const struct {
        int to;
        Pixels result;
    } cases[] = {{kFormatZ32, {0, 0x20000000, 0x40000000, 0x80000000, 0x60000000, 0}},
                 {kFormatZ16, {0, 16383, 32767, 65535, 49151, 0}},
                 {kFormatD16, {0, 0xE800, 0xF000, 0xF800, 0xF400, 0}}};
    for (const auto& c : cases) {
        CTestImage destination(6, 1, c.to);
        CopyImage(destination, source);
        EXPECT_EQ(destination.Pixels(), c.result) << destination.format.GetName();
    }
}

TEST(BlitTransparent, LeavesTheDestinationUnderTheKeyColour) {
    constexpr uint32_t kPink = 0xFF00FF;
    Pixels sprite(19, 5);
    sprite[3] = sprite[17] = 0xF81F;
    Pixels expected(20, 1);
    std::copy(sprite.begin(), sprite.end(), expected.begin());
    expected[3] = expected[17] = 1;

    CTestImage source(19, 1, kFormatR5G6B5, sprite);
    CTestImage destination(20, 1, kFormatR5G6B5, Pixels(20, 1));
    BlitTransparent16(destination, {0, 0, 100, 100}, source, {0, 0, 100, 100}, kPink);
    EXPECT_EQ(destination.Pixels(), expected);

    CTestImage other(20, 1, kFormatR5G5B5, Pixels(20, 1));
    BlitTransparent16(other, {0, 0, 19, 0}, source, {0, 0, 18, 0}, kPink);
    EXPECT_EQ(other.Pixels(), Pixels(20, 1));
}

TEST(BlitTransparent, CutsWhatLiesOutsideEitherImage) {
    CTestImage source(3, 3, kFormatR5G6B5, {1, 2, 3, 4, 5, 6, 7, 8, 9});
    const struct {
        CRect to, from;
        Pixels result;
    } cases[] = {
        {{-1, -1, 1, 1}, {0, 0, 2, 2}, {5, 6, 0, 8, 9, 0, 0, 0, 0}},
        {{1, 1, 3, 3}, {0, 0, 2, 2}, {0, 0, 0, 0, 1, 2, 0, 4, 5}},
        {{0, 0, 2, 2}, {-1, 1, 1, 3}, {0, 4, 5, 0, 7, 8, 0, 0, 0}},
        {{5, 0, 7, 2}, {0, 0, 2, 2}, Pixels(9, 0)},
    };
    for (const auto& c : cases) {
        CTestImage destination(3, 3, kFormatR5G6B5);
        BlitTransparent16(destination, c.to, source, c.from, 0);
        EXPECT_EQ(destination.Pixels(), c.result) << "to column " << c.to.left;
    }
}

TEST(IntersectRects, CountsTouchingEdges) {
    CRect common;
    EXPECT_TRUE(IntersectRects({0, 0, 10, 10}, {10, 10, 20, 20}, common));
    EXPECT_EQ(common, CRect(10, 10, 10, 10));
    EXPECT_FALSE(IntersectRects({0, 0, 10, 10}, {11, 0, 20, 10}, common));
    EXPECT_EQ(common, CRect(0, 0, 10, 10));
}

}  // namespace
