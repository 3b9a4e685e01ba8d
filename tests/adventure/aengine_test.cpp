// Quests and chapters, frames and requests.
#include "support/near.h"
#include "support/test_adventure.h"

namespace {

using namespace figure;
using namespace place;
using namespace story;

constexpr int32_t kDestination = 1;

class Adventure : public AdventureTest {
protected:
    Adventure() { Begin(); }

    std::u16string Subtitle() const {
        CWStr text;
        uint32_t colour = 0;
        return Engine().GetSubtitle(text, colour) ? text.text : u"none";
    }
};

TEST_F(Adventure, AChapterAndAQuestTakeWhatTheyMadeWithThem) {
    Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kPartnerBox, kCup});
    Engine().LoadPerso({Scope::kGame, kStranger, kVillage, kFreeBox});
    Engine().LoadAccessory(Scope::kChapter, kCrate, true);
    Engine().LoadAccessory(Scope::kQuest, kStaff, true);
    Engine().LoadFloatFX(Scope::kChapter, kSpark);
    Engine().LoadFXOnBox(Scope::kQuest, kOtherSpark, kFreeBox, kVillage, true);
    const auto left = [this] {
        std::vector<int32_t> ids;
        for (const int32_t id : {kHero, kPartner, kStranger, kCup, kCrate, kStaff, kSpark, kOtherSpark}) {
            if (Objects().FindEntity(id) || Objects().HasFXInstance(id)) {
                ids.push_back(id);
            }
        }
        return ids;
    };
    ASSERT_EQ(left().size(), 8u);

    Engine().CloseChapter();
    EXPECT_EQ(left(), (std::vector{kHero, kStranger, kStaff, kOtherSpark}));
    EXPECT_FALSE(Engine().FindPerso(kPartner));

    Engine().CloseQuest();
    EXPECT_EQ(left(), std::vector{kStranger});
}

TEST_F(Adventure, WhatTheWorldLacksIsRefused) {
    EXPECT_FALSE(Engine().GotoArea(77));
    EXPECT_EQ(Engine().GetCurrentArea(), kVillage);
    EXPECT_FALSE(Engine().OpenQuest(55, false, CAEngine::FightZone::kLeaveOut));
    EXPECT_EQ(Engine().Position().quest, kQuest);
}

TEST_F(Adventure, AChapterWithoutItsTextsIsPlayedWithPlaceholders) {
    Engine().CloseChapter();
    Engine().OpenChapter(9);
    EXPECT_EQ(TakeWarnings(),
              "CAEngine::OpenChapter() :\nimpossible de charger le catalogue 'Q00C09_c.cat'\n"
              "CAEngine::OpenChapter() :\nimpossible de charger le script dialogue 'Q00C09_c.din'\n");

    Engine().QueueComment(kSilentLine);
    Frame();
    EXPECT_EQ(Subtitle(), u"[ subtitle #10 not found ]");
}

TEST_F(Adventure, ACommentIsShownForFiveSecondsOfPlay) {
    Engine().QueueComment(kSilentLine);
    EXPECT_EQ(Subtitle(), u"none");
    Run(4);
    Engine().PauseClock();
    plat::test::Advance(60);
    Engine().ResumeClock();
    Run(0.8);
    EXPECT_EQ(Subtitle(), u"Still warm.");
    EXPECT_TRUE(Engine().IsLineAwaited());
    Run(0.4);
    EXPECT_EQ(Subtitle(), u"none");
    EXPECT_FALSE(Engine().IsLineAwaited());
}

TEST_F(Adventure, ACommentThatFollowsAsTheLastOneEndsIsNotLost) {
    Engine().QueueComment(kSilentLine);
    Frame();
    plat::test::Advance(6);
    Engine().QueueComment(kVoicedLine);
    Run(1);
    EXPECT_EQ(Engine().CurrentLine(), kVoicedLine);
}

TEST_F(Adventure, ALineEndsWithItsAreaAndItsChapter) {
    Request(request::SpeakLine{kSilentLine});
    GoTo(kHall);
    EXPECT_EQ(Engine().CurrentLine(), kNone);

    Request(request::SpeakLine{kSilentLine});
    ASSERT_EQ(Engine().CurrentLine(), kSilentLine);
    Engine().QueueComment(kVoicedLine);
    Engine().CloseChapter();
    EXPECT_EQ(Engine().CurrentLine(), kNone);
    Frame();
    EXPECT_EQ(Engine().CurrentLine(), kNone) << "the next chapter has other texts";
}

TEST_F(Adventure, RequestsReachTheInterfaceInTheirOrder) {
    constexpr InventoryItem kKey = {31, 0};
    constexpr InventoryItem kCoin = {32, 0};
    Server().requests = {request::SetItemState{kKey, ItemState::kDisabled},
                         request::AddItem{kKey},
                         request::SetItemState{kKey, ItemState::kSubject},
                         request::AddItem{{kCoin.object, 9}},
                         request::AddItem{kCoin},
                         request::RemoveItem{kCoin},
                         request::UnlockDocEntry{4},
                         request::OpenDialogue{kPartner},
                         request::AutoSave{}};
    Frame();
    EXPECT_EQ(Told().newItems, (std::vector{kKey, kCoin}));
    EXPECT_EQ(Engine().PlayerItems(), std::vector{kKey});
    EXPECT_EQ(Told().itemStates, (std::vector<request::SetItemState>{{kKey, ItemState::kSubject}}));
    EXPECT_EQ(Told().docEntries, std::vector{4});
    EXPECT_TRUE(Told().frame.dialogueOpened && Told().frame.saveRequested);
    EXPECT_EQ(Told().frame.dialoguePartner, kPartner);

    Frame();
    EXPECT_FALSE(Told().frame.dialogueOpened || Told().frame.saveRequested);
}

TEST_F(Adventure, AReplaySpeaksButGivesNothing) {
    Engine().LoadPerso({Scope::kChapter, kCup, kVillage, kFreeBox});
    ASSERT_TRUE(Server().AddPickEvent(
        {.id = 1, .area = kVillage, .comment = kSilentLine, .docEntry = 4, .entity = kCup, .items = {{31, 0}}}));
    ASSERT_TRUE(Server().StartReplay(1, kNone));
    Server().requests = {request::AddItem{{31, 0}}, request::AutoSave{}};
    Frame();
    EXPECT_FALSE(Told().frame.saveRequested);
    EXPECT_TRUE(RunUntil([this] { return Engine().CurrentLine() == kSilentLine; }));
    EXPECT_TRUE(RunUntil([this] { return Told().replayDone; }));
    EXPECT_EQ(Engine().GetInventoryCount(kHero, 0), 0);
    EXPECT_TRUE(Told().docEntries.empty());
    EXPECT_FALSE(Objects().IsEntityActive(kCup));
}

TEST_F(Adventure, TheActionKeyWithNothingToDoMakesAFreePlayerShrug) {
    Objects().LockEntity(kHero, true);
    PressAction();
    Frame();
    EXPECT_EQ(StateOf(kHero), "pause");

    Objects().LockEntity(kHero, false);
    PressAction();
    Frame();
    EXPECT_EQ(StateOf(kHero), "refuse");
}

TEST_F(Adventure, ThePlayerTravelsToADestinationThatCanBeReachedFromHere) {
    constexpr InventoryItem kReachable = {kDestination, 2};
    constexpr InventoryItem kUnknown = {99, 2};
    Engine().PutInInventory(kHero, kUnknown);
    Engine().PutInPlayerInventory(kReachable);
    EXPECT_EQ(Told().itemStates, (std::vector<request::SetItemState>{{kUnknown, ItemState::kDisabled},
                                                                     {kReachable, ItemState::kEnabled}}));

    Select({kDestination, 0});
    Select(kUnknown);
    EXPECT_EQ(Engine().GetCurrentArea(), kVillage);
    Select(kReachable);
    EXPECT_EQ(Engine().GetCurrentArea(), kMoor);
    EXPECT_EQ(Told().itemStates.size(), 4u) << "each area has its own ways";
}

TEST_F(Adventure, AScriptsEntryOfTheGameDatabaseKnowsWhereThePlayerStood) {
    Engine().MoveToBox(kHero, kFreeBox);
    Engine().RecordBJInfo(5, {.event = 12, .fight = true});
    ASSERT_EQ(Told().gameEntries.size(), 1u);
    const auto& [entry, info] = Told().gameEntries[0];
    EXPECT_EQ((std::vector{entry, info.event, info.sub, info.player.id, info.npc.id}),
              (std::vector{5, 12, kNone, kHero, kNone}));
    EXPECT_TRUE(info.fight && !info.controller);
    EXPECT_TRUE(IsNear(info.player.place.position, {3, 0, 5}, 0.05f));
}

}  // namespace
