#include "support/event_stage.h"
#include "support/sound_fixture.h"

using namespace stage;

namespace {

class Events : public EventStage {};

constexpr int32_t kComment = story::kSilentLine;
constexpr int32_t kSpareCamera = 3;

// One row a kind that takes something.
struct Taking {
    const char* name;
    bool (CSrvEvt::*add)(const EventDesc&);
    int32_t entity;
    Height height;
    std::vector<std::string> states;  // that the player goes through
    bool thingStays;
};

class Takes : public EventStage, public testing::WithParamInterface<Taking> {};

TEST_P(Takes, PlaysItsMovesAndHandsTheItemOver) {
    EventDesc desc = NearCup();
    desc.needsActionKey = true;
    desc.entity = GetParam().entity;
    desc.height = GetParam().height;
    desc.items = {kKey};
    desc.comment = kComment;
    desc.docEntry = 8;
    desc.gameEntry = 9;
    ASSERT_TRUE((Server().*GetParam().add)(desc));

    PressAction();
    EXPECT_FALSE(Server().Focus()) << "too far away";
    StandBefore(kCup);
    Run(1.0);
    EXPECT_FALSE(Server().Focus()) << "without the key";

    statesSeen.clear();
    PressAction();
    EXPECT_TRUE(IsLocked());
    EXPECT_FALSE(Holds(kKey));
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_EQ(statesSeen, GetParam().states);
    EXPECT_EQ(linesSeen, std::vector{kComment});
    EXPECT_TRUE(Holds(kKey));
    EXPECT_FALSE(IsLocked());
    EXPECT_EQ(Objects().IsEntityActive(kCup), GetParam().thingStays);
    EXPECT_EQ(Event().Status(), EventStatus::kFinished);
    EXPECT_EQ(Event().Count(), 1u);

    EXPECT_EQ(Told().docEntries, std::vector{8});
    ASSERT_EQ(Told().gameEntries.size(), 1u);
    const CBJInfo& moment = Told().gameEntries[0].info;
    EXPECT_EQ(moment.event, kEvent);
    EXPECT_EQ(moment.sub, kNone);
    EXPECT_EQ(moment.player.id, kHero);
}

INSTANTIATE_TEST_SUITE_P(
    Events, Takes,
    testing::Values(
        Taking{"PickLow", &CSrvEvt::AddPickEvent, kCup, Height::kGround, {"pause - pick 0", "pick 0 - pause"}, false},
        Taking{"PickHigh", &CSrvEvt::AddPickEvent, kCup, Height::kHigh, {"pause - pick 3", "pick 3 - pause"}, false},
        Taking{"Explore",
               &CSrvEvt::AddExploreEvent,
               kCup,
               Height::kLow,
               {"pause - obs pick 1", "obs pick 1", "obs pick 1 - pause"},
               false},
        Taking{"ExploreNothing", &CSrvEvt::AddExploreEvent, kNone, Height::kLow, {"trouve"}, true}),
    [](const auto& row) { return row.param.name; });

TEST_F(Events, APickIsNotOfferedWhileItsThingIsGoneOrItsItemHeld) {
    EventDesc desc = Anywhere();
    desc.entity = kCup;
    desc.items = {{30, 0}, kKey};
    desc.persist = true;
    Server().AddPickEvent(desc);

    Engine().DisablePerso(kCup);
    Run(0.2);
    EXPECT_FALSE(Server().Focus());

    Engine().EnablePerso(kCup);
    Hand(kKey);
    Run(0.2);
    EXPECT_FALSE(Server().Focus());

    Engine().RemoveFromInventory(kHero, kKey);
    ASSERT_TRUE(RunUntil([&] { return Event().Count() == 1; }));
    EXPECT_TRUE(Objects().IsEntityActive(kCup)) << "it persists";
    EXPECT_EQ(Event().Status(), EventStatus::kArmed);
}

TEST_F(Events, ACorpseIsSearchedOnceItIsDeadAndTouched) {
    EventDesc desc = Anywhere();
    EXPECT_FALSE(Server().AddPickCadEvent(desc));
    EXPECT_NE(TakeWarnings().find("PICK_CAD #1"), std::string::npos);
    desc.trigger.entity = kPartner;
    desc.items = {kKey};
    ASSERT_TRUE(Server().AddPickCadEvent(desc));

    Objects().FaceEntityNow(kHero, kPartner, true, 1);
    Run(0.2);
    EXPECT_FALSE(Server().Focus()) << "he lives";
    Engine().KillPerso(kPartner);
    Run(0.2);
    EXPECT_FALSE(Server().Focus()) << "not touched";

    Hold(Key::up);
    ASSERT_TRUE(RunUntil([&] { return Objects().EntityListHas(kHero, kPartner); }));
    Hold(Key::up, false);
    ASSERT_TRUE(RunUntil([&] { return IsLocked(); }));
    statesSeen.clear();
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_EQ(statesSeen, (std::vector<std::string>{"fouille cad", "fouille cad - pick", "pick cad - releve"}));
    EXPECT_TRUE(Holds(kKey));
    EXPECT_TRUE(Objects().IsEntityActive(kPartner));
    EXPECT_FALSE(IsLocked());
}

TEST_F(Events, AGivenItemGoesAtOnceAUsedOneAtTheEnd) {
    EventDesc give = Anywhere();
    give.items = {kBread};
    give.needsActionKey = true;  // which a GIVE does not heed
    Server().AddGiveEvent(give);
    EventDesc use = Anywhere(2);
    use.items = {kKey};
    use.animation = kReachOut;
    use.comment = kComment;
    Server().AddUseEvent(use);
    Hand(kBread);

    Select(kKey);
    EXPECT_FALSE(Server().Focus()) << "he does not hold it";

    Select(kBread);
    EXPECT_TRUE(IsLocked());
    EXPECT_FALSE(Holds(kBread));
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_EQ(statesSeen.back(), "give 2 - pause");
    EXPECT_EQ(Event().Count(), 1u);

    ASSERT_TRUE(RunUntilAtRest());
    Hand(kKey);
    Select(kKey);
    EXPECT_TRUE(IsLocked());
    EXPECT_TRUE(Holds(kKey));
    EXPECT_EQ(Engine().CurrentLine(), kNone);
    ASSERT_TRUE(RunUntil([&] { return !IsLocked(); }));
    EXPECT_FALSE(Holds(kKey));
    EXPECT_EQ(Engine().CurrentLine(), kComment);
}

TEST_F(Events, AUsedThingIsInHandBetweenItsStates) {
    const struct {
        UseTiming timing;
        std::vector<std::string> heldDuring;
    } cases[] = {
        {{}, {"pause - obs pick 1", "obs pick 1", "obs pick 1 - pause"}},
        {{.takeState = "pause - obs pick 1"}, {"obs pick 1", "obs pick 1 - pause"}},
        {{.takeState = "pause - obs pick 1", .releaseState = "obs pick 1"}, {"obs pick 1"}},
        {{.takeState = "no such", .releaseState = "state"}, {"pause - obs pick 1", "obs pick 1", "obs pick 1 - pause"}},
    };
    int32_t id = 0;
    for (const auto& c : cases) {
        EventDesc use = Anywhere(++id);
        use.items = {kKey};
        use.entity = story::kStaff;
        use.animation = {AutoEvent::explore + 1, "obs pick 1 - pause"};
        use.timing = c.timing;
        Server().AddUseEvent(use);
        Hand(kKey);
        Select(kKey);

        std::vector<std::string> heldDuring;
        ASSERT_TRUE(RunUntil([&] {
            if (Objects().IsObjectHeld(story::kStaff)) {
                NoteState(heldDuring);
            }
            return !Server().Focus();
        }));
        EXPECT_EQ(heldDuring, c.heldDuring) << "case " << id;
        EXPECT_FALSE(Objects().IsObjectHeld(story::kStaff));
    }
}

TEST_F(Events, TheEffectOfAUseShowsBetweenItsStates) {
    const std::vector<std::string> throughout = {"pause - obs pick 1", "obs pick 1", "obs pick 1 - pause"};
    const struct {
        UseTiming timing;
        int32_t accessory;
        std::vector<std::string> shownDuring;
    } cases[] = {
        {{.effectStartState = "pause - obs pick 1", .effectStopState = "obs pick 1"}, kNone, {"obs pick 1"}},
        {{.effectFrame = "mainG"}, kNone, throughout},
        {{.effectOnAccessory = true}, story::kStaff, throughout},
        {{.effectOnAccessory = true}, kNone, {}},
    };
    int32_t id = 0;
    for (const auto& c : cases) {
        EventDesc use = Anywhere(++id);
        use.items = {kKey};
        use.entity = c.accessory;
        use.effect = story::kSpark;
        use.animation = {AutoEvent::explore + 1, "obs pick 1 - pause"};
        use.timing = c.timing;
        Server().AddUseEvent(use);
        Hand(kKey);
        Select(kKey);

        std::vector<std::string> shownDuring;
        ASSERT_TRUE(RunUntil([&] {
            if (RunningEffects() > 0) {
                NoteState(shownDuring);
            }
            return !Server().Focus();
        }));
        EXPECT_EQ(shownDuring, c.shownDuring) << "case " << id;
        EXPECT_EQ(RunningEffects(), 0);
        Engine().CloseChapter();
    }
}

TEST_F(Events, AGroupPlaysTheSubEventOfTheSelectedItem) {
    EventDesc group = Anywhere();
    group.height = Height::kHigh;
    group.persist = true;
    Server().AddGiveMultiEvent(group);
    ASSERT_TRUE(Server().AddSubGiveEvent(kEvent, {.id = 5, .items = {kKey}}));
    ASSERT_TRUE(Server().AddSubGiveEvent(kEvent, {.id = 6, .comment = kComment, .gameEntry = 9, .items = {kBread}}));
    Hand(kKey);
    Hand(kBread);

    EXPECT_TRUE(Event().EnableSub(5, false));
    EXPECT_FALSE(Event().EnableSub(7, false));
    Select(kKey);
    EXPECT_FALSE(Server().Focus());

    Select(kBread);
    ASSERT_TRUE(RunUntil([&] { return Event().Count() == 1; }));
    EXPECT_EQ(Event().GetSubSelection(), 6);
    EXPECT_TRUE(Event().IsCommentRunning());
    EXPECT_EQ(statesSeen.back(), "give 3 - pause");
    ASSERT_EQ(Told().gameEntries.size(), 1u);
    EXPECT_EQ(Told().gameEntries[0].info.event, kEvent);
    EXPECT_EQ(Told().gameEntries[0].info.sub, 6);
    Run(CSpokenLine::kSilentSeconds - 0.2);
    EXPECT_EQ(Engine().CurrentLine(), kComment) << "its time begins anew when the group takes it over";
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_EQ(Engine().CurrentLine(), kNone);

    Select(kBread);
    EXPECT_FALSE(Server().Focus()) << "the sub-event does not persist";
    Event().EnableSub(5, true);
    Select(kKey);
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_EQ(Event().GetSubSelection(), 5);
    EXPECT_EQ(Event().Count(), 2u);
}

TEST_F(Events, AnActionWaitsForItsAnimationOnlyWhenItCanEnd) {
    const struct {
        AnimationDesc animation;
        bool waits;
    } cases[] = {
        {kReachOut, true},
        {{}, false},
        {{-1, kReachOut.lastState}, false},
        {{kReachOut.event, "no such state"}, false},
    };
    int32_t id = 0;
    for (const auto& c : cases) {
        EventDesc action = Anywhere(++id);
        action.animation = c.animation;
        Server().AddActionEvent(action);
        Frame();
        EXPECT_EQ(IsLocked(), c.waits) << "case " << id;
        ASSERT_TRUE(RunUntilIdle());
        EXPECT_EQ(Event(id).Count(), 1u);
    }
}

TEST_F(Events, ACommentWithoutVoiceStaysFiveSecondsAndLeavesThePlayerFree) {
    EventDesc desc = Anywhere();
    desc.comment = kComment;
    desc.items = {kKey};
    Server().AddCommentEvent(desc);

    Run(4.8);
    EXPECT_EQ(Engine().CurrentLine(), kComment);
    EXPECT_TRUE(Holds(kKey));
    EXPECT_FALSE(IsLocked());
    EXPECT_EQ(Event().Count(), 0u);
    Run(0.5);
    EXPECT_EQ(Engine().CurrentLine(), kNone);
    EXPECT_EQ(Event().Count(), 1u);
}

TEST_F(Events, WhatAScriptSaysDuringACommentHasItsOwnTime) {
    EventDesc desc = Anywhere();
    desc.comment = kComment;
    Server().AddCommentEvent(desc);
    int frames = 0;
    ASSERT_TRUE(RunUntil([&] { return ++frames && Event().Count() == 1; }));

    for (const int askedBeforeItsEnd : {30, 3, 2, 1}) {
        SCOPED_TRACE(askedBeforeItsEnd);
        ++desc.id;
        Server().AddCommentEvent(desc);
        Run((frames - askedBeforeItsEnd) * frameSeconds);
        Engine().QueueComment(20);
        Run(CSpokenLine::kSilentSeconds - 0.1);
        EXPECT_EQ(Event(desc.id).Count(), 1u);
        EXPECT_EQ(Engine().CurrentLine(), 20);
        EXPECT_TRUE(Engine().IsLineAwaited());
        Run(0.3);
        EXPECT_EQ(Engine().CurrentLine(), kNone);
    }
}

TEST_F(Events, ACommentThatIsCutByALoadIsHeardAnewUnlessAScriptHadTakenItsPlace) {
    EventDesc desc = Anywhere();
    desc.comment = kComment;
    Load([this, desc] { Server().AddCommentEvent(desc); });
    Run(1.0);
    ASSERT_TRUE(SaveAndRestore());
    Run(4.8);
    EXPECT_EQ(Engine().CurrentLine(), kComment);
    EXPECT_EQ(Event().Count(), 0u);

    Engine().QueueComment(20);
    Frame();
    ASSERT_TRUE(SaveAndRestore());
    Run(4.8);
    EXPECT_EQ(Engine().CurrentLine(), 20);
    Run(0.5);
    EXPECT_EQ(Engine().CurrentLine(), kNone);
    EXPECT_EQ(Event().Count(), 1u);
}

TEST_F(Events, AGroupsCommentThatIsCutByALoadIsHeardAnewAsThatOfASingleEvent) {
    EventDesc give = Anywhere();
    give.items = {kBread};
    give.comment = kComment;
    EventDesc use = Anywhere(2);
    use.items = {kKey};
    use.animation = kReachOut;
    use.comment = kComment;
    for (const bool isGrouped : {false, true}) {
        SCOPED_TRACE(isGrouped);
        Engine().CloseChapter();
        Load([=, this] {
            if (isGrouped) {
                Server().AddGiveMultiEvent(Anywhere(1));
                Server().AddSubGiveEvent(1, give);
                Server().AddUseMultiEvent(Anywhere(2));
                Server().AddSubUseEvent(2, use);
            } else {
                Server().AddGiveEvent(give);
                Server().AddUseEvent(use);
            }
        });
        for (const InventoryItem item : {kBread, kKey}) {
            Hand(item);
            ASSERT_TRUE(RunUntilAtRest());
            Select(item);
            // He speaks as he gives something away, and when he has used it.
            ASSERT_TRUE(RunUntil([&] { return Engine().CurrentLine() == kComment; }));
            ASSERT_TRUE(SaveAndRestore());
            Run(4.8);
            EXPECT_EQ(Engine().CurrentLine(), kComment);
            ASSERT_TRUE(RunUntilIdle());
            EXPECT_EQ(Engine().CurrentLine(), kNone);
            EXPECT_FALSE(Holds(item));
        }
        EXPECT_TRUE(Event(1).Count() == 1 && Event(2).Count() == 1);
    }
}

TEST_F(Events, TriesAreSpacedByTheDelayAndThinnedByTheChance) {
    EventDesc slow = Anywhere();
    slow.persist = true;
    slow.delay = 3;
    Server().AddCommentEvent(slow);
    EventDesc rare = Anywhere(2);
    rare.persist = true;
    rare.chance = 25;
    Server().AddCommentEvent(rare);

    Run(2.9);
    EXPECT_EQ(Event().Count(), 0u);
    Run(7.1);
    EXPECT_EQ(Event().Count(), 3u);
    EXPECT_NEAR(Event(2).Count() / (10.0 / frameSeconds), 0.25, 0.1);
}

TEST_F(Events, OnlyAPressOfTheKeyInItsPlaceStartsTheDelay) {
    EventDesc look = NearCup();
    look.needsActionKey = true;
    look.persist = true;
    look.delay = 10;
    for (const int32_t camera : {kNone, kSpareCamera}) {
        ++look.id;
        look.camera = camera;
        Server().AddExploreEvent(look);
        const auto completions = [&] {
            RunUntilAtRest();
            PressAction();
            RunUntilIdle();
            return Event(look.id).Count();
        };
        StandAside();
        EXPECT_EQ(completions(), 0u);
        StandBefore(kCup);
        EXPECT_EQ(completions(), 1u);
        EXPECT_EQ(completions(), 1u);
        Run(10);
        EXPECT_EQ(completions(), 2u);
        Event(look.id).SetActive(false);
        Frame();
    }
}

TEST_F(Events, ACameraLeavesTheTriesToItsEvent) {
    EventDesc look = NearCup();
    look.camera = kSpareCamera;
    look.delay = 2;
    Server().AddExploreEvent(look);
    StandBefore(kCup);
    Run(1.5);
    EXPECT_TRUE(world->IsCameraActive(kSpareCamera));
    EXPECT_FALSE(Server().Focus());
    EXPECT_TRUE(RunUntil([&] { return Event().Count() == 1; }, 5.0));
}

TEST_F(Events, APressOfTheKeyIsOneSound) {
    EventDesc desc = Anywhere();
    desc.needsActionKey = true;
    desc.persist = true;
    Server().AddSoundEvent(desc);
    for (const uint32_t presses : {1u, 2u}) {
        PressAction();
        Run(1.0);
        EXPECT_EQ(Event().Count(), presses);
        EXPECT_FALSE(Server().Focus());
    }
}

TEST_F(Events, APersistentSaveWaitsUntilThePlayerHasLeft) {
    EventDesc desc = NearCup();
    desc.persist = true;
    Server().AddSaveEvent(desc);

    for (const uint32_t visits : {1u, 2u}) {
        StandBefore(kCup);
        Frame();
        EXPECT_TRUE(Told().frame.saveRequested);
        Frame();
        EXPECT_FALSE(Told().frame.saveRequested);
        EXPECT_EQ(Event().Count(), visits - 1);
        StandAside();
        Frame();
        EXPECT_EQ(Event().Count(), visits);
    }
}

TEST_F(Events, TriggersHeedDistanceAndDirection) {
    StandBefore(kPartner);  // 0.8 m away, looking at him
    const auto holds = [&](int32_t distance, Orient orient) {
        return CEvtTrigger{.distance = distance, .entity = kPartner, .orient = orient}.Test(Objects(), kHero);
    };
    Objects().FaceEntityNow(kPartner, kHero, true, 1);
    EXPECT_TRUE(holds(85, Orient::kAny));
    EXPECT_FALSE(holds(75, Orient::kAny));
    EXPECT_TRUE(holds(85, Orient::kFace));

    Objects().FaceBoxNow(kPartner, 4, true, 1);
    EXPECT_FALSE(holds(85, Orient::kFace));
    EXPECT_TRUE(holds(85, Orient::kTo));
    Objects().FaceBoxNow(kHero, 8, true, 1);
    EXPECT_FALSE(holds(85, Orient::kTo));
    EXPECT_TRUE(holds(85, Orient::kAs));

    const CEvtTrigger inBox = {.box = 1, .distance = 85, .entity = kPartner};
    EXPECT_FALSE(inBox.Test(Objects(), kHero));
    Objects().PutEntityOnBox(kHero, 9, true);
    EXPECT_TRUE(inBox.Test(Objects(), kHero));
}

TEST_F(Events, TheCameraIsHeldInTheTriggerAndGivenBackWithTheEvent) {
    EventDesc desc = NearCup();
    desc.camera = kSpareCamera;
    desc.needsActionKey = true;
    Server().AddActionEvent(desc);
    const auto isHeld = [&] { return world->IsCameraActive(kSpareCamera) && world->IsCameraLocked(); };
    const auto isHeldAfterFrameBy = [&] {
        StandBefore(kCup);
        Frame();
        return isHeld();
    };

    EXPECT_TRUE(isHeldAfterFrameBy());
    StandAside();
    Frame();
    EXPECT_FALSE(world->IsCameraLocked());

    EXPECT_TRUE(isHeldAfterFrameBy());
    Event().SetActive(false);
    EXPECT_TRUE(Event().IsActive()) << "until the camera is back";
    Frame();
    EXPECT_FALSE(Event().IsActive());
    EXPECT_FALSE(world->IsCameraLocked());

    Event().SetActive(true);
    EXPECT_TRUE(isHeldAfterFrameBy());
    Engine().CloseChapter();
    EXPECT_FALSE(world->IsCameraLocked());
}

TEST_F(Events, ACameraThatWasHeldInASaveIsGivenBackAfterIt) {
    Load([this] {
        EventDesc desc = NearCup();
        desc.camera = kSpareCamera;
        desc.comment = kComment;
        desc.needsActionKey = true;
        Server().AddActionEvent(desc);
    });
    StandBefore(kCup);
    PressAction();
    ASSERT_TRUE(RunUntil([&] { return Event().Count() == 1; }));
    ASSERT_TRUE(world->IsCameraLocked());
    StandAside();
    ASSERT_TRUE(SaveAndRestore());
    Run(1.0);
    EXPECT_FALSE(world->IsCameraLocked() || world->IsCameraActive(kSpareCamera));
}

TEST_F(Events, ACameraIsFreeAfterASaveFromTheFrameInWhichItsTriggerWasLeft) {
    Load([this] {
        EventDesc desc = NearCup();
        desc.camera = kSpareCamera;
        desc.needsActionKey = true;
        Server().AddActionEvent(desc);
    });
    StandBefore(kCup);
    Frame();
    ASSERT_TRUE(world->IsCameraLocked());
    StandAside();
    ASSERT_TRUE(SaveAndRestore());
    Frame();
    EXPECT_FALSE(world->IsCameraLocked());
}

TEST_F(Events, TheEffectOfAPickShowsFromTheTakingToTheEnd) {
    EventDesc desc = Anywhere();
    desc.items = {kKey};
    desc.effect = story::kSpark;
    Server().AddPickEvent(desc);

    Run(0.2);
    EXPECT_EQ(RunningEffects(), 0);
    ASSERT_TRUE(RunUntil([&] { return Holds(kKey); }));
    Frame();
    EXPECT_EQ(RunningEffects(), 1);
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_EQ(RunningEffects(), 0);
    Engine().CloseChapter();
    EXPECT_FALSE(Objects().HasFXInstance(story::kSpark));
}

class HeardEvents : public EventStage {
protected:
    HeardEvents() : EventStage(Sound::kOn) {}

    // Frames in which the sound goes on too.
    void Hear(double seconds) {
        for (double heard = 0; heard < seconds; heard += frameSeconds) {
            plat::test::PullSound(static_cast<int>(kHeardRate * frameSeconds));
            UpdateSndStreams();
            Frame();
        }
    }
};

TEST_F(HeardEvents, ASoundIsCompleteWhenItHasRungOut) {
    EventDesc desc = Anywhere();
    desc.sound = {story::kBellSound, 100};
    Server().AddSoundEvent(desc);

    Hear(1.5);
    EXPECT_GT(Listen().left, 1000);
    EXPECT_EQ(Event().Count(), 0u);
    Hear(1.0);
    EXPECT_EQ(Event().Count(), 1u);
}

TEST_F(HeardEvents, TheSoundOfAUseWaitsForItsState) {
    EventDesc use = Anywhere();
    use.items = {kKey};
    use.animation = kReachOut;
    use.sound = {story::kBellSound, 100};
    use.timing.soundState = "pause - give 1";
    Server().AddUseEvent(use);
    Hand(kKey);
    Select(kKey);

    Hear(figure::kStateSeconds - 0.2);
    EXPECT_EQ(Listen().left, 0);
    Hear(0.4);
    EXPECT_GT(Listen().left, 1000);
}

TEST_F(HeardEvents, OptionsRingAndSparkleAndOnlyTheEffectOfAUseOutlastsItsGesture) {
    OptionDesc give = Says(OptionKind::kGive, kBread.object, 140);
    give.sound = {story::kBellSound, 100};
    give.effect = story::kSpark;
    OptionDesc use = Says(OptionKind::kUse, kKey.object, 150);
    use.sound = give.sound;
    use.effect = story::kOtherSpark;
    use.animation = kReachOut;
    AddDialogue({give, use});
    StandBefore(kPartner);
    ASSERT_TRUE(RunUntil([&] { return isTalkOpen; }));

    for (const InventoryItem item : {kBread, kKey}) {
        Hear(2.0);
        EXPECT_EQ(Listen().left, 0);
        Hand(item);
        Select(item);
        Hear(0.2);
        EXPECT_GT(Listen().left, 1000);
        EXPECT_EQ(RunningEffects(), 1);
        ASSERT_TRUE(ReadOn());
        EXPECT_EQ(RunningEffects(), item == kKey ? 1 : 0);
    }
}

TEST_F(HeardEvents, ACommentEndsWithItsVoice) {
    EventDesc desc = Anywhere();
    desc.comment = story::kVoicedLine;
    Server().AddCommentEvent(desc);

    Hear(0.7);
    EXPECT_EQ(Engine().CurrentLine(), story::kVoicedLine);
    Hear(1.0);
    EXPECT_EQ(Engine().CurrentLine(), kNone);
    EXPECT_EQ(Event().Count(), 1u);
}

}  // namespace
