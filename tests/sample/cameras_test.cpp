// The places of the sample adventure with Wennet in them. LOOK=folder keeps a picture of her on every box.
#include <numeric>

#include "decor/dec_man.h"
#include "decor/decor_script.h"
#include "framework/display.h"
#include "imaging/image.h"
#include "platform/png.h"
#include "support/sample_folder.h"
#include "support/test_world.h"

namespace {

constexpr int32_t kWennet = 425;

class SampleWorld : public WorldTest {
protected:
    void Enter(int32_t area, int32_t box) {
        const auto folder = [](const char* name) { return CStr((SampleFolder() + '/' + name).c_str()); };
        world = std::make_unique<CEng>(WorldSetup{folder("Decor/"),
                                                  folder("Decor/Modules/"),
                                                  folder("Decor/Modules/"),
                                                  folder("Objets/"),
                                                  folder("Warps/"),
                                                  folder("Warps/"),
                                                  "Events.cfg",
                                                  {},
                                                  ShadowMode::kGroundShade,
                                                  true,
                                                  true});
        ASSERT_TRUE(world->Init3D() && world->GotoArea(0, false) && world->GotoAreaEntry(area));
        ASSERT_TRUE(Objects().PlaceCharacter(kWennet, box, area) && world->SetPlayer(kWennet));
        Frame();
    }

    std::vector<uint32_t> Picture() const {
        CImage picture;
        picture.Create(g_ScreenWidth, g_ScreenHeight, g_ScreenPixelFormat);
        world->DrawView(picture, nullptr);
        std::vector<uint32_t> pixels;
        for (int y = 0; y < g_ScreenHeight; ++y) {
            for (const uint32_t pixel : std::span(picture.RowAs<uint16_t>(y), g_ScreenWidth)) {
                pixels.push_back((pixel & 0xF800) << 8 | (pixel & 0x7E0) << 5 | (pixel & 0x1F) << 3);
            }
        }
        return pixels;
    }
};

class SampleCameras : public SampleWorld, public testing::WithParamInterface<int32_t> {};

TEST_P(SampleCameras, ShowWennetOnEveryBox) {
    constexpr int kFewestPixels = 450;
    CDecorScript script(SampleFolder() + "/Decor/Q000.sdc");
    ASSERT_TRUE(script.Parse());
    const int32_t area = GetParam();
    Enter(area, 1);
    const auto kind = Decor().IsInInterior() ? DecorSectionKind::kInterior : DecorSectionKind::kLandscape;
    for (const CDecorEntry& module : script.FindSection(kind, area)->modules) {
        for (const CValues& line : module.Lines("PBOX")) {
            if (line.Bool(2)) {
                continue;  // the place of a thing
            }
            Objects().PutEntityOnBox(kWennet, line.Int(0), true);
            Run(2);  // her shadow fades in
            world->RetargetCamera(false);
            Objects().SetEntityVisible(kWennet, false);
            const std::vector<uint32_t> empty = Picture();
            Objects().SetEntityVisible(kWennet, true);
            const std::vector<uint32_t> pixels = Picture();
            const int hers =
                std::inner_product(pixels.begin(), pixels.end(), empty.begin(), 0, std::plus(), std::not_equal_to());
            EXPECT_GT(hers, kFewestPixels) << "box " << line.Int(0);
            if (const char* look = getenv("LOOK")) {
                plat::WritePng(FormatText("%s/area%d_box%d.png", look, area, line.Int(0)), g_ScreenWidth,
                               g_ScreenHeight, pixels);
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Areas, SampleCameras, testing::Values(1, 2, 3, 4, 5, 112));

TEST_F(SampleWorld, TheLaneLeadsUpTheHillAndTheDoorIntoTheChapel) {
    constexpr int32_t kBeforeChapel = 65;
    constexpr int32_t kChapelDoor = 2;
    Enter(1, 2);
    ASSERT_TRUE(Objects().GotoBox(kWennet, kBeforeChapel, 0, true));
    Run(35);
    EXPECT_EQ(CurrentModule(), 2);
    Hold(Key::up);
    Run(3);
    ASSERT_EQ(CurrentArea(), 1) << "the shut door lets her through";
    Hold(Key::up, false);
    Run(1.5);
    Objects().SetDoorFlag(kChapelDoor, false);
    world->doorCheckPending = true;
    Run(4);
    Hold(Key::up);
    EXPECT_TRUE(RunUntil([this] { return CurrentArea() == 4; }, 5));
}

}  // namespace
