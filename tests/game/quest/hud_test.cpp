// The bars follow the engine wherever a talk and its fight lead, and never leave the player without them.
#include "game/quest/hud.h"

#include <set>

#include "adventure/events/event_server.h"
#include "adventure/talk/dial_event.h"
#include "quest_fixture.h"
#include "screens/play/int_jeu2.h"
#include "shell/mouse_task.h"

using namespace story;

namespace {

constexpr int32_t kFightButton = 10012;

class BarsInATalk : public QuestTest {
protected:
    void SetUp() override {
        QuestTest::SetUp();
        OfferFight();
    }

    void OfferFight() {
        ASSERT_TRUE(BeginStory());
        Dialogue().SetActive(true);
        ASSERT_TRUE(RunUntil([] { return Bars().GetMode() == BarMode::kCharacter; }));
        Ask(request::OfferFight{kFightList});
        Frame(4);
        ASSERT_EQ(Bars().GetMode(), BarMode::kFight);
    }

    static void OpenChoiceAndEndTalk() {
        Give(Cue::kGainPebble);
        ClickIn(Bars(), kFightButton);
        Dialogue().SetActive(false);
        Frame(4);
        ASSERT_EQ(Bars().GetMode(), BarMode::kFightChoice);
    }

    static CIntJeu& Bars() { return Quest().Hud().bars; }
    static CEvtDial& Dialogue() { return *Quest().Engine().Events().FindDialogue(kTalk); }
    static void Ask(const CEngineRequest& request) { Quest().Engine().Events().requests.push_back(request); }
};

}  // namespace

TEST_F(BarsInATalk, TheFightButtonWaitsUntilThePlayerHasAWeapon) {
    ClickIn(Bars(), kFightButton);
    ASSERT_EQ(Bars().GetMode(), BarMode::kFight);

    Give(Cue::kGainPebble);
    ClickIn(Bars(), kFightButton);
    EXPECT_EQ(Bars().GetMode(), BarMode::kFightChoice);
    ClickIn(Bars().GetGameBar(), kPebble.object);
    EXPECT_TRUE(Quest().Engine().IsCombatRunning(kCombat));
    EXPECT_EQ(Bars().GetMode(), BarMode::kExploration);
}

TEST_F(BarsInATalk, TheChoiceStaysOpenAfterAWeaponOfAnEarlierFight) {
    constexpr InventoryItem kOldWeapon = {145, 0};
    Give(Cue::kGainPebble);
    Ask(request::AddItem{kOldWeapon});
    Ask(request::SetItemState{kOldWeapon, ItemState::kEnabled});
    ClickIn(Bars(), kFightButton);
    ClickIn(Bars().GetGameBar(), kOldWeapon.object);
    Frame(3);
    EXPECT_EQ(Bars().GetMode(), BarMode::kFightChoice);
    EXPECT_TRUE(Bars().IsBarAtRest());
}

TEST_F(BarsInATalk, AnOfferThatEndsWithTheTalkLeavesNoPortraitBehind) {
    Dialogue().Stop();
    Ask(request::OfferFight{kNone});
    Frame(3);
    EXPECT_EQ(Bars().GetMode(), BarMode::kExploration);
}

TEST_F(BarsInATalk, TheCursorComesBackWithTheGameBar) {
    Quest().Hud().Withdraw();  // as while a script waits
    Frame(3);
    Click(1);
    EXPECT_TRUE(Bars().IsBarAtRest() && FindMouseTask()->visible);
}

TEST_F(BarsInATalk, ARightClickClosesTheBarThatHasJustComeByItselfAndTheNextBringsItBack) {
    Dialogue().SetActive(false);
    ASSERT_TRUE(RunUntil([] { return Bars().GetMode() == BarMode::kExploration; }));
    Dialogue().SetActive(true);
    ASSERT_TRUE(RunUntil([] { return Bars().GetMode() == BarMode::kCharacter && Bars().IsBarAtRest(); }));
    for (const bool isOpen : {false, true}) {
        Click(1);
        EXPECT_EQ(Bars().IsBarAtRest(), isOpen);
    }
}

TEST_F(BarsInATalk, TheRightClickOutlivesAChoiceWhoseTalkIsGone) {
    for (const Cue cue : {Cue::kEndQuest, Cue::kGoOutside}) {
        SCOPED_TRACE(static_cast<int>(cue));
        OfferFight();
        OpenChoiceAndEndTalk();
        Give(cue);
        Frame(20);
        EXPECT_EQ(Bars().GetMode(), BarMode::kExploration);
        const bool wasUp = Bars().IsBarAtRest();
        Click(1);
        EXPECT_NE(Bars().IsBarAtRest(), wasUp);
    }
}

TEST_F(BarsInATalk, TheRightClickBringsBackAChoiceWhoseTalkIsGone) {
    OpenChoiceAndEndTalk();
    Quest().Interp()->StartController(kController);
    HearUntil([] { return !Quest().Interp()->IsWaiting(); });
    Click(1);
    Frame(3);
    ASSERT_TRUE(Bars().IsBarAtRest() && FindMouseTask()->visible);
    ClickIn(Bars().GetGameBar(), kPebble.object);
    EXPECT_TRUE(Quest().Engine().IsCombatRunning(kCombat));
}

// What lies just inside the left edge of a line's plate is half as bright as what lies just outside.
TEST_F(BarsInATalk, EveryLineStandsOnItsPlateFromItsFirstPicture) {
    constexpr int kPlateLeft = 206, kAboveTheBar = 370, kAtTheBottom = 468;
    const auto isOnPlate = [] {
        const bool barShows = Bars().IsBarAtRest() || Bars().IsBarSliding();
        const int bottom = barShows ? kAboveTheBar : kAtTheBottom;
        return Brightness({kPlateLeft, bottom - 20, kPlateLeft + 3, bottom}) <
               Brightness({kPlateLeft - 4, bottom - 20, kPlateLeft - 1, bottom}) * 3 / 4;
    };
    std::set<int32_t> lines;
    Ask(request::OfferFight{kNone});
    for (const int framesOfRemark : {1, 2, 5}) {
        Click(1);  // the bar goes, or comes
        Give(Cue::kSpeak);
        for (int frame = 0; frame < framesOfRemark + 10; ++frame) {
            if (frame >= framesOfRemark) {
                Type(frame == framesOfRemark ? kSpace : kReturn);
            }
            Frame();
            if (const int32_t line = Quest().Engine().CurrentLine(); line != kNone) {
                lines.insert(line);
                EXPECT_TRUE(isOnPlate()) << "line " << line << ", frame " << frame << " after " << framesOfRemark;
            }
        }
    }
    EXPECT_EQ(lines, std::set<int32_t>({1, 2, 3, 4, 5}));
}

using LeavingAnArea = QuestTest;

TEST_F(LeavingAnArea, TheCursorGoesWithTheBars) {
    ASSERT_TRUE(BeginStory());
    Click(1);
    ASSERT_TRUE(FindMouseTask()->visible);
    Quest().World().ObjMan().RequestExitToLand(kVillage, 2);  // as a click on a destination does
    ASSERT_TRUE(RunUntil([] { return Quest().Engine().GetCurrentArea() == kVillage; }));
    EXPECT_FALSE(FindMouseTask()->visible);
}

TEST_F(LeavingAnArea, TheViewThatFadesOutHasNoEmptyPlateOfASubtitle) {
    const CRect besideTheText = {207, 445, 230, 460};
    ASSERT_TRUE(BeginStory());
    const int bare = Brightness(besideTheText);
    Give(Cue::kSpeak);
    Frame(2);
    ASSERT_LT(Brightness(besideTheText), bare * 3 / 4);

    int fading = -1;
    plat::test::OnFrame([&](int) { fading = fading < 0 ? Brightness(besideTheText) : fading; });
    Quest().World().ObjMan().RequestExitToLand(kVillage, 2);
    Frame();
    plat::test::OnFrame({});
    EXPECT_GT(fading, bare * 3 / 4);
}
