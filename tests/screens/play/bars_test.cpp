// The two bars of a game in progress and its notices, as the player sees and clicks them.
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <set>

#include "adventure/aengine.h"
#include "screens/play/int_jeu.h"
#include "screens/play/int_jeu2.h"
#include "support/interface_fixture.h"

namespace {

constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF, kYellow = 0xFFFF00, kWhite = 0xFFFFFF;
constexpr uint32_t kOpaque = 0xFF000000;
constexpr int32_t kPortrait = 10010, kFightAction = 10011, kFightButton = 10012, kBaseButton = 10001;
using Ids = std::vector<int32_t>;

class Bars : public InterfaceTest {
protected:
    void SetUp() override {
        InterfaceTest::SetUp();
        WriteSprite("Pviewpor", 200, 100, kOpaque | kBlue);
        WriteSprite("Pfightfd", 200, 100, kOpaque | kRed);
        WriteSprite("Pinvent", 580, 136, kOpaque | kBlue);
        WriteSprite("Pcombat", 580, 136, kOpaque | kRed);
        WriteSprite("keyn", 48, 48, kOpaque | kGreen);
        WriteSprite("keyg", 48, 48, kOpaque | kWhite);
        WriteSprite("cupn", 48, 48, kOpaque | kYellow);
        WriteSprite("oskbu", 40, 40, kOpaque | kGreen);
        WriteSprite("oskco", 40, 40, kOpaque | kWhite);
        WriteSprite("shore", 40, 40, kOpaque | kYellow);
        WriteSprite("pbasejn", 48, 48, kOpaque | kGreen);
        sandbox.Write("800X600/pbasejm.spr", WriteSpr({{48, 48, std::vector<uint32_t>(48 * 48, kOpaque | kYellow)},
                                                       {48, 48, std::vector<uint32_t>(48 * 48, kOpaque | kWhite)}}));
        WriteTemplate("p8jeu",
                      "MAIN bar 0 0 200 100 BITMAPS Pviewpor\nBOUTON A 10010 10 10 40 40\nBOUTON B 10011 60 10 40 40\n"
                      "BOUTON C 10012 110 10 40 40\nEND\n");
        WriteTemplate("p8je2",
                      "MAIN bar 220 0 580 136 BITMAPS Pinvent\n"
                      "COMMUTATEUR IDCOMMUTATEUROBJ 10003 0 0 40 20\nCOMMUTATEUR IDCOMMUTATEURINDIC 10004 0 0 40 20\n"
                      "COMMUTATEUR IDCOMMUTATEURDEST 10005 0 0 40 20\n"
                      "GROUPECOMMUTATEURS TABS 10006 0 0 180 24 COMMUTATEURS 3 2 IDCOMMUTATEUROBJ IDCOMMUTATEURINDIC "
                      "IDCOMMUTATEURDEST\n"
                      "TAB PAGES 10009 60 30 325 80 COMMUTATEURS TABS PAGE 1 pg1 PAGE 2 pg2 PAGE 3 pg3 PARAMS 1\n"
                      "BOUTON IDBOUTONJEU 10001 460 20 48 48 BITMAPS pbasejn 0 0\n"
                      "BOUTON IDBOUTONMENU 10002 520 20 48 48\nEND\n");
        for (int page = 1; page <= 3; ++page) {
            WriteTemplate(FormatText("pg%d", page),
                          FormatText("MAIN page 0 0 1 1\nBOUTON L 10%d00 0 0 16 16\nBOUTON R 10%d01 0 0 16 16\n"
                                     "SLIDER S 10%d02 20 85 285 16 PARAMS 1 2 1 1 1 1 BITMAPS 0 pouce BOUTONHAUT L 1 "
                                     "BOUTONBAS R 1\nEND\n",
                                     page, page, page));
        }
        WriteTemplate("view", "MAIN view 0 0 800 600 BITMAPS fond\nEND\n");
        view.Show();
        SetTaskDisplayLayer(&view, 1);
        Begin();
    }

    void Begin() {
        bars.reset();
        bars = std::make_unique<CIntJeu>("p8jeu", &keys, true);
        bars->Show();
        bars->SetActive(false);
    }
    void Raise() {
        bars->ToggleBars();
        Frame(0.3);
    }
    void Add(int32_t page, const Ids& ids) {
        for (const int32_t id : ids) {
            bars->AddItem(page, "key", id, ItemState::kCarried, u"A key");
        }
    }
    CWidgetObjet& Widget(int32_t id) const {
        CWidgetObjet* found = bars->FindWidget(id);
        return found ? *found : *bars->GetGameBar().FindWidget(id);
    }
    uint32_t ColourOf(int32_t id) const {
        Frame();
        return ShownAt(Widget(id).GetCenter().x, Widget(id).GetCenter().y);
    }
    // What a click on each slot reports, from the left.
    Ids Slots() {
        Ids ids;
        for (int slot = 0; slot < 6; ++slot) {
            Click(220 + 60 + 65 * slot + 20, 464 + 42 + 20);
            if (const auto click = bars->TakeItemClick()) {
                ids.push_back(click->id);
            }
        }
        return ids;
    }

    CWidgetInterface view{"view"};
    PlayerInput keys;
    std::unique_ptr<CIntJeu> bars;
};

}  // namespace

TEST_F(Bars, SlideInAndOutAndSleepOutOfSight) {
    bars->ToggleBars();
    Frame(0.1);
    EXPECT_TRUE(bars->IsBarSliding());
    EXPECT_NE(ShownAt(190, 540), kBlue);
    EXPECT_EQ(ShownAt(190, 560), kBlue);
    Frame(0.11);
    EXPECT_FALSE(bars->IsBarSliding());
    EXPECT_EQ(ShownAt(190, 500), kBlue);
    EXPECT_EQ(ShownAt(790, 464), kBlue);

    bars->SlideBars(BarMode::kFight);
    Frame(0.1);
    EXPECT_EQ(ShownAt(190, 599), kBlue) << "the new mode waits until the bar is out of sight";
    bars->ShowBar(BarMode::kKeep);
    Frame(0.01);
    EXPECT_EQ(ShownAt(190, 560), kRed) << "turned round, it stays where it is, in the mode that waited";

    bars->SlideBars(BarMode::kExploration);
    Frame(0.3);
    bars->Pause();
    bars->Resume();
    EXPECT_TRUE(bars->suspended && bars->GetGameBar().suspended);
}

TEST_F(Bars, PagesShowTheirFiveNewestItemsAndScroll) {
    Add(kObjectsPage, {1, 2, 3, 4, 5, 6, 7});
    Add(kIndicationsPage, {21});
    Raise();
    EXPECT_EQ(Slots(), (Ids{7, 6, 5, 4, 3}));
    EXPECT_FALSE(Widget(10100).IsEnabled());
    ClickOn(Widget(10101));
    ClickOn(Widget(10101));
    EXPECT_EQ(Slots(), (Ids{5, 4, 3, 2, 1}));
    EXPECT_FALSE(Widget(10101).IsEnabled());
    bars->RemoveItem(kObjectsPage, 6);
    EXPECT_EQ(Slots(), (Ids{7, 5, 4, 3, 2}));

    ClickOn(Widget(10004));
    ClickOn(Widget(21));
    EXPECT_EQ(bars->TakeItemClick(), (ItemClick{kIndicationsPage, 21}));
    EXPECT_EQ(bars->TakeItemClick(), std::nullopt);
    bars->ClearPage(kAllPages);
    EXPECT_EQ(Slots(), Ids{});
    EXPECT_TRUE(plat::test::Boxes().empty());
}

TEST_F(Bars, AClickTakesTheItemThatHasSlidUnderARestingPointer) {
    Add(kObjectsPage, {1, 2, 3});
    Raise();
    const POINT middle = Widget(2).GetCenter();
    MoveMouse(middle.x, middle.y);
    bars->RemoveItem(kObjectsPage, 3);
    DispatchInput(kInputLeftButton, kInputPress, middle.x, middle.y, 0);
    Release(middle.x, middle.y);
    EXPECT_EQ(bars->TakeItemClick(), (ItemClick{kObjectsPage, 1}));
}

TEST_F(Bars, ATooltipGoesWithItsItemAndOnlyAMoveBringsTheNext) {
    Add(kObjectsPage, {1, 2, 3});
    Add(kIndicationsPage, {21});
    Raise();
    const POINT first = Widget(3).GetCenter();
    MoveMouse(first.x, first.y);
    Frame(0.6);
    ASSERT_EQ(g_BulleWidget, &Widget(3));
    const struct {
        const char* what;
        std::function<void()> act;
        int32_t item;
    } changes[] = {{"another page", [&] { bars->SelectPage(kIndicationsPage, false); }, 21},
                   {"and back", [&] { bars->SelectPage(kObjectsPage, false); }, 3},
                   {"the item is gone", [&] { bars->RemoveItem(kObjectsPage, 3); }, 2},
                   {"a new one", [&] { Add(kObjectsPage, {4}); }, 4}};
    for (const auto& change : changes) {
        SCOPED_TRACE(change.what);
        change.act();
        Frame(0.6);
        Frame(0.6);
        EXPECT_FALSE(g_Tooltip.shown);
        MoveMouse(first.x, first.y);
        Frame(0.6);
        EXPECT_EQ(g_BulleWidget, &Widget(change.item));
    }

    MoveMouse(first.x + 65, first.y);
    Frame(0.4);
    bars->ToggleBars();
    Frame(0.15);
    EXPECT_FALSE(g_Tooltip.shown) << "the bar is sliding out";
}

TEST_F(Bars, ItemsTurnGreyHideAndComeBackInTheirPlace) {
    Add(kDestinationsPage, {1, 2, 3});
    bars->SelectPage(kDestinationsPage, true);
    Frame(0.3);
    bars->SetItemState(kDestinationsPage, 2, ItemState::kHidden);
    EXPECT_EQ(Widget(1).GetRect().left, Widget(3).GetRect().left + 65);
    bars->SetItemState(kDestinationsPage, 2, ItemState::kDisabled);
    EXPECT_EQ(ColourOf(2), kWhite);
    EXPECT_EQ(Slots(), (Ids{3, 1}));
    MoveMouse(Widget(2).GetCenter().x, Widget(2).GetCenter().y);
    Frame(0.6);
    EXPECT_EQ(g_BulleWidget, &Widget(2));
    bars->SetItemState(kDestinationsPage, 2, ItemState::kEnabled);
    EXPECT_EQ(Slots(), (Ids{3, 2, 1}));

    bars->RemoveItem(kDestinationsPage, 9);
    EXPECT_EQ(plat::test::Boxes().size(), 1u);
}

TEST_F(Bars, ThePortraitShowsThePlaceOrThePartnerAndPressesKeys) {
    Raise();
    MoveMouse(30, 530);
    Frame(0.6);
    EXPECT_FALSE(g_Tooltip.shown) << "there is no caption yet";
    bars->SetCaption("The shore", "shore");
    EXPECT_EQ(ColourOf(kPortrait), kYellow);
    ClickOn(Widget(kPortrait));
    EXPECT_FALSE(keys.actionKey);

    bars->SetPortrait("osk");
    bars->ShowBar(BarMode::kCharacter);
    EXPECT_EQ(ColourOf(kPortrait), kGreen);
    ClickOn(Widget(kPortrait));
    EXPECT_TRUE(keys.actionKey && !keys.returnKey);
    bars->SelectEnterAction();
    ClickOn(Widget(kPortrait));
    EXPECT_TRUE(keys.returnKey);
}

TEST_F(Bars, AFightOffersOnlyWeaponsAndEndsWithTheChoice) {
    Add(kObjectsPage, {1, 2, 3});
    bars->SetItemState(kObjectsPage, 2, ItemState::kEnabled);
    bars->SetPortrait("osk");
    bars->SetFightMode(true);
    bars->ShowBar(BarMode::kKeep);
    Frame(0.3);
    ClickOn(Widget(kFightAction));
    EXPECT_TRUE(keys.returnKey);
    ClickOn(Widget(kFightButton));
    EXPECT_TRUE(bars->TakeFightRequest());
    EXPECT_FALSE(bars->TakeFightRequest());
    bars->SetFightMode(false);
    Frame(0.3);
    EXPECT_EQ(ColourOf(kPortrait), kWhite);
    EXPECT_EQ(ShownAt(790, 590), kRed);

    bars->RemoveItem(kObjectsPage, 3);  // out of sight just now
    Click(300, 526);
    EXPECT_EQ(bars->TakeItemClick(), (ItemClick{kObjectsPage, 2}));
    Frame(0.3);
    EXPECT_FALSE(bars->IsBarAtRest());
    Raise();
    EXPECT_EQ(Slots(), (Ids{2, 1}));
    EXPECT_TRUE(plat::test::Boxes().empty());
}

TEST_F(Bars, AChoiceThatEndsWithoutAWeaponGivesTheInventoriesBack) {
    Add(kObjectsPage, {1, 2});
    Add(kIndicationsPage, {21});
    bars->ShowBar(BarMode::kFightChoice);
    Frame(0.3);
    ClickOn(Widget(10004));
    EXPECT_EQ(Slots(), Ids{}) << "nothing is of use, and there are no tabs";

    bars->SlideBars(BarMode::kExploration);
    Frame(0.3);
    Raise();
    EXPECT_EQ(Slots(), (Ids{2, 1}));
    ClickOn(Widget(10004));
    EXPECT_EQ(Slots(), Ids{21});
}

TEST_F(Bars, EachSideAndWidthHasItsTemplateAndItsSlots) {
    const struct {
        int32_t width;
        bool paladin;
        std::string prefix;
        POINT first;
        int32_t step;
    } cases[] = {{640, true, "p6", {48, 33}, 52}, {640, false, "c6", {51, 33}, 52}, {1024, false, "c8", {64, 41}, 65}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.prefix);
        bars.reset();
        SetInterfaceResolution(c.width);
        WriteTemplate(c.prefix + "jeu", "MAIN bar 0 0 160 80\nBOUTON X 99 0 0 9 9\nEND\n");
        WriteTemplate(c.prefix + "je2", "MAIN bar 170 0 460 110\nBOUTON X 99 0 0 9 9\nEND\n");
        bars = std::make_unique<CIntJeu>(CIntJeu::SideTemplateName("jeu", c.paladin).text, &keys, c.paladin);
        bars->Show();
        Add(kObjectsPage, {1, 2});
        EXPECT_EQ(Widget(2).GetRect().left, 170 + c.first.x);
        EXPECT_EQ(Widget(2).GetRect().top, g_InterfaceHeight - 110 + c.first.y);
        EXPECT_EQ(Widget(1).GetRect().left, 170 + c.first.x + c.step);
    }
}

TEST_F(Bars, TheDiaryButtonBlinksForTenSecondsAndBothButtonsLeaveRequests) {
    Raise();
    for (int entry = 0; entry < 2; ++entry) {
        bars->MarkBaseButton();
        EXPECT_EQ((std::set{ColourOf(kBaseButton), ColourOf(kBaseButton)}), (std::set{kYellow, kWhite})) << entry;
    }
    Frame(10);
    EXPECT_EQ(ColourOf(kBaseButton), kGreen);

    bars->EnableButton1(false);
    ClickOn(Widget(10002));
    ClickOn(Widget(kBaseButton));
    EXPECT_FALSE(bars->TakeMenuRequest());
    EXPECT_TRUE(bars->TakeBaseRequest());
    EXPECT_FALSE(bars->TakeBaseRequest());
    bars->EnableButton1(true);
    ClickOn(Widget(10002));
    EXPECT_TRUE(bars->TakeMenuRequest());
}

TEST_F(Bars, ANoticeLastsFourSecondsAndTwoMoreForTheNextItem) {
    bars->NotifyItem(kObjectsPage, "key");
    bars->NotifyItem(kIndicationsPage, "key");
    bars->NotifyItem(3, "key");
    Frame(1);
    bars->NotifyItem(kObjectsPage, "cup");
    Frame(2.9);
    EXPECT_EQ(ShownAt(40, 50), kYellow);
    EXPECT_EQ(ShownAt(40, 124), kGreen);
    EXPECT_NE(ShownAt(40, 198), kGreen);
    Frame(2);
    EXPECT_EQ(ShownAt(40, 50), kYellow);
    EXPECT_NE(ShownAt(40, 124), kGreen);
    Frame(0.2);
    EXPECT_NE(ShownAt(40, 50), kYellow);
}

TEST_F(Bars, WorkWithoutTheirWidgetsAndSprites) {
    WriteTemplate("p8jeu", "MAIN bar 0 0 200 100\nBOUTON X 99 0 0 9 9\nEND\n");
    WriteTemplate("p8je2", "MAIN bar 220 0 580 136\nBOUTON X 99 0 0 9 9\nEND\n");
    Begin();
    for (const BarMode mode : {BarMode::kCharacter, BarMode::kFight, BarMode::kFightChoice}) {
        bars->ShowBar(mode);
    }
    bars->MarkBaseButton();
    bars->AddNewItem(kIndicationsPage, "absent", 4, ItemState::kCarried, nullptr);
    bars->SelectPage(kIndicationsPage, true);
    Frame(0.3);
    EXPECT_EQ(Slots(), Ids{4});
}
