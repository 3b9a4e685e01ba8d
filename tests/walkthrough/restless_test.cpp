// The restless player, let loose at several points of the sample adventure.
#include "walkthrough/restless.h"

#include <gtest/gtest.h>

#include <sstream>

#include "base/errors.h"
#include "framework/app.h"
#include "shell/settings.h"
#include "support/installed_game.h"
#include "walkthrough/player.h"

namespace {

struct Outing {
    std::string side;
    std::string beat;  // of its walkthrough
    double secondsLater = 0;
    uint32_t seed = 0;  // also chooses the size of the screen and the way of drawing
    int32_t whims = 0;
};

const Outing kOutings[] = {
    {"celte", "opening", 0, 1, 400},           {"celte", "the_lantern", 12, 2, 250},
    {"celte", "the_lantern_again", 4, 4, 250}, {"celte", "the_crook", 25, 5, 250},
    {"paladin", "the_belfry", 3, 6, 200},      {"paladin", "the_scarecrow", 20, 7, 250},
    {"paladin", "the_mitten", 18, 8, 200},     {"paladin", "the_goose", 2, 10, 200},
};

void PrintTo(const Outing& outing, std::ostream* out) {
    *out << outing.side << '_' << outing.beat;
}

class RestlessPlayer : public InstalledGame, public testing::WithParamInterface<Outing> {
protected:
    // The program ends its process, so it gets one of its own.
    [[noreturn]] static void RunProgram(const Outing& outing) {
        WriteSetting("Options", "display size", outing.seed % 4 == 0, true);
        WriteSetting("Options", "display accel", outing.seed % 3 == 0, true);
        plat::test::SetUtc(2000, 6, 21, 20, 0, 0);  // the game seeds its chances by the clock
        const auto fidget = [&](CSeat& seat) { CRestlessPlayer(seat, outing.seed).Play(outing.whims); };
        const CPlayer player({.file = WALKTHROUGHS "/" + outing.side + ".walk",
                              .picture = FormatText(PICTURES "/Restless-%s-%s-%u", outing.side.c_str(),
                                                    outing.beat.c_str(), outing.seed),
                              .relief = Relief{outing.beat, outing.secondsLater, fidget}});
        const char* const arguments[] = {"Brennock"};
        CApplication().AppRun(1, arguments);
    }
};

TEST_P(RestlessPlayer, DoesNoHarm) {
    EXPECT_EXIT(RunProgram(GetParam()), testing::ExitedWithCode(0), CPlayer::kDone);
}

INSTANTIATE_TEST_SUITE_P(Sample, RestlessPlayer, testing::ValuesIn(kOutings), testing::PrintToStringParamName());

// For longer runs by hand. WALK_TRACE=1 lists the whims.
//     OUTING='celte marrel 2.5 7 20000' walkthrough_test --gtest_also_run_disabled_tests --gtest_filter='*ByHand'
TEST_F(RestlessPlayer, DISABLED_ByHand) {
    Outing outing;
    const char* words = std::getenv("OUTING");
    ASSERT_TRUE(words && std::istringstream(words) >> outing.side >> outing.beat >> outing.secondsLater >>
                             outing.seed >> outing.whims);
    EXPECT_EXIT(RunProgram(outing), testing::ExitedWithCode(0), CPlayer::kDone);
}

}  // namespace
