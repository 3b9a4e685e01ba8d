#include "sound/snd_stream.h"

#include <gtest/gtest.h>

#include "sample/writers/apc_writer.h"
#include "support/damage.h"
#include "support/sound_fixture.h"

namespace {

constexpr int kRate = 22050;
constexpr int kPeriod = 500;
constexpr int kPackedStep = 150;  // from one frame heard to the next: the tone's own and what the packing adds

// Shows the library's stream, so that its blocks can be followed.
class CHeardStream : public CSndStream {
public:
    using CSndStream::CSndStream;

    std::vector<int16_t> Hear(int frames) const {
        return stream && stream->ring ? HearStream(*stream, frames) : plat::test::PullSound(frames);
    }
};

class GameStream : public GameSound {
protected:
    GameStream() : GameSound(false) {}

    std::string WriteTone(int frames, bool stereo = false) {
        sandbox.Write("tone.apc", WriteApc(MakeTone(frames, kPeriod, 10'000, stereo + 1), kRate, stereo));
        return Folder() + "tone.apc";
    }
};

}  // namespace

TEST_F(GameStream, PlaysOnceOrInACircle) {
    const struct {
        int frames, loops;
        bool stereo;
    } cases[] = {{3000, 1, false}, {30'000, 1, false}, {30'001, 1, true}, {30'000, 0, false}, {30'500, 3, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.frames << " frames, loops " << c.loops);
        CHeardStream stream(WriteTone(c.frames, c.stereo).c_str(), c.loops, 100, 0);
        ASSERT_TRUE(stream.Play(false));
        EXPECT_FALSE(stream.Play(false));
        const auto heard = stream.Hear(2 * c.frames + 50'000);
        EXPECT_LE(LargestStep(PartOf(heard, 0, c.loops == 1 ? 2 * c.frames - 1 : INT32_MAX)), kPackedStep);
        const int tail = PeakOf(PartOf(heard, -2 * kPeriod)).left;
        if (c.loops == 1) {
            EXPECT_TRUE(WaitFor([&] { return stream.Update(0) && stream.state == CSndStream::kPrepared; }));
            EXPECT_EQ(tail, 0);
            // Once again is once, too.
            EXPECT_TRUE(stream.Play(false));
            EXPECT_EQ(PeakOf(PartOf(stream.Hear(2 * c.frames + 50'000), -2 * kPeriod)).left, 0);
        } else {
            stream.Update(0);
            EXPECT_EQ(stream.state, CSndStream::kPlaying);
            EXPECT_NEAR(tail, 10'000, 500);
        }
    }
}

TEST_F(GameStream, Fades) {
    CHeardStream stream(WriteTone(60'000).c_str(), 0, 80, 0);
    ASSERT_TRUE(stream.Play(true));
    EXPECT_EQ(PeakOf(stream.Hear(500)).left, 0);
    int last = 0;
    for (int step = 0; step < 4; ++step) {
        stream.Update(0.5f);
        stream.Hear(200);
        const int now = PeakOf(stream.Hear(2 * kPeriod)).left;
        EXPECT_GT(now, last);
        last = now;
    }
    EXPECT_NEAR(last, 8000, 400);
    EXPECT_EQ(stream.pending, CSndStream::kNothing);
    stream.Pause(true);
    for (const int volume : {55, 30, 5}) {
        stream.Update(0.5f);
        stream.Hear(200);
        EXPECT_NEAR(PeakOf(stream.Hear(2 * kPeriod)).left, 100 * volume, 5 * volume + 10);
    }
    stream.Update(0.5f);
    EXPECT_EQ(stream.state, CSndStream::kPaused);
    EXPECT_FALSE(stream.Stop(false));
    // From its pause it comes back as loud as it should be.
    EXPECT_TRUE(stream.Play(false));
    EXPECT_NEAR(PeakOf(stream.Hear(1000)).left, 8000, 400);
    EXPECT_TRUE(stream.Stop(true));
    stream.Update(2);
    EXPECT_EQ(stream.state, CSndStream::kPrepared);
    EXPECT_TRUE(plat::test::SoundBuffers().empty());
}

TEST_F(GameStream, HasTwoChannels) {
    const std::string path = WriteTone(60'000);
    EXPECT_FALSE(OpenSndStream(2, path.c_str(), 1, 100, 0));
    EXPECT_FALSE(OpenSndStream(0, "missing.apc", 1, 100, 0));
    EXPECT_EQ(g_SndStreams[0], nullptr);
    ASSERT_TRUE(OpenSndStream(0, path.c_str(), 1, 100, 0));
    ASSERT_TRUE(OpenSndStream(1, path.c_str(), 0, 100, CSndStream::kIs3D, {1, 2, 3}));
    EXPECT_TRUE(g_SndStreams[0]->Play(true));
    EXPECT_TRUE(g_SndStreams[1]->Play(false));
    plat::test::Advance(100);
    EXPECT_TRUE(UpdateSndStreams());  // the first one only starts the clock
    EXPECT_EQ(g_SndStreams[0]->pending, CSndStream::kFadeIn);
    plat::test::Advance(2);
    EXPECT_TRUE(UpdateSndStreams());
    EXPECT_EQ(g_SndStreams[0]->pending, CSndStream::kNothing);
    // Releasing the device ends them first.
    EXPECT_TRUE(ReleaseSoundDevice());
    EXPECT_EQ(g_SndStreams[1], nullptr);
    EXPECT_FALSE(UpdateSndStreams());
    EXPECT_FALSE(OpenSndStream(0, path.c_str(), 1, 100, 0));
}

TEST_F(GameStream, MovesInSpaceAndFades) {
    ShutdownSound();
    InitSound(3, 30, 1);
    ASSERT_TRUE(SelectSoundDevice(AnyWindow(), 0, true));
    ASSERT_TRUE(InitSndStreams());
    ASSERT_TRUE(OpenSndStream(0, WriteTone(60'000).c_str(), 0, 100, CSndStream::kIs3D, {30, 0, 0}));
    CSndStream& stream = *g_SndStreams[0];
    ASSERT_TRUE(stream.Play(false));
    Loudness heard = Listen();
    EXPECT_EQ(heard.left, 0);
    EXPECT_NEAR(heard.right, 1000, 50);
    EXPECT_TRUE(stream.SetPosition({-1, 0, 0}, true));
    heard = Listen();
    EXPECT_NEAR(heard.left, 10'000, 500);
    EXPECT_EQ(heard.right, 0);
    stream.Stop(true);
    stream.Update(1);
    EXPECT_NEAR(Listen().left, 5000, 250);
}

// Each of them ends: with a refusal, in silence or before its time.
TEST_F(GameStream, DamagedFilesEnd) {
    const std::string shortTone = WriteApc(MakeTone(40, 10), kRate, false);
    const std::string path = Folder() + "damaged.apc";
    const auto play = [&](const std::string& file) {
        sandbox.Write("damaged.apc", file);
        CHeardStream stream(path.c_str(), 1, 100, 0);
        if (stream.Play(false)) {
            plat::test::PullSound(500);
        }
    };
    ForEachDamage(shortTone, play);
    // A long one that was cut off plays what there is of it.
    const std::string longTone = WriteApc(MakeTone(70'000, kPeriod), kRate, false);
    for (const size_t size : {size_t{33}, longTone.size() / 2, longTone.size() - 1}) {
        sandbox.Write("damaged.apc", longTone.substr(0, size));
        CHeardStream stream(path.c_str(), 1, 100, 0);
        ASSERT_TRUE(stream.Play(false));
        stream.Hear(150'000);
        EXPECT_TRUE(WaitFor([&] { return stream.Update(0) && stream.state == CSndStream::kPrepared; }));
    }
    sandbox.Write("damaged.apc", longTone);
    plat::test::FailNext("ReadFile", 5, 1, 4);
    CHeardStream stream(path.c_str(), 1, 100, 0);
    ASSERT_TRUE(stream.Play(false));
    stream.Hear(20'000);
    EXPECT_TRUE(WaitFor([&] { return stream.Update(0) && stream.state == CSndStream::kPrepared; }));
}

// The program ends in the middle of everything.
TEST(StreamAtItsPace, EndsWithTheProgram) {
    plat::test::Sandbox sandbox;
    sandbox.Write("tone.apc", WriteApc(MakeTone(60'000, kPeriod), kRate, false));
    EXPECT_EXIT(
        {
            InitSound(3, 30, 1);
            SelectSoundDevice(AnyWindow(), 0, true);
            InitSndStreams();
            OpenSndStream(0, "tone.apc", 0, 100, 0);
            OpenSndStream(1, "tone.apc", 0, 100, CSndStream::kIs3D);
            const bool isPlaying = g_SndStreams[0]->Play(true) && g_SndStreams[1]->Play(false);
            Sleep(100);
            exit(isPlaying ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}
