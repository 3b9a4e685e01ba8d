#include "support/event_stage.h"

using namespace stage;

namespace {

class EventServer : public EventStage {};

TEST_F(EventServer, AnIdIsUsedOnceInAScopeAndArea) {
    EventDesc desc = Anywhere();
    EXPECT_TRUE(Server().AddSoundEvent(desc));
    EXPECT_FALSE(Server().AddSaveEvent(desc));
    desc.scope = Scope::kGame;
    EXPECT_TRUE(Server().AddSaveEvent(desc));
    EXPECT_EQ(Event().scope, Scope::kGame);

    Engine().CloseChapter();
    EXPECT_FALSE(Server().FindScopedEvent(Scope::kChapter, kEvent));
    EXPECT_TRUE(Server().FindScopedEvent(Scope::kGame, kEvent));
}

TEST_F(EventServer, SubEventsAndOptionsJoinOnlyTheirOwnKind) {
    Server().AddPickEvent(Anywhere());
    const EventDesc sub = {.id = 5, .items = {kKey}};
    EXPECT_FALSE(Server().AddSubUseEvent(kEvent, sub));
    EXPECT_FALSE(Server().AddDialOption(Scope::kChapter, kEvent, place::kVillage, {}));
    EXPECT_FALSE(Server().FindDialogue(kEvent));

    EventDesc group = Anywhere();
    group.area = place::kHall;
    Server().AddUseMultiEvent(group);
    EXPECT_TRUE(Server().AddSubUseEvent(kEvent, sub));
    EXPECT_TRUE(Server().FindEventInArea(kEvent, place::kHall)->EnableSub(5, true));
}

TEST_F(EventServer, OnlyTheFocusIsTestedUntilItLetsGo) {
    EventDesc action = Anywhere();
    action.animation = kReachOut;
    Server().AddActionEvent(action);
    Server().AddSoundEvent(Anywhere(2));
    EventDesc elsewhere = Anywhere(3);
    elsewhere.area = place::kHall;
    Server().AddSoundEvent(elsewhere);

    ASSERT_TRUE(RunUntil([&] { return Event().Count() == 1; }));
    EXPECT_EQ(Event(2).Status(), EventStatus::kArmed);
    Run(0.3);
    EXPECT_EQ(Event(2).Count(), 1u);
    EXPECT_EQ(Event(3).Count(), 0u);
}

TEST_F(EventServer, APressBeforeThePlayerStandsCountsThenIfNothingHasAnsweredIt) {
    EventDesc look = Anywhere();
    look.needsActionKey = true;
    look.persist = true;
    Server().AddExploreEvent(look);
    EventDesc remark = look;
    remark.id = 2;
    Server().AddActionEvent(remark);  // answers at once, also whoever walks
    for (const uint32_t looks : {0u, 1u}) {
        Server().FindEvent(2)->SetActive(looks == 0);
        Hold(Key::up);
        Run(0.5);
        Hold(Key::up, false);
        PressAction();
        EXPECT_FALSE(IsLocked()) << "he still walks";
        Run(2);
        ASSERT_TRUE(RunUntilIdle());
        EXPECT_EQ(Event().Count(), looks);
        EXPECT_EQ(Event(2).Count(), 1u);
    }
}

TEST_F(EventServer, NamesakesInTwoAreasAreRestoredEachForItself) {
    Load([&] {
        EventDesc desc = Anywhere();
        desc.area = place::kHall;
        Server().AddSoundEvent(desc);
        Server().AddSoundEvent(Anywhere());
    });
    Server().FindEventInArea(kEvent, place::kHall)->SetActive(false);
    Run(0.3);

    ASSERT_TRUE(SaveAndRestore());
    const CEvent& here = *Server().FindEventInArea(kEvent, place::kVillage);
    const CEvent& there = *Server().FindEventInArea(kEvent, place::kHall);
    EXPECT_EQ(here.Status(), EventStatus::kFinished);
    EXPECT_EQ(here.Count(), 1u);
    EXPECT_TRUE(here.IsActive());
    EXPECT_EQ(there.Status(), EventStatus::kArmed);
    EXPECT_FALSE(there.IsActive());
}

TEST_F(EventServer, AGroupIsRestoredWithItsSubEvents) {
    Load([&] {
        EventDesc group = Anywhere();
        group.persist = true;
        Server().AddUseMultiEvent(group);
        Server().AddSubUseEvent(kEvent, {.id = 5, .items = {kKey}});
        Server().AddSubUseEvent(kEvent, {.id = 6, .items = {kBread}});
    });
    Hand(kKey);
    Select(kKey);
    ASSERT_TRUE(RunUntilIdle());
    Event().EnableSub(6, false);
    ASSERT_TRUE(SaveAndRestore());
    EXPECT_EQ(Event().GetSubSelection(), 5);

    for (const InventoryItem item : {kKey, kBread}) {
        Hand(item);
        Select(item);
        EXPECT_FALSE(Server().Focus()) << "one has happened, the other is off";
    }
    Event().EnableSub(6, true);
    Select(kBread);
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_EQ(Event().GetSubSelection(), 6);
    EXPECT_EQ(Event().Count(), 2u);
}

TEST_F(EventServer, AReplayShowsTheMovesAndChangesNothing) {
    EventDesc desc = NearCup();
    desc.needsActionKey = true;
    desc.entity = kCup;
    desc.items = {kKey};
    desc.docEntry = 8;
    Server().AddPickEvent(desc);
    desc.id = 2;
    Server().AddGiveMultiEvent(desc);
    Server().AddSubGiveEvent(2, {.id = 5, .items = {kKey}});
    Server().AddCommentEvent(Anywhere(3));
    desc.animation = kReachOut;
    desc.trigger.entity = kPartner;  // who lives, and is far away
    desc.height = Height::kLow;
    desc.id = 10;
    for (const auto add :
         {&CSrvEvt::AddExploreEvent, &CSrvEvt::AddPickCadEvent, &CSrvEvt::AddUseEvent, &CSrvEvt::AddActionEvent}) {
        (Server().*add)(desc);
        ++desc.id;
    }
    desc.entity = 999;  // which the chapter does not begin with
    Server().AddPickEvent(desc);
    Engine().DisablePerso(kCup);
    EXPECT_FALSE(Server().StartReplay(99, kNone));

    const struct {
        int32_t event;
        int32_t sub;
        const char* lastState;
    } cases[] = {{kEvent, kNone, "pick 2 - pause"}, {2, 6, ""},
                 {2, 5, "give 2 - pause"},          {3, kNone, ""},
                 {10, kNone, "obs pick 1 - pause"}, {11, kNone, "pick cad - releve"},
                 {12, kNone, "give 1 - pause"},     {13, kNone, "give 1 - pause"},
                 {14, kNone, "pick 1 - pause"}};
    for (const auto& c : cases) {
        statesSeen.clear();
        Told().replayDone = false;
        ASSERT_TRUE(Server().StartReplay(c.event, c.sub));
        ASSERT_TRUE(RunUntil([&] { return Told().replayDone || IsLocked(); }));
        EXPECT_FALSE(IsLocked());
        EXPECT_EQ(statesSeen.empty() ? "" : statesSeen.back(), c.lastState) << "event " << c.event;
    }
    EXPECT_FALSE(Holds(kKey));
    EXPECT_TRUE(Told().docEntries.empty());
}

}  // namespace
