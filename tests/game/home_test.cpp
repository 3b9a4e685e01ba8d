// The whole program, from its start to the home screens and out again.
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "base/system.h"
#include "support/installed_game.h"
#include "support/saved_game.h"

namespace {

bool Holds(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

}  // namespace

class Game : public InstalledGame {};

TEST_F(Game, KeepsWhatThePlayerChose) {
    ASSERT_TRUE(Lay({.player = 2, .slot = 4, .side = 'P', .quest = 1}, (folder.string() + "/Archive/").c_str()));
    EXPECT_EQ(Play(Script()
                       .Click("Logi8", "100102")
                       .Click("Acce8", "100104")
                       .Click("Opti8", "100110")
                       .Click("Opti8", "100111")
                       .Click("Acce8", "100103")
                       .Click("Load8", "100103")
                       .Click("Acce8", "100105")
                       .Key(kReturn)),
              0);
    EXPECT_TRUE(Holds(Registry(), "user=dword:2"));
    EXPECT_TRUE(Holds(Registry(), "display shadow=dword:1"));

    // The same switch again, in a new run: it was on.
    EXPECT_EQ(Play(Script()
                       .Click("Logi8", "100102")
                       .Click("Acce8", "100104")
                       .Click("Opti8", "100110")
                       .Click("Opti8", "100111")
                       .Click("Acce8", "100103")
                       .Key(kReturn)
                       .Wait(150)
                       .CloseWindow()),
              0);
    EXPECT_TRUE(Holds(Registry(), "display shadow=dword:0"));
    EXPECT_TRUE(Holds(Output(), "Start: save 4, side 1\n")) << Output();
}

TEST_F(Game, KeepsTheChoicesWhenTheWindowIsClosed) {
    EXPECT_EQ(Play(Script().Click("Logi8", "100103").Click("Acce8", "100104").Click("Opti8", "100110").CloseWindow()),
              0);
    EXPECT_TRUE(Holds(Registry(), "user=dword:3"));
    EXPECT_TRUE(Holds(Registry(), "display shadow=dword:1"));
}

TEST_F(Game, DoesNotRunUnseen) {
    EXPECT_EQ(Play(Script().CloseWindow(), "env -u PLAT_HEADLESS -u DISPLAY -u WAYLAND_DISPLAY -u XDG_RUNTIME_DIR"), 1);
    EXPECT_TRUE(Holds(Output(), "no display")) << Output();
}

TEST_F(Game, AWrongLineOfItsScriptIsAFailure) {
    EXPECT_EQ(Play(Script().Do("clik 3").CloseWindow()), 1);
    EXPECT_TRUE(Holds(Output(), "clik")) << Output();
}

TEST_F(Game, StartsOnlyOnce) {
    ASSERT_FALSE(CheckSingleInstance("_BRENNOCK_"));
    EXPECT_EQ(Play(Script().CloseWindow()), 0);
    EXPECT_FALSE(Holds(Output(), "Direct Draw")) << Output();
    ReleaseSingleInstance();
}

// ---- The window is closed ----

struct OpenScreen {
    const char* name;
    const char* shows;                                        // its template
    std::vector<std::pair<const char*, const char*>> clicks;  // that lead there
};

void PrintTo(const OpenScreen& screen, std::ostream* out) {
    *out << screen.name;
}

class OpenScreens : public InstalledGame, public testing::WithParamInterface<OpenScreen> {};

TEST_P(OpenScreens, CloseWithTheWindow) {
    ASSERT_TRUE(Lay({.player = 1, .slot = 1, .side = 'C'}, (folder.string() + "/Archive/").c_str()));
    PlayerScript script = Script();
    for (const auto& [screen, widget] : GetParam().clicks) {
        script.Click(screen, widget);
    }
    EXPECT_EQ(Play(script.Wait(10).CloseWindow()), 0) << Output();
    EXPECT_TRUE(Holds(Output(), std::string("Interface ") + GetParam().shows + " opens")) << Output();
}

INSTANTIATE_TEST_SUITE_P(
    All, OpenScreens,
    testing::Values(OpenScreen{"Login", "Logi8", {}}, OpenScreen{"Home", "Acce8", {{"Logi8", "100101"}}},
                    OpenScreen{"Question", "c8msb", {{"Logi8", "100101"}, {"Acce8", "100105"}}},
                    OpenScreen{"Credits", "Credi", {{"Logi8", "100101"}, {"Acce8", "100108"}}},
                    OpenScreen{"Options", "Opti8", {{"Logi8", "100101"}, {"Acce8", "100104"}}},
                    OpenScreen{
                        "GraphicsCard", "GCrd8", {{"Logi8", "100101"}, {"Acce8", "100104"}, {"Opti8", "100102"}}},
                    OpenScreen{"SoundCard", "SCrd8", {{"Logi8", "100101"}, {"Acce8", "100104"}, {"Opti8", "100104"}}},
                    OpenScreen{"Load", "Load8", {{"Logi8", "100101"}, {"Acce8", "100103"}}},
                    OpenScreen{"FadeOut", "Logi8", {{"Logi8", "100111"}}}),
    [](const auto& screen) { return screen.param.name; });

// ---- Something is missing ----

struct Damage {
    const char* name;
    const char* file;  // missing, or with `was` changed to `is`
    const char* was;
    const char* is;
    const char* message;
    int exitCode;
};

void PrintTo(const Damage& damage, std::ostream* out) {
    *out << damage.name;
}

class HalfInstallations : public InstalledGame, public testing::WithParamInterface<Damage> {};

TEST_P(HalfInstallations, SayWhatIsWrong) {
    const Damage& damage = GetParam();
    if (damage.was) {
        Replace(damage.file, damage.was, damage.is);
    } else {
        std::filesystem::remove_all(folder / damage.file);
    }
    EXPECT_EQ(Play(Script()), damage.exitCode);
    EXPECT_TRUE(Holds(Output(), damage.message)) << Output();
}

constexpr const char* kSettings = "System/BRENNOCK.INI";
constexpr const char* kNotFound = "Error: Could not locate game installation:\nApplication aborted...";

INSTANTIATE_TEST_SUITE_P(
    All, HalfInstallations,
    testing::Values(Damage{"Settings", kSettings, nullptr, nullptr, kNotFound, 1},
                    Damage{"Template", "Interface/IntLogi8.txt", nullptr, nullptr, "IntLogi8.txt", 1},
                    Damage{"Picture", "Interface/800X600/titre.spr", nullptr, nullptr, "titre", 1},
                    Damage{"Dvd", kSettings, "Type=flat", "Type=DVD", "This kind of installation", 1}),
    [](const auto& damage) { return damage.param.name; });

// The disc also holds the texts. They are read as well when it comes in late.
TEST_F(Game, AsksForItsDisc) {
    namespace fs = std::filesystem;
    Replace(kSettings, "Type=flat", "Type=cd");
    EXPECT_EQ(Play(Script().CloseWindow()), 1);
    EXPECT_TRUE(Holds(Output(), "Please insert")) << Output();

    const fs::path disc = box.Folder() + "/Brennock1";  // its label
    fs::create_directories(disc / "Locale");
    fs::rename(folder / "Locale/french", disc / "Locale/french");
    fs::remove_all(folder / "Locale");
    const fs::path drive = box.Folder() + "/drive";
    std::thread player([&] {
        std::this_thread::sleep_for(std::chrono::seconds(2));  // the game is asking by then
        fs::create_directory_symlink(disc, drive);
    });
    // A question without its text would be an error.
    const PlayerScript leave = Script().Click("Logi8", "100101").Click("Acce8", "100105").Wait(10).CloseWindow();
    EXPECT_EQ(Play(leave, "PLAT_MSGBOX=ok PLAT_CDROM='" + drive.string() + "'"), 0) << Output();
    EXPECT_TRUE(Holds(Output(), "Interface c8msb opens")) << Output();
    player.join();
}

TEST_F(Game, SpeaksFrench) {
    Replace(kSettings, "Preset=0", "Preset=1");
    Replace(kSettings, "Type=flat", "Type=DVD");
    EXPECT_EQ(Play(Script()), 1);
    EXPECT_TRUE(Holds(Output(), "Ce type d'installation n'est pas encore jouable.")) << Output();
}
