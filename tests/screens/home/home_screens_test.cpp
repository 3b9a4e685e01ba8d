// Each home screen by itself: widgets clicked and keys pressed in, result out.
#include <gtest/gtest.h>

#include <memory>

#include "screens/home/int_accueil.h"
#include "screens/home/int_cartes.h"
#include "screens/home/int_credits.h"
#include "screens/home/int_login.h"
#include "screens/home/int_options.h"
#include "screens/player.h"
#include "sound/game_sound.h"
#include "support/screen_fixture.h"
#include "widgets/widget_statique.h"

class HomeScreens : public ScreenTest {};

TEST_F(HomeScreens, ChooseThePlayer) {
    const struct {
        std::vector<int32_t> steps;
        int32_t result;
        int32_t player;
    } cases[] = {{{100101}, 0, 1}, {{100105}, 0, 5}, {{100111}, 1, 2}};
    for (const auto& c : cases) {
        const auto login = std::make_unique<CIntLogin>("Logi8", 2);
        Play(c.steps);
        EXPECT_EQ(login->DoModal(), c.result);
        EXPECT_EQ(login->player, c.player);
    }
}

TEST_F(HomeScreens, MarkThePlayersWithSavedGames) {
    ASSERT_TRUE(Lay({.player = 2, .slot = 0, .side = 'P', .automatic = true}));
    ASSERT_TRUE(Lay({.player = 3, .slot = 10, .side = 'C'}));
    ASSERT_TRUE(Lay({.player = 4, .slot = 11, .side = 'C'}));
    const auto login = std::make_unique<CIntLogin>("Logi8", 3);
    Play({100101});
    login->DoModal();
    for (int32_t player = 1; player <= 5; ++player) {
        EXPECT_EQ(login->GetPlayerInfo(player)->IsVisible(), player == 2 || player == 3) << player;
    }
}

TEST_F(HomeScreens, OfferWhatThePlayerCanDo) {
    const struct {
        const char* what;
        std::vector<SavedGame> saves;
        bool canContinue;
        bool canLoad;
    } cases[] = {{"no save", {}, false, false},
                 {"another player's", {{.player = 2, .slot = 1, .side = 'C'}}, false, false},
                 {"an automatic one", {{.player = 1, .slot = 0, .side = 'C', .automatic = true}}, true, false},
                 {"one in the last slot", {{.player = 1, .slot = 10, .side = 'P'}}, true, true}};
    for (const auto& c : cases) {
        for (const SavedGame& save : c.saves) {
            ASSERT_TRUE(Lay(save));
        }
        const auto home = std::make_unique<CIntAccueil>("Acce8", 1);
        Play({100101});
        home->DoModal();
        EXPECT_EQ(home->FindWidget(100102)->IsEnabled(), c.canContinue) << c.what;
        EXPECT_EQ(home->FindWidget(100103)->IsEnabled(), c.canLoad) << c.what;
    }
}

TEST_F(HomeScreens, TellWhatThePlayerWants) {
    ASSERT_TRUE(Lay({.player = 1, .slot = 0, .side = 'C', .automatic = true}));
    ASSERT_TRUE(Lay({.player = 1, .slot = 1, .side = 'C'}));
    const struct {
        const char* what;
        std::vector<int32_t> steps;
        int32_t result;
        CIntAccueil::Choice choice;
    } cases[] = {{"new game", {100101}, 0, CIntAccueil::kNewGame},
                 {"continue", {100102}, 0, CIntAccueil::kContinue},
                 {"load", {100103}, 0, CIntAccueil::kLoad},
                 {"options", {100104}, 0, CIntAccueil::kOptions},
                 {"another player", {100107}, 0, CIntAccueil::kChangePlayer},
                 {"quit, yes", {100105, 3}, 1, CIntAccueil::kNone},
                 {"quit, Return", {100105, kPressReturn}, 1, CIntAccueil::kNone},
                 {"quit, no", {100105, 4}, 0, CIntAccueil::kNone},
                 {"quit, Escape", {100105, kPressEscape}, 0, CIntAccueil::kNone},
                 {"credits, closed", {100108, 100102}, 0, CIntAccueil::kNone},
                 {"credits, Escape", {100108, kPressEscape}, 0, CIntAccueil::kNone}};
    for (const auto& c : cases) {
        const auto home = std::make_unique<CIntAccueil>("Acce8", 1);
        Play(c.steps);
        EXPECT_EQ(home->DoModal(), c.result) << c.what;
        EXPECT_EQ(home->choice, c.choice) << c.what;
    }
}

TEST_F(HomeScreens, RollTheCreditsToTheirEnd) {
    const auto credits = std::make_unique<CIntCredits>();
    EXPECT_EQ(credits->DoModal(), 1);
    const CWidgetObjet* text = credits->FindWidget(100101);
    EXPECT_GT(text->GetTextScroll(), text->GetHeight());
}

TEST_F(HomeScreens, ChangeOptions) {
    HomeOptions options;
    options.displayDriver = 0;
    options.displaySize = true;
    const auto screen = std::make_unique<CIntOptions>("Opti8", options);
    Play({100106, 100108, 100110, 100113, 100113, 100118, 100116, 100111});
    EXPECT_EQ(screen->DoModal(), 1);
    EXPECT_FALSE(screen->options.displayAccel);
    EXPECT_TRUE(screen->options.soundInvert);
    EXPECT_TRUE(screen->options.displayShadow);
    EXPECT_TRUE(screen->options.warpCache);
    EXPECT_FALSE(screen->options.displaySize);
    EXPECT_FALSE(screen->FindWidget(100116)->IsEnabled());
    EXPECT_TRUE(screen->FindWidget(100118)->IsEnabled());
}

TEST_F(HomeScreens, ChooseTheSoundDevice) {
    g_SoundDeviceTable = {{"First", "", true, false, true, true}, {"Second", "", false, true, true, true}};
    const struct {
        const char* what;
        int32_t index;
        std::vector<int32_t> steps;
        int32_t chosen;
    } cases[] = {{"as it was", 1, {100106}, 1},
                 {"the next line", -1, {kPressDown, 100106}, 0},
                 {"the next line, cancelled", -1, {kPressDown, kPressEscape}, -1},
                 {"a device that is gone", 7, {kPressReturn}, 0}};
    for (const auto& c : cases) {
        const auto dialog = std::make_unique<CIntCarteSon>("SCrd8", c.index);
        Play(c.steps);
        EXPECT_EQ(dialog->DoModal(), 1) << c.what;
        EXPECT_EQ(dialog->chosenIndex, c.chosen) << c.what;
    }
    g_SoundDeviceTable.clear();
    const auto dialog = std::make_unique<CIntCarteSon>("SCrd8", 0);
    Play({100106});
    dialog->DoModal();
    EXPECT_EQ(dialog->chosenIndex, -1);
}

TEST_F(HomeScreens, EndTheProgramWithoutTheirTemplate) {
    const auto screen = std::make_unique<CIntLogin>("None8", 1);
    EXPECT_FALSE(screen->Init());
    ASSERT_EQ(plat::test::Boxes().size(), 1u);
}

TEST_F(HomeScreens, ADamagedAutomaticSaveCannotBeContinued) {
    ASSERT_TRUE(Lay({.player = 1, .slot = 0, .side = 'C', .automatic = true}));
    CWinFile save;
    ASSERT_TRUE(save.Open(g_SaveWriterPath.text, CWinFile::kCreate) && save.Printf("junk") && save.Close());
    EXPECT_FALSE(HasAutomaticSave(1));
}
