#include "sound/sound_manager.h"

#include <gtest/gtest.h>

#include "sample/writers/wav_writer.h"
#include "support/damage.h"
#include "support/sound_fixture.h"

namespace {

class Library : public testing::Test {
protected:
    Library() {
        plat::test::PullSound(0);
        EXPECT_TRUE(manager.Open(kSoundLibraryVersion, true));
    }

    bool Select(uint32_t mode) { return manager.SelectDevice(AnyWindow(), manager.GetDevice(0), mode); }
    int Error() const { return manager.GetLastErrorCode(); }

    // A tone of 44100 frames a second.
    void Load(SmSound& sound, int frames, int period = 100, int channels = 1) {
        sandbox.Write("tone.wav", WriteWav(MakeTone(frames, period, 10'000, channels), kHeardRate, channels));
        ASSERT_TRUE(manager.LoadSound("tone.wav", &sound, 0)) << manager.GetLastErrorText();
    }

    int Play(SmSound& sound, uint32_t flags = 0) {
        int32_t instance = -1;
        EXPECT_TRUE(manager.Play2D(&sound, flags, &instance)) << manager.GetLastErrorText();
        return instance;
    }

    plat::test::Sandbox sandbox;
    SoundManager manager;
};

}  // namespace

TEST_F(Library, NeedsANewEnoughSystem) {
    const struct {
        const char* version;
        int code, detail;
    } cases[] = {
        {"4.04.00.0068", kSmOldSystem, 4}, {"3.9", kSmOldSystem, 0},      {"4.05.01.1600", 0, 0}, {"5.0", 0, 0},
        {"5", kSmBadVersionText, 1},       {nullptr, kSmNoSoundSystem, 0}};
    for (const auto& c : cases) {
        plat::test::SetFileVersion(c.version);
        EXPECT_EQ(manager.Open(kSoundLibraryVersion, true), c.code == 0);
        EXPECT_EQ(manager.GetLastErrorCode(), c.code) << (c.version ? c.version : "none");
        EXPECT_EQ(manager.GetLastErrorDetail(), c.detail) << (c.version ? c.version : "none");
    }
    EXPECT_TRUE(manager.Open(kSoundLibraryVersion, false));
}

TEST_F(Library, LeavesOutDevicesThatDoNotOpen) {
    plat::test::FailNext("DirectSoundCreate", DSERR_NODRIVER);
    EXPECT_TRUE(manager.Open(kSoundLibraryVersion, true));
    EXPECT_EQ(manager.GetDeviceCount(), 0);
    EXPECT_EQ(manager.GetDevice(0), nullptr);
}

TEST_F(Library, SelectsOneDeviceAtATime) {
    EXPECT_FALSE(manager.SetListenerPosition({}));
    EXPECT_EQ(Error(), kSmNotOpened);
    EXPECT_FALSE(Select(kMode2D | kMode3D));
    EXPECT_EQ(Error(), kSmBadArgument);
    EXPECT_FALSE(Select(0));
    EXPECT_FALSE(manager.ReleaseDevice());
    EXPECT_EQ(Error(), kSmNothingToClose);
    EXPECT_TRUE(Select(kMode2D));
    EXPECT_FALSE(Select(kMode2D));
    EXPECT_STREQ(manager.GetLastErrorText(),
                 "SoundManager Error -1010\tSound Manager already Opened. Can't open twice.");
    EXPECT_FALSE(manager.SetListenerPosition({}));
    EXPECT_EQ(Error(), kSmNot3D);
    EXPECT_TRUE(manager.ReleaseDevice());
    // Each failed step leaves the device free for the next try.
    for (const char* call :
         {"DirectSoundCreate", "IDirectSound::SetCooperativeLevel", "IDirectSound::CreateSoundBuffer",
          "IDirectSoundBuffer::Play", "IDirectSoundBuffer::SetFormat"}) {
        plat::test::FailNext(call, DSERR_INVALIDCALL);
        EXPECT_FALSE(Select(kMode3D)) << call;
        EXPECT_NE(Error(), 0) << call;
        EXPECT_EQ(manager.GetLastErrorDetail(), DSERR_INVALIDCALL) << call;
    }
    EXPECT_TRUE(Select(kMode3D));
}

TEST(SoundErrors, HaveTheirTexts) {
    const struct {
        int code, detail;
        const char* text;
    } cases[] = {{-1060, 5, "SoundManager Error -1060\tSound manager not opened"},
                 {-1190, 0x1F, "SoundManager Error -1190\tcan't play sound (1f)."},
                 {-1310, -1, "SoundManager Error -1310\tget property set interface failed (ffffffff)."},
                 {-1360, 2, "SoundManager Error -1360\tUndefined error."},
                 {0, 0, "SoundManager Error    0\tUndefined error."}};
    for (const auto& c : cases) {
        EXPECT_STREQ(GetSoundErrorText(c.code, c.detail), c.text);
    }
    int undefined = 0;
    for (int code = -1520; code <= -1010; code += 10) {
        undefined += std::string(GetSoundErrorText(code, 0)).ends_with("Undefined error.");
    }
    EXPECT_EQ(undefined, 3);
}

TEST_F(Library, PlaysWithVolumePanAndFrequency) {
    EXPECT_EQ(VolumeToDb(1), -4000);
    EXPECT_EQ(VolumeToDb(50), -602);
    EXPECT_EQ(VolumeToDb(150), 0);
    ASSERT_TRUE(Select(kMode2D));
    SmSound sound;
    Load(sound, 4410);
    const struct {
        int pan, volume, left, right;
    } cases[] = {{0, 100, 10'000, 10'000},
                 {0, 50, 5'000, 5'000},
                 {-100, 100, 10'000, 0},
                 {50, 100, 5'000, 10'000},
                 {0, 0, 0, 0}};
    for (const auto& c : cases) {
        manager.SetNextPlayParams(c.pan, c.volume, 0, 0);
        const int instance = Play(sound, kPlayNextParams);
        const Loudness peak = PeakOf(plat::test::PullSound(1000));
        EXPECT_NEAR(peak.left, c.left, 5) << c.pan << ' ' << c.volume;
        EXPECT_NEAR(peak.right, c.right, 5) << c.pan << ' ' << c.volume;
        manager.StopInstance(instance);
    }
    manager.SetReverseStereo(true);
    manager.SetNextPlayParams(100, 100, 0, 0);
    Play(sound, kPlayNextParams);
    EXPECT_EQ(PeakOf(plat::test::PullSound(1000)).right, 0);
    const std::pair<uint32_t, uint32_t> frequencies[] = {{50, 100}, {200'000, 100'000}, {0, kHeardRate}};
    for (const auto& [wanted, set] : frequencies) {
        manager.SetNextPlayParams(0, 100, wanted, 0);
        Play(sound, kPlayNextParams);
        EXPECT_EQ(plat::test::SoundBuffers().back().frequency, set);
    }
    manager.FreeSound(&sound);
    EXPECT_TRUE(plat::test::SoundBuffers().empty());
}

TEST_F(Library, ASoundPlaysSeveralTimesAtOnceAndReusesItsBuffers) {
    ASSERT_TRUE(Select(kMode2D));
    SmSound sound;
    Load(sound, 4410);
    const int first = Play(sound);
    const int second = Play(sound);
    EXPECT_NE(first, second);
    EXPECT_NEAR(PeakOf(plat::test::PullSound(1000)).left, 20'000, 5);
    EXPECT_TRUE(manager.IsInstancePlaying(first));
    plat::test::PullSound(4410);
    // Both have ended. Only what has been asked about is free again.
    EXPECT_FALSE(manager.IsInstancePlaying(second));
    EXPECT_EQ(Error(), kSmInstanceGone);
    EXPECT_FALSE(manager.ResumeInstance(second));
    EXPECT_EQ(Error(), kSmInstanceGone);
    EXPECT_EQ(Play(sound), second);
    EXPECT_EQ(plat::test::SoundBuffers().size(), 2u);
    EXPECT_TRUE(manager.PauseInstance(second));
    plat::test::PullSound(10'000);
    EXPECT_TRUE(manager.ResumeInstance(second));
    EXPECT_TRUE(manager.IsInstancePlaying(second));
    EXPECT_FALSE(manager.SetInstanceVolume(second, 101));
    EXPECT_FALSE(manager.StopInstance(2));
    EXPECT_EQ(Error(), kSmBadArgument);
    manager.FreeSound(&sound);
}

TEST_F(Library, TheModeCanKeepInstances) {
    ASSERT_TRUE(Select(kMode2D | kModeKeepInstances));
    SmSound sound;
    Load(sound, 100);
    const int instance = Play(sound);
    plat::test::PullSound(200);
    EXPECT_FALSE(manager.IsInstancePlaying(instance));
    EXPECT_EQ(Error(), 0);
    EXPECT_FALSE(manager.ResumeInstance(instance));
    EXPECT_EQ(Error(), kSmCannotContinue);
    manager.FreeSound(&sound);
}

// Buffers take two megabytes in all. Then the one that has been idle the longest makes room.
TEST_F(Library, IdleBuffersMakeRoom) {
    plat::test::UseManualClock();
    ASSERT_TRUE(Select(kMode2D));
    constexpr int kFrames = 350'000;  // 700 kB
    SmSound sounds[3];
    int instances[3];
    for (int i = 0; i < 3; ++i) {
        Load(sounds[i], kFrames);
        plat::test::Advance(1);
        if (i < 2) {
            instances[i] = Play(sounds[i]);
        }
    }
    manager.StopInstance(instances[1]);
    EXPECT_EQ(Play(sounds[2]), instances[1]);  // the other one still plays
    EXPECT_EQ(plat::test::SoundBuffers().size(), 2u);
    manager.StopInstance(instances[0]);
    EXPECT_EQ(Play(sounds[1]), instances[0]);
    EXPECT_NEAR(PeakOf(plat::test::PullSound(1000)).left, 20'000, 5);
    for (SmSound& sound : sounds) {
        manager.FreeSound(&sound);
    }
}

// With hardware that mixes, buffers of one sound share their samples.
TEST_F(Library, DuplicatesCostNoMemory) {
    plat::test::SetSoundCaps({sizeof(DSCAPS), 0x4F, 8, 0, 0}, false);
    manager.Open(kSoundLibraryVersion, false);
    ASSERT_TRUE(Select(kMode2D));
    SmSound sound;
    Load(sound, 300'000);
    for (int i = 0; i < 10; ++i) {
        manager.ReleaseInstance(Play(sound));
    }
    EXPECT_EQ(plat::test::SoundBuffers().size(), 10u);
    manager.FreeSound(&sound);
    // The bytes counted came back to nothing: this one finds room without driving another out.
    SmSound small[2];
    Load(small[0], 100);
    Load(small[1], 100);
    manager.StopInstance(Play(small[0]));
    Play(small[1]);
    EXPECT_EQ(plat::test::SoundBuffers().size(), 2u);
    manager.FreeSound(&small[0]);
    manager.FreeSound(&small[1]);
}

TEST_F(Library, ALostBufferComesBackOnce) {
    ASSERT_TRUE(Select(kMode2D));
    SmSound sound;
    Load(sound, 100);
    plat::test::FailNext("IDirectSoundBuffer::Lock", DSERR_BUFFERLOST);
    manager.StopInstance(Play(sound));
    plat::test::FailNext("IDirectSoundBuffer::Lock", DSERR_BUFFERLOST, 2);
    SmSound other;
    Load(other, 100);
    int32_t instance;
    EXPECT_FALSE(manager.Play2D(&other, 0, &instance));
    EXPECT_EQ(Error(), kSmBufferLost);
    EXPECT_EQ(plat::test::SoundBuffers().size(), 1u);
    manager.FreeSound(&sound);
    manager.FreeSound(&other);
}

// A sound outlives its device, and does not take the buffers of others on the next one.
TEST_F(Library, SoundsGoOnWithAnotherDevice) {
    ASSERT_TRUE(Select(kMode2D));
    SmSound quiet, loud;
    Load(quiet, 4410);
    Play(quiet);
    sandbox.Write("loud.wav", WriteWav(MakeTone(4410, 100, 30'000), kHeardRate, 1));
    ASSERT_TRUE(manager.LoadSound("loud.wav", &loud, 0));
    EXPECT_TRUE(manager.ReleaseDevice());
    ASSERT_TRUE(Select(kMode2D));
    manager.StopInstance(Play(loud));
    Play(quiet);
    EXPECT_NEAR(PeakOf(plat::test::PullSound(1000)).left, 10'000, 5);
    manager.FreeSound(&quiet);
    manager.FreeSound(&loud);
}

TEST_F(Library, DamagedWaveFilesLoadWholeOrNotAtAll) {
    ASSERT_TRUE(Select(kMode2D));
    const std::string good = WriteWav(MakeTone(20, 10), 22050, 1);
    const auto load = [&](const std::string& file) {
        sandbox.Write("damaged.wav", file);
        SmSound sound;
        int32_t instance;
        const bool isLoaded = manager.LoadSound("damaged.wav", &sound, 0);
        EXPECT_EQ(isLoaded, sound.size == SmSound::kSize);
        if (isLoaded) {
            EXPECT_TRUE(manager.Play2D(&sound, 0, &instance)) << manager.GetLastErrorText();
            plat::test::PullSound(10);
            manager.FreeSound(&sound);
        }
        return isLoaded;
    };
    EXPECT_TRUE(load(good));
    int loaded = 0;
    ForEachDamage(good, [&](const std::string& file) { loaded += load(file); });
    EXPECT_LT(loaded, 200);  // changed samples, rates and sizes nobody reads
    EXPECT_FALSE(load(good.substr(0, good.size() - 1)));
    SmSound missing;
    EXPECT_FALSE(manager.LoadSound("missing.wav", &missing, 0));
    EXPECT_EQ(Error(), kSmUserOpenFailed);
    sandbox.Write("good.wav", good);
    plat::test::FailNext("ReadFile", 5, 1, 8);
    EXPECT_FALSE(manager.LoadSound("good.wav", &missing, 0));
}

namespace {

// Two samples for each time that they are asked for.
struct CountingSource {
    int opens = 0, reads = 0, closes = 0;
    bool canRead = true;

    SmSource Source() {
        SmSource source;
        source.open = [](const char*, SmFormat& format, void* user) {
            ++static_cast<CountingSource*>(user)->opens;
            format = {.dataBytes = 4, .rate = kHeardRate, .bits = 16, .channels = 1};
            return true;
        };
        source.read = [](void* destination, uint32_t byteCount, void* user) {
            auto& self = *static_cast<CountingSource*>(user);
            ++self.reads;
            std::fill_n(static_cast<int16_t*>(destination), byteCount / 2, int16_t{1000});
            return self.canRead;
        };
        source.close = [](void* user) { ++static_cast<CountingSource*>(user)->closes; };
        source.fill = [](void* destination, uint32_t byteCount, void*) {
            std::fill_n(static_cast<int16_t*>(destination), byteCount / 2, int16_t{2000});
        };
        source.user = this;
        return source;
    }
};

}  // namespace

TEST_F(Library, SoundsComeFromFunctionsOfTheCaller) {
    ASSERT_TRUE(Select(kMode2D));
    const struct {
        uint32_t flags;
        int readsAtFirst, readsInAll, heard;
    } cases[] = {{0, 1, 1, 1000}, {SmSound::kReadOnDemand, 0, 2, 1000}, {SmSound::kFilledByCallback, 1, 1, 2000}};
    for (const auto& c : cases) {
        CountingSource counting;
        SmSound sound;
        ASSERT_TRUE(manager.LoadSoundFromUser("tone", &sound, counting.Source(), c.flags));
        EXPECT_EQ(counting.reads, c.readsAtFirst) << c.flags;
        Play(sound);
        Play(sound);
        EXPECT_EQ(PeakOf(plat::test::PullSound(2)).left, 2 * c.heard) << c.flags;
        EXPECT_EQ(counting.reads, c.readsInAll) << c.flags;
        EXPECT_EQ(counting.opens, counting.closes) << c.flags;
        manager.FreeSound(&sound);
    }
    CountingSource failing;
    failing.canRead = false;
    SmSound sound;
    EXPECT_FALSE(manager.LoadSoundFromUser("tone", &sound, failing.Source(), 0));
    EXPECT_EQ(Error(), kSmUserReadFailed);
    EXPECT_EQ(failing.closes, 1);
    SmSource incomplete = failing.Source();
    incomplete.close = nullptr;
    EXPECT_FALSE(manager.LoadSoundFromUser("tone", &sound, incomplete, 0));
    EXPECT_EQ(manager.GetLastErrorDetail(), 5);
}
