#include "entities/texture.h"

#include <gtest/gtest.h>

#include "framework/display.h"
#include "platform/testing.h"
#include "raster/span_registers.h"
#include "support/tga_file.h"

namespace {

using Texels = std::vector<uint16_t>;

class Textures : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(ListDisplayDrivers());
        ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "Textures", kDisplayDirect3D));
    }

    std::unique_ptr<CTexture> Load(const TgaFile& file) const {
        const std::vector<uint8_t> bytes = file.Make();
        sandbox.Write("maps/cloth.tga", {bytes.begin(), bytes.end()});
        return LoadTexture("maps\\", "C:\\artist\\CLOTH.bmp");
    }

    static Texels TopRow(CImageBase& image) {
        const CImageLock lock(image, kImageRead);
        return {image.RowAs<uint16_t>(0), image.RowAs<uint16_t>(0) + image.width};
    }

    plat::test::Sandbox sandbox;
};

}  // namespace

TEST_F(Textures, GetSidesThatArePowersOfTwoAndKeepBlackApartFromTheKey) {
    const struct {
        const char* what;
        TgaFile file;
        bool keyed;
        Texels texels;
    } cases[] = {
        {"three pixels",
         {.depth = 24, .body = {0, 0, 255, 0, 0, 0, 255, 0, 0}, .width = 3, .height = 1},
         false,
         {0xF800, 0xF800, 0, 0x001F}},
        {"magenta", {.depth = 24, .body = {255, 0, 255, 0, 0, 0}, .height = 1}, true, {0, 1}},
        {"alpha",
         {.depth = 32, .descriptor = 0x28, .body = {255, 0, 0, 127, 255, 0, 0, 128}, .height = 1},
         true,
         {0, 0x001F}},
        {"no byte of alpha was written",
         {.depth = 32, .descriptor = 0x20, .body = {255, 0, 0, 0, 255, 0, 255, 0}, .height = 1},
         true,
         {0x001F, 0}},
    };
    for (const auto& c : cases) {
        const auto texture = Load(c.file);
        EXPECT_EQ(texture->Keyed, c.keyed) << c.what;
        EXPECT_EQ(TopRow(*texture), c.texels) << c.what;
    }
}

TEST_F(Textures, OfEightBitsKeepTheirIndicesAndGetShades) {
    const auto texture = Load({.type = 1,
                               .depth = 8,
                               .mapEntries = 3,
                               .mapEntryBits = 24,
                               .body = {0, 0, 255, 255, 0, 255, 0, 0, 0, /* pixels */ 0, 1, 2, 0},
                               .width = 4,
                               .height = 1});
    ASSERT_TRUE(texture->IsPaletted());
    EXPECT_TRUE(texture->Keyed);
    EXPECT_EQ(texture->KeyIndex, 1);
    EXPECT_EQ(texture->palette.RowAs<uint16_t>(kFirstShadeRow + 16)[0], 0x7800) << "half as red";
    const Texels onDevice = TopRow(texture->DeviceSurface);
    EXPECT_EQ(onDevice, (Texels{0xFC00, 0, 0x8001, 0xFC00})) << "only the key has no alpha";
}

TEST_F(Textures, ThatCannotBeReadAreCheckerboards) {
    for (const auto& texture : {LoadTexture("maps\\", "missing"), Load({.type = 77})}) {
        const Texels row = TopRow(texture->DeviceSurface);
        ASSERT_EQ(row.size(), 64u);
        EXPECT_EQ(row[0] ^ row[8], 0xFFFF);
    }
}
