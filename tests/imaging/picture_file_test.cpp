#include "imaging/picture_file.h"

#include <gtest/gtest.h>

#include <sstream>

#include "base/save_archive.h"
#include "imaging/save_picture.h"
#include "imaging/tga.h"
#include "platform/testing.h"
#include "sample/writers/tgp_writer.h"
#include "support/damage.h"
#include "support/test_image.h"
#include "support/tga_file.h"

namespace {

using Bytes = std::vector<uint8_t>;
using Pixels = std::vector<uint32_t>;

// Each test has a folder of its own for its files.
class PictureFile : public testing::Test {
protected:
    void WriteFile(const char* path, const Bytes& bytes) const { sandbox.Write(path, {bytes.begin(), bytes.end()}); }

    // Whatever a damaged file still gives is a picture of a size that can be; the sanitizers watch the rest.
    void ExpectDamageIsHarmless(const char* path, const Bytes& good) const {
        ForEachDamage(good, [&](const Bytes& bytes) {
            WriteFile(path, bytes);
            CImage image;
            if (LoadPictureAs(path, CPixelFormat().SetFromCode(kFormatR5G6B5), image)) {
                EXPECT_TRUE(image.width > 0 && image.width <= kMaxPictureSide);
                EXPECT_TRUE(image.height > 0 && image.height <= kMaxPictureSide);
            }
        });
    }

    plat::test::Sandbox sandbox;
};
using SavePicture = PictureFile;

Pixels PixelsOf(const CImage& image) {
    Pixels pixels;
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            WithPixelType(image.format.bitsPerPixel,
                          [&](auto pixel) { pixels.push_back(image.RowAs<decltype(pixel)>(y)[x]); });
        }
    }
    return pixels;
}

TEST_F(PictureFile, LoadsEveryKindOfTga) {
    const struct {
        const char* what;
        TgaFile file;
        int format;
        Pixels pixels;
    } cases[] = {
        {"16 bits", {.body = {1, 0, 2, 0, 3, 0, 4, 0x80}}, kFormatR5G5B5, {1, 2, 3, 0x8004}},
        {"15 bits", {.depth = 15, .body = {1, 0, 2, 0, 3, 0, 4, 0}}, kFormatR5G5B5, {1, 2, 3, 4}},
        {"bottom row first", {.descriptor = 0, .body = {1, 0, 2, 0, 3, 0, 4, 0}}, kFormatR5G5B5, {3, 4, 1, 2}},
        {"identification", {.idLength = 2, .body = {9, 9, 1, 0, 2, 0, 3, 0, 4, 0}}, kFormatR5G5B5, {1, 2, 3, 4}},
        {"24 bits",
         {.depth = 24, .body = {1, 2, 3, 0, 0, 0, 0, 0, 0, 4, 5, 6}},
         kFormatR8G8B8,
         {0x030201, 0, 0, 0x060504}},
        {"32 bits in runs, over the row's end and past the picture's",
         {.type = 10, .depth = 32, .body = {0x00, 1, 0, 0, 9, 0x85, 2, 0, 0, 8}},
         kFormatA8R8G8B8,
         {0x09000001, 0x08000002, 0x08000002, 0x08000002}},
        {"literal run", {.type = 10, .body = {0x81, 7, 0, 0x01, 5, 0, 6, 0}}, kFormatR5G5B5, {7, 7, 5, 6}},
        {"colour map",
         {.type = 1, .depth = 8, .mapEntries = 2, .mapEntryBits = 24, .body = {1, 2, 3, 4, 5, 6, 1, 0, 0, 1}},
         kFormatPalette8,
         {1, 0, 0, 1}},
        {"unused colour map",
         {.depth = 24, .mapEntries = 1, .mapEntryBits = 16, .body = {9, 9, 1, 0, 0, 2, 0, 0, 3, 0, 0, 4, 0, 0}},
         kFormatR8G8B8,
         {1, 2, 3, 4}},
        {"cut off", {.body = {1, 0, 2, 0}}, kFormatR5G5B5, {1, 2, 0, 0}},
        {"cut off in a run", {.type = 10, .body = {0x01, 1, 0, 2, 0, 0x81}}, kFormatR5G5B5, {1, 2, 0, 0}},
    };
    for (const auto& c : cases) {
        WriteFile("picture.tga", c.file.Make());
        CImage image;
        ASSERT_TRUE(LoadPicture("picture.tga", image)) << c.what;
        EXPECT_EQ(image.format.GetCode(), c.format) << c.what;
        EXPECT_EQ(PixelsOf(image), c.pixels) << c.what;
    }
}

TEST_F(PictureFile, RefusesWhatIsNoPicture) {
    const TgaFile cases[] = {{.type = 3},
                             {.type = 0},
                             {.depth = 12},
                             {.depth = 0},
                             {.width = 0},
                             {.height = 0},
                             {.depth = 8, .mapEntries = 1, .mapEntryBits = 12}};
    for (const TgaFile& file : cases) {
        WriteFile("picture.tga", file.Make());
        CImage image;
        EXPECT_FALSE(LoadPicture("picture.tga", image)) << int(file.type) << ", " << int(file.depth);
    }
    CImage image;
    EXPECT_FALSE(LoadPicture("missing.tga", image));
    EXPECT_FALSE(LoadPicture("missing.tgp", image));
}

TEST_F(PictureFile, ConvertsColourMappedPictures) {
    const CPixelFormat format = CPixelFormat().SetFromCode(kFormatR5G6B5);
    TgaFile file = {
        .type = 1, .depth = 8, .mapEntries = 2, .mapEntryBits = 24, .body = {1, 2, 3, 0, 0, 0xFF, 1, 0, 0, 1}};
    WriteFile("picture.tga", file.Make());
    CImage image;
    ASSERT_TRUE(LoadPictureAs("picture.tga", format, image));
    EXPECT_EQ(PixelsOf(image), (Pixels{0xF800, 0, 0, 0xF800}));

    // Indices without colours cannot be shown.
    WriteFile("picture.tga", TgaFile{.depth = 8, .body = {1, 0, 0, 1}}.Make());
    EXPECT_FALSE(LoadPictureAs("picture.tga", format, image));
}

TEST_F(PictureFile, PrefersThePackedScreenPicture) {
    const CPixelFormat format = CPixelFormat().SetFromCode(kFormatR5G5B5);
    CImage image;
    EXPECT_FALSE(LoadScreenPicture("Couv", format, image));
    WriteFile("Couv.tga", TgaFile{.body = {1, 0, 1, 0, 1, 0, 1, 0}}.Make());
    ASSERT_TRUE(LoadScreenPicture("Couv", format, image));
    EXPECT_EQ(PixelsOf(image), Pixels(4, 1));
    const uint16_t pixels[] = {0xFFFF, 0xFFFF, 0xF800};
    sandbox.Write("Couv.tgp", WriteTgp(3, 1, pixels));
    ASSERT_TRUE(LoadScreenPicture("Couv", format, image));
    EXPECT_EQ(PixelsOf(image), (Pixels{0x7FFF, 0x7FFF, 0x7C00}));
    EXPECT_TRUE(LoadPicture("COUV.TGP", image));
}

TEST_F(PictureFile, SurvivesDamage) {
    ExpectDamageIsHarmless("plain.tga", TgaFile{.idLength = 1, .body = {9, 1, 0, 2, 0, 3, 0, 4, 0}}.Make());
    ExpectDamageIsHarmless("runs.tga", TgaFile{.type = 10, .depth = 24, .body = {0x82, 1, 2, 3, 0, 4, 5, 6}}.Make());
    ExpectDamageIsHarmless(
        "mapped.tga",
        TgaFile{.type = 9, .depth = 8, .mapEntries = 2, .mapEntryBits = 16, .body = {1, 2, 3, 4, 0x82, 1, 0, 0}}
            .Make());
    const uint16_t pixels[] = {1, 1, 1, 1, 2, 3};
    const std::string packed = WriteTgp(3, 2, pixels);
    ExpectDamageIsHarmless("packed.tgp", {packed.begin(), packed.end()});
}

TEST(Tga, WritesWhatItReads) {
    const struct {
        int from, to;
        Pixels written, read;
    } cases[] = {{kFormatR5G6B5, kFormatR5G5B5, {0xFFFF, 0x0020, 0x001F, 0xF800}, {0x7FFF, 0, 0x001F, 0x7C00}},
                 {kFormatR8G8B8, kFormatA8R8G8B8, {1, 2, 3, 4}, {0xFF000001, 0xFF000002, 0xFF000003, 0xFF000004}},
                 {kFormatA8R8G8B8, kFormatA8R8G8B8, {0x80000001, 2, 3, 4}, {0x80000001, 2, 3, 4}}};
    for (const auto& c : cases) {
        CTestImage image(2, 2, c.from, c.written, 3);
        std::stringstream file;
        ASSERT_TRUE(WriteTga(file, image));
        TgaHeader header;
        ASSERT_TRUE(ReadTgaHeader(file, header));
        CPixelFormat format;
        EXPECT_EQ(TgaPixelFormat(header, format).GetCode(), c.to);
        CTestImage read(header.width, header.height, c.to);
        ASSERT_TRUE(ReadTgaPixels(file, header, read));
        EXPECT_EQ(read.Pixels(), c.read) << image.format.GetName();
        EXPECT_EQ(file.peek(), EOF);
    }
}

TEST_F(SavePicture, ComesBackWithTheSave) {
    CTestImage picture(3, 1, kFormatR5G6B5, {0xF800, 0x07E0, 0x001F});
    ASSERT_TRUE(OpenWrite("Save\\", 1, 3, 'C', picture, false));
    ASSERT_TRUE(CSaveArchive::Close());

    ASSERT_TRUE(CSaveArchive::Exists("Save\\", 1, 3, 'C', false));
    g_SavePicture.reset();
    const CImage* read = GetPicture();
    ASSERT_NE(read, nullptr);
    EXPECT_EQ(PixelsOf(*read), (Pixels{0x7C00, 0x03E0, 0x001F}));
    EXPECT_EQ(GetPicture(), read);
}

TEST_F(SavePicture, FailsAloneAndLeavesNoOldOneBehind) {
    CTestImage picture(1, 1, kFormatR5G6B5);
    ASSERT_TRUE(OpenWrite("Save\\", 1, 3, 'C', picture, false));
    ASSERT_TRUE(CSaveArchive::Close());

    CTestImage depth(1, 1, kFormatZ16);  // no picture can be made of it
    EXPECT_FALSE(OpenWrite("Save\\", 1, 3, 'C', depth, false));
    EXPECT_TRUE(g_SaveWriterOpen);
    ASSERT_TRUE(CSaveArchive::Close());
    ASSERT_TRUE(CSaveArchive::Exists("Save\\", 1, 3, 'C', false));
    g_SavePicture.reset();
    EXPECT_EQ(GetPicture(), nullptr);
}

}  // namespace
