#include "sound/snd_bank.h"

#include <gtest/gtest.h>

#include "sample/writers/wav_writer.h"
#include "scene/frame.h"
#include "sound/sound_listener.h"
#include "support/sound_fixture.h"

namespace {

class GameSoundBank : public GameSound {
protected:
    GameSoundBank() {
        sandbox.Write("first/door.wav", WriteWav(MakeTone(kHeardRate, 100), kHeardRate, 1));
        sandbox.Write("second/bell.wav", WriteWav(MakeTone(kHeardRate, 100), kHeardRate, 1));
    }

    CSndBank bank{(Folder() + "first\\").c_str(), (Folder() + "second\\").c_str()};
};

}  // namespace

// A walk past a sound at the right of the road, from in front of it until it lies far behind.
TEST_F(GameSoundBank, AWalkPastASound) {
    CSndInstance3D* door = bank.AddSound3D("door", 1);
    ASSERT_TRUE(door);
    EXPECT_TRUE(door->SetMinDistance(0, 64, false));
    EXPECT_TRUE(door->SetPosition({2, 0, 20}, false));
    CFrame walker;
    UpdateSoundListener(&walker, true);
    ASSERT_TRUE(door->Play(1));
    const struct {
        float x, z;
        int left, right;
    } places[] = {
        {0, 0, 819, 900},    // ahead: a tenth of its volume, a little to the right
        {0, 19, 980, 8900},  // nearly beside it: loud, on the right
        {4, 20, 10'000, 0},  // across the road: in full, on the left
        {42, 20, 500, 0},    // far to the left
    };
    for (const auto& place : places) {
        walker.SetPosition(g_RootFrame, {place.x, 0, place.z});
        UpdateSoundListener(&walker, true);
        const Loudness heard = Listen();
        EXPECT_NEAR(heard.left, place.left, place.left / 50 + 5) << place.x << ' ' << place.z;
        EXPECT_NEAR(heard.right, place.right, place.right / 50 + 5) << place.x << ' ' << place.z;
    }
    // Its own volume counts too, now and after the next step.
    walker.SetPosition(g_RootFrame, {4, 0, 20});
    door->SetVolume(50);
    UpdateSoundListener(&walker, true);
    EXPECT_NEAR(Listen().left, 5000, 50);
}

TEST_F(GameSoundBank, SharesSamplesAndFreesThem) {
    CSndInstance* first = bank.AddSound("door", 1);
    CSndInstance* second = bank.AddSound("DOOR", 2);
    CSndInstance* bell = bank.AddSound("bell", 3);
    ASSERT_TRUE(first && second && bell);
    EXPECT_EQ(first->buffer, second->buffer);
    EXPECT_EQ(bank.buffers.count, 2);
    EXPECT_TRUE(bank.RemoveSound(1));
    EXPECT_EQ(bank.buffers.count, 2);
    EXPECT_TRUE(bank.RemoveSound(2));
    EXPECT_EQ(bank.buffers.count, 1);
    EXPECT_FALSE(bank.RemoveSound(2));
    EXPECT_EQ(bank.AddSound("none", 4, true), nullptr);
    EXPECT_TRUE(plat::test::Boxes().empty());
    EXPECT_EQ(bank.AddSound("none", 4), nullptr);
    ASSERT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_NE(plat::test::Boxes()[0].text.find(u"CSndBuffer[none]"), std::u16string::npos);
    EXPECT_EQ(CSndBank("").AddSound("none", 4), nullptr);
    EXPECT_EQ(plat::test::Boxes().size(), 1u);
}

TEST_F(GameSoundBank, ADeletedSoundIsHeardToItsEndWhileOthersKeepTheSample) {
    const struct {
        int32_t type;
        bool isPaused, isShared, isHeard;
    } cases[] = {{0, false, true, true}, {0, false, false, false}, {0, true, true, false}, {1, false, true, false}};
    for (const auto& c : cases) {
        CSndInstance* deleted = bank.AddSound("door", 1);
        bank.AddSound(c.isShared ? "door" : "bell", 2);
        deleted->Play(c.type);
        if (c.isPaused) {
            deleted->Pause();
        }
        bank.RemoveSound(1);
        EXPECT_EQ(Listen().left > 9000, c.isHeard) << c.type << c.isPaused << c.isShared;
        plat::test::PullSound(kHeardRate);
        EXPECT_EQ(Listen().left, 0);
        bank.RemoveSound(2);
    }
}

TEST_F(GameSoundBank, GroupsStartAndEndByThemselves) {
    EXPECT_TRUE(bank.AddGroup("Game", 7));
    EXPECT_EQ(bank.AddGroupSound(8, "bell", 1), nullptr);
    CSndInstance* grouped = bank.AddGroupSound(7, "bell", 1);
    CSndInstance* alone = bank.AddSound("door", 1);
    ASSERT_TRUE(grouped && alone);
    grouped->Play(1);
    alone->Play(1);
    bank.StopAll();
    EXPECT_TRUE(grouped->IsPlaying());
    EXPECT_FALSE(alone->IsPlaying());
    EXPECT_TRUE(bank.StopGroup(7));
    EXPECT_FALSE(grouped->IsPlaying());
    EXPECT_TRUE(bank.RemoveGroup(7));
    EXPECT_EQ(bank.buffers.count, 1);
    EXPECT_FALSE(bank.StopGroup(7));
}

// The library uses the places of ended sounds for others.
TEST_F(GameSoundBank, AnEndedSoundLeavesTheOthersAlone) {
    sandbox.Write("first/tick.wav", WriteWav(MakeTone(100, 100), kHeardRate, 1));
    CSndInstance* tick = bank.AddSound("tick", 1);
    tick->Play(0);
    plat::test::PullSound(200);
    EXPECT_FALSE(tick->IsPlaying());
    CSndInstance* other = bank.AddSound("tick", 2);
    other->Play(1);
    ASSERT_EQ(other->soundIndex, tick->soundIndex);
    EXPECT_FALSE(tick->IsPlaying());
    EXPECT_FALSE(tick->Stop());
    tick->SetVolume(0);
    EXPECT_GT(Listen().left, 9000);
    // Nobody asks after a click sound: its buffer is used again all the same.
    for (int i = 0; i < 20; ++i) {
        tick->Play(0);
        plat::test::PullSound(200);
    }
    EXPECT_LE(plat::test::SoundBuffers().size(), 3u);
    bank.RemoveSound(2);
    EXPECT_EQ(Listen().left, 0);
}

TEST_F(GameSoundBank, OutlivesTheDeviceAndTheSoundLibrary) {
    CSndInstance* door = bank.AddSound3D("door", 1);
    door->Play(0);
    ReleaseSoundDevice();
    EXPECT_FALSE(door->IsPlaying());
    EXPECT_EQ(bank.AddSound("bell", 1), nullptr);
    EXPECT_TRUE(plat::test::Boxes().empty()) << "a player without sound is not warned of each";
    ShutdownSound();
    EXPECT_FALSE(door->IsPlaying());
    EXPECT_FALSE(door->Play(0));
    door->SetVolume(3);
    EXPECT_EQ(bank.AddSound("bell", 1), nullptr);
}

TEST_F(GameSoundBank, RefusesSamplesThatAreNotPcm) {
    constexpr size_t kFormatTag = 20;
    std::string muLaw = sandbox.Read("first/door.wav");
    muLaw[kFormatTag] = 7;
    sandbox.Write("first/noise.wav", muLaw);
    EXPECT_FALSE(bank.AddSound3D("noise", 1));
    EXPECT_EQ(plat::test::Boxes().size(), 1u);
}
