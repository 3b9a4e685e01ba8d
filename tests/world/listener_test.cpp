// The player's ears are where the camera is.
#include "framework/display.h"
#include "imaging/image.h"
#include "sound/game_sound.h"
#include "support/sound_fixture.h"
#include "support/test_world.h"

namespace {

class Listener : public WorldTest {
protected:
    static constexpr float kYardRolloff = 2.5f;

    Listener() {
        plat::test::PullSound(0);
        plat::test::SetSoundCaps({sizeof(DSCAPS), 0x4F, 0, 0, 4}, false);  // a device with 3D of its own
        EXPECT_TRUE(InitSound(3, 30, 1) && SelectSoundDevice(AnyWindow(), 0, true));
        extras.yardLines = "ROLLOFF 25\n";
        StartInVillage();
    }
    ~Listener() override {
        world.reset();
        ShutdownSound();
    }

    static float Rolloff() { return plat::test::Listener().flRolloffFactor; }

    void GoToLane() {
        Objects().PutEntityOnBox(figure::kHero, 21, true);
        Frame();
    }
};

TEST_F(Listener, FollowsTheCameraAndTheModule) {
    CImage picture;
    picture.Create(g_ScreenWidth, g_ScreenHeight, g_ScreenPixelFormat);
    EXPECT_FLOAT_EQ(Rolloff(), kYardRolloff);
    GoToLane();
    world->DrawView(picture, nullptr);
    EXPECT_FLOAT_EQ(plat::test::Listener().vPosition.x, 20);
    EXPECT_FLOAT_EQ(Rolloff(), 1);
}

TEST_F(Listener, GetsItsRolloffBackAfterAPauseAndARestore) {
    world->Pause();
    SetSoundRolloff(4, true);  // another world plays meanwhile
    world->Resume();
    EXPECT_FLOAT_EQ(Rolloff(), kYardRolloff);

    GoToLane();
    ASSERT_NE(WriteSave([&] { return world->Save(); }), "");
    StartInVillage();
    ASSERT_TRUE(ReadSave([&] { return world->Restore(); }));
    EXPECT_FLOAT_EQ(Rolloff(), 1);
}

}  // namespace
