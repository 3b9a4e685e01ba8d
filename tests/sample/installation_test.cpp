// The sample adventure as it is built: what its own files and the game's code ask of it is there.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>

#include "framework/display.h"
#include "platform/testing.h"
#include "shell/play_movie.h"
#include "shell/task_list.h"
#include "support/sample_folder.h"
#include "widgets/toolkit.h"
#include "widgets/widget_interface.h"

namespace fs = std::filesystem;

namespace {

const fs::path kRoot = SampleFolder();
const char* const kLanguages[] = {"english", "french"};

std::vector<fs::path> Templates() {
    std::vector<fs::path> files;
    for (const auto& entry : fs::directory_iterator(kRoot / "Interface")) {
        if (entry.path().extension() == ".txt") {
            files.push_back(entry.path());
        }
    }
    return files;
}

// The numbers that stand behind TEXTE and BULLE in the templates.
std::set<int> TextsOfTemplates() {
    std::set<int> ids;
    for (const fs::path& file : Templates()) {
        std::ifstream stream(file);
        const std::vector<std::string> words{std::istream_iterator<std::string>(stream), {}};
        for (size_t i = 1; i < words.size(); ++i) {
            if (words[i - 1] == "TEXTE" || words[i - 1] == "BULLE") {
                ids.insert(std::stoi(words[i]));
            }
        }
    }
    ids.erase(0);  // the code fills it in
    return ids;
}

}  // namespace

TEST(Installation, CatalogsHoldEveryText) {
    std::set<int> gameTexts = TextsOfTemplates();
    EXPECT_GT(gameTexts.size(), 20u);
    gameTexts.insert(
        {142, 149, 150, 151, 152, 301, 500, 501, 502, 503, 504, 505, 509, 510, 600, 601, 602, 9001, 9002, 9003, 9004});
    const struct {
        const char* name;
        std::set<int> ids;
    } catalogs[] = {{"tarvish.cat", gameTexts}, {"Install.cat", {1, 2, 100, 101, 102, 103}}};
    for (const char* language : kLanguages) {
        for (const auto& [name, ids] : catalogs) {
            CCatalog catalog;
            ASSERT_TRUE(catalog.Load((kRoot / "Locale" / language / "Catalogs" / name).c_str())) << language << name;
            for (const int id : ids) {
                CWStr text;
                EXPECT_TRUE(catalog.GetString(id, text)) << language << " " << name << " " << id;
            }
        }
    }
}

TEST(Installation, LettersWithAccentsArrive) {
    CCatalog catalog;
    ASSERT_TRUE(catalog.Load((kRoot / "Locale/french/Catalogs/tarvish.cat").c_str()));
    CWStr text;
    catalog.GetString(150, text);
    EXPECT_EQ(std::u16string(text.text), u"Quête");
}

// A sprite that a template names and nobody painted would end the game.
TEST(Installation, EveryTemplateOpens) {
    const plat::test::Sandbox sandbox;
    ASSERT_TRUE(ListDisplayDrivers());
    ASSERT_TRUE(OpenDisplay("display", 800, 600, false, "Brennock", kDisplaySoftware));
    const std::string folder = (kRoot / "Interface").string() + '/';
    InitWidgetToolkit(folder.c_str(), ".txt", folder.c_str(), (kRoot / "Locale/english/Catalogs/tarvish.cat").c_str(),
                      "arial", 18);
    for (const fs::path& file : Templates()) {
        const std::string name = file.stem().string().substr(3);  // without "Int"
        auto* screen = new CWidgetInterface(name.c_str());
        EXPECT_NO_THROW(screen->Show()) << name;
        EXPECT_GT(screen->GetWidgets().count, 0) << name;
        // LOOK=folder: pictures of the bare templates, to be looked at.
        if (const char* look = getenv("LOOK")) {
            g_TasksActive = true;
            GameFrameTick(g_FrameTask);
            plat::test::SavePng((std::string(look) + '/' + name + ".png").c_str());
        }
        DeleteGameTasks();
    }
    EXPECT_TRUE(plat::test::Boxes().empty());
    ShutdownWidgetToolkit();
}

// To the end, and with something to be seen on the way.
TEST(Installation, FilmsPlay) {
    const plat::test::Sandbox sandbox;
    ASSERT_TRUE(ListDisplayDrivers());
    ASSERT_TRUE(OpenDisplay("display", 800, 600, false, "Brennock", kDisplaySoftware));
    for (const auto& [folder, name] :
         {std::pair{"Movies", "LogoC"}, {"Movies", "LogoD"}, {"Locale/english/Movies", "intro"}}) {
        size_t most = 0;  // pixels that are not black
        plat::test::OnFrame([&](int) {
            const std::vector<uint32_t> pixels = plat::test::Shown().rgb;
            most = std::max(most, pixels.size() - std::count(pixels.begin(), pixels.end(), 0u));
        });
        EXPECT_TRUE(PlayMovie(((kRoot / folder).string() + '/').c_str(), name, 100)) << name;
        plat::test::OnFrame(nullptr);
        EXPECT_GT(most, 20'000u) << name;
    }
}

// Pictures that the code asks for by name.
TEST(Installation, HoldsTheGamesOwnPictures) {
    for (const char* name : {"MM020", "MM021", "MM022", "MM023", "MM024", "MM401", "MM402", "mp", "mc", "Mo001",
                             "Mo111", "informat", "question", "error", "warning"}) {
        EXPECT_TRUE(fs::exists(kRoot / "Interface/800X600" / (std::string(name) + ".spr"))) << name;
    }
    for (const char* name : {"sablier", "objet", "dialogue", "pointoff", "pointon", "suite", "epee", "cheval"}) {
        EXPECT_TRUE(fs::exists(kRoot / "Interface" / (std::string(name) + ".spr"))) << name;
    }
    for (const char* name :
         {"Screens/800x600/Couv.tgp", "Screens/640x480/Couv.tgp", "Movies/LogoC.vxm", "Movies/LogoD.vxm",
          "Movies/Duel_C.vxm", "Movies/Duel_P.vxm", "Interface/Sounds/ACCUEIL1.APC", "Brennock", "launcher"}) {
        EXPECT_TRUE(fs::exists(kRoot / name)) << name;
    }
}
