#include "adventure/spoken_line.h"

#include <gtest/gtest.h>

#include "adventure/dial_infos.h"
#include "sample/writers/apc_writer.h"
#include "support/sound_fixture.h"

namespace {

constexpr int32_t kVoiced = 1;
constexpr int32_t kSilent = 2;
constexpr int32_t kVoiceMissing = 3;
constexpr int32_t kUnknown = 4;
constexpr int kVoiceFrames = 4000;

struct SpokenLine : GameSound {
    SpokenLine() {
        sandbox.Write("Voices/hello.apc", WriteApc(MakeTone(kVoiceFrames, 50), 22050, false));
        sandbox.Write("a.din", "VASK_DIAL_INFOS\n1 0 \"hello\" 0\n2 0 \"hello\" 1\n3 0 \"lost\" 0\n");
        EXPECT_TRUE(infos.Load("a.din"));
    }
    static void HearToTheEnd() {
        plat::test::PullSound(4 * kVoiceFrames);
        ASSERT_TRUE(WaitFor([] { return UpdateSndStreams() && !CSpokenLine::IsVoicePlaying(); }));
    }

    CDialInfos infos;
    CSpokenLine line{"Voices\\"};
};

TEST_F(SpokenLine, AnAwaitedLineLastsAsLongAsItsVoice) {
    line.Play({.line = kVoiced, .awaited = true}, infos);
    EXPECT_GT(Listen().left, 1000);
    line.Advance(60);
    EXPECT_EQ(line.Line(), kVoiced);

    HearToTheEnd();
    line.Advance(0);
    EXPECT_EQ(line.Line(), kNone);
    EXPECT_FALSE(line.IsAwaited());
}

TEST_F(SpokenLine, WithoutAVoiceItIsShownForFiveSeconds) {
    for (const int32_t id : {kSilent, kVoiceMissing, kUnknown}) {
        line.Play({.line = id, .awaited = true}, infos);
        EXPECT_EQ(Listen().left, 0);
        line.Advance(4.9);
        EXPECT_EQ(line.Line(), id);
        line.Advance(0.2);
        EXPECT_EQ(line.Line(), kNone) << id;
    }
}

TEST_F(SpokenLine, TheNextLineCutsItsVoiceAndItsWait) {
    line.Play({.line = kVoiced, .awaited = true}, infos);
    line.Play({.line = kSilent, .colour = 0x88FF88}, infos);
    EXPECT_EQ(Listen().left, 0);
    EXPECT_FALSE(line.IsAwaited());

    line.Advance(60);
    EXPECT_EQ(line.Line(), kSilent);
    EXPECT_EQ(line.Colour(), 0x88FF88u);
    line.Play({}, infos);
    EXPECT_EQ(line.Line(), kNone);
}

}  // namespace
