#include "support/event_stage.h"

using namespace stage;
using enum OptionKind;

namespace {

using Lines = std::vector<int32_t>;

constexpr InventoryItem kRumour = {40, 1};

class Dialogue : public EventStage {
protected:
    // The partner has these options, and has opened the conversation.
    void Meet(const std::vector<OptionDesc>& options) {
        Load([this, options] { AddDialogue(options); });
        Approach();
    }
    void Approach() {
        StandBefore(kPartner);
        ASSERT_TRUE(RunUntil([&] { return isTalkOpen; }));
    }
    void WalkAway() {
        StandAside();
        ASSERT_TRUE(RunUntilIdle());
    }
    // What is said when the player talks, or shows something, and reads on to the end.
    Lines Hear(Selection shown = kNoSelection) {
        EXPECT_TRUE(RunUntilAtRest());
        linesSeen.clear();
        shown == kNoSelection ? PressAction() : Select(shown);
        EXPECT_TRUE(ReadOn());
        EXPECT_FALSE(isExchangeOn);
        return linesSeen;
    }
    // Fight list 11, which leads to combat 12.
    void AddDuel() {
        Engine().AddFightList(Scope::kChapter, 11, place::kVillage, {{.object = kKey.object, .combat = 12}});
        Engine().AddCombat({.scope = Scope::kChapter,
                            .id = 12,
                            .area = place::kVillage,
                            .fighters = {{.id = kHero, .box = 1, .state = "combat 29"}}});
    }
    CEvtDial& Talk() { return *Server().FindDialogue(kEvent); }
    CSubDial& Option(OptionKind kind, int32_t id = 1) { return *Talk().FindOption(kind, id); }
};

TEST_F(Dialogue, ThePartnerAttendsWhileThePlayerIsNearAndThenGoesBack) {
    Meet({});
    EXPECT_EQ(Told().frame.dialoguePartner, kPartner);
    EXPECT_TRUE(RunUntil([&] { return Objects().IsNearAndInView(kPartner, kHero, 0); }));
    EXPECT_EQ(Hear(), Lines{}) << "he has nothing to say";
    EXPECT_FALSE(IsLocked());

    WalkAway();
    EXPECT_FALSE(isTalkOpen);
    EXPECT_TRUE(StateOf(kPartner).starts_with("aauto"));
}

TEST_F(Dialogue, ThePartnerTurnsAndWalksAsAScriptSaysAndThenAttendsAgain) {
    Meet({Says(kFin, 1, 110)});
    const auto attends = [&] { return Objects().IsNearAndInView(kPartner, kHero, 0); };
    for (const int32_t box : {1, 7, 8}) {
        ASSERT_TRUE(RunUntil(attends));
        Objects().OrientTowardsBox(kPartner, box);
        EXPECT_TRUE(RunUntil([&] { return Engine().IsPersoTurnDone(kPartner); }, 3.0)) << "towards box " << box;
    }
    ASSERT_TRUE(RunUntil(attends));

    const CVector3 before = PlaceOf(kPartner);
    Objects().GotoBox(kPartner, 1, 0, false);
    Run(1.5);
    PressAction();
    Run(0.5);
    EXPECT_GT((PlaceOf(kPartner) - before).LengthSquared(), 0.5f);
    EXPECT_FALSE(isTalkOpen || IsLocked() || Server().Focus()) << "on his way he keeps nobody waiting";
}

TEST_F(Dialogue, WhoIsSentAfterThePlayerAllTheTimeTalksWheneverHeStandsBesideHer) {
    Load([this] { AddDialogue({Says(kFin, 1, 110), Says(kReturn, 1, 120)}); });
    const auto follow = [this](double seconds) {
        RunUntil([&] { return Objects().GotoEntity(kPartner, kHero, 100, true) && false; }, seconds);
    };
    for (const int32_t firstLine : {110, 120}) {
        StandAside();
        follow(5.0);
        StandBefore(kPartner);
        follow(1.0);
        EXPECT_TRUE(isTalkOpen);
        EXPECT_EQ(Hear(), (Lines{firstLine, firstLine + 1}));
        Objects().PutEntityOnBox(kHero, 8, true);
        follow(2.0);
        EXPECT_FALSE(isTalkOpen || Server().Focus()) << "on his way he keeps nobody waiting";
    }
}

TEST_F(Dialogue, APartnerWhomAScriptNeedsGoesBackToHisBusinessAfterwards) {
    constexpr double kLongScene = 20.0;
    const struct {
        const char* name;
        double sceneSeconds;
        std::function<void()> script;
    } cases[] = {
        {"he is sent to his work", 0.0, [this] { Objects().GotoBox(kPartner, 1, 0, false); }},
        {"a scene sends him there", kLongScene, [this] { Objects().GotoBox(kPartner, 1, 0, false); }},
        {"a scene leads the player away", kLongScene, [this] { StandAside(); }},
    };
    Load([this] { AddDialogue({Says(kFin, 1, 110)}); });
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        SetUpStage();
        Approach();
        ASSERT_TRUE(RunUntilAtRest());
        Objects().LockEntity(kHero, true);
        c.script();
        Run(c.sceneSeconds);
        EXPECT_EQ(StateOf(kPartner), "pause") << "the scene may still want a gesture";
        EXPECT_TRUE(c.sceneSeconds == 0 || !Server().Focus()) << "he keeps other events waiting";
        Objects().LockEntity(kHero, false);
        EXPECT_TRUE(RunUntil([&] { return StateOf(kPartner).starts_with("aauto"); }, 10.0));
    }
}

TEST_F(Dialogue, APressCountsThatComesUpToASecondBeforeBothAreReady) {
    constexpr const char* kHalfASecond = "trouve";
    constexpr const char* kLonger = "pause - obs pick 1";
    const auto keepBusy = [this](int32_t who, const char* state) { Objects().PlayEntityAnim(who, state); };
    const struct {
        const char* name;
        std::function<void()> before, after;
        bool counts;
    } cases[] = {
        {"the player still comes to a stand", [&] { Approach(), keepBusy(kHero, kHalfASecond); }, [] {}, true},
        {"the partner still turns to him",
         [&] { Run(0.2), StandBefore(kPartner), Frame(), keepBusy(kPartner, kHalfASecond); }, [] {}, true},
        {"too early", [&] { Approach(), keepBusy(kHero, kLonger); }, [] {}, false},
        {"nobody has noticed him yet", [&] { keepBusy(kHero, kHalfASecond); }, [&] { StandBefore(kPartner); }, false},
        {"a scene comes first", [&] { Approach(), keepBusy(kHero, kHalfASecond); },
         [&] { Objects().LockEntity(kHero, true), Frame(), Objects().LockEntity(kHero, false); }, false},
    };
    Load([this] { AddDialogue({Says(kFin, 1, 110)}); });
    for (const auto& c : cases) {
        SetUpStage();
        linesSeen.clear();
        c.before();
        PressAction();
        EXPECT_TRUE(linesSeen.empty()) << c.name;
        c.after();
        Run(2.0);
        EXPECT_EQ(linesSeen, c.counts ? Lines{110} : Lines{}) << c.name;
    }
}

TEST_F(Dialogue, APressThatADoorAnswersBeginsNoTalk) {
    constexpr int32_t kDoor = 1, kBeforeDoor = 8;
    Load([this] { AddDialogue({Says(kFin, 1, 110)}); });
    Objects().PutEntityOnBox(kPartner, kBeforeDoor, true);
    StandBefore(kPartner);
    Frame();
    Objects().PutEntityOnBox(kHero, kBeforeDoor, true);
    Objects().PlayEntityAnim(kPartner, "obs pick 1");
    PressAction();
    EXPECT_EQ(StateOf(kHero), "pause - give 2");
    Run(0.6);
    for (const int32_t who : {kHero, kPartner}) {
        Objects().PlayEntityAnim(who, "pause");
    }
    EXPECT_TRUE(RunUntil([&] { return Objects().GetDoorFlag(kDoor); }, 1.0));
    EXPECT_TRUE(isTalkOpen);
    EXPECT_EQ(linesSeen, Lines{});
}

TEST_F(Dialogue, TheFirstTalkEndsInAFinAndAReturnIsGreeted) {
    OptionDesc first = Says(kStand, 1, 100);
    first.exchanges.push_back({102, 103, {kBread}});
    first.docEntry = 8;
    first.gameEntry = 9;
    Meet({first, Says(kFin, 1, 110), Says(kFin, 2, 112), Says(kReturn, 1, 120)});

    PressAction();
    Run(6.0);
    EXPECT_TRUE(IsLocked());
    EXPECT_TRUE(isExchangeOn);
    EXPECT_EQ(Engine().CurrentLine(), 100) << "only the return key moves on";
    ASSERT_TRUE(ReadOn());
    EXPECT_EQ(linesSeen, (Lines{100, 101, 102, 103, 110, 111}));
    EXPECT_TRUE(Holds(kBread));
    EXPECT_EQ(Told().docEntries, std::vector{8});
    ASSERT_EQ(Told().gameEntries.size(), 1u);
    EXPECT_EQ(Told().gameEntries[0].info.npc.id, kPartner);

    EXPECT_EQ(Hear(), (Lines{110, 111}));
    EXPECT_EQ(Option(kFin).Count(), 2u);
    Option(kFin).SetActive(false);
    EXPECT_EQ(Hear(), (Lines{112, 113}));
    WalkAway();
    Approach();
    EXPECT_EQ(Hear(), (Lines{120, 121}));
    EXPECT_EQ(Hear(), (Lines{112, 113}));
}

TEST_F(Dialogue, EachSpeakerMovesAsHisLineSays) {
    Meet({Says(kFin, 1, story::kSilentLine)});
    PressAction();
    EXPECT_TRUE(RunUntil([&] { return StateOf(kHero) == "parle"; }, 0.2));
    ASSERT_TRUE(RunUntilAtRest());
    PressReturn();
    EXPECT_TRUE(RunUntil([&] { return StateOf(kPartner) == "exclame"; }, 0.2));
    EXPECT_EQ(StateOf(kHero), "pause");
}

TEST_F(Dialogue, AFirstTalkThatBreaksOffNeedsNoFin) {
    OptionDesc first = Says(kStand, 1, 100);
    first.endsDialogue = true;
    Meet({first});
    EXPECT_EQ(Hear(), (Lines{100, 101}));
    EXPECT_FALSE(IsLocked());
    EXPECT_EQ(Talk().Status(), EventStatus::kArmed);
    EXPECT_TRUE(Option(kStand).IsDone());
}

TEST_F(Dialogue, ASubjectIsOfferedUntilItHasBeenTalkedAbout) {
    Meet({Says(kFin, 1, 110), Says(kSubject, kRumour.object, 130)});
    Hand(kRumour);
    Hear();
    EXPECT_EQ(Told().itemStates.back(), (request::SetItemState{kRumour, ItemState::kSubject}));
    EXPECT_EQ(Told().shownInventories.back(), kRumour.inventory);

    EXPECT_EQ(Hear(kRumour), (Lines{130, 131}));
    EXPECT_EQ(Told().itemStates.back(), (request::SetItemState{kRumour, ItemState::kDisabled}));
    EXPECT_EQ(Told().shownInventories.back(), kBread.inventory);
    EXPECT_EQ(Hear(kRumour), Lines{});

    EXPECT_FALSE(Option(kFin).Reset());
    EXPECT_TRUE(Option(kSubject, kRumour.object).Reset());
    EXPECT_EQ(Hear(kRumour), (Lines{130, 131}));
    EXPECT_EQ(Option(kSubject, kRumour.object).Count(), 2u);
}

TEST_F(Dialogue, GivingAndUsingTakeTheObjectAndOutlastAHastyReader) {
    OptionDesc give = Says(kGive, 32, 140);
    give.height = Height::kHigh;
    OptionDesc use = Says(kUse, 33, 150);
    use.animation = kReachOut;
    use.accessory = story::kStaff;
    Meet({give, use, Says(kUse, 34, 160)});

    const struct {
        InventoryItem item;
        int32_t line;
        const char* lastState;
        bool holdsTool;
    } cases[] = {{{32, 0}, 140, "give 3 - pause", false}, {{33, 0}, 150, "give 1 - pause", true}};
    for (const auto& c : cases) {
        Hand(c.item);
        Select(c.item);
        EXPECT_EQ(Engine().CurrentLine(), c.line);
        EXPECT_FALSE(Holds(c.item));
        PressReturn();
        PressReturn();
        EXPECT_EQ(Engine().CurrentLine(), kNone);
        EXPECT_TRUE(IsLocked());
        EXPECT_EQ(Objects().IsObjectHeld(story::kStaff), c.holdsTool);
        ASSERT_TRUE(RunUntil([&] { return !IsLocked(); }));
        EXPECT_EQ(statesSeen.back(), c.lastState);
        EXPECT_FALSE(Objects().IsObjectHeld(story::kStaff));
    }
    EXPECT_EQ(Hear({34, 0}), (Lines{160, 161})) << "without an animation it ends with its talk";
    EXPECT_EQ(Hear({32, 0}), Lines{}) << "once only";
    EXPECT_TRUE(RunUntil([&] { return !Objects().TestEntityState(kHero); })) << "he refuses";
}

TEST_F(Dialogue, AThingThatIsInUseAsTheGameIsSavedIsInNobodysHandAfterTheLoad) {
    OptionDesc use = Says(kUse, kKey.object, 150);
    use.animation = kReachOut;
    use.accessory = story::kStaff;
    Meet({use});
    Hand(kKey);
    Select(kKey);
    PressReturn();
    PressReturn();
    ASSERT_TRUE(Objects().IsObjectHeld(story::kStaff));
    ASSERT_TRUE(SaveAndRestore());
    EXPECT_FALSE(Objects().IsObjectHeld(story::kStaff));
    Frame();
    EXPECT_TRUE(Holds(kKey)) << "he can use it again";
}

TEST_F(Dialogue, ADeedIsAskedForWhenNothingIsLeftToShowAndRememberedByASave) {
    Meet({Says(kFin, 1, 110), Says(kGive, kBread.object, 140), Says(kAction, 7, 170), Says(kActionNotDone, 7, 172),
          Says(kActionDone, 7, 174)});
    Hand(kBread);
    Hear();
    EXPECT_EQ(Hear(), (Lines{110, 111}));
    Hear(kBread);
    EXPECT_EQ(Hear(), (Lines{170, 171}));
    EXPECT_EQ(Hear(), (Lines{172, 173}));
    EXPECT_EQ(Hear(), (Lines{172, 173}));

    Option(kAction, 7).actDone = true;
    ASSERT_TRUE(SaveAndRestore());
    ASSERT_TRUE(RunUntil([&] { return isTalkOpen; }));
    EXPECT_EQ(Hear(), (Lines{174, 175}));
    EXPECT_EQ(Hear(), (Lines{110, 111}));
    EXPECT_EQ(Option(kActionNotDone, 7).Count(), 2u);
}

TEST_F(Dialogue, AnObjectThatIsAskedForIsMissedAndThenTaken) {
    Meet({Says(kFin, 1, 110), Says(kAskObject, kBread.object, 180), Says(kObjectMissing, kBread.object, 182),
          Says(kObjectBrought, kBread.object, 184)});
    Hear();
    EXPECT_EQ(Hear(), (Lines{180, 181}));
    EXPECT_EQ(Hear(), (Lines{110, 111})) << "he has not been away";
    WalkAway();
    Approach();
    EXPECT_EQ(Hear(), (Lines{182, 183}));
    Hand(kBread);
    EXPECT_EQ(Hear(), (Lines{184, 185}));
    EXPECT_FALSE(Holds(kBread));
    EXPECT_EQ(Hear(), (Lines{110, 111}));
}

TEST_F(Dialogue, ATestIsAnsweredByItsOutcome) {
    OptionDesc subject = Says(kSubject, kRumour.object, 130);
    subject.testValue = 77;
    Meet({subject, Says(kFin, 1, 110), Says(kTestPassed, kRumour.object, 190), Says(kTestFailed, kRumour.object, 192)});
    Hand(kRumour);
    for (const bool passed : {false, true}) {
        Hear(kRumour);
        ASSERT_TRUE(RunUntil([&] { return Engine().CurrentLine() == 77; }));
        EXPECT_FALSE(IsLocked());
        Server().requests.push_back(request::ActionDone{passed ? 5000 : 5001});
        ASSERT_TRUE(RunUntil([&] { return isTalkOpen; }));
        EXPECT_EQ(Hear(), passed ? (Lines{190, 191}) : (Lines{192, 193}));
        EXPECT_EQ(Hear(), (Lines{110, 111}));
    }
}

TEST_F(Dialogue, AFightIsOfferedDuringTheLastReplyUnlessSwitchedOff) {
    OptionDesc threat = Says(kFin, 1, 110);
    threat.exchanges.push_back({112, 113});
    threat.offeredFightList = 11;
    Meet({threat});
    for (const bool offers : {true, false}) {
        Option(kFin).offersFight = offers;
        ASSERT_TRUE(RunUntilAtRest());
        for (PressAction(); IsLocked(); PressReturn()) {
            EXPECT_EQ(Engine().IsFightOffered(), offers && Engine().CurrentLine() == 113);
        }
        EXPECT_FALSE(Engine().IsFightOffered());
    }
}

TEST_F(Dialogue, AnAttackStopsItUntilTheCombatIsOver) {
    OptionDesc insult = Says(kStand, 1, 100);
    insult.attackFightList = 11;
    Meet({insult, Says(kFin, 1, 110), Says(kReturn, 1, 120)});
    AddDuel();

    PressAction();
    PressReturn();
    PressReturn();
    EXPECT_TRUE(Engine().IsCombatRunning(12));
    EXPECT_FALSE(Talk().IsActive());
    EXPECT_FALSE(isTalkOpen);
    ASSERT_TRUE(RunUntil([&] { return Engine().IsCombatDone(12); }));
    EXPECT_FALSE(IsLocked());
    EXPECT_EQ(linesSeen, (Lines{100, 101}));

    Approach();
    EXPECT_EQ(Hear(), (Lines{120, 121}));
    EXPECT_EQ(Hear(), (Lines{110, 111})) << "the FIN that was cut short";
}

TEST_F(Dialogue, AGiveThatIsCutOffStillBringsWhatItWasGivenFor) {
    OptionDesc give = Says(kGive, kBread.object, 140);
    give.exchanges.push_back({142, 143, {kKey}});
    give.docEntry = 8;
    give.gameEntry = 9;
    // From its first line to the gesture that outlasts its last reply.
    for (const int textsRead : {0, 3, 4}) {
        SCOPED_TRACE(textsRead);
        Engine().CloseChapter();
        Engine().RemoveFromInventory(kHero, kKey);
        Meet({give});
        Hand(kBread);
        ASSERT_TRUE(RunUntilAtRest());
        Told() = {};
        Select(kBread);
        for (int i = 0; i < textsRead; ++i) {
            PressReturn();
        }
        ASSERT_TRUE(IsLocked());
        Talk().SetActive(false);
        Frame();
        EXPECT_TRUE(Holds(kKey) && !Holds(kBread));
        EXPECT_EQ(Told().docEntries, std::vector{8});
        EXPECT_EQ(Told().gameEntries.size(), 1u);
    }
}

TEST_F(Dialogue, AScriptThatBreaksItOffHasTheLastWord) {
    OptionDesc first = Says(kStand, 1, 100);
    first.exchanges[0].gifts = {kBread};
    first.exchanges.push_back({102, 103});
    Meet({first});
    PressAction();
    PressReturn();
    PressReturn();
    ASSERT_TRUE(Holds(kBread) && IsLocked());
    Talk().SetActive(false);
    Engine().QueueComment(story::kSilentLine);
    Run(CSpokenLine::kSilentSeconds - 0.1);
    EXPECT_EQ(Engine().CurrentLine(), story::kSilentLine);
    EXPECT_FALSE(IsLocked());
}

TEST_F(Dialogue, AnObjectThatWasAskedForIsPaidAndNotMissedWhenItsAnswerEndsInAFight) {
    OptionDesc thanks = Says(kObjectBrought, kBread.object, 184);
    thanks.exchanges[0].gifts = {kRumour};
    thanks.offeredFightList = 11;
    Meet({Says(kFin, 1, 110), Says(kReturn, 1, 120), Says(kAskObject, kBread.object, 180),
          Says(kObjectMissing, kBread.object, 182), thanks});
    AddDuel();
    Hear();
    Hear();
    Hand(kBread);
    Hand(kKey);
    ASSERT_TRUE(RunUntilAtRest());
    PressAction();
    PressReturn();
    Engine().input.fightButton = true;
    Frame();
    Select(kKey);
    ASSERT_TRUE(RunUntil([&] { return Engine().IsCombatDone(12); }));
    EXPECT_TRUE(Holds(kRumour) && !Holds(kBread));
    Approach();
    EXPECT_EQ(Hear(), (Lines{120, 121}));
}

TEST_F(Dialogue, WhatIsBeingSaidIsHeardToItsEndThoughThePartnerHasGone) {
    const struct {
        const char* name;
        std::function<void()> remove;
    } cases[] = {
        {"he dies", [this] { Engine().KillPerso(kPartner); }},
        {"he is switched off", [this] { Engine().DisablePerso(kPartner); }},
        {"he is unloaded", [this] { Engine().UnloadPerso(kPartner); }},
    };
    OptionDesc gifts = Says(kFin, 1, 110);
    gifts.exchanges.push_back({112, 113, {kKey}});
    Load([this, gifts] { AddDialogue({gifts}); });
    for (const auto& c : cases) {
        for (const bool talks : {false, true}) {
            SCOPED_TRACE(FormatText("%s, talks: %d", c.name, talks));
            SetUpStage();
            Engine().RemoveFromInventory(kHero, kKey);
            Approach();
            if (talks) {
                PressAction();
                ASSERT_TRUE(IsLocked());
            }
            c.remove();
            EXPECT_TRUE(ReadOn());
            Run(0.2);
            EXPECT_EQ(Holds(kKey), talks);
            EXPECT_FALSE(isTalkOpen || isExchangeOn || Server().Focus());
            EXPECT_EQ(Engine().CurrentLine(), kNone);
        }
    }
}

TEST_F(Dialogue, WhoIsPlayedTalksWithHimselfOnlyInAMonologue) {
    Meet({Says(kFin, 1, 110)});
    PressAction();
    Engine().SetControlledPerso(kPartner);
    PressReturn();
    PressReturn();
    Run(1.0);
    EXPECT_FALSE(isTalkOpen || Server().Focus() || Objects().IsEntityLocked(kHero));

    Server().AddDialEvent({.id = 2, .area = place::kVillage, .entity = kPartner, .trigger = {.box = 1}});
    Objects().PutEntityOnBox(kPartner, 9, true);
    EXPECT_TRUE(RunUntil([&] { return isTalkOpen; }, 1.0));
    Objects().PutEntityOnBox(kPartner, 3, true);
    EXPECT_TRUE(RunUntil([&] { return !isTalkOpen; }, 1.0));

    Server().AddDialEvent({.id = 3, .area = place::kVillage, .entity = kPartner});
    EXPECT_TRUE(RunUntil([&] { return isTalkOpen; }, 1.0));
}

TEST_F(Dialogue, NobodyWaitsForAPartnerWhoHasNoBusinessOfHisOwn) {
    Engine().SetControlledPerso(kPartner);  // the hero's automaton has none
    Server().AddDialEvent({.id = kEvent, .area = place::kVillage, .entity = kHero, .trigger = {.distance = 200}});
    StandBefore(kHero);
    ASSERT_TRUE(RunUntil([&] { return isTalkOpen; }));
    Objects().PutEntityOnBox(kPartner, 3, true);
    EXPECT_TRUE(RunUntil([&] { return !Server().Focus(); }, 1.0));
}

TEST_F(Dialogue, APartnerWhoIsKeptBusyIsNotWaitedForForEver) {
    Meet({});
    StandAside();
    EXPECT_TRUE(RunUntil([&] {
        Objects().PlayEntityAnim(kPartner, "combat 29");
        return !Server().Focus();
    }));
}

TEST_F(Dialogue, OneThatBreaksOffClosesOnlyWhenThePartnerDoesNotAttendAgain) {
    OptionDesc farewell = Says(kReturn, 1, 120);
    farewell.endsDialogue = true;
    OptionDesc first = Says(kStand, 1, 100);
    first.endsDialogue = true;
    Meet({first, farewell});
    Hear();
    EXPECT_FALSE(RunUntil([&] { return !isTalkOpen; }, 1.0));

    Hear();
    Talk().SetActive(false);
    Frame();
    EXPECT_FALSE(isTalkOpen);

    Talk().SetActive(true);
    Approach();
    Hear();
    Engine().CloseChapter();
    Frame();
    EXPECT_FALSE(isTalkOpen);
}

TEST_F(Dialogue, AnAttackThatIsSwitchedOffStartsNoCombat) {
    OptionDesc insult = Says(kFin, 1, 110);
    insult.attackFightList = 11;
    Meet({insult});
    AddDuel();
    Option(kFin).attacks = false;
    EXPECT_EQ(Hear(), (Lines{110, 111}));
    EXPECT_FALSE(Engine().IsCombatRunning(12) || Engine().IsCombatDone(12));

    Option(kFin).attacks = true;
    Hear();
    EXPECT_TRUE(Engine().IsCombatRunning(12));
}

TEST_F(Dialogue, ASaveKeepsWhetherAnOptionLeadsToAFight) {
    Load([this] { AddDialogue({Says(kFin, 1, 110)}); });
    Option(kFin).offersFight = false;
    Option(kFin).attacks = false;
    ASSERT_TRUE(SaveAndRestore());
    EXPECT_FALSE(Option(kFin).offersFight || Option(kFin).attacks);
}

TEST_F(Dialogue, ItsCameraIsHeldWhileThePlayerIsNear) {
    constexpr int32_t kSpareCamera = 3;
    Server().AddDialEvent({.id = kEvent,
                           .area = place::kVillage,
                           .camera = kSpareCamera,
                           .entity = kPartner,
                           .trigger = {.distance = 200}});
    Approach();
    EXPECT_TRUE(world->IsCameraActive(kSpareCamera) && world->IsCameraLocked());
    WalkAway();
    EXPECT_FALSE(world->IsCameraLocked());

    Approach();
    Talk().SetActive(false);
    ASSERT_TRUE(RunUntilIdle());
    EXPECT_FALSE(world->IsCameraLocked());
    EXPECT_FALSE(Talk().IsActive());
    EXPECT_FALSE(isTalkOpen);
}

TEST_F(Dialogue, AReplayPlaysTheRecordedOptionAtAReadersPace) {
    AddDialogue({Says(kStand, 1, 100), Says(kAction, 6, 168), Says(kAction, 7, 170)});
    ASSERT_TRUE(Server().StartReplay(kEvent, Option(kAction, 7).ReplayNumber()));
    Run(4.0);
    EXPECT_EQ(linesSeen, Lines{170});
    ASSERT_TRUE(RunUntil([&] { return Told().replayDone; }));
    EXPECT_EQ(linesSeen, (Lines{170, 171}));
}

TEST_F(Dialogue, AReplayOfAnOptionThatIsNotThereEndsAtOnce) {
    AddDialogue({Says(kStand, 1, 100)});
    ASSERT_TRUE(Server().StartReplay(kEvent, -1));
    Frame();
    EXPECT_TRUE(Told().replayDone);
}

}  // namespace
