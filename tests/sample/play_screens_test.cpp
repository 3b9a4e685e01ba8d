// The sample's screens in play, on both sides, at both sizes and in both languages: nothing that they ask for is
// missing, and every text has room. LOOK=folder keeps a picture of each.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "adventure/bj_info.h"
#include "game/quest/item_icons.h"
#include "imaging/text_box.h"
#include "screens/databases/int_base_doc.h"
#include "screens/databases/int_base_jeu.h"
#include "screens/play/int_jeu.h"
#include "screens/play/int_jeu2.h"
#include "screens/play/menu_jeu.h"
#include "support/screen_fixture.h"

namespace {

struct Edition {
    bool paladin;
    int width;
    int language;

    std::string Name() const { return std::string(paladin ? "paladin" : "celte") + std::to_string(width) + Language(); }
    const char* Language() const { return language == 0 ? "english" : "french"; }
};

void PrintTo(const Edition& edition, std::ostream* stream) {
    *stream << edition.Name();
}

std::vector<Edition> Editions() {
    std::vector<Edition> editions;
    for (int i = 0; i < 8; ++i) {
        editions.push_back({i / 4 == 1, i / 2 % 2 ? 640 : 800, i % 2});
    }
    return editions;
}

// The numbers that follow `keyword` in a text of the installation.
std::vector<int> NumbersBehind(const std::string& keyword, const std::string& file) {
    std::vector<int> numbers;
    std::ifstream stream(SampleFolder() + '/' + file);
    for (std::string line; std::getline(stream, line);) {
        if (line.starts_with(keyword + ' ')) {
            numbers.push_back(std::stoi(line.substr(keyword.size())));
        }
    }
    return numbers;
}

std::vector<InventoryItem> ItemsOf(const std::string& iconTable) {
    std::vector<InventoryItem> items;
    std::ifstream stream(SampleFolder() + "/Interface/" + iconTable);
    int32_t page = -1;
    for (std::string line; std::getline(stream, line);) {
        page += line.starts_with('[');
        if (std::isdigit(line[0])) {
            items.push_back({.object = std::stoi(line), .inventory = page});
        }
    }
    return items;
}

// A text of several lines is there, and is not cut off at its foot.
void ExpectTextsFit(const CWidgetInterface& screen) {
    for (CWidgetObjet& widget : screen.GetRoot()->Children()) {
        CWidgetTextSprite* text = widget.GetTextSprite();
        if (!text || !widget.IsVisible()) {
            continue;
        }
        const std::u16string words = widget.GetText().text;
        EXPECT_FALSE(words.empty()) << "at " << widget.GetRect().left << ", " << widget.GetRect().top;
        EXPECT_LE(text->GetLineCount() * text->lineHeight, widget.GetHeight()) << testing::PrintToString(words);
    }
}

// Stands in for the game's view.
class CBackdrop : public CGameTask {
public:
    CBackdrop() : CGameTask("Backdrop", -1, 0, 0) {}
    bool Init() override { return true; }
    int32_t Run() override { return kTaskContinue; }
    bool Draw() override {
        g_BackBuffer.Clear(CColor(kColour));
        return true;
    }

    static constexpr uint32_t kColour = 0xFF0000FF;
};

class PlayScreens : public ScreenTest, public testing::WithParamInterface<Edition> {
protected:
    void SetUp() override {
        const int width = GetParam().width;
        ASSERT_TRUE(ListDisplayDrivers());
        ASSERT_TRUE(OpenDisplay("display", width, width * 3 / 4, false, "Brennock", kDisplaySoftware));
        DXDispatch();
        g_TasksActive = true;
        plat::test::UseManualClock();
        g_InstallRoot = g_DataRoot = (SampleFolder() + '/').c_str();
        ReadGameSettings();
        g_Settings.language = GetParam().language;
        interfaces = MakeDataPath(kFolderInterface, true);
        InitWidgetToolkit(interfaces.text, ".txt", interfaces.text, (GetCatalogPath() + "tarvish.cat").text,
                          g_Settings.interfaceFont.name.text, g_Settings.interfaceFont.size640);
        InstallInputCallbacks(1.0f);
        AddVitalGameTask(std::make_unique<CMouseTask>(), UnderModal::kKeepsRunning);
        AddVitalGameTask(std::make_unique<CBackdrop>());
    }

    void TearDown() override {
        EXPECT_TRUE(plat::test::Boxes().empty());
        for (const std::string& line : plat::test::DebugLines()) {
            EXPECT_EQ(line.find("is missing"), line.npos) << line;
        }
        ScreenTest::TearDown();
    }

    static void Keep(const std::string& name) {
        if (const char* look = getenv("LOOK")) {
            plat::test::SavePng((std::string(look) + '/' + GetParam().Name() + '_' + name + ".png").c_str());
        }
    }
    // Once slides are over.
    static void Look(const std::string& name) {
        Frame(0.3);
        Frame();
        Keep(name);
    }

    static DatabaseSetup Database(GameFolder folder, const FontSetting& font, bool allActive) {
        return {.folder = MakeDataPath(folder, true),
                .paladin = GetParam().paladin,
                .fontName = font.name,
                .fontSize = GetParam().width == 640 ? font.size640 : font.size800,
                .fades = false,
                .allActive = allActive};
    }
    static std::string IndexName() { return GetParam().paladin ? "indexch.txt" : "indexce.txt"; }

    static void ReadEveryPage(CIntBD& base, const std::string& folder) {
        for (const char* keyword : {"SOMMAIRE", "INDEX", "FICHE"}) {
            for (const int id : NumbersBehind(keyword, folder + '/' + IndexName())) {
                base.ShowFiche(id);
                ASSERT_GE(base.FindFiche(id)->LastPageNumber(), 1) << "fiche " << id;
                for (int page = 1; page <= base.FindFiche(id)->LastPageNumber(); ++page) {
                    const std::string name = folder + std::to_string(id) + '_' + std::to_string(page);
                    SCOPED_TRACE(name);
                    base.ShowFiche(id, page);
                    Look(name);
                    ExpectTextsFit(base);
                }
            }
        }
    }

    CStr interfaces;
};

INSTANTIATE_TEST_SUITE_P(Sample, PlayScreens, testing::ValuesIn(Editions()), testing::PrintToStringParamName());

}  // namespace

TEST_P(PlayScreens, BarsShowEveryItemPlaceAndSpeaker) {
    const bool paladin = GetParam().paladin;
    CIntJeu bars(CIntJeu::SideTemplateName("jeu", paladin).text, nullptr, paladin);
    bars.Show();
    bars.SetPicturePaths((interfaces + "Portraits\\").text, "");
    bars.SetIconPaths((interfaces + "Icons\\").text, "");
    for (const char* place : {"shore", "hall", "chapel", "cottage", "village"}) {
        bars.SetCaption(place, place);
    }
    CItemIcons icons;
    ASSERT_TRUE(icons.Load(paladin));
    const std::vector<InventoryItem> items = ItemsOf(paladin ? "IconsP.cfg" : "IconsC.cfg");
    ASSERT_GT(items.size(), 10u);
    for (const InventoryItem item : items) {
        bars.AddNewItem(item.inventory, icons.SpriteName(item).c_str(), item.object,
                        item.object % 2 ? ItemState::kEnabled : ItemState::kDisabled, icons.Caption(item).text);
    }
    bars.ToggleBars();
    bars.MarkBaseButton();
    Look("objects");
    const int left = bars.GetRect().left, top = bars.GetRect().top;
    EXPECT_EQ(ShownAt(left, top), ShownAt(left, top - 1)) << "The view shows beside the round window.";
    for (const char* sprite : {"Support", "Fleche", "ItemsObj", "ItemsDia", "ItemsDst"}) {
        EXPECT_TRUE(CSpriteManager(g_ResolutionFolder.text, g_ScreenPixelFormat).CreateSprite(sprite, 0)) << sprite;
    }

    // Each tab opens its page, and the newest item there takes a click.
    CIntJeu2& gameBar = bars.GetGameBar();
    for (const auto& [page, id] : {ItemClick{kDestinationsPage, 301}, {kIndicationsPage, 87}}) {
        ClickOn(*gameBar.FindWidget(10003 + page));
        Look("page" + std::to_string(page));
        ClickOn(*gameBar.FindWidget(id));
        EXPECT_EQ(bars.TakeItemClick(), (ItemClick{page, id}));
    }

    for (const char* speaker : {"scarecrow", "goose", "tavi", "marrel", "corm", "ebbrit", "osk"}) {
        bars.SetPortrait(speaker);
        bars.SetMode(BarMode::kCharacter, true);
    }
    MoveMouse(bars.FindWidget(10012)->GetCenter().x, bars.FindWidget(10012)->GetCenter().y);
    Frame(5);
    Look("talk");
    bars.SetPortrait("scarecrow");
    bars.SetFightMode(true);
    Look("offer");
    ClickOn(*bars.FindWidget(10012));
    EXPECT_TRUE(bars.TakeFightRequest());
    Look("fight");
}

TEST_P(PlayScreens, MenuSavesOverAnOldGame) {
    g_InstallRoot = (sandbox.Folder() + '/').c_str();
    const bool paladin = GetParam().paladin;
    ASSERT_TRUE(Lay({.player = 1, .slot = 1, .side = paladin ? 'P' : 'C'}));
    const struct {
        const char* name;
        int32_t widget;
    } clicks[] = {{"menu", 100103}, {"slots", 100112}, {"save", 100102}, {"box", 3}};
    constexpr size_t kFramesPerClick = 3;
    size_t frame = 0;
    plat::test::OnFrame([&](int) {
        const size_t click = ++frame / kFramesPerClick - 1;
        if (frame % kFramesPerClick != 0) {
            return;
        }
        if (click >= std::size(clicks)) {
            ADD_FAILURE() << "The screen is still open.";
            QuitGame(1);
        }
        Keep(clicks[click].name);
        ExpectTextsFit(*TopScreen());
        const CRect place = TopScreen()->FindWidget(clicks[click].widget)->GetRect();
        g_MouseX = place.left + 15;
        g_MouseY = place.top + 15;
        plat::test::Mouse(0, 0, 1);  // the wheel, so that the place is reported
        plat::test::Button(0, true);
        plat::test::Button(0, false);
    });
    CMenuJeu menu(1, paladin);
    EXPECT_EQ(menu.Run(), CMenuJeu::Exit::kSave);
    EXPECT_EQ(menu.GetSaveSlot(), 1);
}

TEST_P(PlayScreens, EveryPageOfTheDiaryHasRoom) {
    CIntBaseJeu diary(Database(kFolderBaseJeu, g_Settings.gameDatabaseFont, false));
    diary.Show();
    diary.Open();
    EXPECT_TRUE(diary.SetBlocTexteState(1, 0, true, nullptr));
    diary.ShowFiche(GetParam().paladin ? 0 : 10);
    Look("begun");

    // Every entry that a script of this side names is in the fiche of its quest.
    const std::string ending = GetParam().paladin ? "_P.snr" : "_C.snr";
    for (const auto& script : std::filesystem::directory_iterator(SampleFolder() + "/Scenario")) {
        const std::string name = script.path().filename();
        if (!name.starts_with('Q') || !name.ends_with(ending)) {
            continue;
        }
        const int quest = std::stoi(name.substr(1));
        std::ifstream stream(script.path());
        for (std::string word; stream >> word;) {
            const bool isCall = word.starts_with("#BJE.");
            if (isCall || (word == "BASEJEU" && stream >> word)) {
                const int entry = std::stoi(isCall ? word.substr(word.find('(') + 1) : word);
                EXPECT_TRUE(diary.FindBlocTexte((quest + (GetParam().paladin ? 0 : 10)) * 100 + entry))
                    << name << entry;
                diary.SetBlocTexteState(entry, quest, true, nullptr);
            }
        }
    }
    ReadEveryPage(diary, "BaseJeu");
}

TEST_P(PlayScreens, EveryPageOfTheLoreHasRoom) {
    CIntBaseDoc lore(Database(kFolderBaseDoc, g_Settings.docDatabaseFont, true));
    lore.Show();
    ReadEveryPage(lore, "BaseDoc");
}
