#include "shell/music_task.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

#include "framework/display.h"
#include "platform/testing.h"
#include "sample/writers/apc_writer.h"
#include "sound/game_sound.h"
#include "sound/snd_stream.h"

namespace {

class MusicTask : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(ListDisplayDrivers());
        ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "Brennock", kDisplaySoftware));
        ASSERT_TRUE(InitSound(1, 10, 1));
        ASSERT_TRUE(SelectSoundDevice(g_Screen.Window(), 0, false));
        ASSERT_TRUE(InitSndStreams());
        sandbox.Write("Sounds/ACCUEIL1.APC", WriteApc(std::vector<int16_t>(2 * 22050, 5000), 22050, false));
        plat::test::UseManualClock();
    }
    void TearDown() override { ShutdownSound(); }

    void Run(CMusicTask& task, double seconds) {
        for (double t = 0; t < seconds; t += 0.1) {
            plat::test::Advance(0.1);
            EXPECT_EQ(task.Run(), kTaskContinue);
        }
    }

    plat::test::Sandbox sandbox;
};

TEST_F(MusicTask, FadesInAndOutAndThenFreesItsChannel) {
    CMusicTask music("Sounds\\", "ACCUEIL1", 100);
    ASSERT_TRUE(music.Init());
    ASSERT_TRUE(g_SndStreams[0]);
    Run(music, 3);
    EXPECT_EQ(g_SndStreams[0]->state, CSndStream::kPlaying);

    music.Stop();
    Run(music, 1);
    EXPECT_FALSE(music.IsFinished()) << "still fading out";
    Run(music, 2);
    EXPECT_TRUE(music.IsFinished());
    EXPECT_FALSE(g_SndStreams[0]);
}

TEST_F(MusicTask, NeedsAFreeChannel) {
    CMusicTask first("Sounds\\", "ACCUEIL1", 100), second("Sounds\\", "ACCUEIL1", 100);
    CMusicTask third("Sounds\\", "ACCUEIL1", 100);
    EXPECT_TRUE(first.Init());
    EXPECT_TRUE(second.Init());
    EXPECT_THROW(third.Init(), std::domain_error);
}

TEST_F(MusicTask, AMissingFileIsSilentAndFinishesAtOnce) {
    CMusicTask music("Sounds\\", "NONE", 100);
    EXPECT_TRUE(music.Init());
    music.Stop();
    Run(music, 0.1);
    EXPECT_TRUE(music.IsFinished());
}

}  // namespace
