// Loading, the walk of the LOOP and the way from chapter to chapter.
#include <stdexcept>

#include "base/errors.h"
#include "script/script_errors.h"
#include "script/scripted_game.h"
#include "support/damage.h"

namespace {

using namespace script_error;

using Interp = ScriptedGame;

TEST_F(Interp, ArithmeticIsThatOfUnsignedWords) {
    const struct {
        const char* statements;
        uint32_t expected;
    } cases[] = {
        {"SET $a, 7\nADD $a, _TEN\nMUL $a, $a", 289},
        {"SUB $a, 1", 4294967295},
        {"SET $a, 2147483647\nADD $a, 1", 2147483648},
        {"SET $a, 65537\nMUL $a, 65537", 131073},
        {"SUB $a, 4\nDIV $a, 2", 2147483646},
        {"SET $a, 9\nDIV $a, 0", 9},
        {"SET $A, @sys.cdnum( )", 1},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(Start(Section("DECLARE", "_ten 10") + Section("INIT", c.statements)));
        EXPECT_EQ(static_cast<uint32_t>(Var("a")), c.expected) << c.statements;
    }
}

TEST_F(Interp, ConditionsCompareUnsignedAndBindFromTheRight) {
    const struct {
        const char* condition;
        bool holds;
    } cases[] = {
        {"$three = 3", true},
        {"$three != 3", false},
        {"$three > 3", false},
        {"$three >= 3", true},
        {"$three < 3", false},
        {"$three <= 3", true},
        {"$three < $minus", true},
        {"NOT $three = 3", false},
        {"NOT $three = 5", true},
        {"$three = 3 & $a = 1", false},
        {"$three = 3 | $a = 1", true},
        {"$a = 1 & $a = 1 | $three = 3", false},
        {"$three = 3 | $a = 1 & $a = 1", true},
        {"NOT $three = 3 & $a = 0", true},  // NOT applies at each link
        {"NOT $three = 3 & $a = 1", false},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(Start(Section("DECLARE", "$three 3\n$minus 4294967295") +
                          Section("INIT", Block("IF " + std::string(c.condition), "SET $b, 1"))));
        EXPECT_EQ(Var("b"), c.holds) << c.condition;
    }
}

TEST_F(Interp, AnInnerNameHidesAnOuterOne) {
    WriteGameHeader(Section("DECLARE", "_K 1\n_G 5\n$x 10\n$y 20") + Section("EXIT", "SET $a, $x\nSET $b, _K"));
    ASSERT_TRUE(Start(Section("DECLARE", "_K 2\n$x 30") + Section("LOOP", "ADD $x, _K\nADD $x, _G\nADD $y, $x\nENDC")));
    EXPECT_EQ(Step(), RunResult::kGameEnded);
    EXPECT_EQ(Var("y"), 57);
    EXPECT_EQ(Var("a"), 10);
    EXPECT_EQ(Var("b"), 1);
}

TEST_F(Interp, PublicVariablesAreCopiedInEachStep) {
    WriteGameHeader(Section("DECLARE", "$PUB0 10\n$pub3 1\n$Pub3x 2\n$pub7 3\n$pubX 4\n$pub4294967295 5"));
    ASSERT_TRUE(Start(Section("LOOP", "ADD $pub0, 1")));
    const auto slots = [&] {
        return std::vector{interp->PublicValue(0), interp->PublicValue(1), interp->PublicValue(2),
                           interp->PublicValue(3), interp->PublicValue(4)};
    };
    EXPECT_EQ(slots(), (std::vector{10, 0, 0, 2, 0}));
    Step();
    EXPECT_EQ(slots(), (std::vector{11, 0, 0, 2, 0}));
}

TEST_F(Interp, AWrongStatementIsToldItsFileLineAndFault) {
    const struct {
        const char* statement;
        const char* message;
    } cases[] = {
        {"SET $nobody, 1", kUndeclaredVariable},
        {"SET $a, $b and more", kUndeclaredVariable},
        {"SET $a, _NOTHING", kUndeclaredConstant},
        {"IF $a = 1 & $nobody = 1\n}", kUndeclaredVariable},
        {"RUN _NOTHING", kUndeclaredConstant},
        {"FIGHT 1, $a", kIllegalType},
        {"ONEVENT \"one\"\n}", kSyntax},
        {"ONDIALOG 1 FIN _NOTHING\n}", kUndeclaredConstant},
        {"#XYZ.SHOW(1)", kUnknownDomain},
        {"#OB", kUnknownDomain},
        {"#OBJ", kSyntax},
        {"#CAM.LOCK", kSyntax},
        {"#OBJSHOW(1)", kUnknownExtern},
        {"#CAM.LOCKED()", kUnknownExtern},
        {"SET $a, @CAM.LOCK()", kUnknownExtern},
        {"#DLG.DISABLESTDATT(1, 2, 3)", kUnknownExtern},
        {"#OBJ.SHOW()", kArgumentCount},
        {"#OBJ.SHOW(1, 2)", kArgumentCount},
        {"#OBJ.SHOW(1", kArgumentCount},
        {"#OBJ.ORIENTE(1,,2)", kArgumentCount},
        {"#OBJ.SHOW($nobody)", kSyntax},
        {"#OBJ.SHOW(-1)", kSyntax},
        {"#OBJ.SENDEVENT(1, \"open)", kSyntax},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.statement);
        EXPECT_THROW(Start(Section("LOOP", Block("IF $a = 1", c.statement))), std::domain_error);
        EXPECT_EQ(TakeWarnings(), WarningAt(ScriptPath("Q00C01_C.snr"), 5, c.message));
        EXPECT_STREQ(g_ErrorText.text, "Script narratif: erreur fatale");
    }
}

TEST_F(Interp, ADamagedChapterIsReportedOrRuns) {
    const std::string good =
        "SCRIPT_CHAPTER\n" + Section("EVENTS", Item("USE", "ID 1\nAREA 2\nITEM (1)")) +
        Section("LOOP",
                "IF @INV.OWN(1,$a,_CUP) = 0\n#OBJ.SENDEVENT(1,\"run\")\nDIV $a,$b\nONDIALOG 1 FIN 2\n}\nRUN 1\n}") +
        Section("CTR", Item("CTR", "ID 1\nPROG\nSYNCFX 1 2\n}"));
    ASSERT_TRUE(Start(""));
    int loaded = 0;
    ForEachDamage(good, [&](const std::string& bytes) {
        WriteScript("Q00C01_C.snr", bytes);
        Engine().CloseChapter();
        try {
            if (interp->LoadChapter()) {
                ++loaded;
                Steps(2);
                return;
            }
        } catch (const std::domain_error&) {
        }
        EXPECT_EQ(TakeWarnings().size(), 1u);
    });
    EXPECT_GT(loaded, 10);
}

TEST_F(Interp, AHeaderWithoutItsSystemConstantsEndsTheProgram) {
    const struct {
        const char* file;
        const char* text;
        const char* message;
    } cases[] = {
        {"Q00H_C.snr", "SCRIPT_QHEAD\nSECTION DECLARE\n_NBR 1\n_FIRST 1\nSECTION END",
         "Entête de quête #0 voie celte:\nconstante système _AREA non déclarée...\n"},
        {"Q00H_C.snr", "SCRIPT_QHEAD\nSECTION DECLARE\n_NBR 1\nSECTION END",  // that of the game header does not count
         "Entête de quête #0 voie celte:\nconstante système _FIRST non déclarée...\n"},
        {"GH_C.snr", "SCRIPT_GHEAD", "Entête de jeu voie celte:\nconstante système _NBR non déclarée...\n"},
    };
    for (const auto& c : cases) {
        WriteScript(c.file, c.text);
        EXPECT_THROW(Start(""), std::domain_error);
        EXPECT_STREQ(g_ErrorText.text, c.message);
    }
}

TEST_F(Interp, AQuestInWhichNobodyFightsNeedsNoFightZone) {
    ASSERT_TRUE(Start(""));
    std::string decor = sandbox.Read("Decor/Q000.sdc");
    sandbox.Write("Decor/Q000.sdc", decor.replace(decor.find("ID 112"), 6, "ID 113"));
    EXPECT_TRUE(Start(""));
    EXPECT_EQ(Engine().GetCurrentArea(), place::kVillage);
}

TEST_F(Interp, ALoadThatFailsNamesItsScriptOnce) {
    const auto expectNamed = [&](const char* script) {
        const std::vector<std::string> warnings = TakeWarnings();
        ASSERT_EQ(warnings.size(), 1u);
        EXPECT_TRUE(warnings[0].starts_with(ScriptPath(script))) << warnings[0];
    };
    for (const std::string& chapter :
         {Section("INIT", "ENDC"), Section("INIT", "RUN 1"), Section("CTR", "CTR\n{\n}")}) {
        EXPECT_FALSE(Start(chapter));
        expectNamed("Q00C01_C.snr");
    }

    NewInterp({.paladin = true});
    EXPECT_FALSE(interp->LoadScripts());
    expectNamed("GH_P.snr");

    NewInterp();
    EXPECT_FALSE(interp->LoadScripts(/*area=*/77));
    expectNamed("Q00H_C.snr");

    WriteQuestHeader(0, /*chapters=*/2);
    ASSERT_TRUE(Start(Section("LOOP", "ENDC")));
    EXPECT_EQ(Step(), RunResult::kFailed);
    expectNamed("Q00C02_C.snr");
}

TEST_F(Interp, TheLoopOfAHeaderIsNeitherCompiledNorRun) {
    WriteQuestHeader(0, 1, Section("LOOP", "SET $nobody, 1\nSET $a, 1"));
    ASSERT_TRUE(Start(""));
    Step();
    EXPECT_EQ(Var("a"), 0);
}

TEST_F(Interp, ChaptersAndQuestsFollowEachOtherToTheEnd) {
    WriteGameHeader(Section("EXIT", Note(9)), /*quests=*/2);
    WriteQuestHeader(0, 2, Section("EXIT", Note(5)));
    WriteChapter(0, 2, Section("INIT", Note(3)) + Section("LOOP", "ENDC") + Section("EXIT", Note(4)));
    WriteQuestHeader(1, 1, Section("DECLARE", "_VOL 2") + Section("INIT", Note(6)) + Section("EXIT", Note(8)));
    WriteChapter(1, 1, Section("INIT", Note(7)) + Section("LOOP", "ENDC"));
    ASSERT_TRUE(Start(Section("LOOP", Note(1) + "ENDC\n" + Note(9)) + Section("EXIT", Note(2))));

    std::string calls;
    const uint32_t notes = *interp->FindVar("notes");
    const auto noting = [&](char name) {
        return [&, name](const QuestInfo& info) {
            calls += FormatText("%c%d/%d/%d ", name, info.quest, info.volume, interp->GetVar(notes));
            return true;
        };
    };
    interp->AddQuestCallback({.call = noting('s')});
    interp->AddQuestEndCallback({.call = noting('e')});
    interp->AddQuestEndCallback({.call = noting('o'), .priority = 1, .keep = false});
    interp->AddQuestEndCallback({.call = noting('q'), .quest = 1, .keep = false});

    EXPECT_EQ(Step(), RunResult::kNextChapter);
    EXPECT_EQ(TakeNotes(), 123);
    EXPECT_EQ(Step(), RunResult::kNextQuest);
    EXPECT_EQ(TakeNotes(), 4567);
    EXPECT_EQ(Engine().Position(), (StoryPosition{1, 1}));
    EXPECT_EQ(Step(), RunResult::kGameEnded);
    EXPECT_EQ(TakeNotes(), 89);
    EXPECT_EQ(calls, "o0/1/4 e0/1/4 s1/2/45 e1/2/0 q1/2/0 ");
}

TEST_F(Interp, ARefusedQuestIsNotOpened) {
    WriteGameHeader("", /*quests=*/2);
    WriteQuestHeader(1, 1);
    ASSERT_TRUE(Start(Section("LOOP", "ENDC")));
    interp->AddQuestCallback({.call = [](const QuestInfo&) { return false; }});
    EXPECT_EQ(Step(), RunResult::kFailed);
    EXPECT_EQ(Engine().Position().quest, 0);
    EXPECT_TRUE(TakeWarnings().empty());
}

TEST_F(Interp, OverStopsTheScriptForGood) {
    ASSERT_TRUE(Start(Section("LOOP", Note(1) + "OVER 7\n" + Note(2))));
    EXPECT_EQ(Step(), RunResult::kStopped);
    EXPECT_EQ(Step(), RunResult::kStopped);
    EXPECT_EQ(interp->StopValue(), 7);
    EXPECT_EQ(TakeNotes(), 1);
}

TEST_F(Interp, TheLoopGoesOnBehindAChangeOfAreaInTheNewArea) {
    const std::string leave = "SET $a, 1\n#INT.GOZI(_OTHER_AREA, _ENTRY)\nSET $b, @DEC.AREA()\n" + Note(2);
    ASSERT_TRUE(Start(Section("LOOP", Note(1) + Block("IF $a = 0", Block("IF $b = 0", leave) + Note(3)) + Note(4))));
    Step();
    EXPECT_EQ(TakeNotes(), 1);
    EXPECT_TRUE(interp->IsWaiting());
    Step();
    EXPECT_EQ(TakeNotes(), 234);
    EXPECT_EQ(Var("b"), Value("_OTHER_AREA"));
    EXPECT_FALSE(interp->IsWaiting());
    Step();
    EXPECT_EQ(TakeNotes(), 14);
}

}  // namespace
