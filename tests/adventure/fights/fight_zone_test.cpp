// The way into the fight zone and back.
#include "adventure/talk/dial_event.h"
#include "support/test_adventure.h"

namespace {

using namespace figure;
using namespace place;
using namespace story;

constexpr int32_t kTalk = 14;
constexpr InventoryItem kSubject = {40, 1};
constexpr int32_t kArrivalLine = 50;
constexpr int32_t kPraise = 51;
constexpr int32_t kScorn = 52;

class FightZone : public AdventureTest {
protected:
    FightZone() {
        Begin();
        Engine().PutInInventory(kHero, kSubject);
        Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kPartnerBox});
        Server().AddDialEvent({.id = kTalk, .area = kVillage, .entity = kPartner});
        AddOption({.kind = OptionKind::kSubject, .exchanges = {{kSilentLine, kSilentLine}}, .testValue = kArrivalLine});
        AddOption({.kind = OptionKind::kTestPassed, .exchanges = {{kSilentLine, kPraise}}});
        AddOption({.kind = OptionKind::kTestFailed, .exchanges = {{kSilentLine, kScorn}}});
    }

    void AddOption(OptionDesc option) {
        option.id = kSubject.object;
        Server().AddDialOption(Scope::kChapter, kTalk, kVillage, option);
    }
    bool TalkUntil(const std::function<bool()>& isMet) {
        return RunUntil([&] {
            Engine().input.returnKey = !isMet();
            return isMet();
        });
    }
    void TakeTheTest() {
        ASSERT_TRUE(RunUntil([this] { return Told().frame.dialogueOpened; }));
        Select(kSubject);
        ASSERT_TRUE(TalkUntil([this] { return Engine().GetCurrentArea() == CFightZone::kArea; }));
    }
};

struct Outcome {
    const char* name;
    int32_t character;
    int32_t answer;
};

class FightZoneVisit : public FightZone, public testing::WithParamInterface<Outcome> {};

TEST_P(FightZoneVisit, BringsThePlayerBackToWhereHeStoodWithItsResult) {
    Engine().MoveToBox(kHero, kFreeBox);
    TakeTheTest();
    Frame();
    EXPECT_EQ(Engine().CurrentLine(), kArrivalLine);
    EXPECT_TRUE(Engine().IsBusy());
    EXPECT_FALSE(IsLocked());

    StandBefore(GetParam().character);
    ASSERT_TRUE(RunUntil([this] { return Objects().TestEntityState(kHero); }));
    PressAction();
    EXPECT_EQ(StateOf(kHero), "pause") << "the key was taken, so he does not refuse";
    ASSERT_TRUE(RunUntil([this] { return Engine().GetCurrentArea() == kVillage; }));
    EXPECT_TRUE(StandsOn(kHero, kFreeBox));
    EXPECT_NE(Engine().CurrentLine(), kArrivalLine);
    EXPECT_FALSE(IsLocked());

    ASSERT_TRUE(RunUntil([this] { return Told().frame.dialogueOpened; }));
    ASSERT_TRUE(RunUntil([this] { return Objects().TestEntityState(kHero); }));
    PressAction();
    EXPECT_TRUE(TalkUntil([this] { return Engine().CurrentLine() == GetParam().answer; }));
}

INSTANTIATE_TEST_SUITE_P(FightZone, FightZoneVisit,
                         testing::Values(Outcome{"Won", 540, kPraise}, Outcome{"Lost", 600, kScorn}),
                         [](const auto& row) { return row.param.name; });

TEST_F(FightZone, CanBeVisitedAgain) {
    Server().FindEvent(kTalk)->SetActive(false);
    for (int visit = 0; visit < 2; ++visit) {
        Request(request::EnterFightZone{kNone, 1, kArrivalLine});
        ASSERT_EQ(Engine().GetCurrentArea(), CFightZone::kArea);
        EXPECT_TRUE(Objects().FindEntity(109) && !Objects().FindEntity(108)) << "the witness of the celtic side";
        StandBefore(540);
        PressAction();
        ASSERT_TRUE(RunUntil([this] { return !Engine().IsBusy(); }));
        EXPECT_EQ(Engine().GetCurrentArea(), kVillage);
    }
}

TEST_F(FightZone, ItsEventsMeanNothingOutsideAVisit) {
    Request(request::ActionDone{CFightZone::kWonEvent});
    EXPECT_FALSE(Objects().IsExitPending());
    EXPECT_EQ(Engine().GetCurrentArea(), kVillage);
}

TEST_F(FightZone, ItsPeopleMayPlayInTheStoryToo) {
    for (const int32_t id : {109, 540, 600}) {
        SCOPED_TRACE(id);
        const auto begin = [&] {
            Begin();
            Engine().LoadPerso({Scope::kQuest, id, kHall, kHallBox});
            Engine().AddToInventory(id, kSubject.inventory);
        };
        begin();
        Engine().PutInInventory(id, kSubject);
        GoTo(kHall);
        EXPECT_TRUE(StandsOn(id, kHallBox));
        ASSERT_TRUE(Engine().SetControlledPerso(id));
        GoTo(CFightZone::kArea);
        GoTo(kVillage);
        ASSERT_TRUE(Restore(Save(), begin));
        EXPECT_EQ(Engine().GetPlayerId(), id);
        const CPerso* player = Engine().FindPersoInArea(id, kVillage);
        EXPECT_TRUE(player && player->Holds(kSubject));
    }
}

TEST_F(FightZone, APlayerWhoIsTakenOutOfItHasLost) {
    TakeTheTest();
    GoTo(kHall);
    Frame();
    EXPECT_FALSE(Engine().IsBusy());

    GoTo(kVillage);
    ASSERT_TRUE(RunUntil([this] { return Told().frame.dialogueOpened; }));
    ASSERT_TRUE(RunUntil([this] { return Objects().TestEntityState(kHero); }));
    PressAction();
    EXPECT_TRUE(TalkUntil([this] { return Engine().CurrentLine() == kScorn; }));
}

TEST_F(FightZone, AVisitIsNeverSaved) {
    TakeTheTest();
    Request(request::AutoSave{});
    EXPECT_FALSE(Told().frame.saveRequested);
}

TEST_F(FightZone, AVisitEndsWithItsQuest) {
    TakeTheTest();
    Engine().CloseChapter();
    ASSERT_TRUE(Engine().OpenQuest(kQuest, true, CAEngine::FightZone::kPrepare));
    ASSERT_TRUE(Engine().GotoArea(kVillage));
    Frame();
    EXPECT_FALSE(Engine().IsBusy());
    EXPECT_TRUE(Engine().FindPerso(108) && !Engine().FindPerso(109)) << "the witness of the paladin's side";
}

}  // namespace
