// The clicks of buttons and switches, as the player hears them.
#include <gtest/gtest.h>

#include "sample/writers/wav_writer.h"
#include "support/interface_fixture.h"
#include "support/sound_fixture.h"
#include "widgets/widget_commutateur.h"

class WidgetSounds : public InterfaceTest {
protected:
    void SetUp() override {
        InterfaceTest::SetUp();
        ASSERT_TRUE(InitSound(3, 30, 1));
        ASSERT_TRUE(SelectSoundDevice(AnyWindow(), 0, false));
        // A tenth of a second each; the second one is louder.
        sandbox.Write("Sounds/clic.wav", WriteWav(MakeTone(kHeardRate / 10, 100, 5'000), kHeardRate, 1));
        sandbox.Write("Sounds/clac.wav", WriteWav(MakeTone(kHeardRate / 10, 100, 10'000), kHeardRate, 1));
        WriteTemplate(
            "Sons",
            "MAIN m 0 0 800 600 BOUTON B 1 0 0 50 50 SOUND clic 100 BOUTON MUET 2 60 0 50 50 SOUND absent 100 "
            "COMMUTATEUR C 3 120 0 50 50 SOUND clic 100 SOUND2 clac 100 END");
    }
    void TearDown() override {
        InterfaceTest::TearDown();
        ShutdownSound();
    }

    // The sound of the click is over afterwards.
    static int LoudnessOfClick(int x) {
        Click(x, 10);
        const int peak = PeakOf(plat::test::PullSound(kHeardRate / 5)).left;
        EXPECT_EQ(PeakOf(plat::test::PullSound(100)).left, 0);
        return peak;
    }
};

TEST_F(WidgetSounds, AreThoseOfTheClickedWidgetAndItsState) {
    new CTracedInterface("Sons");
    EXPECT_NEAR(LoudnessOfClick(10), 5'000, 100);
    EXPECT_EQ(LoudnessOfClick(70), 0) << "a file that is missing";
    EXPECT_NEAR(LoudnessOfClick(130), 10'000, 100) << "the state just reached";
    EXPECT_NEAR(LoudnessOfClick(130), 5'000, 100);
    EXPECT_TRUE(plat::test::Boxes().empty());
}

TEST_F(WidgetSounds, EndByThemselvesWhenTheClickClosesTheScreen) {
    for (int i = 0; i < 3; ++i) {
        auto* screen = new CTracedInterface("Sons");
        Click(10, 10);
        delete screen;
        EXPECT_NEAR(PeakOf(plat::test::PullSound(kHeardRate / 5)).left, 5'000, 100);
    }
    EXPECT_LE(plat::test::SoundBuffers().size(), 2u) << "what has ended is freed";
}
