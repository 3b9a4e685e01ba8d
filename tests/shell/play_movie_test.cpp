#include "shell/play_movie.h"

#include <gtest/gtest.h>

#include <chrono>
#include <vector>

#include "framework/display.h"
#include "framework/input.h"
#include "movie/vxm_header.h"
#include "platform/testing.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/vxm_writer.h"
#include "sound/game_sound.h"

namespace {

constexpr int kEscape = 1, kEnter = 28, kSpace = 57, kLetterA = 30;  // DirectInput codes
constexpr uint32_t kRed = 0xFF0000, kGreen = 0xFF00;

class PlayMovieTest : public testing::Test {
protected:
    void Open(bool fullscreen) {
        ASSERT_TRUE(ListDisplayDrivers());
        ASSERT_TRUE(OpenDisplay("display", 800, 600, fullscreen, "Brennock", kDisplaySoftware));
    }

    // Red, and green in its last pictures.
    void WriteFilm(int pictures, const std::string& sound = {}) {
        CVxmWriter film(640, 480);
        for (int i = 0; i < pictures; ++i) {
            film.AddPicture(std::vector<uint16_t>(640 * 480, i < pictures - 3 ? 0xF800 : 0x07E0));
        }
        sandbox.Write("Movies/Logo.vxm", film.Finish(sound));
    }

    // Calls `act` with the first picture of the film, and tells how long the film then still ran.
    template <typename Act>
    double SecondsAfter(Act act) {
        using Clock = std::chrono::steady_clock;
        Clock::time_point start;
        bool acted = false;
        plat::test::OnFrame([&](int) {
            if (!acted && Corner() == kRed) {
                acted = true;
                start = Clock::now();
                act();
            }
        });
        EXPECT_TRUE(PlayMovie("Movies\\", "Logo", 100));
        plat::test::OnFrame(nullptr);
        EXPECT_TRUE(acted);
        return std::chrono::duration<double>(Clock::now() - start).count();
    }

    static uint32_t Corner() { return plat::test::Shown().rgb.back(); }

    plat::test::Sandbox sandbox;
};

TEST_F(PlayMovieTest, FillsTheScreenInAWindowAndInFullScreen) {
    for (const bool fullscreen : {false, true}) {
        Open(fullscreen);
        WriteFilm(6);
        EXPECT_TRUE(PlayMovie("Movies\\", "Logo", 100));
        EXPECT_EQ(plat::test::Shown().w, 800);
        EXPECT_EQ(Corner(), kGreen) << "the last picture";
    }
}

TEST_F(PlayMovieTest, EnterEscapeAndSpaceEndIt) {
    Open(false);
    int heard = 0;
    g_OnKeyDown = [&] { ++heard; };
    g_OnKeyUp = [&] { ++heard; };
    WriteFilm(60);
    for (const int key : {kEnter, kEscape, kSpace}) {
        EXPECT_LT(SecondsAfter([key] { plat::test::Key(key, true); }), 2.5) << "key " << key;
        EXPECT_EQ(Corner(), kRed);
        plat::test::Key(key, false);
        DXDispatch();
        EXPECT_EQ(heard, 0) << "the key is no answer to what comes after the film";
    }
    WriteFilm(30);
    SecondsAfter([] { plat::test::Key(kLetterA, true); });
    EXPECT_EQ(Corner(), kGreen) << "any other key leaves the film alone";
}

TEST_F(PlayMovieTest, ClosingTheWindowEndsItAndThenTheProgram) {
    Open(false);
    ASSERT_TRUE(InitSound(1, 10, 1));
    ASSERT_TRUE(SelectSoundDevice(g_Screen.Window(), 0, false));
    WriteFilm(60, WriteApc(std::vector<int16_t>(4 * 22050, 5000), 22050, false));
    EXPECT_LT(SecondsAfter([] { plat::test::CloseWindow(); }), 2.5);
    MSG message;
    EXPECT_TRUE(PeekMessageA(&message, nullptr, 0, 0, PM_NOREMOVE));
    EXPECT_EQ(message.message, WM_QUIT) << "left for the main loop";
}

TEST_F(PlayMovieTest, SaysWhatCannotBePlayed) {
    Open(true);
    EXPECT_FALSE(PlayMovie("Movies\\", "Logo", 100));
    EXPECT_TRUE(plat::test::Boxes().empty());
    WriteFilm(1);
    std::string film = sandbox.Read("Movies/Logo.vxm");
    film.at(sizeof(VxmHeader) + 12) = 0x55;  // the first record of its picture
    sandbox.Write("Movies/Other.vxm", film);
    EXPECT_TRUE(PlayMovie("Movies\\", "Other", 100));
    ASSERT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_NE(plat::test::Boxes()[0].text.find(u"Other.vxm"), std::u16string::npos);

    sandbox.Write("Movies/Logo.vxm", "no film at all");
    EXPECT_FALSE(PlayMovie("Movies\\", "Logo", 100));
    EXPECT_EQ(plat::test::Boxes().size(), 1u) << "not for each film";
}

TEST_F(PlayMovieTest, SaysWhichFilmIsRefused) {
    Open(true);
    sandbox.Write("Movies/Logo.vxm", "no film at all");
    EXPECT_FALSE(PlayMovie("Movies\\", "Logo", 100));
    ASSERT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_NE(plat::test::Boxes()[0].text.find(u"Logo.vxm"), std::u16string::npos);
}

TEST_F(PlayMovieTest, AFailingScreenCostsAPictureOnly) {
    Open(true);
    WriteFilm(6);
    plat::test::FailNext("IDirectDrawSurface::Flip", DDERR_INVALIDPARAMS, 2, 2);
    EXPECT_TRUE(PlayMovie("Movies\\", "Logo", 100));
    EXPECT_EQ(Corner(), kGreen);
}

}  // namespace
