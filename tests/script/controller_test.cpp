// Controllers, and the SYNC statements of their programs.
#include "entities/entite.h"
#include "script/scripted_game.h"

namespace {

class Controller : public ScriptedGame {
protected:
    // A chapter whose LOOP notes 1, runs controller 5 while $a is not 0, and notes 2 behind it.
    bool StartWith(std::initializer_list<std::string> programs, const std::string& moreSections = "") {
        std::string item = "ID 5\n";
        for (const std::string& program : programs) {
            item += Item("PROG", program);
        }
        return Start(Section("LOOP", Note(1) + Block("IF $a != 0", "SET $a, 0\nRUN 5\n" + Note(2))) +
                     Section("CTR", Item("CTR", item)) + moreSections);
    }

    void Begin() {
        Do("SET $a, 1");
        Step();
        TakeNotes();
    }

    // Runs the controller, and gives the frame in which its program got to "SET $b, 1"; 0 for never.
    int FramesUntilDone() {
        Do("SET $b, 0");
        Begin();
        for (int frame = 1; frame <= 150; ++frame) {
            Step();
            if (Var("b") == 1) {
                Step();
                EXPECT_FALSE(IsLocked());
                return frame;
            }
        }
        return 0;
    }

    int FramesOf(const std::string& program, const std::string& moreSections = "") {
        EXPECT_TRUE(StartWith({program + "\nSET $b, 1"}, moreSections));
        return FramesUntilDone();
    }

    const std::string partner = Section("INIT", "#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)");
    // List 1, which leads to combat 2.
    const std::string fights =
        Section("EVENTS", Item("FIGHT", "ID 1\nAREA _AREA\nLIST (_CUP, _NONE, 2)")) +
        Section("COMBATS", Item("FIGHT", "ID 2\nAREA _AREA\nCAMERA _NONE\nTARGET _HERO\n" +
                                             Item("OPPONENT", "ENTITE _HERO\nANIM 0 \"combat 29\"\nBOX 9")));
};

TEST_F(Controller, ProgramsRunSideBySideWhileTheLoopRests) {
    frameSeconds = 0.5;
    ASSERT_TRUE(StartWith({Note(3) + "SYNCTIME 2\n" + Note(5), Block("IF $a = 0", Note(4)), ""}));
    Begin();
    for (const int notes : {34, 0, 0, 0, 0, 5}) {
        EXPECT_TRUE(IsLocked() && interp->IsWaiting());
        Step();
        EXPECT_EQ(TakeNotes(), notes);
    }
    Step();
    EXPECT_EQ(TakeNotes(), 2);
    EXPECT_FALSE(IsLocked() || interp->IsWaiting());
}

TEST_F(Controller, OneWithoutProgramsLeavesTheLoopToBeginAnew) {
    ASSERT_TRUE(StartWith({}));
    Begin();
    EXPECT_FALSE(IsLocked());
    Step();
    EXPECT_EQ(TakeNotes(), 1);
}

TEST_F(Controller, CanBePlayedWithoutTheLoop) {
    ASSERT_TRUE(StartWith({Note(3)}));
    EXPECT_FALSE(interp->StartController(6));
    EXPECT_TRUE(interp->StartController(5));
    interp->Run(/*runLoop=*/false);
    interp->Run(/*runLoop=*/false);
    EXPECT_EQ(TakeNotes(), 3);
    EXPECT_FALSE(interp->TakeControllerFinished());
    for (const bool finished : {true, false}) {
        TakeNotes();
        EXPECT_EQ(interp->Run(/*runLoop=*/false), RunResult::kNothing);
        EXPECT_EQ(interp->TakeControllerFinished(), finished);
    }
    EXPECT_EQ(TakeNotes(), 0);
}

TEST_F(Controller, GivesThePlayerBackHoweverItEnds) {
    ASSERT_TRUE(StartWith({"OVER 1\nSYNCTIME 100"}));
    Begin();
    Step();
    EXPECT_EQ(Step(), RunResult::kStopped);
    EXPECT_FALSE(IsLocked());

    ASSERT_TRUE(StartWith({"#INT.CONTROL(_PARTNER)"}, partner));
    Begin();
    Steps(2);
    EXPECT_FALSE(Objects().IsEntityLocked(figure::kHero) || Objects().IsEntityLocked(figure::kPartner));

    ASSERT_TRUE(
        StartWith({"#OBJ.GOTOBOX(_PARTNER, 8, 0)\nSYNCGOTO _PARTNER", "#INT.GOZI(_OTHER_AREA, _ENTRY)"}, partner));
    Begin();
    Steps(4);
    EXPECT_FALSE(IsLocked()) << "the walker has stayed behind";

    ASSERT_TRUE(StartWith({"#OBJ.GOTOBOX(_HERO, 9, 0)\nSYNCGOTO _HERO"}));
    Begin();
    Steps(4);
    const std::string save = Save();
    interp.reset();
    EXPECT_FALSE(IsLocked());
    for (int frame = 0; frame < 200; ++frame) {
        Engine().Update();  // the world calls a waiter whose statement is gone
        plat::test::Advance(frameSeconds);
    }
    ASSERT_TRUE(Restore(save));
    EXPECT_FALSE(IsLocked());
}

TEST_F(Controller, HoldsWhoeverIsPlayed) {
    const std::string lockPartner = "#OBJ.LOCK(_PARTNER)\n", playPartner = "#INT.CONTROL(_PARTNER)\n";
    const struct {
        std::string before, program, behind;
    } cases[] = {
        {"", playPartner, ""},
        {"#OBJ.UNLOCK(_HERO)\n", "", ""},
        {lockPartner, playPartner, ""},
        {"", playPartner + lockPartner, ""},
        {"", playPartner, lockPartner},
        {"", playPartner, "RUN 6\n" + lockPartner},
        {"", playPartner, "#INT.GOZI(_OTHER_AREA, _ENTRY)\n" + lockPartner},
        {"", playPartner + "#OBJ.UNLOAD(_PARTNER)\n#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)\n" + playPartner, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.before + c.program + c.behind);
        ASSERT_TRUE(Start(partner +
                          Section("LOOP", Block("IF $a = 1", "SET $a, 2\n" + c.before + "RUN 5\n" + c.behind)) +
                          Section("CTR", Item("CTR", "ID 5\n" + Item("PROG", c.program + "SYNCTIME 0")) +
                                             Item("CTR", "ID 6\n" + Item("PROG", "SYNCTIME 0")))));
        Do("SET $a, 1");
        Step();
        while (interp->IsWaiting()) {
            EXPECT_TRUE(IsLocked() || Objects().IsExitPending());
            Step();
        }
        EXPECT_FALSE(Objects().IsEntityLocked(figure::kHero) || Objects().IsEntityLocked(figure::kPartner));
    }
}

TEST_F(Controller, LeavesTheLocksOfAllButANewHero) {
    for (const int32_t locked : {figure::kHero, figure::kPartner}) {
        ASSERT_TRUE(StartWith({"#INT.CONTROL(_PARTNER)\nSYNCTIME 0\n#INT.CONTROL(_HERO)"}, partner));
        Do(FormatText("#OBJ.LOCK(%d)", locked));
        Begin();
        Steps(4);
        EXPECT_FALSE(interp->IsWaiting());
        EXPECT_EQ(Objects().IsEntityLocked(figure::kHero), locked == figure::kHero);
        EXPECT_EQ(Objects().IsEntityLocked(figure::kPartner), locked == figure::kPartner);
    }
}

TEST_F(Controller, LetsHerWalkAfterAnUnlockInAProgramButNotAfterAnEarlierOneTooMany) {
    ASSERT_TRUE(StartWith({"SYNCTIME 0\n#OBJ.UNLOCK(_HERO)\nSYNCTIME 0"}));
    Do("#OBJ.UNLOCK(_HERO)");
    Step();
    Begin();
    EXPECT_TRUE(IsLocked());
    Steps(3);
    EXPECT_FALSE(IsLocked() || !interp->IsWaiting());
    Steps(5);
    EXPECT_FALSE(IsLocked() || interp->IsWaiting());
    Do("#OBJ.LOCK(_HERO)");
    EXPECT_TRUE(IsLocked());
}

TEST_F(Controller, NoWaitOutlastsTheAreaThatItBeganIn) {
    frameSeconds = 0.1;
    const std::string waits[] = {
        "#OBJ.SENDEVENT(_HERO, \"PICK1\")\nSYNCSTATE _HERO \"pick 1 - pause\"",
        "#OBJ.SENDEVENT(_PARTNER, \"PICK1\")\nSYNCSTATE _PARTNER \"pick 1 - pause\"",
        "SYNCPULSE _PARTNER",
        "SYNCPULSE " + std::to_string(DecorEntityId(EntityList::kDecorObjects, 1)),
        "#OBJ.GOTOBOX(_HERO, 9, 0)\nSYNCGOTO _HERO",
        "#OBJ.ORIENTE(_PARTNER, _HERO)\nSYNCORIENT _PARTNER",
        "#VFX.LOADBOX(70, 9, _AREA, 1)\n#VFX.START(70)\nSYNCFX 70 0",
        "FIGHT 1, 2\nSYNCFIGHT 2",
    };
    for (const std::string& wait : waits) {
        for (const std::string delay : {"", "SYNCTIME 0\n"}) {
            ASSERT_TRUE(StartWith({wait, delay + "#INT.GOZI(_OTHER_AREA, _ENTRY)"}, partner + fights));
            Begin();
            EXPECT_TRUE(RunUntil([&] { return !IsLocked(); }, 5.0)) << wait << "\n" << delay;
        }
    }
}

TEST_F(Controller, CanEndTheChapter) {
    for (const std::string behind : {"", "RUN 5", "OVER 1", "#INT.GOZI(_OTHER_AREA, _ENTRY)"}) {
        SCOPED_TRACE(behind);
        ASSERT_TRUE(Start(Section("LOOP", Block("IF $a = 0", "SET $a, 1\nRUN 5\n" + behind)) +
                          Section("EXIT", Note(1) + Note(2)) +
                          Section("CTR", Item("CTR", "ID 5\n" + Item("PROG", "ENDC")))));
        Steps(2);
        EXPECT_EQ(Step(), RunResult::kGameEnded);
        EXPECT_EQ(TakeNotes(), 12);
        EXPECT_FALSE(IsLocked());
    }
}

TEST_F(Controller, SyncTimeCountsWholeSecondsOfPlay) {
    frameSeconds = 0.5;
    EXPECT_EQ(FramesOf("SYNCTIME 0"), 3);
    EXPECT_EQ(FramesOf("SYNCTIME 2"), 6);
    EXPECT_EQ(FramesUntilDone(), 6) << "and again";

    Do("SET $b, 0");
    Begin();
    Step();
    interp->PauseClock();
    plat::test::Advance(10);
    interp->PauseClock();
    interp->ResumeClock();
    Steps(4);
    EXPECT_EQ(Var("b"), 0);
    Step();
    EXPECT_EQ(Var("b"), 1);
}

TEST_F(Controller, SyncCommWaitsForTheSpokenLine) {
    frameSeconds = 0.25;
    EXPECT_EQ(FramesOf("SYNCCOMM"), 3);
    EXPECT_NEAR(FramesOf("#NAR.COMMENT(1)\nSYNCCOMM") * frameSeconds, 5.5, 0.5);  // a line without a voice stays 5 s
    EXPECT_EQ(Engine().CurrentLine(), kNone);
}

TEST_F(Controller, SyncStateWaitsForTheEndOfThatState) {
    const std::string pick = "#OBJ.SENDEVENT(_HERO, \"PICK1\")\n";
    const int first = FramesOf(pick + "SYNCSTATE _HERO \"pause - pick 1\"");
    EXPECT_NEAR(first * frameSeconds, figure::kStateSeconds, 0.15);
    EXPECT_NEAR(FramesOf(pick + "SYNCSTATE _HERO \"pick 1 - pause\"") * frameSeconds, 2 * figure::kStateSeconds, 0.2);
    EXPECT_EQ(FramesOf(pick + "SYNCSTATE _HERO \"no such state\""), 0);

    // "fouille cad" comes first, and is the beginning of the name.
    const std::string search = "#OBJ.SENDEVENT(_HERO, \"search\")\nSYNCSTATE _HERO \"fouille cad - pick\"";
    EXPECT_GT(FramesOf(search), first + 10);
    EXPECT_EQ(FramesOf(search + " WIDE"), first);
}

TEST_F(Controller, SyncGotoWaitsForTheEndOfTheWalk) {
    EXPECT_GT(FramesOf("#OBJ.GOTOBOX(_HERO, 9, 0)\nSYNCGOTO _HERO") * frameSeconds, 2);
    EXPECT_NEAR(PlaceOf(figure::kHero).z, 0, 1.5);
}

TEST_F(Controller, SyncOrientWaitsForTheTurnEachTime) {
    const std::string stranger = Section("INIT", "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)");
    EXPECT_GT(FramesOf("#OBJ.ORIENTE(_HERO, _STRANGER)\nSYNCORIENT _HERO", stranger), 5);
    EXPECT_GT(FacingOf(figure::kHero).x, 0.9);
    Do("#OBJ.MOVETOBOX(_STRANGER, 4)");
    EXPECT_GT(FramesUntilDone(), 5);
    EXPECT_LT(FacingOf(figure::kHero).x, -0.9);
}

TEST_F(Controller, SyncPulseWaitsForAnEntityThatComesLater) {
    ASSERT_TRUE(StartWith({"SYNCPULSE _PARTNER\nSET $b, 1"}));
    Begin();
    Steps(5);
    Do("#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)");
    Steps(5);
    EXPECT_EQ(Var("b"), 0);
    Objects().FindEntity(figure::kPartner)->pulse = true;
    Step();
    EXPECT_EQ(Var("b"), 1);
}

TEST_F(Controller, SyncFxWaitsForAMomentOfTheEffectOrItsEnd) {
    const std::string start = "#VFX.LOADBOX(70, 9, _AREA, 1)\n#VFX.START(70)\n";
    EXPECT_NEAR(FramesOf(start + "SYNCFX 70 500") * frameSeconds, 0.5, 0.15);
    EXPECT_NEAR(FramesOf(start + "SYNCFX 70 0") * frameSeconds, story::kSparkSeconds, 0.15);
}

TEST_F(Controller, SyncFightWaitsForTheEndOfTheCombat) {
    const int frames = FramesOf("FIGHT 1, 2\nSYNCFIGHT 2", fights);
    EXPECT_NEAR(frames * frameSeconds, figure::kStateSeconds, 0.2);
    EXPECT_EQ(FramesUntilDone(), frames) << "and again";
}

}  // namespace
