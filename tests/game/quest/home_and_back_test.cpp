// Between the home screen and the game, there and back.
#include "framework/display.h"
#include "quest_fixture.h"
#include "shell/mouse_task.h"
#include "shell/settings.h"

using namespace story;

class HomeAndBack : public QuestTest {
protected:
    static constexpr int32_t kFirstPlayer = 100101;
    static constexpr int32_t kNewGame = 100101;
    static constexpr int32_t kLoad = 100103;
    static constexpr int32_t kCelteSaves = 100105;
    static constexpr int32_t kConfirmLoad = 100102;

    struct Beginning {
        std::vector<uint32_t> picture;
        int32_t line;
        bool showsCursor;
    };

    Beginning NewGameFromHome(std::vector<Answer> answers, const char* name) {
        VisitHome(std::move(answers));
        Frame(25);
        Look(name);
        return {plat::test::Shown().rgb, Quest().Engine().CurrentLine(), FindMouseTask()->visible};
    }

    static int CountChanged(const std::vector<uint32_t>& a, const std::vector<uint32_t>& b) {
        int count = 0;
        for (size_t i = 0; i < a.size(); ++i) {
            count += a[i] != b.at(i);
        }
        return count;
    }

    // The sections of a save of the story's beginning, without its date.
    std::string StateOfANewStory() {
        EXPECT_TRUE(BeginStory());
        Quest().SaveGame(1);
        const std::string save = ReadSave("G01C.SAV");
        return save.substr(save.find("[Eng]"));
    }
};

TEST_F(HomeAndBack, TheLoadScreenShowsTheViewOfTheChosenSave) {
    // The upper third: the hall's wall, or the sky over the shore.
    const CRect thumbnail = {560, 200, 751, 247};
    const auto upperThird = [] { return Brightness({0, 0, g_ScreenWidth - 1, g_ScreenHeight / 3 - 1}); };
    ASSERT_TRUE(BeginStory());
    const int hall = upperThird();
    SetVariable("score", 7);
    plat::test::SetUtc(2001, 2, 3, 4, 5, 6);
    AnswerScreens({ClickOn(kMenuSaveButton), ClickOn(kConfirmSave)});
    ClickInBar(kMenuButton);
    ASSERT_TRUE(BeginStory(true));
    Give(Cue::kGoToShore);
    Frame(2);
    const int shore = upperThird();
    plat::test::SetUtc(2001, 2, 4, 4, 5, 6);
    Quest().SaveGame(2);
    EndGame();
    ASSERT_GT(std::abs(hall - shore), 12);

    const auto shows = [&](int view, const char* name) {
        return [=] {
            Look(name);
            EXPECT_NEAR(Brightness(thumbnail), view, 6) << name;
        };
    };
    VisitHome({ClickOn(kFirstPlayer), ClickOn(kLoad), shows(shore, "load_newest"), ClickOn(kCelteSaves),
               shows(hall, "load_other_side"), ClickOn(kConfirmLoad)});
    Frame(2);
    ASSERT_TRUE(IsIn(QuestPhase::kPlaying));
    EXPECT_EQ(Variable("score"), 7);
    EXPECT_EQ(g_ScreenWidth, 800);
    EXPECT_NEAR(upperThird(), hall, 4);
}

TEST_F(HomeAndBack, ASecondGameStartsAsTheFirstDid) {
    WriteSetting("Options", "display size", 0, true);
    WriteSetting("Options", "display accel", 0, true);
    const Beginning first = NewGameFromHome({ClickOn(kFirstPlayer), ClickOn(kNewGame)}, "first_game");
    const std::string firstState = StateOfANewStory();

    const struct {
        const char* name;
        std::function<void()> end;
    } ways[] = {{"duel", [] { Give(Cue::kEndQuest), Give(Cue::kEndQuest), Frame(20); }},
                {"finale", [] { Give(Cue::kFinale), RunUntil([] { return Quest().Engine().CurrentLine() == 700; }); }},
                {"menu", [this] { AnswerScreens({ClickOn(kMenuLeaveButton)}), ClickInBar(kMenuButton); }}};
    for (const auto& way : ways) {
        SCOPED_TRACE(way.name);
        SetVariable("score", 7);
        Give(Cue::kGainPebble);
        way.end();
        Look(way.name);
        HearUntil([] { return !IQuest::Find(); });

        const Beginning again = NewGameFromHome({[] { Look("home_again"); }, ClickOn(kNewGame)}, "second_game");
        EXPECT_EQ(CountChanged(again.picture, first.picture), 0);
        EXPECT_EQ(again.line, first.line);
        EXPECT_EQ(again.showsCursor, first.showsCursor);
        EXPECT_EQ(StateOfANewStory(), firstState);
    }
}
