// While a controller plays its scene. No save holds the place at which the scripts rest, so none is made.
#include "adventure/events/event_server.h"
#include "game/quest/hud.h"
#include "quest_fixture.h"
#include "screens/play/int_jeu2.h"

using namespace story;

namespace {

class DuringAScene : public QuestTest {
protected:
    static constexpr int32_t kSceneEvent = 50;

    // Adds to the LOOP, and has the controller pass the SAVE between `before` and `after`.
    void WriteScene(const std::string& loop, const std::string& before = "", const std::string& after = "") {
        Put(kScript, box.Read("Brennock/Scenario/Q01C01_C.snr"));  // the story's chapters are all alike
        Replace(kScript, "SECTION LOOP\n", "SECTION LOOP\n" + loop + "\n");
        Replace(kScript, "SECTION EVENTS\n", "SECTION EVENTS\nCOMMENT\n{\nID 50\nAREA 3\nSTATUS 0\n}\n");
        Replace(kScript, "SYNCCOMM", before + "\n#EVT.ENABLE(14)\nSYNCTIME 1\n" + after);
    }
    static void BeginScene() {
        Quest().Engine().Events().FindEvent(kSceneEvent)->SetActive(true);
        Frame();
        ASSERT_TRUE(Quest().Interp()->IsWaiting());
    }

private:
    static constexpr const char* kScript = "Scenario/Q00C01_C.snr";
};

}  // namespace

TEST_F(DuringAScene, TheAutomaticSaveWaitsForTheRestOfTheHandler) {
    const struct {
        const char *loop, *before, *after;
    } cases[] = {
        {"ONEVENT 50\n{\n#OBJ.LOCK(425)\nRUN 13\n#OBJ.UNLOCK(425)\nADD $score, 1\n}", "", ""},
        {"ONEVENT 50\n{\nRUN 13\nADD $score, 1\n}", "#OBJ.LOCK(425)", "#OBJ.UNLOCK(425)"},
        {"ONEVENT 50\n{\nRUN 13\nADD $score, 1\n}", "#OBJ.UNLOCK(425)", "#OBJ.LOCK(425)"},
        {"ONEVENT 50 PERM\n{\nRUN 13\nADD $score, 1\n}", "", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.loop) + c.before);
        Remove("Archive/USER01");
        WriteScene(c.loop, c.before, c.after);
        ASSERT_TRUE(BeginStory());
        BeginScene();
        ASSERT_TRUE(RunUntil([] { return Variable("score") == 1; }));

        ASSERT_TRUE(Load(SaveSlot::kAutomatic));
        Frame();
        ASSERT_TRUE(RunUntil([] { return !Quest().Interp()->IsWaiting(); }));
        EXPECT_EQ(Variable("score"), 1);
        EXPECT_FALSE(Quest().World().ObjMan().IsEntityLocked(kHero));
    }
}

TEST_F(DuringAScene, NothingIsSavedOnTheWayToAMishap) {
    WriteScene("ONEVENT 50\n{\nRUN 13\nOVER 4\n}");
    ASSERT_TRUE(BeginStory());
    BeginScene();
    ASSERT_TRUE(RunUntil([] { return IsIn(QuestPhase::kFlash); }));
    EXPECT_FALSE(std::filesystem::exists(folder / "Archive/USER01/AUTOC.SAV"));
}

TEST_F(DuringAScene, TheBarThatSlidesOutTakesNoClicks) {
    constexpr InventoryItem kToTheShore = {302, 2};
    WriteScene("IF $score = 1\n{\nSET $score, 2\nRUN 13\nOVER 4\n}");
    for (const int32_t widget : {kMenuButton, kDiaryButton, kToTheShore.object}) {
        SCOPED_TRACE(widget);
        plat::test::AdvancePerFrame(kFrameSeconds);
        ASSERT_TRUE(BeginStory());
        SetVariable("PUB3", 9);  // no horse
        Give(Cue::kGoOutside);
        Quest().Engine().AddToInventory(kHero, kToTheShore.inventory);
        Quest().Engine().PutInPlayerInventory(kToTheShore);
        CIntJeu& bars = Quest().Hud().bars;
        bars.SelectPage(kToTheShore.inventory, false);
        Click(1);
        Frame(3);

        plat::test::AdvancePerFrame(0.01);
        AnswerScreens({ClickOn(kMenuLeaveButton)});
        SetVariable("score", 1);
        Frame();
        ClickIn(bars.GetGameBar(), widget);
        Frame(2);
        EXPECT_TRUE(bars.IsBarSliding());
        EXPECT_TRUE(IsIn(QuestPhase::kPlaying));
        EXPECT_EQ(Quest().Engine().GetCurrentArea(), kVillage);
    }
}
