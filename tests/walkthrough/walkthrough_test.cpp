// The sample adventure, played in the whole program from the home screen to the happy end and back.
#include <gtest/gtest.h>

#include "framework/app.h"
#include "shell/settings.h"
#include "support/installed_game.h"
#include "walkthrough/player.h"

namespace {

struct Pass {
    const char* name;
    const char* file;
    bool isLarge;  // 800x600, else 640x480
    bool usesDevice;
    bool reloads;
    bool isFrench = false;
};

constexpr Pass kPasses[] = {
    {.name = "CelteAstray",
     .file = "celte_astray.walk",
     .isLarge = false,
     .usesDevice = false,
     .reloads = false,
     .isFrench = true},
    {.name = "Celte", .file = "celte.walk", .isLarge = true, .usesDevice = false, .reloads = false},
    {.name = "CelteReloaded", .file = "celte.walk", .isLarge = true, .usesDevice = false, .reloads = true},
    {.name = "PaladinAstray",
     .file = "paladin_astray.walk",
     .isLarge = true,
     .usesDevice = false,
     .reloads = false,
     .isFrench = true},
    {.name = "Paladin", .file = "paladin.walk", .isLarge = false, .usesDevice = true, .reloads = false},
    {.name = "PaladinReloaded", .file = "paladin.walk", .isLarge = false, .usesDevice = true, .reloads = true},
};

void PrintTo(const Pass& pass, std::ostream* out) {
    *out << pass.name;
}

class Walkthroughs : public InstalledGame, public testing::WithParamInterface<Pass> {
protected:
    // The films of the story are put back; the logos stay away.
    Walkthroughs() {
        std::filesystem::create_directory(folder / "Movies");
        for (const std::string film : {"Movies/Duel_C.vxm", "Movies/Duel_P.vxm"}) {
            std::filesystem::create_symlink(SampleFolder() + "/" + film, folder / film);
        }
    }

    // The program ends its process, so it gets one of its own.
    [[noreturn]] static void RunProgram(const Pass& pass) {
        WriteSetting("Options", "display size", pass.isLarge, true);
        WriteSetting("Options", "display accel", pass.usesDevice, true);
        plat::test::SetUtc(2000, 6, 21, 20, 0, 0);  // the game seeds its chances by the clock
        const CPlayer player({.file = std::string(WALKTHROUGHS "/") + pass.file,
                              .picture = std::string(PICTURES "/") + pass.name,
                              .reloads = pass.reloads});
        const char* const arguments[] = {"Brennock"};
        CApplication().AppRun(1, arguments);
    }
};

TEST_P(Walkthroughs, ReachTheEnd) {
    if (GetParam().isFrench) {
        Replace("System/BRENNOCK.INI", "Preset=0", "Preset=1");
    }
    EXPECT_EXIT(RunProgram(GetParam()), testing::ExitedWithCode(0), CPlayer::kDone);
}

INSTANTIATE_TEST_SUITE_P(Sample, Walkthroughs, testing::ValuesIn(kPasses),
                         [](const auto& pass) { return pass.param.name; });

}  // namespace
