// Keys and clicks, and the window that loses the front or is closed, in every state of a game.
#include "adventure/events/event_server.h"
#include "framework/input.h"
#include "game/quest/hud.h"
#include "quest_fixture.h"
#include "sample/writers/apc_writer.h"
#include "shell/mouse_task.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "support/sound_fixture.h"

using namespace story;

namespace {

constexpr int32_t kCloseDocuments = 100110;

struct GameState {
    const char* name;
    void (*reach)(QuestTest& game);  // a state that ends by itself within a minute, or one in which a line is shown
};

void PrintTo(const GameState& state, std::ostream* out) {
    *out << state.name;
}

void Speak(QuestTest& game) {
    game.BeginStory();
    game.Give(Cue::kSpeak);
}

void OpenDiary(QuestTest& game) {
    Speak(game);
    game.ClickInBar(game.kDiaryButton);
    EXPECT_TRUE(game.IsIn(QuestPhase::kDiary));
}

void BeginDuel(QuestTest& game) {
    game.BeginStory();
    game.Give(Cue::kEndQuest);
    game.Give(Cue::kEndQuest);
}

const GameState kStates[] = {
    {"Opening",
     [](QuestTest& game) {
         game.BeginOpening();
         game.Frame(3);
     }},
    {"Playing", Speak},
    {"CrossFade",
     [](QuestTest& game) {
         game.BeginStory();
         game.SetVariable("PUB4", 1);
         game.Give(Cue::kGoOutside);
         EXPECT_TRUE(game.Quest().IsInTransition());
     }},
    {"Iris",
     [](QuestTest& game) {
         game.BeginStory();
         game.EndGame();
         AddGameTask(std::make_unique<IQuest>(NewGame{{.chapter = 1}, false}, WorldOptions()));
         game.Frame(3);
         EXPECT_TRUE(game.Quest().IsInTransition());
     }},
    {"Diary", OpenDiary},
    {"Replay",
     [](QuestTest& game) {
         OpenDiary(game);
         game.Quest().StartReplay({.event = kController,
                                   .player = {kHero, "wennet"},
                                   .controller = true,
                                   .position = {0, 1},
                                   .target = kHero,
                                   .area = kHall,
                                   .module = 1});
         game.Frame(3);
     }},
    {"Flash",
     [](QuestTest& game) {
         game.BeginStory();
         game.Give(Cue::kFinale);
     }},
    {"Duel",
     [](QuestTest& game) {
         BeginDuel(game);
         game.RunUntil([&] { return game.Quest().Engine().CurrentLine() != kNone; });
     }},
};

// In seconds, from its making.
class CWorldStopwatch {
public:
    CWorldStopwatch() {
        const bool wasPaused = World().IsPaused();
        World().Resume();  // a pause holds only the timers that run when it begins
        EXPECT_TRUE(World().AddTimer(kId) && World().StartTimer(kId));
        if (wasPaused) {
            World().Pause();
        }
    }
    double Seconds() const { return World().GetTimerValue(kId) / 1000.0; }

private:
    static constexpr int32_t kId = 77;
    static CEng& World() { return QuestTest::Quest().World(); }
};

// No picture is shown while the window is away, so under a modal screen only a task can bring it back.
class CMinuteAway : public CGameTask {
public:
    CMinuteAway() : CGameTask("Minute away", 77, 1, 1) {}
    bool Init() override { return true; }
    int32_t Run() override { return kTaskContinue; }
    bool Draw() override { return true; }
    bool Activate(bool active) override {
        if (!active) {
            ++absences;
            plat::test::Advance(60);
            plat::test::Activate(true);
        }
        return false;
    }

    int absences = 0;
};

}  // namespace

class GameStates : public QuestTest, public testing::WithParamInterface<GameState> {};

TEST_P(GameStates, TimeAwayFromTheWindowDoesNotCount) {
    GetParam().reach(*this);
    const QuestPhase phase = Quest().Phase();
    const int32_t line = Quest().Engine().CurrentLine();
    const CWorldStopwatch watch;
    plat::test::Activate(false);
    Frame(2);
    plat::test::Advance(60);
    plat::test::Activate(true);
    Frame(3);
    ASSERT_TRUE(IsIn(phase));
    EXPECT_LT(watch.Seconds(), 1);
    EXPECT_EQ(Quest().Engine().CurrentLine(), line);
    EXPECT_EQ(Quest().World().IsPaused(), phase == QuestPhase::kDiary || phase == QuestPhase::kReplay);
    if (phase == QuestPhase::kFlash) {
        EXPECT_FALSE(Quest().IsInTransition());
    }
}

class LeavingTheWindow : public QuestTest {};

TEST_F(LeavingTheWindow, AndComingBackDoesNotStartTheGameUnderAModalScreen) {
    Speak(*this);
    const auto* away = AddGameTask(std::make_unique<CMinuteAway>(), UnderModal::kKeepsRunning);
    const CWorldStopwatch watch;
    const Answer leave = [] { plat::test::Activate(false); };
    const Answer stay = [] {
        EXPECT_TRUE(Quest().World().IsPaused());
        plat::test::Advance(60);
    };
    AnswerScreens({leave, stay, ClickOn(kMenuDocumentsButton), leave, stay, ClickOn(kCloseDocuments)});
    ClickInBar(kMenuButton);
    EXPECT_EQ(away->absences, 2);
    EXPECT_FALSE(Quest().World().IsPaused());
    EXPECT_LT(watch.Seconds(), 2);
    EXPECT_EQ(Quest().Engine().CurrentLine(), 5);
}

TEST_F(LeavingTheWindow, DuringAFadeThatHasTheScreenToItself) {
    ASSERT_TRUE(BeginStory());
    AddGameTask(std::make_unique<CMinuteAway>());
    const CWorldStopwatch watch;
    int pictures = 0;
    plat::test::OnFrame([&](int) {
        if (Quest().World().IsPaused() && ++pictures == 5) {
            plat::test::Activate(false);
            plat::test::Advance(60);
        }
    });
    Give(Cue::kGoOutside);
    Frame(4);
    EXPECT_GE(pictures, 5);
    EXPECT_LT(watch.Seconds(), 1);
    EXPECT_FALSE(Quest().World().IsPaused());
    EXPECT_GT(Brightness(), 10);
}

class WithSound : public QuestTest {
protected:
    static constexpr int kRate = 22050;
    static constexpr int kLoud = 5000;  // more than the hall's own sounds

    void SetUp() override {
        QuestTest::SetUp();
        Put("Locale/english/Voices/five.apc", WriteApc(MakeTone(kRate / 2, 50), kRate, false));
        Put("Scenario/Q00C01_c.din", "VASK_DIAL_INFOS\n5 0 \"five\" 0\n");
        WriteSetting("Options", "sound drv", "", true);
        plat::test::PullSound(0);
    }
};

TEST_F(WithSound, TheDocumentsPlayTheirMusicAndAVoiceWaitsForThem) {
    Put("BaseDoc/Sounds/BDCeltiq.APC", WriteApc(MakeTone(kRate, 50), kRate, false));
    ASSERT_TRUE(BeginStory());
    const Answer fadeIn = [] { plat::test::Advance(2); };
    const auto hear = [](bool music) {
        return [music] {
            plat::test::PullSound(kHeardRate);  // longer than a button's sound, and than the voice
            EXPECT_EQ(Listen().left > kLoud, music) << Listen().left;
        };
    };
    for (const bool speaks : {false, true}) {
        SCOPED_TRACE(speaks);
        if (speaks) {
            Give(Cue::kSpeak);
        }
        AnswerScreens({hear(false), ClickOn(kMenuDocumentsButton), fadeIn, hear(true), ClickOn(kCloseDocuments)});
        ClickInBar(kMenuButton);
        EXPECT_EQ(CSpokenLine::IsVoicePlaying(), speaks);
    }
}

TEST_F(WithSound, LeavingTheWindowHoldsTheVoiceWithItsSubtitle) {
    Speak(*this);
    ASSERT_TRUE(RunUntil(CSpokenLine::IsVoicePlaying, 1));

    plat::test::Activate(false);
    Frame(2);
    plat::test::PullSound(kHeardRate);
    plat::test::Activate(true);
    Frame(3);
    EXPECT_EQ(Quest().Engine().CurrentLine(), 5);
    EXPECT_GT(Listen().left, kLoud);
    plat::test::PullSound(kHeardRate);

    // It has ended, and the game has not seen that yet.
    plat::test::Activate(false);
    Frame(2);
    plat::test::Activate(true);
    EXPECT_TRUE(RunUntil([] { return Quest().Engine().CurrentLine() == kNone; }, 1));
}

// The program ends inside the frame, so each of these plays in a child process.
class ClosingTheWindow : public QuestTest {
protected:
    static void Close() {
        if (HasFailure() || !plat::test::Boxes().empty()) {
            std::_Exit(3);
        }
        plat::test::CloseWindow();
    }
};

class ClosingTheWindowIn : public ClosingTheWindow, public testing::WithParamInterface<GameState> {};

TEST_P(ClosingTheWindowIn, EndsTheProgram) {
    EXPECT_EXIT((GetParam().reach(*this), Close(), Frame()), testing::ExitedWithCode(0), "");
}

INSTANTIATE_TEST_SUITE_P(All, GameStates, testing::ValuesIn(kStates), testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(All, ClosingTheWindowIn, testing::ValuesIn(kStates), testing::PrintToStringParamName());

TEST_F(ClosingTheWindow, UnderTheMenuAndItsScreens) {
    const std::vector<Answer> ways[] = {
        {Close}, {ClickOn(kMenuSaveButton), Close}, {ClickOn(kMenuDocumentsButton), Close}};
    for (const std::vector<Answer>& answers : ways) {
        EXPECT_EXIT((BeginStory(), AnswerScreens(answers), ClickInBar(kMenuButton)), testing::ExitedWithCode(0), "");
    }
}

TEST_F(ClosingTheWindow, UnderTheQuestionForTheFirstDisc) {
    InsertDisc(1);
    EXPECT_EXIT((BeginOpening(), InsertDisc(2), AnswerScreens({Close}), BeginStory()), testing::ExitedWithCode(0), "");
}

// ---- Keys and clicks ----

class Controls : public QuestTest {
protected:
    static float WalkFor(int frames) {
        Quest().World().ObjMan().PutEntityOnBox(kHero, 1, true);
        const CVector3 from = HeroPlace();
        plat::test::Key(kUp, true);
        Frame(frames);
        plat::test::Key(kUp, false);
        const float distance = std::sqrt((HeroPlace() - from).LengthSquared());
        Frame(15);
        return distance;
    }
};

TEST_F(Controls, ShiftRunsAndThePauseKeyHoldsUntilItIsPressedAgain) {
    constexpr int kShift = 42;
    ASSERT_TRUE(BeginStory());
    SetVariable("PUB3", 9);
    Give(Cue::kGoOutside);
    const float walked = WalkFor(10);
    EXPECT_GT(walked, 0.3f);
    plat::test::Key(kShift, true);
    EXPECT_GT(WalkFor(10), walked * 1.3f);
    plat::test::Key(kShift, false);
    ForgetInput();  // as after a fade: nobody is told of the release, and yet she walks again below

    const CRect middle = {220, 210, 420, 270};
    Frame();
    const int withoutText = Brightness(middle);
    Press(kDelete);
    EXPECT_NE(Brightness(middle), withoutText);
    plat::test::Activate(false);
    Frame(2);
    plat::test::Activate(true);
    Frame(2);
    EXPECT_TRUE(Quest().World().IsPaused());
    EXPECT_EQ(WalkFor(5), 0.0f);
    Press(kDelete);
    EXPECT_NEAR(WalkFor(10), walked, 0.2f);
}

TEST_F(Controls, TheRightButtonShowsTheBarsUntilThePlayerMoves) {
    ASSERT_TRUE(BeginStory());
    const CIntJeu& bars = Quest().Hud().bars;
    Click(1);
    Frame(3);
    EXPECT_TRUE(bars.IsUp() && bars.IsBarAtRest() && FindMouseTask()->visible);
    plat::test::Key(kUp, true);
    Frame(5);
    EXPECT_FALSE(bars.IsUp() || bars.IsBarAtRest() || FindMouseTask()->visible);
}

TEST_F(Controls, ATalkBringsThePortraitAndKeepsTheMenuShutWhileLinesAreSpoken) {
    ASSERT_TRUE(BeginStory());
    Quest().Engine().Events().FindEvent(kTalk)->SetActive(true);
    EXPECT_EQ(Talk(), (std::vector<int32_t>{1, 2, 3, 4}));
    Frame(3);
    Press(kSpace);
    Frame(2);
    ASSERT_TRUE(Quest().Hud().IsBusy());
    ClickInBar(kDiaryButton);
    EXPECT_TRUE(IsIn(QuestPhase::kPlaying));
}
