// The home screen as a whole: from one screen to the next, and out of the last one.
#include "screens/home/accueil.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/clock.h"
#include "screens/home/int_accueil.h"
#include "support/screen_fixture.h"

class Accueil : public ScreenTest {};

TEST_F(Accueil, LeadsThePlayerThroughItsScreens) {
    ASSERT_TRUE(Lay({.player = 2, .slot = 0, .side = 'C', .automatic = true}));
    ASSERT_TRUE(Lay({.player = 2, .slot = 6, .side = 'P'}));
    const struct {
        const char* what;
        bool gameStarted;
        std::vector<int32_t> steps;
        CAccueil::Exit exit;
        int32_t player;
    } cases[] = {
        {"quit at once", false, {100111}, CAccueil::kExitQuit, 2},
        {"choose a player and play", false, {100105, 100101}, CAccueil::kExitNewGame, 5},
        {"the player is known", true, {100102}, CAccueil::kExitContinue, 2},
        {"think again", true, {100104, 100111, 100103, 100103, 100107, 100103, 100101}, CAccueil::kExitNewGame, 3},
        {"load", true, {100103, 100102}, CAccueil::kExitRestore, 2},
        {"quit", true, {100105, 4, 100105, 3}, CAccueil::kExitQuit, 2},
    };
    for (const auto& c : cases) {
        const auto home = std::make_unique<CAccueil>(2, HomeOptions(), c.gameStarted);
        Play(c.steps);
        EXPECT_EQ(home->DoModal(), c.exit) << c.what;
        EXPECT_EQ(home->player, c.player) << c.what;
        if (c.exit == CAccueil::kExitRestore) {
            EXPECT_EQ(home->saveSlot, 6);
            EXPECT_EQ(home->side, 1);
        }
    }
}

TEST_F(Accueil, ShowsNoPictureBetweenTwoScreens) {
    std::vector<std::string> shown;
    plat::test::OnFrame([&](int) {
        shown.emplace_back(GetTaskLists().CurrentModal()->name);
        if (auto* menu = dynamic_cast<CIntAccueil*>(TopScreen())) {
            menu->choice = shown.size() == 1 ? CIntAccueil::kOptions : CIntAccueil::kNewGame;
        }
        if (TopScreen()) {
            TopScreen()->modalDone = true;
        }
    });
    std::make_unique<CAccueil>(1, HomeOptions(), true)->DoModal();
    shown.resize(4);
    EXPECT_EQ(shown, (std::vector<std::string>{"Acce8", "Opti8", "Acce8", "Accueil"}));
}

TEST_F(Accueil, KeepsTheOptionsAndNamesTheDevices) {
    HomeOptions options;
    options.displaySize = true;
    const auto home = std::make_unique<CAccueil>(1, options, true);
    Play({100104, 100110, 100111, 100101});
    home->DoModal();
    EXPECT_TRUE(home->options.displayShadow);
    EXPECT_TRUE(home->options.displaySize);
    EXPECT_STREQ(home->GetGraphicsCardName().text, "display");
    EXPECT_STREQ(home->GetSoundCardName().text, "");
}

TEST_F(Accueil, FadesToBlackInTwoSeconds) {
    const auto home = std::make_unique<CAccueil>(1, HomeOptions(), true);
    Play({100101});
    const double start = CClock::Seconds();
    home->DoModal();
    EXPECT_NEAR(CClock::Seconds() - start, 2.0, 0.3);
    const plat::test::Picture shown = plat::test::Shown();
    EXPECT_TRUE(std::all_of(shown.rgb.begin(), shown.rgb.end(), [](uint32_t pixel) { return pixel == 0; }));
}
