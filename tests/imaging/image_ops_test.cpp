#include "imaging/image_ops.h"

#include <gtest/gtest.h>

#include "imaging/mipmaps.h"
#include "imaging/shadow_pass.h"
#include "support/test_image.h"

namespace {

using Pixels = std::vector<uint32_t>;

TEST(ImageOps, FillEveryPixelWidth) {
    for (const int code :
         {kFormatPalette8, kFormatPalette16, kFormatR3G3B2, kFormatR5G6B5, kFormatR8G8B8, kFormatA8R8G8B8}) {
        CTestImage image(5, 4, code, {}, 7);
        const uint32_t value = image.format.PackColor(0xFFFFFF);
        FillRect(image, {1, 2, 3, 2}, 0xFFFFFF);
        const uint32_t stored = image.At(1, 2);
        EXPECT_EQ(stored, code == kFormatPalette8 ? 0xFF : code == kFormatPalette16 ? 0xFFFF : value);
        Pixels expected(20, 0);
        expected[11] = expected[12] = expected[13] = stored;
        EXPECT_EQ(image.Pixels(), expected) << image.format.GetName();
        ClearImage(image, 0);
        EXPECT_EQ(image.Pixels(), Pixels(20, 0)) << image.format.GetName();
    }
}

TEST(ImageOps, ClearingKeepsToTheImage) {
    CTestImage image(2, 2, kFormatR5G6B5, {}, 3);
    image.RowAs<uint16_t>(0)[2] = 5;
    ClearImage(image, 0);
    EXPECT_EQ(image.RowAs<uint16_t>(0)[2], 5);
}

TEST(ImageOps, PixelsOutsideTheClipAreNotStored) {
    CTestImage image(3, 1, kFormatR5G6B5);
    PutPixelClipped(image, {1, 0}, {0, 0, 1, 0}, 0xFF);
    PutPixelClipped(image, {2, 0}, {0, 0, 1, 0}, 0xFF);
    PutPixel(image, {3, 0}, 0xFF);
    EXPECT_EQ(image.Pixels(), (Pixels{0, 0x1F, 0}));
}

TEST(ImageOps, LinesAreClipped) {
    const struct {
        int x0, y0, x1, y1;
        bool inside;
        int newX0, newY0, newX1, newY1;
    } cases[] = {
        {-10, 5, 10, 5, true, 0, 5, 7, 5}, {1, 2, 3, 4, true, 1, 2, 3, 4},    {3, -3, 3, 90, true, 3, 0, 3, 7},
        {-9, 1, -2, 6, false, 0, 0, 0, 0}, {-5, 6, 6, 17, false, 0, 0, 0, 0}, {-2, -2, 9, 9, true, 0, 0, 7, 7},
    };
    for (const auto& c : cases) {
        int x0 = c.x0, y0 = c.y0, x1 = c.x1, y1 = c.y1;
        ASSERT_EQ(ClipLine({0, 0, 7, 7}, x0, y0, x1, y1), c.inside) << c.x0 << ", " << c.y0;
        if (c.inside) {
            EXPECT_EQ((Pixels{uint32_t(x0), uint32_t(y0), uint32_t(x1), uint32_t(y1)}),
                      (Pixels{uint32_t(c.newX0), uint32_t(c.newY0), uint32_t(c.newX1), uint32_t(c.newY1)}));
        }
    }
}

TEST(ImageOps, LinesIncludeBothEnds) {
    const struct {
        POINT from, to;
        Pixels result;
    } cases[] = {
        {{0, 0}, {3, 3}, {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}},
        {{3, 0}, {0, 1}, {0, 0, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
        {{2, 9}, {2, 1}, {0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0}},
        {{1, 3}, {0, 0}, {1, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0}},
    };
    for (const int code : {kFormatPalette8, kFormatR5G6B5, kFormatR8G8B8, kFormatA8R8G8B8}) {
        for (const auto& c : cases) {
            CTestImage image(4, 4, code);
            DrawLine(image, c.from, c.to, {0, 0, 3, 3}, code == kFormatPalette8 ? 1 : 0xFF);
            Pixels drawn = image.Pixels();
            for (uint32_t& pixel : drawn) {
                pixel = pixel != 0;
            }
            EXPECT_EQ(drawn, c.result) << image.format.GetName() << " from " << c.from.x;
        }
    }
}

TEST(ImageOps, TheCheckerboardBeginsWhite) {
    CTestImage image(4, 4, kFormatR5G6B5);
    DrawCheckerboard(image, 2);
    EXPECT_EQ(image.Pixels(),
              (Pixels{0xFFFF, 0xFFFF, 0, 0, 0xFFFF, 0xFFFF, 0, 0, 0, 0, 0xFFFF, 0xFFFF, 0, 0, 0xFFFF, 0xFFFF}));
}

TEST(Mipmaps, AreTheMeanOfFourPixels) {
    const struct {
        int code;
        uint32_t a, b, mean;
    } cases[] = {{kFormatR5G6B5, 0xFFFF, 0, 0x7BEF},
                 {kFormatR5G5B5, 0x7C00, 0x001F, 0x3C0F},
                 {kFormatA8R8G8B8, 0xFF102030, 0xFF304050, 0x203040}};
    for (const auto& c : cases) {
        CImage image;
        image.Create(4, 4, CPixelFormat().SetFromCode(c.code), 0, 3);
        WithPixelType(image.format.bitsPerPixel, [&](auto pixel) {
            using Pixel = decltype(pixel);
            for (int y = 0; y < 4; ++y) {
                std::fill_n(image.RowAs<Pixel>(y), 4, static_cast<Pixel>(y % 2 ? c.a : c.b));
            }
            BuildMipmaps(image);
            for (const int level : {1, 2}) {
                image.Lock(level);
                EXPECT_EQ(uint32_t(image.RowAs<Pixel>(0)[0]), c.mean) << image.format.GetName() << " " << level;
                EXPECT_EQ(uint32_t(image.RowAs<Pixel>(image.height - 1)[image.width - 1]), c.mean);
                image.Unlock();
            }
        });
    }
}

// One row of shadow over two rows of picture, each cell one pixel wide.
struct ShadowCase {
    uint64_t mask;
    Pixels shadow;
    Pixels darkened;  // columns of the picture
};

TEST(ShadowPass, DarkensUnderTheShadowsOfCoveredCells) {
    constexpr uint32_t kNone = kNoShadow;
    constexpr uint64_t kFirstCell = uint64_t{1} << 63;
    const ShadowCase cases[] = {
        {0, {7, 7, 7, 7}, {0, 0, 0, 0, 0, 0, 0, 0}},
        {kFirstCell | kFirstCell >> 1, {kNone, kNone, 7, 7}, {0, 0, 0, 0, 0, 0, 0, 0}},
        {kFirstCell | kFirstCell >> 1 | kFirstCell >> 2 | kFirstCell >> 3,
         {kNone, 7, kNone, kNone},
         {0, 0, 1, 1, 1, 1, 0, 0}},
        {kFirstCell >> 3, {7, 7, 7, 7}, {0, 0, 0, 0, 0, 0, 1, 1}},
        {~uint64_t{0}, {kNone, kNone, kNone, 7}, {0, 0, 0, 0, 0, 0, 1, 1}},  // one block more would lie outside
    };
    for (const ShadowCase& c : cases) {
        CTestImage picture(8, 2, kFormatR5G6B5, Pixels(16, 0xFFFF));
        CTestImage shadow(4, 1, kFormatZ16, c.shadow);
        RegionMask region;
        region.Rows = {c.mask};
        region.TopRow = region.BottomRow = 0;
        ApplyShadowMask16(picture, shadow, region);
        for (int x = 0; x < 8; ++x) {
            for (const int y : {0, 1}) {
                EXPECT_EQ(picture.At(x, y), c.darkened[x] ? 0x7BEFu : 0xFFFFu) << "mask " << c.mask << " column " << x;
            }
        }
    }
}

TEST(ShadowPass, DarkensOneMoreBlockBehindTheLastCell) {
    CTestImage picture(65, 1, kFormatR5G5B5, Pixels(65, 0x7FFF));
    CTestImage shadow(65, 1, kFormatZ16, Pixels(65, kNoShadow));
    shadow.Set(63, 0, 0);
    RegionMask region;
    region.Rows = {1};
    region.TopRow = region.BottomRow = 0;
    ApplyShadowMask16(picture, shadow, region);
    EXPECT_EQ(picture.At(62, 0), 0x7FFFu);
    EXPECT_EQ(picture.At(63, 0), 0x3DEFu);
    EXPECT_EQ(picture.At(64, 0), 0x3DEFu);
}

TEST(ShadowPass, AFadingShadowHasNoColour) {
    RegionMask region;
    region.Rows = {uint64_t{1} << 63};
    region.TopRow = region.BottomRow = 0;
    for (uint32_t light = 17; light < 32; ++light) {
        CTestImage shadow(1, 1, kFormatZ16, Pixels(1, light * 128));
        uint32_t green = 0, red = 0;
        for (uint32_t grey = 0; grey < 32; ++grey) {
            CTestImage picture(1, 1, kFormatR5G6B5, Pixels(1, grey << 11 | grey << 6 | grey));
            ApplyShadowMask16(picture, shadow, region);
            red += picture.At(0, 0) >> 11;
            green += picture.At(0, 0) >> 5 & 63;
        }
        EXPECT_EQ(green, 2 * red) << "of all greys together, with " << light << " 32nds of the light";
    }
}

TEST(ShadowPass, LeavesAsMuchLightAsTheShadowHolds) {
    const struct {
        uint32_t shadow, r5g6b5, r5g5b5;
    } cases[] = {{kNoShadow, 0xFFFF, 0x7FFF}, {3071, 0xB5B6, 0x5AD6}, {2047, 0x7BEF, 0x3DEF}, {0, 0x7BEF, 0x3DEF}};
    RegionMask region;
    region.Rows = {uint64_t{1} << 63};
    region.TopRow = region.BottomRow = 0;
    for (const auto& c : cases) {
        CTestImage shadow(1, 1, kFormatZ16, Pixels(1, c.shadow));
        for (const auto& [format, left] : {std::pair{kFormatR5G6B5, c.r5g6b5}, {kFormatR5G5B5, c.r5g5b5}}) {
            CTestImage picture(1, 1, format, Pixels(1, format == kFormatR5G6B5 ? 0xFFFF : 0x7FFF));
            ApplyShadowMask16(picture, shadow, region);
            EXPECT_EQ(picture.At(0, 0), left) << c.shadow;
        }
    }
}

}  // namespace
