// The scenes that the game plays by itself: opening, endings, the horse and replays.
#include "adventure/events/event_server.h"
#include "decor/dec_man.h"
#include "framework/input.h"
#include "game/quest/databases.h"
#include "game/quest/hud.h"
#include "game/quest/scenes/fixed_scene.h"
#include "game/quest/scenes/opening.h"
#include "quest_fixture.h"

using namespace story;
using Lines = std::vector<int32_t>;

// ---- The opening ----

class Opening : public QuestTest {
protected:
    static bool IsAt(COpening::Part part) { return Quest().Opening() && Quest().Opening()->CurrentPart() == part; }
    static CObjMan& Objects() { return Quest().World().ObjMan(); }

    void BeginAndSkip() {
        ASSERT_TRUE(BeginOpening());
        Frame(2);
        Click();
        ASSERT_TRUE(IsAt(COpening::Part::kExplore));
        EXPECT_EQ(Quest().Engine().CurrentLine(), kNone);
    }

    // He is put there, on its side towards the middle of the room.
    static void Approach(int32_t entity, float distance) {
        constexpr int32_t kMiddle = 574;
        CFrame from, to;
        Objects().GetEntityTransform(kMiddle, from);
        Objects().GetEntityTransform(entity, to);
        CVector3 way = from.World().position - to.World().position;
        way.y = 0;
        StandAndFace(to.World().position + way.Normalized() * distance, entity);
    }

    static void StandAndFace(CVector3 place, int32_t entity) {
        place.y = HeroPlace().y;
        Quest().World().SetEntityFrame(kHero, CFrame(g_RootFrame, place, {}, 1.0f));
        Objects().FaceEntityNow(kHero, entity, true, 0);
        ASSERT_TRUE(RunUntil([] { return !Quest().Engine().IsBusy(); }));
    }

    static Lines Act() {
        Press(kSpace);
        return HearUntil([] { return !Quest().Engine().IsBusy() && Quest().Engine().CurrentLine() == kNone; });
    }
};

TEST_F(Opening, WalksThePupilToTheMaster) {
    ASSERT_TRUE(BeginOpening());
    Frame(2);
    EXPECT_TRUE(Objects().IsEntityLocked(kHero));
    EXPECT_EQ(HearUntil([] { return IsAt(COpening::Part::kExplore); }), (Lines{22, 23, 24, 25, 26, 27, 28}));
    EXPECT_FALSE(Objects().IsEntityLocked(kHero));
    EXPECT_EQ(Talk(), (Lines{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14}));
}

TEST_F(Opening, GoesOnWithoutTheBoxesOfItsWalks) {
    Replace("Decor/Q020.sdc", "PBOX 13 ", "PBOX 113 ");
    ASSERT_TRUE(BeginOpening());
    EXPECT_EQ(HearUntil([] { return Quest().Engine().CurrentLine() == 25; }), (Lines{22, 23, 24, 25}));
    TakeBoxes();
}

TEST_F(Opening, TheDummyIsLookedAtThenFoughtAsOftenAsThePlayerLikes) {
    BeginAndSkip();
    Approach(429, 1.2f);
    EXPECT_EQ(Act(), Lines{39});
    for (int round = 0; round < 2; ++round) {
        Frame(2);
        Press(kSpace);
        ASSERT_TRUE(RunUntil([] { return IsAt(COpening::Part::kFight); }, 3)) << round;
        ASSERT_TRUE(RunUntil([] { return Quest().Engine().IsCombatRunning(opening::kFight); }, 1)) << round;
        Frame(5);
        EXPECT_TRUE(IsAt(COpening::Part::kFight)) << round;
        HearUntil([] { return Quest().Engine().CurrentLine() == 40; });
        ASSERT_TRUE(RunUntil([] { return !Objects().IsEntityLocked(kHero) && Objects().TestEntityState(kHero); }));
    }
}

TEST_F(Opening, EachWindowGivesAClueToAskAbout) {
    const auto lookOut = [](const opening::Way& way) {
        StandAndFace({way.paladin ? 2.2f : -2.2f, 0, 3.5f}, way.window.marker);
        return Act();
    };
    const auto clueOf = [](const opening::Way& way) { return InventoryItem{way.window.clue, 1}; };
    const auto& [first, second] = opening::kWays;
    BeginAndSkip();
    EXPECT_EQ(lookOut(second), Lines{33});
    EXPECT_EQ(lookOut(first), Lines{34});

    BeginAndSkip();
    EXPECT_EQ(lookOut(first), Lines{33});
    Look("window");
    EXPECT_TRUE(Quest().Engine().InventoryHasObject(kHero, clueOf(first)));
    EXPECT_FALSE(Quest().Engine().InventoryHasObject(kHero, clueOf(second)));
    Objects().PutEntityOnBox(kHero, 19, true);
    Talk();
    EXPECT_EQ(lookOut(second), Lines{second.window.lineAfterTalk});

    Objects().PutEntityOnBox(kHero, 19, true);
    Talk();
    for (const opening::Way& way : opening::kWays) {
        Quest().Engine().input.selection = clueOf(way);
        EXPECT_EQ(Talk(), (Lines{19, way.window.answerLine}));
    }
}

class OpeningWays : public Opening, public testing::WithParamInterface<int> {};

TEST_P(OpeningWays, TheTokenThatIsGivenChoosesTheSide) {
    const opening::Way& way = opening::kWays[GetParam()];
    const InventoryItem token = {way.token.item, 0};
    BeginAndSkip();
    Talk();
    Approach(way.token.entity, 0.9f);
    Act();
    ASSERT_TRUE(Quest().Engine().InventoryHasObject(kHero, token));

    Objects().PutEntityOnBox(kHero, 19, true);
    Talk();
    Quest().Engine().input.selection = token;
    const Lines lines = HearUntil([] {
        if (Quest().Hud().IsBusy()) {
            Type(kReturn);
        }
        return IsIn(QuestPhase::kPlaying);
    });
    EXPECT_EQ(lines, (Lines{17, 18, way.paladin ? 30 : 29}));
    EXPECT_EQ(Quest().Interp()->Position(), (ScriptPosition{way.paladin, 0, 1}));
    EXPECT_TRUE(Quest().World().AddTimer(0)) << "The scripts may have the opening's timer.";

    // The iris: the middle shows before the corners.
    Frame(6);
    EXPECT_EQ(Brightness({0, 0, 40, 40}), 0);
    EXPECT_GT(Brightness({300, 220, 340, 260}), 0);
    ASSERT_TRUE(RunUntil([] { return !Quest().IsInTransition(); }, 2));
    EXPECT_FALSE(Objects().IsEntityLocked(kHero));
}

INSTANTIATE_TEST_SUITE_P(Both, OpeningWays, testing::Values(0, 1));

// ---- The endings ----

class Endings : public QuestTest {
protected:
    static bool IsOver() { return !IQuest::Find(); }
};

TEST_F(Endings, TheLastQuestEndsInTheDuelOfItsSide) {
    const Lines expected[] = {{1, 2, 3, 8, 9, 10, 11, 12, 13, 14, 15, 16},
                              {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 17, 15, 16}};
    for (const bool paladin : {false, true}) {
        ASSERT_TRUE(BeginStory(paladin));
        Give(Cue::kEndQuest);
        EXPECT_EQ(Quest().Engine().Position().quest, 1);
        Give(Cue::kEndQuest);
        ASSERT_TRUE(IsIn(QuestPhase::kDuel));
        EXPECT_EQ(HearUntil(IsOver), expected[paladin]);
    }
}

TEST_F(Endings, TheFinaleFollowsAWhiteFlash) {
    ASSERT_TRUE(BeginStory());
    Click();   // long before: it skips nothing
    Click(1);  // the bars are up
    Give(Cue::kFinale);
    EXPECT_TRUE(RunUntil([] { return Brightness({0, 0, 639, 9}) > 245; }, 6));
    EXPECT_TRUE(RunUntil([] { return IsIn(QuestPhase::kFinale); }, 4));
    EXPECT_FALSE(Quest().Hud().bars.IsBarAtRest() || Quest().Hud().bars.IsBarSliding())
        << "The lines would stand high.";
    Frame(15);
    EXPECT_GT(Brightness(), 10);
    Look("finale");
    EXPECT_EQ(HearUntil(IsOver), (Lines{700, 15, 16, 17}));
    EXPECT_EQ(Brightness(), 0);
}

TEST_F(Endings, AnUnknownFinaleIsOverAtOnce) {
    ASSERT_TRUE(BeginStory());
    Give(Cue::kUnknownFinale);
    EXPECT_EQ(HearUntil(IsOver, 12), Lines());
}

TEST_F(Endings, AClickSkipsTheRest) {
    ASSERT_TRUE(BeginStory());
    Give(Cue::kEndQuest);
    Give(Cue::kEndQuest);
    ASSERT_TRUE(RunUntil([] { return Quest().Engine().CurrentLine() == 1; }));
    Click(1);
    EXPECT_TRUE(IsIn(QuestPhase::kLeaving));
    EXPECT_EQ(Quest().Engine().CurrentLine(), kNone);
    const CObjMan& objects = Quest().World().ObjMan();
    EXPECT_TRUE(objects.FindEntity(kPupil) && objects.FindEntity(kMaster)) << "They fade with the room.";
    EXPECT_TRUE(RunUntil(IsOver, 2));
}

// ---- Another player ----

TEST_F(QuestTest, ThePictureStaysUntilThePlaceOfTheNewPlayerShows) {
    Replace("Scenario/Q00H_C.snr", "_AREA 3", "_AREA 1");
    Replace("Scenario/Q00H_C.snr", "#OBJ.LOAD(425, 19, 3,", "#OBJ.LOAD(425, 2, 1,");
    Replace("Scenario/Q00C01_C.snr", "#OBJ.LOAD(424, 16, 3,", "#OBJ.LOAD(424, 60, 1,");
    Replace("Scenario/Q00C01_C.snr", "#NAR.COMMENT(5)", "#INT.CONTROL(424)\n  #CAM.TRACK(424)");
    ASSERT_TRUE(BeginStory());
    SetVariable("cue", static_cast<int32_t>(Cue::kSpeak));
    int32_t module = 0;
    for (int i = 0; i < 5; ++i) {
        Frame();
        EXPECT_GT(Brightness(), 10) << "frame " << i;
        Look(("control" + std::to_string(i)).c_str());
    }
    EXPECT_TRUE(Quest().World().DecMan().GetZoneEntry(module) && module == 2);
}

// ---- The horse ----

TEST_F(QuestTest, TheRiderMountsWhenHeComesOutOfAHouse) {
    const struct {
        int32_t mode, horse;
        bool mounts, horseShows;
    } cases[] = {{1, kHorse, true, true}, {0, kHorse, true, false}, {9, kHorse, false, false}, {1, 999, false, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "mode " << c.mode << ", horse " << c.horse);
        ASSERT_TRUE(BeginStory());
        SetVariable("PUB3", c.mode);
        SetVariable("PUB2", c.horse);
        SetVariable("PUB4", 1);
        Give(Cue::kGoOutside);
        ASSERT_EQ(Quest().Engine().GetCurrentArea(), kVillage);
        const CObjMan& objects = Quest().World().ObjMan();
        EXPECT_EQ(objects.IsEntityLocked(kHero), c.mounts);
        EXPECT_EQ(objects.IsEntityActive(kHorse), c.horseShows);
        EXPECT_TRUE(RunUntil([&] { return !objects.IsEntityLocked(kHero) && !objects.IsEntityActive(kHorse); }));
    }
}

TEST_F(QuestTest, ASecondRiderMountsWithoutAHorse) {
    ASSERT_TRUE(BeginStory());
    CObjMan& objects = Quest().World().ObjMan();
    SetVariable("PUB0", 424);
    SetVariable("PUB1", kHero);
    SetVariable("PUB2", 999);
    SetVariable("PUB3", 2);
    Give(Cue::kGoOutside);
    Frame(5);
    Look("second_rider");
    CStr state;
    objects.GetEntityLabel(kHero, state);
    EXPECT_STREQ(state.text, "pause - monter");
    EXPECT_TRUE(objects.IsEntityLocked(kHero));
    EXPECT_FALSE(objects.IsEntityActive(kHorse));
    EXPECT_TRUE(RunUntil([&] { return !objects.IsEntityLocked(kHero); }));
}

TEST_F(QuestTest, AQuestThatEndsWhileTheRiderMountsLeavesTheNextOneFree) {
    ASSERT_TRUE(BeginStory());
    Give(Cue::kGoOutside);
    const CObjMan& objects = Quest().World().ObjMan();
    ASSERT_TRUE(objects.IsEntityLocked(kHero));
    Give(Cue::kEndQuest);
    ASSERT_TRUE(RunUntil([] { return Quest().Engine().Position().quest == 1 && !Quest().IsInTransition(); }));
    Frame();
    EXPECT_FALSE(objects.IsEntityLocked(kHero));

    SetVariable("PUB3", 9);  // no scene
    Give(Cue::kGoToShore);
    ASSERT_TRUE(RunUntil([] { return !Quest().IsInTransition(); }));
    Frame();
    EXPECT_FALSE(objects.IsEntityLocked(kHero));
}

TEST_F(QuestTest, ASaveDoesNotKeepTheHorseWaiting) {
    ASSERT_TRUE(BeginStory());
    Give(Cue::kGoOutside);
    ASSERT_TRUE(Quest().World().ObjMan().IsEntityActive(kHorse));
    Quest().SaveGame(1);
    ASSERT_TRUE(Load(1));
    Frame(2);
    EXPECT_FALSE(Quest().World().ObjMan().IsEntityActive(kHorse));
    EXPECT_FALSE(Quest().World().ObjMan().IsEntityLocked(kHero));
}

// ---- Replays ----

TEST_F(QuestTest, AnEntryOfTheDiaryBelongsToTheQuestThatRecordedIt) {
    Replace("Scenario/GH_P.snr", "SECTION END", "SECTION END\nSECTION INIT\n#BJE.BASIC(1)\nSECTION END");
    Replace("Scenario/Q00C01_P.snr", "ENDC", "#BJE.BASIC(2)\n#BDC.ENABLE(5)\nENDC");
    Replace("Scenario/Q00H_P.snr", "SECTION INIT", "SECTION EXIT\n#BJE.BASIC(3)\nSECTION END\nSECTION INIT");
    for (const std::string file :
         {"Scenario/Q01C0%_P.snr", "Scenario/Q01C0%_p.din", "Locale/english/Catalogs/Q01C0%_p.cat"}) {
        const auto ofChapter = [&](char number) {
            return folder / std::string(file).replace(file.find('%'), 1, 1, number);
        };
        std::filesystem::rename(ofChapter('1'), ofChapter('5'));
    }
    Replace("Scenario/Q01H_P.snr", "_FIRST 1", "_FIRST 5");
    Replace("Scenario/Q01H_P.snr", "_AREA 3", "_AREA 1");
    Replace("Scenario/Q01H_P.snr", "#OBJ.LOAD(425, 19, 3,", "#BJE.BASIC(21)\n#OBJ.LOAD(425, 2, 1,");
    ASSERT_TRUE(BeginStory(/*paladin=*/true));
    Give(Cue::kEndQuest);
    ASSERT_TRUE(RunUntil([] { return !Quest().IsInTransition(); }));
    Frame();

    CDatabases& databases = *Quest().Databases();
    EXPECT_TRUE(databases.documents.IsFicheActive(5));
    for (const int32_t block : {1, 2, 3, 121}) {
        const CBJInfo* entry = databases.diary.FindBlocTexte(block)->state.entry.get();
        ASSERT_TRUE(entry) << block;
        EXPECT_EQ(entry->position, (block < 100 ? StoryPosition{0, 1} : StoryPosition{1, 5})) << block;
        EXPECT_EQ(entry->area, block < 100 ? kHall : kVillage) << block;
    }
}

class Replays : public QuestTest {
protected:
    CBJInfo Entry(int32_t event, int32_t sub) const {
        CFrame frame;
        Quest().World().ObjMan().GetEntityTransform(kHero, frame);
        return {.event = event,
                .sub = sub,
                .player = {kHero, "wennet", frame.World()},
                .position = {0, 1},
                .target = kHero,
                .area = kHall,
                .module = 1};
    }

    // The sections of a save, without its date.
    std::string GameState() {
        Quest().SaveGame(1);
        const std::string save = ReadSave("G01C.SAV");
        return save.substr(save.find("[Eng]"));
    }
};

TEST_F(Replays, PlayInTheirRectangleAndLeaveTheGameAsItWas) {
    ASSERT_TRUE(BeginStory());
    CBJInfo talk = Entry(kTalk, 1);
    CBJInfo fight = Entry(kFightList, kCombat);
    fight.fight = true;
    CBJInfo controller = Entry(kController, kNone);
    controller.controller = true;

    const std::string before = GameState();
    Quest().OpenGameDatabase();
    Frame(15);
    const CRect rect = Quest().Databases()->diary.GetReplayRect();
    const CRect above = {0, 0, 639, rect.top - 1};
    const int page = Brightness(rect);
    const int margin = Brightness(above);
    for (const CBJInfo& entry : {talk, fight, controller}) {
        SCOPED_TRACE(entry.event);
        ASSERT_TRUE(Quest().StartReplay(entry));
        Frame(10);
        EXPECT_TRUE(IsIn(QuestPhase::kReplay));
        EXPECT_NE(Brightness(rect), page);
        EXPECT_EQ(Brightness(above), margin);
        EXPECT_TRUE(RunUntil([] {
            plat::test::Advance(0.5);
            return IsIn(QuestPhase::kDiary);
        }));
        Frame();
        EXPECT_EQ(Brightness(rect), page);
    }

    ASSERT_TRUE(Quest().StartReplay(talk));
    g_MouseX = g_MouseY = 0;
    Click();
    EXPECT_TRUE(IsIn(QuestPhase::kDiary));

    constexpr int32_t kCloseButton = 100110;
    ClickIn(Quest().Databases()->diary, kCloseButton);
    ASSERT_TRUE(RunUntil([] { return IsIn(QuestPhase::kPlaying); }, 3));
    EXPECT_EQ(GameState(), before);
}
