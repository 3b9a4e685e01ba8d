// A story that was saved and loaded goes on as if it had not been.
#include "script/scripted_game.h"
#include "support/near.h"

namespace {

using place::kHall;
using place::kVillage;

class AfterALoad : public ScriptedGame {
protected:
    AfterALoad() { frameSeconds = 0.1; }

    const std::string fights =
        Section("EVENTS", Item("FIGHT", "ID 1\nAREA _AREA\nLIST (_CUP, _NONE, 2)")) +
        Section("COMBATS", Item("FIGHT", "ID 2\nAREA _AREA\nCAMERA _NONE\nTARGET _HERO\n" +
                                             Item("OPPONENT", "ENTITE _HERO\nANIM 0 \"combat 29\"\nBOX 9")));
};

TEST_F(AfterALoad, WhatHasBegunGoesOnAndTheBeginningDoesNotComeAgain) {
    const std::string noteALine = Block("IF @NAR.COMMENT() = 1", "SET $notes, 1");
    const struct {
        const char* name;
        std::string init;
        std::string inTheFrameOfTheSave;
        std::string loop;
        int32_t notes;  // from then on
    } cases[] = {
        {"the fight of INIT", "FIGHT 1, 2", "", Block("IF @FIG.RUNNING(2) = 1", "SET $notes, 1"), 0},
        {"a fight", "", "FIGHT 1, 2", Block("IF @FIG.RUNNING(2) = 1", "SET $notes, 1"), 1},
        {"the line of INIT", "#NAR.COMMENT(10)", "", noteALine, 0},
        {"a line", "", "#NAR.COMMENT(10)", noteALine, 1},
        {"a timer", "#TIM.ADD(1)\n#TIM.START(1)", "", Block("IF @TIM.VALUE(1) > 7000", "SET $notes, 1"), 1},
        {"a timer that is gone", "#TIM.ADD(1)\n#TIM.START(1)", "#TIM.DEL(1)",
         Block("IF @TIM.ACTIVE(1) = 1", "SET $notes, 1"), 0},
    };
    for (const auto& c : cases) {
        for (const bool isLoaded : {false, true}) {
            SCOPED_TRACE(c.name + std::string(isLoaded ? ", loaded" : ""));
            ASSERT_TRUE(Start(Section("INIT", c.init) + Section("LOOP", c.loop) + fights));
            Run(6.0);
            Do("SET $notes, 0\n" + c.inTheFrameOfTheSave);
            ASSERT_TRUE(!isLoaded || Restore(Save()));
            Run(2.0);
            EXPECT_EQ(TakeNotes(), c.notes);
        }
    }
}

// Whether it plays when its place is entered: 70 in the village, where it has played already, and 71 in the hall.
TEST_F(AfterALoad, AnEffectWaitsOrIsOverAsBefore) {
    const struct {
        const char* name;
        std::vector<std::string> then;  // a save and a load after each
        int32_t area;
        int32_t running;
    } cases[] = {
        {"over", {""}, kVillage, 0},
        {"waiting", {""}, kHall, 1},
        {"stopped", {"#VFX.STOP(71)"}, kHall, 0},
        {"stopped, and started again", {"#VFX.STOP(71)", "#VFX.START(71)"}, kHall, 1},
    };
    for (const auto& c : cases) {
        for (const bool isLoaded : {false, true}) {
            SCOPED_TRACE(c.name + std::string(isLoaded ? ", loaded" : ""));
            ASSERT_TRUE(Start(Section("INIT",
                                      "#VFX.LOADBOX(70, 2, _AREA, 1)\n#VFX.START(70)\n"
                                      "#VFX.LOADBOX(71, 3, _OTHER_AREA, 1)\n#VFX.START(71)")));
            Run(story::kSparkSeconds + 0.5);
            if (c.area == kVillage) {
                GoTo(kHall);
            }
            for (const std::string& statement : c.then) {
                Do(statement);
                ASSERT_TRUE(!isLoaded || Restore(Save()));
            }
            GoTo(c.area);
            EXPECT_EQ(RunningEffects(), c.running);
        }
    }
}

TEST_F(AfterALoad, APausedEffectOnSomebodyWaitsToBeResumed) {
    sandbox.Write("Objets/Effets/spark.eff", "EFFET : PERSO\nspark\n");
    sandbox.Write(
        "Objets/Effets/spark.ses",
        "TRANSPARENCY : anim glow { Type = additive_variable NbKeys = 2 Degree0 = 255,0,0 Degree60 = 0,0,255 }\n"
        "main { glow(30); }\n");
    ASSERT_TRUE(Start(""));
    Do("#VFX.LOAD(70, _HERO, 0)\n#VFX.START(70)\n#VFX.PAUSE(70)");
    ASSERT_TRUE(Restore(Save()));
    Run(2 * story::kSparkSeconds);
    EXPECT_FALSE(Objects().IsFXFinished(70));
    Do("#VFX.RESUME(70)");
    Run(2 * story::kSparkSeconds);
    EXPECT_TRUE(Objects().IsFXFinished(70));
}

TEST_F(AfterALoad, WhatSomebodyIsToldInTheFrameOfTheSaveIsDone) {
    ASSERT_TRUE(Start(Section("INIT", "#OBJ.LOAD(_PARTNER, 3, _AREA, 1, 1, 1)")));
    Do("#OBJ.SENDEVENT(_PARTNER, \"attend\")");
    Run(1.0);
    EXPECT_EQ(StateOf(figure::kPartner), "pause");
    Do("#OBJ.SENDEVENT(_PARTNER, \"resume\")");
    ASSERT_TRUE(Restore(Save()));
    Run(1.0);
    EXPECT_EQ(StateOf(figure::kPartner), "aauto 1");
}

TEST_F(AfterALoad, ATurnGoesOn) {
    ASSERT_TRUE(Start(Section("INIT", "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)")));
    Do("#OBJ.ORIENTE(_HERO, _STRANGER)");
    Run(0.1);
    EXPECT_LT(FacingOf(figure::kHero).x, 0.8);
    ASSERT_TRUE(Restore(Save()) && Restore(Save()));
    Run(5.0);
    EXPECT_GT(FacingOf(figure::kHero).x, 0.9);
}

// Somebody is sent to the other end of the village.
TEST_F(AfterALoad, WalksAreThoseOfTheSave) {
    constexpr const char* kSent = "#OBJ.GOTOBOX(_STRANGER, 2, 0)";
    const std::string init = "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)\n#OBJ.SENDEVENT(_STRANGER, \"attend\")\n";
    const struct {
        const char* name;
        std::string init;
        std::string inTheFrameOfTheSave;
    } cases[] = {
        {"the walk of INIT", init + kSent, "#OBJ.MOVETOBOX(_STRANGER, 3)"},
        {"a walk", init, kSent},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        CVector3 places[2];
        for (const bool isLoaded : {false, true}) {
            ASSERT_TRUE(Start(Section("INIT", c.init)));
            Run(10.0);
            Do(c.inTheFrameOfTheSave);
            Run(1.0);
            const CVector3 onTheWay = PlaceOf(figure::kStranger);
            ASSERT_TRUE(!isLoaded || (Restore(Save()) && Restore(Save())));
            Run(10.0);
            EXPECT_EQ(IsNear(PlaceOf(figure::kStranger), onTheWay, 0.3f), c.inTheFrameOfTheSave != kSent);
            places[isLoaded] = PlaceOf(figure::kStranger);
        }
        EXPECT_TRUE(IsNear(places[true], places[false], 0.3f));
    }
}

}  // namespace
