// Whatever cuts into an event or a talk, the player can move afterwards and the next event gets its turn.
#include "support/event_stage.h"

using namespace stage;
using enum OptionKind;

namespace {

enum class Activity { kPick, kExplore, kGive, kUse, kGroup, kAction, kFirstTalk, kGiveInTalk };
enum class Cut { kDisable, kLeaveArea, kEndChapter, kSaveAndRestore };

constexpr const char* kActivityNames[] = {"Pick", "Explore", "Give", "Use", "Group", "Action", "Talk", "GiveInTalk"};
constexpr const char* kCutNames[] = {"Disabled", "AreaLeft", "ChapterEnded", "Restored"};

const auto kEveryCut = testing::Values(Cut::kDisable, Cut::kLeaveArea, Cut::kEndChapter, Cut::kSaveAndRestore);

std::string NameOfCut(const testing::TestParamInfo<std::tuple<Activity, Cut>>& row) {
    return std::string(kActivityNames[static_cast<int>(std::get<Activity>(row.param))]) +
           kCutNames[static_cast<int>(std::get<Cut>(row.param))];
}

class ActivityStage : public EventStage {
protected:
    explicit ActivityStage(Activity activity) : activity(activity) {
        Load([this] { Add(); });
        if (needsItem) {
            Hand(kKey);
        }
    }

    const Activity activity;
    const bool isTalk = activity >= Activity::kFirstTalk;
    const bool needsItem =
        (activity >= Activity::kGive && activity <= Activity::kGroup) || activity == Activity::kGiveInTalk;

    void Add() {
        EventDesc desc = Anywhere();
        desc.needsActionKey = true;
        desc.items = {kKey};
        desc.comment = 70;
        desc.docEntry = 8;
        desc.gameEntry = 9;
        desc.commentFirst = true;
        desc.animation = kReachOut;
        desc.entity = activity == Activity::kUse || activity == Activity::kGroup ? story::kStaff : kCup;

        constexpr bool (CSrvEvt::*kAdders[])(const EventDesc&) = {&CSrvEvt::AddPickEvent,     &CSrvEvt::AddExploreEvent,
                                                                  &CSrvEvt::AddGiveEvent,     &CSrvEvt::AddUseEvent,
                                                                  &CSrvEvt::AddUseMultiEvent, &CSrvEvt::AddActionEvent};
        if (isTalk) {
            AddDialogue({Says(kStand, 1, 100), Says(kFin, 1, 110), Says(kGive, kKey.object, 140)});
        } else {
            (Server().*kAdders[static_cast<int>(activity)])(desc);
            Server().AddSubUseEvent(kEvent, desc);
        }
    }

    void Begin() {
        if (isTalk) {
            StandBefore(kPartner);
            ASSERT_TRUE(RunUntil([&] { return isTalkOpen; }));
        }
        ASSERT_TRUE(RunUntilAtRest());
        needsItem ? Select(kKey) : PressAction();
        ASSERT_TRUE(IsLocked());
    }

    bool IsAchieved() {
        if (!isTalk) {
            return Event().Count() == 1;
        }
        const CEvtDial& talk = *Server().FindDialogue(kEvent);
        return (needsItem ? talk.FindOption(kGive, kKey.object) : talk.FindOption(kStand, 1))->Count() == 1;
    }
};

class Interrupted : public testing::WithParamInterface<std::tuple<Activity, Cut>>, public ActivityStage {
protected:
    Interrupted() : ActivityStage(std::get<Activity>(GetParam())) {}

    void Interrupt() {
        switch (cut) {
            case Cut::kDisable:
                Event().SetActive(false);
                break;
            case Cut::kLeaveArea:
                GoTo(place::kHall);
                break;
            case Cut::kEndChapter:
                Engine().CloseChapter();
                break;
            default:
                ASSERT_TRUE(SaveAndRestore());
        }
    }

    const Cut cut = std::get<Cut>(GetParam());
};

TEST_P(Interrupted, LeavesThePlayerFreeAndTheStoryPossible) {
    Begin();
    Frame();
    Interrupt();
    Frame();
    EXPECT_FALSE(IsLocked());
    EXPECT_FALSE(isExchangeOn);

    // Meanwhile his animation ends, and calls the waiters of the event that is no more.
    if (cut != Cut::kLeaveArea) {
        StandAside();
    }
    ASSERT_TRUE(RunUntilAtRest());
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_FALSE(IsLocked());
    EXPECT_FALSE(isTalkOpen);
    EXPECT_EQ(Engine().CurrentLine(), kNone);
    if (cut != Cut::kSaveAndRestore) {
        EXPECT_FALSE(Objects().IsObjectHeld(story::kStaff));
    }
    if (cut == Cut::kEndChapter) {
        return;
    }

    // It has counted, or it can be played again.
    if (cut == Cut::kLeaveArea) {
        GoTo(place::kVillage);
    }
    Event().SetActive(true);
    if (!IsAchieved()) {
        EXPECT_EQ(Holds(kKey), needsItem);
        Begin();
        ASSERT_TRUE(ReadOn());
        Run(0.2);
    }
    EXPECT_TRUE(IsAchieved());
}

INSTANTIATE_TEST_SUITE_P(Events, Interrupted,
                         testing::Combine(testing::Values(Activity::kPick, Activity::kExplore, Activity::kGive,
                                                          Activity::kUse, Activity::kGroup, Activity::kAction,
                                                          Activity::kFirstTalk, Activity::kGiveInTalk),
                                          kEveryCut),
                         NameOfCut);

// A script makes him do something else: the event goes on without the rest of its animation.
class PulledOut : public testing::WithParamInterface<Activity>, public ActivityStage {
protected:
    PulledOut() : ActivityStage(GetParam()) {}
};

TEST_P(PulledOut, EndsItsEventOnceThePlayerIsAtRest) {
    Begin();
    Frame();
    Objects().PlayEntityAnim(kHero, "combat 29");
    Run(0.3);
    EXPECT_TRUE(IsLocked());
    ASSERT_TRUE(ReadOn());
    Frame();
    EXPECT_TRUE(IsAchieved());
    EXPECT_EQ(Holds(kKey), !needsItem && activity != Activity::kAction);
    EXPECT_FALSE(Objects().IsObjectHeld(story::kStaff));
}

INSTANTIATE_TEST_SUITE_P(Events, PulledOut,
                         testing::Values(Activity::kPick, Activity::kExplore, Activity::kGive, Activity::kUse,
                                         Activity::kGroup, Activity::kAction, Activity::kGiveInTalk),
                         [](const auto& row) { return kActivityNames[static_cast<int>(row.param)]; });

// Once its objects have changed hands it cannot happen again, so nothing of it may be left owing.
class CutAfterHandOver : public Interrupted {};

TEST_P(CutAfterHandOver, CountsAndLeavesItsEntries) {
    Begin();
    ASSERT_TRUE(RunUntil([&] { return Holds(kKey) != needsItem; }));
    ASSERT_EQ(Event().Count(), 0u);
    Interrupt();
    Run(0.2);
    EXPECT_TRUE(cut == Cut::kEndChapter || IsAchieved());
    EXPECT_EQ(Told().docEntries, std::vector{8});
    ASSERT_EQ(Told().gameEntries.size(), 1u);
    const CBJInfo& moment = Told().gameEntries[0].info;
    EXPECT_EQ(moment.event, kEvent);
    EXPECT_EQ(moment.player.id, kHero);
    EXPECT_EQ(moment.area, place::kVillage) << "where the replay has to play";
}

INSTANTIATE_TEST_SUITE_P(Events, CutAfterHandOver,
                         testing::Combine(testing::Values(Activity::kPick, Activity::kGive), kEveryCut), NameOfCut);

class Interruption : public EventStage {};

TEST_F(Interruption, APickWhoseThingIsTakenCountsAfterARestore) {
    Load([&] {
        EventDesc desc = Anywhere();
        desc.entity = kCup;
        desc.items = {kKey};
        Server().AddPickEvent(desc);
    });
    ASSERT_TRUE(RunUntil([&] { return Holds(kKey); }));
    ASSERT_EQ(Event().Count(), 0u);
    ASSERT_TRUE(SaveAndRestore());
    Run(2.0);
    EXPECT_EQ(Event().Count(), 1u);
    EXPECT_FALSE(IsLocked());
}

TEST_F(Interruption, AGroupWhoseObjectIsGivenCountsAfterARestore) {
    Load([&] {
        Server().AddGiveMultiEvent(Anywhere());
        Server().AddSubGiveEvent(kEvent, {.id = 5, .items = {kKey}});
    });
    Hand(kKey);
    Select(kKey);
    ASSERT_TRUE(SaveAndRestore());
    EXPECT_FALSE(Holds(kKey));
    EXPECT_EQ(Event().Count(), 1u);
    EXPECT_EQ(Event().GetSubSelection(), 5);
    EXPECT_FALSE(IsLocked());
}

TEST_F(Interruption, WildNumbersInASaveKeepNobodyWaiting) {
    Load([&] {
        AddDialogue({Says(kStand, 1, 100)});
        Server().AddSoundEvent(Anywhere(2));
        EventDesc pick = NearCup();
        pick.id = 3;
        Server().AddPickEvent(pick);
    });
    const std::string save = Save();
    for (const char* number : {"1", "3", "5", "7", "14", "4000000000"}) {
        std::string wild = save;
        for (const std::string key : {"Status\t\t", "Status \t\t", "Mode   \t\t", "Type   \t\t"}) {
            ASSERT_NE(wild.find(key), std::string::npos) << key;
            for (size_t at = wild.find(key); at != std::string::npos; at = wild.find(key, at + 1)) {
                wild.replace(at + key.size(), 1, number);
            }
        }
        ASSERT_TRUE(RestoreFrom(wild)) << number;
        EXPECT_TRUE(RunUntilIdle()) << number;
        EXPECT_FALSE(IsLocked()) << number;
    }
}

TEST_F(Interruption, ALockGoesBackToTheCharacterThatItWasTakenFrom) {
    CPlayerLock lock;
    lock.Take(Objects());
    lock.Take(Objects());
    Engine().SetControlledPerso(kPartner);
    lock.Release();
    EXPECT_FALSE(Objects().IsEntityLocked(kHero));
    EXPECT_FALSE(Objects().IsEntityLocked(kPartner));

    lock.Take(Objects());
    Engine().UnloadPerso(kPartner);
    Engine().LoadPerso({.scope = Scope::kQuest, .id = kPartner, .area = place::kVillage, .box = 1});
    lock.Release();
    EXPECT_FALSE(Objects().IsEntityLocked(kPartner));
}

}  // namespace
