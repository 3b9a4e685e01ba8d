#include "sound/game_sound.h"

#include <gtest/gtest.h>

#include "scene/frame.h"
#include "sound/sound_listener.h"
#include "support/sound_fixture.h"

TEST_F(GameSound, ListsTheDevicesAndUsesOne) {
    ASSERT_EQ(g_SoundDeviceTable.size(), 1u);
    EXPECT_STREQ(g_SoundDeviceTable[0].description.text, "Primary Sound Driver");
    EXPECT_FALSE(g_SoundDeviceTable[0].hardware3D);
    EXPECT_TRUE(g_SoundEmulated3D);
    EXPECT_STREQ(g_SoundDeviceName.text, "Primary Sound Driver");
    EXPECT_TRUE(ReleaseSoundDevice());
    EXPECT_FALSE(g_SoundEnabled);
    EXPECT_FALSE(g_SndStreamsEnabled);
    EXPECT_FALSE(SelectSoundDevice(AnyWindow(), 1, true));
    EXPECT_TRUE(SelectSoundDevice(AnyWindow(), 0, true));
    ShutdownSound();
    ShutdownSound();
    EXPECT_STREQ(g_SoundDeviceName.text, "");
    EXPECT_TRUE(g_SoundDeviceTable.empty());
    plat::test::SetFileVersion(nullptr);
    EXPECT_FALSE(InitSound(3, 30, 1));
    EXPECT_STREQ(g_SoundErrorText.text, "SoundManager Error -1430\tNo DirectSound Installed (0).");
}

TEST_F(GameSound, TheListenerLooksWhereTheCameraLooks) {
    plat::test::SetSoundCaps({sizeof(DSCAPS), 0x4F, 0, 0, 4}, false);
    ShutdownSound();
    ASSERT_TRUE(InitSound(3, 30, 1));
    ASSERT_TRUE(SelectSoundDevice(AnyWindow(), 0, true));
    EXPECT_FALSE(g_SoundEmulated3D);
    CFrame camera;
    EXPECT_TRUE(UpdateSoundListener(&camera, true));
    DS3DLISTENER listener = plat::test::Listener();
    EXPECT_EQ(listener.vOrientFront.z, 1);
    EXPECT_EQ(listener.vOrientTop.y, 1);
    camera.SetPosition(g_RootFrame, {1, 2, 3});
    camera.SetOrientation(g_RootFrame, CQuaternion({0, 1, 0}, 3.14159265f / 2));
    EXPECT_TRUE(UpdateSoundListener(&camera, false));
    EXPECT_EQ(plat::test::Listener().vPosition.x, 0);  // not committed yet
    EXPECT_TRUE(CommitSoundListener());
    listener = plat::test::Listener();
    EXPECT_EQ(listener.vPosition.y, -2);
    EXPECT_NEAR(listener.vOrientFront.x, 1, 1e-5);
    EXPECT_TRUE(SetSoundRolloff(2.5f, true));
    EXPECT_EQ(plat::test::Listener().flRolloffFactor, 2.5f);
    EXPECT_TRUE(SetSoundRolloff(-1, true));
    EXPECT_EQ(plat::test::Listener().flRolloffFactor, 1);
}
