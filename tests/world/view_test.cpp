// The world's picture, and the captures to fade from and to.
#include "framework/display.h"
#include "imaging/image.h"
#include "support/test_world.h"

namespace {

using namespace figure;

class WorldView : public WorldTest {
protected:
    WorldView() {
        picture.Create(g_ScreenWidth, g_ScreenHeight, g_ScreenPixelFormat);
        StartInVillage();
    }

    void Draw() { world->DrawView(picture, nullptr); }

    // The panoramas are black, and the cameras keep the hero in the middle.
    static bool ShowsHero(const CImage& image) { return image.RowAs<uint16_t>(image.height / 2)[image.width / 2] != 0; }

    CImage picture;
};

TEST_F(WorldView, TheRequestedCaptureWaitsForAViewThatWasDrawn) {
    ASSERT_TRUE(world->CreateCapture2());
    world->GotoAreaEntry(place::kVillage);
    world->captureRequested = true;
    Draw();
    EXPECT_TRUE(world->captureRequested);
    Frame();
    Draw();
    EXPECT_FALSE(world->captureRequested);
    EXPECT_TRUE(ShowsHero(picture) && ShowsHero(*world->Capture2()));
}

TEST_F(WorldView, AViewBySoftwareServesTheRequestedCaptureToo) {
    ASSERT_TRUE(world->CreateCapture2());
    world->captureRequested = true;
    world->DrawViewSoftware(picture);
    EXPECT_TRUE(ShowsHero(picture) && ShowsHero(*world->Capture2()));
}

TEST_F(WorldView, ExitsAndTeleportsKeepTheLastViewBeforeThem) {
    for (const bool direct : {false, true}) {
        StartInVillage();
        ASSERT_TRUE(world->CreateCapture1(direct) && world->CreateCapture3(direct));
        Draw();
        Objects().PutEntityOnBox(kHero, 6, true);
        Run(2.0);
        Hold(Key::up);
        ASSERT_TRUE(RunUntil([&] { return Objects().moduleChanged; }));
        Hold(Key::up, false);
        const CImage& before = *world->Capture3();
        EXPECT_GT(std::count_if(before.pixels, before.Row(before.height), [](uint8_t byte) { return byte != 0; }),
                  1000);
        EXPECT_FALSE(ShowsHero(*world->Capture1()));

        Run(2.0);
        Objects().RequestExitToLand(place::kMoor, -1);
        Frame();
        EXPECT_TRUE(ShowsHero(*world->Capture1()));
    }
}

TEST_F(WorldView, AnExitBeforeTheFirstViewCapturesNothing) {
    ASSERT_TRUE(world->CreateCapture1());
    Objects().RequestExitToLand(place::kMoor, -1);
    Frame();
    EXPECT_FALSE(ShowsHero(*world->Capture1()));
}

TEST_F(WorldView, PlatesGoById) {
    CRect rect;
    world->AddScreenPlate(7, {1, 2, 3, 4}, 128);
    EXPECT_TRUE(world->GetScreenPlateRect(7, rect) && rect == CRect(1, 2, 3, 4));
    EXPECT_TRUE(world->RemoveScreenPlate(7));
    EXPECT_FALSE(world->GetScreenPlateRect(7, rect) || world->RemoveScreenPlate(7));
}

TEST_F(WorldView, ASecondWorldComesAndGoesWhileTheFirstWaits) {
    world->Pause();
    std::unique_ptr<CEng> first = std::move(world);
    StartInVillage();
    Hold(Key::up);
    Run(1.0);
    Hold(Key::up, false);
    Draw();

    world = std::move(first);
    world->Resume();
    Frame();
    Draw();
    EXPECT_NEAR(PlaceOf(kHero).z, 5.0f, 0.01f);
    EXPECT_TRUE(ShowsHero(picture));
}

}  // namespace
