// The three names that scripts have for each kind of dialogue option: as a block, in ONDIALOG and in DLG commands.
#include "adventure/events/event_server.h"
#include "adventure/talk/dial_event.h"
#include "adventure/talk/sub_dial.h"
#include "script/scripted_game.h"

namespace {

using enum OptionKind;

const struct {
    OptionKind kind;
    std::string block;
    std::string handler;
    std::string command;
} kKinds[] = {
    {kStand, "STAND", "STAND", "STD"},
    {kReturn, "RETOUR", "RETOUR", "RET"},
    {kFin, "FIN", "FIN", "FIN"},
    {kSubject, "SUJET", "SUJET", "SUJ"},
    {kGive, "GIVE", "GIVE", "GIV"},
    {kUse, "USE", "USE", "USE"},
    {kTestPassed, "RET_TC_P", "RETTESTP", "RETTESTP"},
    {kTestFailed, "RET_TC_N", "RETTESTN", "RETTESTN"},
    {kAction, "ACTION", "ACTION", "ACT"},
    {kActionDone, "RET_ACT_P", "RETACTP", "RETACTP"},
    {kActionNotDone, "RET_ACT_N", "RETACTN", "RETACTN"},
    {kAskObject, "ACTOBJ", "ACTOBJ", "ACTOBJ"},
    {kObjectBrought, "RET_AOB_P", "RETACTOBP", "RETACTOBJP"},
    {kObjectMissing, "RET_AOB_N", "RETACTOBN", "RETACTOBJN"},
};

class ScriptedDialogue : public ScriptedGame {
protected:
    // Dialogue 7, far from the player, with an option 2 of each kind.
    static std::string Dialogue(const std::string& parameters = "TALK (1, 2)") {
        std::string options;
        for (const auto& row : kKinds) {
            options += Item(row.block, "ID 2\n" + parameters);
        }
        return Section("EVENTS", Item("DIALOG", "ID 7\nAREA _OTHER_AREA\nENTITE _PARTNER\n" + options));
    }

    CSubDial& Option(OptionKind kind) { return *Server().FindDialogue(7)->FindOption(kind, 2); }

    std::vector<OptionKind> KindsWhere(bool (*holds)(const CSubDial&)) {
        std::vector<OptionKind> kinds;
        for (const auto& row : kKinds) {
            if (holds(Option(row.kind))) {
                kinds.push_back(row.kind);
            }
        }
        return kinds;
    }

    void PlayThrough(CSubDial& option) {
        ASSERT_TRUE(option.Start(Engine().GetPlayerId()));
        for (int step = 0; step < 100 && option.Step(Engine().GetPlayerId(), /*proceed=*/true); ++step) {
            Step();
        }
    }
};

TEST_F(ScriptedDialogue, EachKindOfOptionTakesWhatItHasAUseFor) {
    ASSERT_TRUE(
        Start(Dialogue("TALK (1) (2, 3, 4, 5, 6, 7, 8)\nATTACK 9\nFIGHT 10\nBREAK 2\nBASEDOC 11\nSTATUS 0\n"
                       "HEIGHT \"h2\"\nANIM \"GIVE1\" \"done\"\nSOUND \"bell\" 60 \"\"")));
    EXPECT_EQ(KindsWhere([](const CSubDial& o) { return o.desc.attackFightList != 9; }),
              (std::vector{kAction, kAskObject}));
    EXPECT_EQ(KindsWhere([](const CSubDial& o) { return !o.desc.endsDialogue; }), (std::vector{kReturn, kFin}));
    EXPECT_EQ(KindsWhere([](const CSubDial& o) { return o.desc.docEntry != 11; }), (std::vector{kReturn, kFin}));
    EXPECT_TRUE(KindsWhere([](const CSubDial& o) { return o.IsActive() || o.desc.offeredFightList != 10; }).empty());

    const OptionDesc& use = Option(kUse).desc;
    ASSERT_EQ(use.exchanges.size(), 2u);
    EXPECT_EQ(use.exchanges[0].reply, kNone);
    EXPECT_EQ(use.exchanges[1].gifts, (std::vector<InventoryItem>{{4, 5}, {6, 7}}));
    EXPECT_EQ(use.animation.event, 18);
    EXPECT_EQ(use.height, Height::kHigh);
    EXPECT_EQ(use.sound.volume, 60);
}

TEST_F(ScriptedDialogue, EachCommandSwitchesItsOwnOption) {
    const struct {
        std::string form;
        bool (*isOff)(const CSubDial&);
    } switches[] = {
        {"", [](const CSubDial& o) { return !o.IsActive(); }},
        {"OPTC", [](const CSubDial& o) { return !o.offersFight; }},
        {"ATT", [](const CSubDial& o) { return !o.attacks; }},
    };
    ASSERT_TRUE(Start(Dialogue()));
    for (const auto& row : kKinds) {
        for (const auto& [form, isOff] : switches) {
            const std::string name = row.command + form;
            const std::string disable = "#DLG.DISABLE" + (name == "STDATT" ? "STDOPTCATT" : name);
            Do(disable + "(7, _AREA, 2)\n" + disable + "(7, _OTHER_AREA, 3)\n" + disable + "(8, _OTHER_AREA, 2)");
            EXPECT_TRUE(KindsWhere(isOff).empty()) << name;
            Do(disable + "(7, _OTHER_AREA, 2)");
            EXPECT_EQ(KindsWhere(isOff), std::vector{row.kind}) << name;
            Do("#DLG.ENABLE" + name + "(7, _OTHER_AREA, 2)");
            EXPECT_TRUE(KindsWhere(isOff).empty()) << name;
        }
    }

    Do("#DLG.NOTIFYACTION(7, _OTHER_AREA, 2, 1)");
    EXPECT_TRUE(Option(kAction).actDone);
    Do("#DLG.NOTIFYACTION(7, _OTHER_AREA, 2, 2)");
    EXPECT_FALSE(Option(kAction).actDone);
}

TEST_F(ScriptedDialogue, EachHandlerHearsItsOwnOption) {
    std::string loop;
    for (const auto& row : kKinds) {
        loop += Block("ONDIALOG 7 " + row.handler + " 2",
                      "ADD $a, 1\nSET $b, " + std::to_string(static_cast<int>(row.kind)));
    }
    ASSERT_TRUE(Start(Dialogue() + Section("LOOP", loop)));
    int heard = 0;
    for (const auto& row : kKinds) {
        Option(row.kind).MarkDone();
        Steps(2);
        EXPECT_EQ(Var("a"), ++heard);
        EXPECT_EQ(Var("b"), static_cast<int>(row.kind));
    }
}

TEST_F(ScriptedDialogue, ATestInTheFightZoneIsAnsweredAsItWasWonOrLost) {
    const std::string options = Item("FIN", "ID 1\nTALK (1, 2)") + Item("GIVE", "ID _CUP\nTALK (3, 4)\nTEST 5") +
                                Item("RET_TC_P", "ID _CUP\nTALK (6, 7)") + Item("RET_TC_N", "ID _CUP\nTALK (8, 9)");
    const std::string chapter =
        Section("INIT", "#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 0)\n#INV.PUTPL(_CUP, _OBJECTS)") +
        Section("EVENTS", Item("DIALOG", "ID 7\nAREA _AREA\nENTITE _PARTNER\n" + options)) +
        Section("LOOP", Block("ONDIALOG 7 RETTESTP _CUP", Note(1)) + Block("ONDIALOG 7 RETTESTN _CUP", Note(2)));
    const auto talkUntil = [&](const std::function<bool()>& isDone) {
        return RunUntil([&] {
            Engine().input.returnKey = true;
            return isDone();
        });
    };
    frameSeconds = 0.1;
    for (const auto& [chosen, notes] : {std::pair{540, 1}, {600, 2}}) {
        ASSERT_TRUE(Start(chapter));
        Run(2.0);
        Select({figure::kCup, 0});
        ASSERT_TRUE(talkUntil([&] { return CurrentArea() == place::kFightZone; }));
        Run(2.0);
        EXPECT_EQ(Engine().CurrentLine(), 5);
        StandBefore(chosen);
        PressAction();
        ASSERT_TRUE(RunUntil([&] { return CurrentArea() == place::kVillage; }));
        Run(2.0);
        PressAction();
        EXPECT_TRUE(talkUntil([&] { return Var("notes") != 0 && !IsLocked(); }));
        EXPECT_EQ(Var("notes"), notes);
    }
}

TEST_F(ScriptedDialogue, AnOptionThatWasResetIsHeardAgainWithPerm) {
    ASSERT_TRUE(Start(Dialogue() + Section("LOOP", Block("ONDIALOG 7 SUJET 2", Note(1)) +
                                                       Block("ONDIALOG 7 SUJET 2 PERM", Note(2)))));
    PlayThrough(Option(kSubject));
    Steps(3);
    EXPECT_EQ(TakeNotes(), 12);
    Do("#DLG.RESETSUJ(7, _OTHER_AREA, 2)");
    PlayThrough(Option(kSubject));
    Steps(3);
    EXPECT_EQ(TakeNotes(), 2);
}

}  // namespace
