#include "decor_fixture.h"
#include "sample/writers/wav_writer.h"
#include "support/sound_fixture.h"

namespace {

class ModuleSounds : public GameSound {
protected:
    ModuleSounds() { sandbox.Write("second/Sound/wind.wav", WriteWav(MakeTone(kHeardRate / 10, 100), kHeardRate, 1)); }

    bool Enter(const std::string& lines) {
        return decor.EnterRoom(CModuleScene().Box(1, {1, 0}), "IN 1 1 0\nPBOX 3 1 0\n" + lines);
    }

    // How loud it is right after a frame, when some seconds have passed before it.
    Loudness After(double seconds) {
        plat::test::PullSound(kHeardRate / 5);
        plat::test::Advance(seconds);
        decor.Tick();
        return Listen();
    }

    CTestDecor decor{sandbox};
};

}  // namespace

TEST_F(ModuleSounds, APermanentSoundLastsWhileItsModuleIsCurrent) {
    ASSERT_TRUE(Enter("ASND 7 50 100 0 1 \"wind\"\n[mod, 2]\nFILE \"ROOM\"\nIN 2 1 0"));
    EXPECT_EQ(Listen().left, 0);
    const int level = After(0).left;
    EXPECT_NEAR(level, 5000, 100);
    EXPECT_TRUE(decor.EnableDecorSound(7, true));
    EXPECT_EQ(After(1).left, level) << "it does not sound twice";

    EXPECT_TRUE(decor.EnableDecorSound(7, false));
    EXPECT_FALSE(decor.IsDecorSoundEnabled(7));
    EXPECT_EQ(After(1).left, 0);
    EXPECT_TRUE(decor.EnableDecorSound(7, true));
    EXPECT_EQ(Listen().left, level);

    decor.SetCurrentModule(2);
    EXPECT_TRUE(decor.EnableDecorSound(7, true));
    EXPECT_EQ(After(1).left, 0);
    decor.SetCurrentModule(1);
    EXPECT_EQ(After(1).left, level);
    EXPECT_FALSE(decor.EnableDecorSound(8, true));
}

TEST_F(ModuleSounds, AnIntervalCountsAcrossVisits) {
    ASSERT_TRUE(
        Enter("ASND 7 100 100 5 1 \"wind\"\nSECTION END\nSECTION ZINTER\nID 2\n[mod, 1]\nFILE \"ROOM\"\nIN 1 1 0"));
    EXPECT_EQ(After(100).left, 0) << "the area's time starts with its first frame";
    EXPECT_EQ(After(4.5).left, 0);
    EXPECT_GT(After(1).left, 9000);
    EXPECT_EQ(After(3).left, 0);
    EXPECT_GT(After(60).left, 9000);

    decor.SetAreaValue(true);
    decor.ExitToZI(2, 1);
    EXPECT_EQ(Listen().left, 0) << "a kept area is silent";
    decor.ExitToZI(1, 1);
    EXPECT_EQ(After(0).left, 0);
    EXPECT_GT(After(5.5).left, 9000);
}

TEST_F(ModuleSounds, TheDeviceDecidesWhichLinesCount) {
    const std::string lines =
        "ROLLOFF 25\nSNDDIST 100 900\nSNDDIST_E 200 800\nBSND 1 3 100 100 0 1 \"wind\"\n"
        "BSND_E 2 3 100 100 0 1 \"wind\"";
    for (const bool emulated : {false, true}) {
        g_SoundEmulated3D = emulated;
        ASSERT_TRUE(Enter(lines));
        float rolloff = 0, minimum = 0, maximum = 0;
        EXPECT_TRUE(decor.GetSoundRolloff(rolloff) && decor.GetSoundDistances(minimum, maximum, 1));
        EXPECT_FLOAT_EQ(rolloff, emulated ? 1.0f : 2.5f);
        EXPECT_FLOAT_EQ(maximum, emulated ? 8.0f : 9.0f);
        EXPECT_EQ(decor.IsDecorSoundEnabled(1), !emulated);
        EXPECT_EQ(decor.IsDecorSoundEnabled(2), emulated);
    }
}

TEST_F(ModuleSounds, APlacedSoundComesFromItsBoxAndCarriesAsFarAsItsLineSays) {
    ASSERT_TRUE(Enter("SNDDIST_E 100 800\nBSND_E 1 3 100 100 0 1 \"wind\"\nBSND_E 2 9 100 100 0 1 \"wind\""));
    EXPECT_EQ(TakeWarning(), "Module ROOM:\nboite pos #9 son #2 inexistante...\n");
    const Loudness faint = After(0);
    EXPECT_GT(faint.right, 4 * faint.left);
    ASSERT_TRUE(Enter("SNDDIST_E 100 800\nBSNDD_E 1 3 100 100 0 1 \"wind\" 100 3200"));
    EXPECT_GT(After(0).right, 2 * faint.right);
}

TEST_F(ModuleSounds, AMissingSampleIsLeftOut) {
    ASSERT_TRUE(Enter("ASND 1 100 100 0 1 \"rain\"\nASND 2 100 100 0 1 \"wind\""));
    EXPECT_NE(TakeWarning(), kNoWarning);
    EXPECT_FALSE(decor.EnableDecorSound(1, true));
    EXPECT_GT(After(0).left, 9000);
}
