// The items of EVENTS as the player meets them, and the handlers and commands that go with them.
#include "adventure/events/event_server.h"
#include "script/scripted_game.h"

namespace {

class ScriptedEvents : public ScriptedGame {
protected:
    ScriptedEvents() { frameSeconds = 0.1; }

    static std::string Event(const std::string& kind, int id, const std::string& parameters = "") {
        return Item(kind, FormatText("ID %d\nAREA _AREA\n", id) + parameters);
    }

    const std::string inTrigger = Item("PRIMTRIG", "TRIGGER 1");  // about box 9
};

TEST_F(ScriptedEvents, AnItemThatCouldNeverHappenIsLeftOut) {
    ASSERT_TRUE(Start(Section("EVENTS", Event("GIVE", 1) + Event("USE", 7) + Event("SAVE", 3) + Event("GIVEM", 4) +
                                            Event("COMMENT", 5, "STATUS 0") + Event("SAVE", 6, inTrigger) +
                                            Item("SOUND", "ID $notes\nAREA _OTHER_AREA"))));
    for (const int id : {1, 7, 3, 4}) {
        EXPECT_FALSE(Server().FindEvent(id)) << id;
    }
    EXPECT_FALSE(Server().FindEvent(5)->IsActive());
    EXPECT_TRUE(Server().FindEvent(6)->IsActive());
    EXPECT_TRUE(Server().FindEvent(static_cast<int32_t>(*interp->FindVar("notes"))));
}

TEST_F(ScriptedEvents, EachKindHappensAsItsItemSays) {
    const std::string cup = "ITEM (_CUP, _OBJECTS)\n";
    const auto near = [](const char* entity) {
        return Item("PRIMTRIG", FormatText("DIST 150\nENTITE %s\nORIENT \"to\"", entity));
    };
    const struct {
        std::string kind, parameters;
        const char* state;  // that the hero goes through
        bool hadCup, hasCup;
    } cases[] = {
        {"PICK", cup + "ACTION 1\nENTITE _PARTNER\nHEIGHT \"H0\"\n" + near("_PARTNER"), "pause - pick 1", false, true},
        {"EXPLORE", cup + "ACTION 1\nENTITE _PARTNER\nHEIGHT \"H2\"\n" + near("_PARTNER"), "obs pick 3", false, true},
        {"GIVE", cup + "HEIGHT \"hs\"\n" + near("_PARTNER"), "give 0 - pause", true, false},
        {"USE", cup + "ANIM 18 \"give 1 - pause\"\n" + near("_PARTNER"), "give 1 - pause", true, false},
        {"ACTION", "ACTION 1\nANIM \"found\" \"trouve\"\n" + near("_PARTNER"), "trouve", false, false},
        {"COMMENT", "COMMENT 1\n" + near("_PARTNER"), "pause", false, false},
        {"SOUND", near("_PARTNER"), "pause", false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.kind);
        ASSERT_TRUE(Start(Section("INIT", "#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 0)") +
                          Section("EVENTS", Event(c.kind, 1, "BASEDOC 8\n" + c.parameters)) +
                          Section("LOOP", Block("ONEVENT 1", Note(1)))));
        if (c.hadCup) {
            Do("#INV.PUTPL(_CUP, _OBJECTS)");
        }
        const auto act = [&] { c.hadCup ? Select({figure::kCup, 0}) : PressAction(); };
        act();
        Run(2.0);
        EXPECT_EQ(TakeNotes(), 0) << "too far away";

        Do("#OBJ.MOVETOBOX(_PARTNER, 5)");
        if (c.state != std::string("pause")) {
            act();
        }
        EXPECT_TRUE(RunUntil([&] { return StateOf(figure::kHero) == c.state; }, 3.0));
        EXPECT_TRUE(RunUntil([&] { return Var("notes") == 1; }));
        EXPECT_EQ(Engine().CurrentLine(), kNone) << "the handler waits for the comment";
        EXPECT_EQ(Value("@INV.OWNPL(_CUP, _OBJECTS)"), c.hasCup);
        EXPECT_EQ(Told().docEntries, std::vector{8});
        EXPECT_FALSE(IsLocked());
    }
}

TEST_F(ScriptedEvents, ASaveItemAsksForTheSaveWhereItStands) {
    ASSERT_TRUE(Start(Section("EVENTS", Event("SAVE", 1, inTrigger))));
    const auto isAsked = [&] { return Told().frame.saveRequested; };
    EXPECT_FALSE(RunUntil(isAsked, 1.0));
    Do("#OBJ.MOVETOBOX(_HERO, 9)");
    EXPECT_TRUE(RunUntil(isAsked, 1.0));
}

TEST_F(ScriptedEvents, ThePlayerChoosesAnOfferedFightAndSearchesTheLoser) {
    const auto combat = [](int id, int dead) {
        const std::string fights = "\nANIM 0 \"combat 29\"\n";
        return Item("FIGHT", FormatText("ID %d\nAREA _AREA\nCAMERA _NONE\nTARGET _HERO\n", id) +
                                 Item("OPPONENT", "ENTITE _HERO\nBOX 3" + fights) +
                                 Item("OPPONENT", FormatText("ENTITE _PARTNER\nBOX 4\nDEAD %d", dead) + fights));
    };
    ASSERT_TRUE(Start(
        Section("INIT",
                "#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)\n#INV.PUTPL(_CUP, _OBJECTS)\n#INV.PUTPL(_CRATE, _OBJECTS)") +
        Section("EVENTS",
                Event("PICK_CAD", 1, "ITEM (40, _OBJECTS)\n" + Item("PRIMTRIG", "DIST 300\nENTITE _PARTNER")) +
                    Event("DIALOG", 2, "ENTITE _PARTNER\n" + Item("FIN", "ID 1\nTALK (1, 2)\nFIGHT 3")) +
                    Event("FIGHT", 3, "LIST (_CUP, _CUP, 4) (_CRATE, _CRATE, 5)")) +
        Section("COMBATS", combat(4, /*dead=*/0) + combat(5, /*dead=*/1)) +
        Section("LOOP", Block("ONFIGHT 4", Note(4)) + Block("ONFIGHT 5", Note(5)) + Block("ONEVENT 1", Note(1)))));
    Run(2.0);
    PressAction();
    ASSERT_TRUE(RunUntil([&] {
        Engine().input.returnKey = Engine().CurrentLine() == 1;
        return Engine().IsFightOffered();
    }));
    Engine().input.fightButton = true;
    ASSERT_TRUE(RunUntil([&] { return Engine().IsFightChoiceOpen(); }, 1.0));
    Select({figure::kCrate, 0});
    ASSERT_TRUE(RunUntil([&] { return Var("notes") != 0; }));
    EXPECT_EQ(TakeNotes(), 5);

    StandBefore(figure::kPartner);
    Hold(Key::up);
    EXPECT_TRUE(RunUntil([&] { return Objects().EntityListHas(figure::kHero, figure::kPartner); }));
    Hold(Key::up, false);
    EXPECT_TRUE(RunUntil([&] { return Var("notes") == 1; }));
    EXPECT_EQ(Value("@INV.OWNPL(40, _OBJECTS)"), 1);
    EXPECT_FALSE(IsLocked());
}

TEST_F(ScriptedEvents, APermanentHandlerTakesTheCompletionsOneByOne) {
    ASSERT_TRUE(
        Start(Section("EVENTS", Event("ACTION", 1, "ACTION 1\nPERSIST 1")) +
              Section("LOOP", Block("IF $a = 1", Block("ONEVENT 1", Note(1)) + Block("ONEVENT 1 PERM", Note(2)) +
                                                     Block("ONEVENT 9", Note(3)) + Block("ONFIGHT 9", Note(3))))));
    for (int times = 0; times < 3; ++times) {
        PressAction();
        Run(1.0);
    }
    Do("#EVT.DISABLE(1)");
    PressAction();
    Run(1.0);
    Do("SET $a, 1");
    for (const int notes : {12, 2, 2, 0}) {
        Step();
        EXPECT_EQ(TakeNotes(), notes);
    }
    Do("#EVT.ENABLE(1)");
    PressAction();
    Run(1.0);
    EXPECT_EQ(TakeNotes(), 2);
}

TEST_F(ScriptedEvents, AGroupTellsWhichOfItsEventsHappened) {
    for (const std::string kind : {"GIVE", "USE"}) {
        SCOPED_TRACE(kind);
        const auto sub = [&](int id, const char* object) {
            return Item(kind, FormatText("ID %d\nITEM (%s, _OBJECTS)\nANIM 18 \"give 1 - pause\"", id, object));
        };
        ASSERT_TRUE(Start(Section("INIT", "#INV.PUTPL(_CUP, _OBJECTS)\n#INV.PUTPL(_CRATE, _OBJECTS)") +
                          Section("EVENTS", Event(kind + "M", 4, "PERSIST 1\n" + sub(1, "_CUP") + sub(2, "_CRATE")))));
        const auto offer = [&](int32_t object) {
            Select({object, 0});
            Run(2.0);
            return Value("@EVT.SUBSEL(4)");
        };
        Do("#EVT.DISABLESUB(4, 1)");
        EXPECT_EQ(offer(figure::kCrate), 2);
        EXPECT_EQ(offer(figure::kCup), 2);
        Do("#EVT.ENABLESUB(4, 1)");
        EXPECT_EQ(offer(figure::kCup), 1);
    }
    EXPECT_EQ(Value("@EVT.SUBSEL(99)"), kNone);
}

TEST_F(ScriptedEvents, ThePlayerIsFreeWhateverInterruptsAnEventOrATalk) {
    const std::string explore = Event("EXPLORE", 1, "ACTION 1");
    const std::string talk = Event("DIALOG", 1, "ENTITE _PARTNER\n" + Item("STAND", "ID 1\nTALK (1, 2)"));
    WriteQuestHeader(0, /*chapters=*/2);
    WriteChapter(0, 2, "");
    for (const std::string& event : {explore, talk}) {
        for (const char* interruption : {"#EVT.DISABLE(1)", "#INT.GOZI(_OTHER_AREA, _ENTRY)", "ENDC"}) {
            SCOPED_TRACE(event + interruption);
            ASSERT_TRUE(Start(Section("INIT", "#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 0)") + Section("EVENTS", event) +
                              Section("LOOP", Block("IF $a = 1", "SET $a, 0\n" + std::string(interruption)))));
            Run(1.0);
            PressAction();
            Steps(2);
            EXPECT_TRUE(IsLocked());
            Do("SET $a, 1");
            Run(3.0);
            EXPECT_FALSE(IsLocked() || Engine().IsBusy());
        }
    }
}

}  // namespace
