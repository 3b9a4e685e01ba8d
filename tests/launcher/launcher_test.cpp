#include "launcher/launcher.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "base/system.h"
#include "platform/testing.h"
#include "platform/user.h"

namespace {

// An installation in one folder with a blank in its name, and the launcher in another. The current folder is a third,
// where a false setup program and a false catalog lie.
struct Launcher : testing::Test {
    plat::test::Sandbox box;
    std::string launcherFolder = box.Folder() + "/my launcher";
    std::string gameFolder = box.Folder() + "/my games";

    Launcher() {
        box.Write("Locale/french/Catalogs/Install.cat", "VASK_CATALOG\n1 \"false\"\n2 \"false\"\n");
        box.Write("setup/setup.exe", "false");
        box.Write("my launcher/Locale/french/Catalogs/Install.cat",
                  "VASK_CATALOG\n1 \"Brennock\"\n2 \"Lancer le jeu ?\"\n");
        plat::test::SetCommandLine(('"' + launcherFolder + "/launcher\" -x").c_str());
        plat::test::Boxes().clear();
        plat::test::Started().clear();
    }

    void Register(const std::string& product, const std::string& path, const std::string& language) {
        box.Write("registry.txt",
                  product + "\n" + path + "\n[HKCU\\software\\Vask\\Brennock\\Current Profile]\n" + language + "\n");
    }

    const std::string product = "[HKLM\\Software\\Vask\\Brennock]";
    const std::string path =
        "[HKLM\\software\\Microsoft\\windows\\CurrentVersion\\App Paths\\BRENNOCK.EXE]\nPath=\"" + gameFolder + "\"";
    const std::string french = "Lang=dword:1";
};

TEST_F(Launcher, AsksInThePlayersLanguageAndStartsTheGame) {
    // A game that says where it was started.
    box.Write("my games/Brennock", "#!/bin/sh\npwd > place.new\nmv place.new place\n");
    std::filesystem::permissions(gameFolder + "/Brennock", std::filesystem::perms::owner_all);
    Register(product, path, french);
    plat::test::Answer(IDYES);
    RunLauncher();

    ASSERT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_EQ(plat::test::Boxes()[0].title, u"Brennock");
    EXPECT_EQ(plat::test::Boxes()[0].text, u"Lancer le jeu ?");
    EXPECT_EQ(plat::test::Boxes()[0].style, MB_YESNO | MB_ICONQUESTION);
    EXPECT_EQ(plat::test::Started(), std::vector<std::string>{gameFolder + "\\Brennock.exe"});
    for (int i = 0; i < 500 && box.Read("my games/place").empty(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(box.Read("my games/place"), std::filesystem::canonical(gameFolder).string() + "\n");
}

TEST_F(Launcher, NoStartsNothing) {
    Register(product, path, french);
    plat::test::Answer(IDNO);
    RunLauncher();
    EXPECT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_TRUE(plat::test::Started().empty());
}

TEST_F(Launcher, AnInstallationThatIsNotWholeStartsTheSetup) {
    const struct {
        std::string product, path, language;
    } cases[] = {
        {"", path, french},
        {product, "", french},
        {product, path, ""},
        {product, path, "Lang=dword:5"},
        {product, path, "Lang=dword:ffffffff"},
        {"", "", ""},
    };
    for (const auto& c : cases) {
        plat::test::Started().clear();
        Register(c.product, c.path, c.language);
        RunLauncher();
        ASSERT_EQ(plat::test::Started().size(), 1u);
        const std::string& setup = plat::test::Started()[0];
        EXPECT_TRUE(setup.ends_with("\\my launcher\\setup\\setup.exe")) << setup;
    }
    EXPECT_TRUE(plat::test::Boxes().empty());
}

TEST_F(Launcher, ARunningGameIsLeftAlone) {
    ASSERT_FALSE(CheckSingleInstance("_BRENNOCK_"));
    RunLauncher();
    Register(product, path, french);
    RunLauncher();
    EXPECT_TRUE(plat::test::Boxes().empty());
    EXPECT_TRUE(plat::test::Started().empty());

    // The launcher itself does not keep the marker from the game.
    ReleaseSingleInstance();
    RunLauncher();
    EXPECT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_FALSE(CheckSingleInstance("_BRENNOCK_"));
}

}  // namespace
