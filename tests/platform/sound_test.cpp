#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>

#include <cstring>

#include "platform/kernel.h"
#include "platform/testing.h"

using plat::test::PullSound;

namespace {

WAVEFORMATEX Pcm(int channels, int bits, int rate) {
    const int frame = channels * bits / 8;
    return {WAVE_FORMAT_PCM,
            static_cast<WORD>(channels),
            static_cast<DWORD>(rate),
            static_cast<DWORD>(rate * frame),
            static_cast<WORD>(frame),
            static_cast<WORD>(bits),
            0};
}

class Sound : public testing::Test {
protected:
    Sound() {
        PullSound(0);
        DirectSoundCreate(nullptr, &sound, nullptr);
    }
    ~Sound() override { sound->Release(); }

    template <class Sample>
    IDirectSoundBuffer* Create(WAVEFORMATEX format, const std::vector<Sample>& samples, DWORD flags = 0) {
        const DWORD bytes = static_cast<DWORD>(samples.size() * sizeof(Sample));
        const DSBUFFERDESC description{sizeof description, flags, bytes, 0, &format, {}};
        IDirectSoundBuffer* buffer = nullptr;
        EXPECT_EQ(sound->CreateSoundBuffer(&description, &buffer, nullptr), DS_OK);
        void *part1, *part2;
        DWORD size1, size2;
        EXPECT_EQ(buffer->Lock(0, 0, &part1, &size1, &part2, &size2, DSBLOCK_ENTIREBUFFER), DS_OK);
        memcpy(part1, samples.data(), size1);
        EXPECT_EQ(buffer->Unlock(part1, size1, part2, size2), DS_OK);
        return buffer;
    }

    IDirectSound* sound = nullptr;
};

void PlayToItsEnd(DWORD samples = 2205) {
    IDirectSound* sound = nullptr;
    ASSERT_EQ(DirectSoundCreate(nullptr, &sound, nullptr), DS_OK);
    WAVEFORMATEX format = Pcm(1, 16, 44100);
    const DSBUFFERDESC description{sizeof description, 0, 2 * samples, 0, &format, {}};
    IDirectSoundBuffer* buffer = nullptr;
    ASSERT_EQ(sound->CreateSoundBuffer(&description, &buffer, nullptr), DS_OK);
    buffer->Play(0, 0, 0);
    DWORD status = DSBSTATUS_PLAYING;
    for (int i = 0; i < 500 && status; ++i) {
        Sleep(10);
        buffer->GetStatus(&status);
    }
    EXPECT_EQ(status, 0u);
    buffer->Release();
    sound->Release();
}

}  // namespace

TEST_F(Sound, HasTheVolumeAndThePlaceThatAreSet) {
    IDirectSoundBuffer* buffer = Create<int16_t>(Pcm(1, 16, 44100), std::vector<int16_t>(2000, 10'000));
    const struct {
        int volume, pan, left, right;
    } cases[] = {
        {0, 0, 10'000, 10'000},  {-602, 0, 5'000, 5'000},   {0, 602, 5'000, 10'000},
        {0, -10'000, 10'000, 0}, {-2000, 2000, 100, 1'000}, {-10'000, 0, 0, 0},
    };
    for (const auto& c : cases) {
        buffer->Stop();
        buffer->SetCurrentPosition(0);
        EXPECT_EQ(buffer->SetVolume(c.volume), DS_OK);
        EXPECT_EQ(buffer->SetPan(c.pan), DS_OK);
        buffer->Play(0, 0, 0);
        const auto heard = PullSound(1);
        EXPECT_NEAR(heard[0], c.left, 1) << c.volume << ' ' << c.pan;
        EXPECT_NEAR(heard[1], c.right, 1) << c.volume << ' ' << c.pan;
    }
    // A change while it plays glides: no step that would be heard as a click.
    buffer->SetVolume(0);
    const auto heard = PullSound(400);
    for (size_t i = 2; i < heard.size(); ++i) {
        ASSERT_LE(abs(heard[i] - heard[i - 2]), 100) << i;
    }
    EXPECT_EQ(heard.back(), 10'000);
    // So does an end in the middle.
    buffer->Stop();
    const auto end = PullSound(400);
    EXPECT_NEAR(end[0], 10'000, 100);
    for (size_t i = 2; i < end.size(); ++i) {
        ASSERT_LE(abs(end[i] - end[i - 2]), 100) << i;
    }
    EXPECT_EQ(end.back(), 0);
    EXPECT_EQ(buffer->SetVolume(1), DSERR_INVALIDPARAM);
    buffer->Release();
}

TEST_F(Sound, IsReadInEachFormatAndAtEachRate) {
    const auto play = [](IDirectSoundBuffer* buffer, int frames) {
        buffer->Play(0, 0, 0);
        const auto heard = PullSound(frames);
        buffer->Release();
        PullSound(200);  // the rest fades
        return heard;
    };
    using Heard = std::vector<int16_t>;
    EXPECT_EQ(play(Create<uint8_t>(Pcm(1, 8, 44100), {128, 192, 0}), 4),
              (Heard{0, 0, 16384, 16384, -32768, -32768, 0, 0}));
    EXPECT_EQ(play(Create<uint8_t>(Pcm(2, 8, 44100), {129, 127}), 1), (Heard{256, -256}));
    EXPECT_EQ(play(Create<int16_t>(Pcm(2, 16, 22050), {0, 100, 200, 300}), 3), (Heard{0, 100, 100, 200, 200, 300}));
    IDirectSoundBuffer* fast = Create<int16_t>(Pcm(1, 16, 22050), {1, 2, 3, 4, 5});
    EXPECT_EQ(fast->SetFrequency(88200), DS_OK);
    EXPECT_EQ(play(fast, 4), (Heard{1, 1, 3, 3, 5, 5, 0, 0}));
}

TEST_F(Sound, ManyTogetherAreCutOffAndNotWrapped) {
    IDirectSoundBuffer* first = Create<int16_t>(Pcm(1, 16, 44100), {30'000, -30'000, 30'000, 30'000});
    IDirectSoundBuffer* second = nullptr;
    ASSERT_EQ(sound->DuplicateSoundBuffer(first, &second), DS_OK);
    first->Play(0, 0, 0);
    second->Play(0, 0, 0);
    const auto heard = PullSound(2);
    EXPECT_EQ(heard[0], 32767);
    EXPECT_EQ(heard[2], -32768);
    first->Release();
    second->Release();
}

TEST_F(Sound, EndsOrGoesRoundAndTellsWhatItHasPassed) {
    const HANDLE early = CreateEventA(nullptr, FALSE, FALSE, nullptr);
    const HANDLE late = CreateEventA(nullptr, FALSE, FALSE, nullptr);
    const auto isSet = [](HANDLE event) { return WaitForSingleObject(event, 0) == WAIT_OBJECT_0; };
    IDirectSoundBuffer* buffer =
        Create<int16_t>(Pcm(1, 16, 44100), std::vector<int16_t>(1000, 1), DSBCAPS_CTRLPOSITIONNOTIFY);
    IDirectSoundNotify* notify = nullptr;
    ASSERT_EQ(buffer->QueryInterface(IID_IDirectSoundNotify, reinterpret_cast<void**>(&notify)), S_OK);
    const DSBPOSITIONNOTIFY positions[] = {{199, early}, {1999, late}};
    EXPECT_EQ(notify->SetNotificationPositions(2, positions), DS_OK);
    const DSBPOSITIONNOTIFY outside = {2000, late};
    EXPECT_EQ(notify->SetNotificationPositions(1, &outside), DSERR_INVALIDPARAM);

    DWORD status = 0;
    buffer->Play(0, 0, DSBPLAY_LOOPING);
    PullSound(99);
    EXPECT_FALSE(isSet(early));
    PullSound(1);
    EXPECT_TRUE(isSet(early));
    PullSound(899);
    EXPECT_FALSE(isSet(late));
    PullSound(101);
    EXPECT_TRUE(isSet(late));
    EXPECT_TRUE(isSet(early));
    EXPECT_EQ(plat::test::SoundBuffers()[0].position, 200u);
    buffer->GetStatus(&status);
    EXPECT_EQ(status, DSBSTATUS_PLAYING | DSBSTATUS_LOOPING);

    buffer->Stop();
    PullSound(10);
    EXPECT_EQ(plat::test::SoundBuffers()[0].position, 200u);
    notify->SetNotificationPositions(0, nullptr);
    buffer->Play(0, 0, 0);
    PullSound(901);
    EXPECT_FALSE(isSet(late));
    buffer->GetStatus(&status);
    EXPECT_EQ(status, 0u);
    EXPECT_EQ(plat::test::SoundBuffers()[0].position, 0u);

    notify->Release();
    buffer->Release();
    EXPECT_TRUE(plat::test::SoundBuffers().empty());
    CloseHandle(early);
    CloseHandle(late);
}

TEST_F(Sound, TellsOfItsFirstByteAlsoWhenItStepsOverIt) {
    const HANDLE begins = CreateEventA(nullptr, FALSE, FALSE, nullptr);
    IDirectSoundBuffer* buffer =
        Create<int16_t>(Pcm(1, 16, 88200), std::vector<int16_t>(99, 1), DSBCAPS_CTRLPOSITIONNOTIFY);
    IDirectSoundNotify* notify = nullptr;
    ASSERT_EQ(buffer->QueryInterface(IID_IDirectSoundNotify, reinterpret_cast<void**>(&notify)), S_OK);
    const DSBPOSITIONNOTIFY position = {0, begins};
    EXPECT_EQ(notify->SetNotificationPositions(1, &position), DS_OK);
    buffer->Play(0, 0, DSBPLAY_LOOPING);
    for (int round = 0; round < 4; ++round) {
        PullSound(50);
        EXPECT_EQ(WaitForSingleObject(begins, 0), WAIT_OBJECT_0) << round;
    }
    DWORD played = 0;
    EXPECT_EQ(buffer->GetCurrentPosition(&played, nullptr), DS_OK);
    EXPECT_EQ(played, 8u) << "four frames into the fifth round";
    notify->Release();
    buffer->Release();
    CloseHandle(begins);
}

TEST_F(Sound, IsWrittenInTwoPartsAcrossTheEnd) {
    IDirectSoundBuffer* buffer = Create<int16_t>(Pcm(1, 16, 44100), {1, 2, 3, 4});
    void *part1, *part2;
    DWORD size1, size2;
    ASSERT_EQ(buffer->Lock(6, 4, &part1, &size1, &part2, &size2, 0), DS_OK);
    ASSERT_EQ(size1, 2u);
    ASSERT_EQ(size2, 2u);
    *static_cast<int16_t*>(part1) = 40;
    *static_cast<int16_t*>(part2) = 10;
    EXPECT_EQ(buffer->Unlock(part1, size1, part2, size2), DS_OK);
    EXPECT_EQ(buffer->Lock(0, 9, &part1, &size1, &part2, &size2, 0), DSERR_INVALIDPARAM);
    plat::test::FailNext("IDirectSoundBuffer::Lock", DSERR_BUFFERLOST);
    EXPECT_EQ(buffer->Lock(0, 2, &part1, &size1, &part2, &size2, 0), DSERR_BUFFERLOST);
    buffer->Play(0, 0, 0);
    EXPECT_EQ(PullSound(4), (std::vector<int16_t>{10, 10, 2, 2, 3, 3, 40, 40}));
    buffer->Release();
}

TEST(SoundOutput, NeedsNoCard) {
    PlayToItsEnd();
}

// It takes callers and never answers them: whoever waits for it waits for ever.
TEST(SoundOutput, WaitsForNoServerThatStandsStill) {
    const plat::test::Sandbox sandbox;
    const int server = socket(AF_UNIX, SOCK_STREAM, 0);
    const sockaddr_un address{AF_UNIX, "server"};
    ASSERT_EQ(bind(server, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    ASSERT_EQ(listen(server, 1), 0);
    setenv("PULSE_SERVER", ("unix:" + sandbox.Folder() + "/server").c_str(), 1);
    setenv("HOME", sandbox.Folder().c_str(), 1);
    unsetenv("PLAT_HEADLESS");
    PlayToItsEnd();
    close(server);
}

// It takes everything at once, as on a machine that was silenced.
TEST(SoundOutput, KeepsThePaceWithACardThatDoesNot) {
    const plat::test::Sandbox sandbox;
    sandbox.Write(".asoundrc", "pcm.!default { type null }");
    setenv("PULSE_SERVER", ("unix:" + sandbox.Folder() + "/nobody").c_str(), 1);
    setenv("HOME", sandbox.Folder().c_str(), 1);
    unsetenv("PLAT_HEADLESS");
    const DWORD start = timeGetTime();
    PlayToItsEnd(2 * 44100);
    EXPECT_GE(timeGetTime() - start, 1400u) << "for two seconds of sound";
}
