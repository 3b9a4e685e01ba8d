#include "sound/sound_streams.h"

#include <gtest/gtest.h>

#include "support/sound_fixture.h"

namespace {

constexpr int kRate = 22050;
constexpr int kRingFrames = 32 * 690;  // a second, in whole blocks
constexpr int kPeriod = 50;            // frames of the tone, twice as many when heard
constexpr int kToneStep = 650;         // from one frame heard to the next

// A tone in memory, as long as a whole number of its periods or not.
class ToneSource {
public:
    explicit ToneSource(int frames) : tone(MakeTone(frames, kPeriod)) {}

    SmSource Source() {
        SmSource source;
        source.open = [](const char*, SmFormat& format, void* user) { return Self(user).Open(format); };
        source.read = [](void* destination, uint32_t byteCount, void* user) {
            return Self(user).Read(static_cast<int16_t*>(destination), byteCount / 2);
        };
        source.seek = [](int32_t offset, int origin, void* user) { return Self(user).Seek(offset, origin); };
        source.close = [](void* user) { --Self(user).opened; };
        source.user = this;
        return source;
    }

    std::atomic<int> opened{0};
    std::atomic<int> readsLeft{INT32_MAX};

private:
    static constexpr int kStart = 32;  // as if behind a header

    static ToneSource& Self(void* user) { return *static_cast<ToneSource*>(user); }

    bool Open(SmFormat& format) {
        ++opened;
        position = 0;
        format = {static_cast<uint32_t>(tone.size() * 2), kRate, 16, 1};
        return true;
    }

    bool Read(int16_t* destination, size_t frames) {
        if (--readsLeft < 0 || frames > tone.size() - position) {
            return false;
        }
        std::copy_n(tone.begin() + static_cast<std::ptrdiff_t>(position), frames, destination);
        position += frames;
        return true;
    }

    int32_t Seek(int32_t offset, int origin) {
        position = origin == SmSource::kFromStart ? static_cast<size_t>(offset - kStart) / 2 : position;
        return kStart + static_cast<int32_t>(position) * 2;
    }

    std::vector<int16_t> tone;
    size_t position = 0;
};

class SoundStream : public testing::Test {
protected:
    SoundStream() {
        plat::test::PullSound(0);
        plat::test::UseManualClock();
        manager.Open(kSoundLibraryVersion, true);
        EXPECT_TRUE(manager.SelectDevice(AnyWindow(), manager.GetDevice(0), kMode2D));
    }

    SmStream* Play(ToneSource& tone, uint32_t flags = 0) {
        SmStream* stream = nullptr;
        EXPECT_TRUE(manager.StreamFile("tone", flags, &stream, tone.Source())) << manager.GetLastErrorText();
        return stream;
    }

    bool WaitForEnd(SmStream* stream) {
        return WaitFor([&] { return !manager.IsStreamPlaying(stream); });
    }

    SoundManager manager;
};

}  // namespace

// Lengths around that of the ring, and around its blocks.
TEST_F(SoundStream, PlaysItsDataOnceAndEnds) {
    for (const int frames : {100, kRingFrames - 50, kRingFrames, kRingFrames + 50, kRingFrames + 690, 2 * kRingFrames,
                             2 * kRingFrames + 750}) {
        SCOPED_TRACE(frames);
        ToneSource tone(frames);
        SmStream* stream = Play(tone);
        const bool isShort = frames < kRingFrames;
        EXPECT_EQ(stream->ring == nullptr, isShort);
        const auto heard = isShort ? plat::test::PullSound(2 * frames + 2000) : HearStream(*stream, 2 * frames + 2000);
        EXPECT_TRUE(WaitForEnd(stream));
        EXPECT_LE(LargestStep(PartOf(heard, 0, 2 * frames - 1)), kToneStep);
        EXPECT_EQ(PeakOf(PartOf(heard, 2 * frames)).left, 0);
        EXPECT_NEAR(PeakOf(PartOf(heard, 2 * (frames - kPeriod), 2 * kPeriod)).left, 10'000, 40);
        EXPECT_FALSE(manager.ResumeStream(stream));
        EXPECT_EQ(manager.GetLastErrorCode(), kSmCannotContinue);
        EXPECT_TRUE(manager.FreeStream(stream));
        EXPECT_EQ(tone.opened, 0);
    }
    EXPECT_TRUE(plat::test::SoundBuffers().empty());
}

TEST_F(SoundStream, LoopsWithoutASeam) {
    for (const int frames : {200, kRingFrames + 70, kRingFrames + 20 * kPeriod}) {
        const int whole = frames / kPeriod * kPeriod;
        SCOPED_TRACE(whole);
        ToneSource tone(whole);
        SmStream* stream = Play(tone, kPlayLooping);
        const int twice = 2 * 2 * std::max(whole, kRingFrames) + 5000;
        const auto heard = stream->ring ? HearStream(*stream, twice) : plat::test::PullSound(twice);
        EXPECT_LE(LargestStep(heard), kToneStep);
        EXPECT_NEAR(PeakOf(PartOf(heard, -2 * kPeriod)).left, 10'000, 40);
        EXPECT_TRUE(manager.IsStreamPlaying(stream));
        EXPECT_TRUE(manager.FreeStream(stream));
        plat::test::PullSound(200);  // its rest fades
    }
}

// A pause may last longer than the ring: the sound goes on where it was.
TEST_F(SoundStream, GoesOnAfterAPause) {
    ToneSource tone(3 * kRingFrames);
    SmStream* stream = Play(tone);
    const auto before = HearStream(*stream, 5000);
    EXPECT_TRUE(manager.PauseStream(stream));
    EXPECT_FALSE(manager.IsStreamPlaying(stream));
    EXPECT_EQ(Listen().left, 0);
    plat::test::Advance(10);
    EXPECT_TRUE(manager.ResumeStream(stream));
    auto heard = before;
    const auto after = HearStream(*stream, 20'000);
    heard.insert(heard.end(), after.begin(), after.end());
    EXPECT_LE(LargestStep(heard), kToneStep);
    manager.FreeStream(stream);
}

TEST_F(SoundStream, ChangesItsVolume) {
    ToneSource tone(2 * kRingFrames);
    SmStream* stream = Play(tone);
    HearStream(*stream, 1000);
    EXPECT_TRUE(manager.SetStreamVolume(stream, 50));
    HearStream(*stream, 1000);
    EXPECT_NEAR(PeakOf(HearStream(*stream, 1000)).left, 5000, 30);
    manager.FreeStream(stream);
}

TEST_F(SoundStream, AFailedReadEndsIt) {
    ToneSource tone(3 * kRingFrames);
    tone.readsLeft = 0;
    SmStream* stream = nullptr;
    EXPECT_FALSE(manager.StreamFile("tone", 0, &stream, tone.Source()));
    EXPECT_EQ(manager.GetLastErrorCode(), kSmReadFailed);
    EXPECT_EQ(tone.opened, 0);
    tone.readsLeft = 4;
    stream = Play(tone);
    HearStream(*stream, 10'000);
    EXPECT_TRUE(WaitForEnd(stream));
    EXPECT_FALSE(manager.ResumeStream(stream));
    manager.FreeStream(stream);
    EXPECT_EQ(tone.opened, 0);
}

TEST_F(SoundStream, NothingStaysOfOneThatDoesNotStart) {
    for (const char* call :
         {"IDirectSound::CreateSoundBuffer", "IDirectSoundBuffer::Lock", "CreateEventA",
          "IDirectSoundNotify::SetNotificationPositions", "_beginthreadex", "IDirectSoundBuffer::Play"}) {
        SCOPED_TRACE(call);
        ToneSource tone(2 * kRingFrames);
        SmStream* stream = nullptr;
        plat::test::FailNext(call, DSERR_INVALIDCALL);
        EXPECT_FALSE(manager.StreamFile("tone", 0, &stream, tone.Source()));
        EXPECT_NE(manager.GetLastErrorCode(), 0);
        EXPECT_EQ(stream, nullptr);
        EXPECT_EQ(tone.opened, 0);
        EXPECT_TRUE(plat::test::SoundBuffers().empty());
    }
}

// With the real pace of a sound card: whoever ends a stream, and when, everything ends with it.
TEST(StreamAtItsPace, EndsAtAnyMoment) {
    SoundManager manager;
    manager.Open(kSoundLibraryVersion, true);
    for (int round = 0; round < 12; ++round) {
        ASSERT_TRUE(manager.SelectDevice(AnyWindow(), manager.GetDevice(0), kMode2D));
        ToneSource tones[2] = {ToneSource(2 * kRingFrames), ToneSource(2 * kRingFrames)};
        SmStream* streams[2] = {};
        for (int i = 0; i < 2; ++i) {
            ASSERT_TRUE(manager.StreamFile("tone", i, &streams[i], tones[i].Source()));
        }
        Sleep(static_cast<DWORD>(round * 7));
        manager.SetStreamVolume(streams[0], round);
        if (round % 3 == 1) {
            manager.PauseStream(streams[0]);
        }
        if (round % 3 == 2) {
            manager.ReleaseDevice();
        }
        for (int i = 0; i < 2; ++i) {
            EXPECT_TRUE(manager.FreeStream(streams[i]));
            EXPECT_EQ(tones[i].opened, 0);
        }
        manager.ReleaseDevice();
    }
}
