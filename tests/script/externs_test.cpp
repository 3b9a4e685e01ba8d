// What the externals change in engine and world. EVT and DLG have tests of their own.
#include <map>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "script/externs/script_extern.h"
#include "script/scripted_game.h"
#include "support/sound_fixture.h"

namespace {

using namespace figure;

TEST(ExternTables, HoldEachNameOnce) {
    std::map<ExternKind, int> counts;
    for (const ExternDomain& domain : ScriptExterns()) {
        for (const CScriptExtern& external : domain.externs) {
            EXPECT_EQ(domain.Find(external.name, external.kind), &external) << domain.code << '.' << external.name;
            ++counts[external.kind];
        }
    }
    EXPECT_EQ(counts[ExternKind::kValue], 26);
    EXPECT_EQ(counts[ExternKind::kCommand], 208);
}

class Externs : public ScriptedGame {
protected:
    // A command, the command that undoes it, and how to see which of them came last.
    struct Pair {
        std::string on, off;
        std::function<bool()> isOn;
    };

    void SetUp() override {
        frameSeconds = 0.1;
        ASSERT_TRUE(Start(Section("INIT", "#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)")));
        Step();
    }

    std::function<bool()> Holds(const std::string& value) {
        return [this, value] { return Value(value) == 1; };
    }

    void Check(const std::vector<Pair>& pairs) {
        for (const Pair& pair : pairs) {
            for (const bool on : {true, false, true}) {
                Do(on ? pair.on : pair.off);
                EXPECT_EQ(pair.isOn(), on) << (on ? pair.on : pair.off);
            }
        }
    }

    const CEntite& Partner() { return *Objects().FindEntity(kPartner); }
    float Between(int32_t one, int32_t other) {
        const CVector3 way = PlaceOf(one) - PlaceOf(other);
        return std::hypot(way.x, way.z);
    }
};

TEST_F(Externs, NoneMindsAnIdThatNamesNothingOrAnArgumentOfTheWrongType) {
    for (const ExternDomain& domain : ScriptExterns()) {
        for (const CScriptExtern& external : domain.externs) {
            for (const char* argument : {"777", "\"text\"", "4294967295", "#"}) {
                std::string call = std::string(domain.code) + "." + external.name + "(";
                for (size_t i = 0; i < external.argumentCount; ++i) {
                    call += argument + std::string(", ");
                }
                // A destination that does not exist is a fatal error of the world's next step.
                if (!call.starts_with("INT.GO")) {
                    Do((external.kind == ExternKind::kValue ? "SET $a, @" : "#") + call + ")");
                }
            }
        }
        Step();
    }
    TakeWarnings();
}

TEST_F(Externs, SwitchACharacter) {
    Check({
        {"#OBJ.ENABLE(2)", "#OBJ.DISABLE(2)", [&] { return Objects().IsEntityActive(kPartner); }},
        {"#OBJ.ENABLE(2)", "#OBJ.DISABLE(2)", Holds("@OBJ.ACTIVE(2)")},
        {"#obj.show (2)", "#OBJ.HIDE( 2 )", [&] { return Partner().visible; }},
        {"#OBJ.ENABLECOLLIOBJ(2)", "#OBJ.DISABLECOLLIOBJ(2)", [&] { return Partner().collisions.withEntities; }},
        {"#OBJ.ENABLECOLLIDEC(2)", "#OBJ.DISABLECOLLIDEC(2)", [&] { return Partner().collisions.withDecor; }},
        {"#OBJ.ENABLECOLLIBOX(2)", "#OBJ.DISABLECOLLIBOX(2)", [&] { return Partner().collisions.isBox; }},
        {"#OBJ.LOCK(2)", "#OBJ.UNLOCK(2)", [&] { return Partner().locks.byScripts == 1; }},
        {"SUB $a, 1\n#OBJ.LOCK($a)", "#OBJ.UNLOCK($a)\nSET $a, 0", Holds("@OBJ.LOCKED(_HERO)")},
        {"#OBJ.AATARGET(2, 1)", "#OBJ.AATARGET(2, 3)",
         [&] { return Engine().FindPerso(kPartner)->Look().target == kHero; }},
        {"#OBJ.ENMAING(2, _CUP)", "#OBJ.SUPMAING(2)", Holds("@OBJ.ENMAING(2)")},
        {"#OBJ.ENMAIND(2, _CRATE)", "#OBJ.SUPMAIND(2)", Holds("@OBJ.ENMAIND(2)")},
        {"#OBJ.ENMAIND(2, _CRATE)", "#OBJ.SUPMAIND(2)", Holds("@OBJ.ENMAIN(_CRATE)")},
        {"#OBJ.LOADACCESS(12, 1)", "#OBJ.UNLOADACCESS(12)", [&] { return Objects().FindEntity(kDoor) != nullptr; }},
        {"#INT.CONTROL(2)", "#INT.CONTROL(1)", [&] { return world->GetPlayerId() == kPartner; }},
    });
}

TEST_F(Externs, LoadACharacter) {
    const struct {
        const char* command;
        const char* expected;  // left hand, right hand, active, visible, collides
    } cases[] = {
        {"#OBJ.LOAD(3, 3, _AREA, 2, 1, 0)", "00010"},
        {"#OBJ.LOADMAING(3, 3, _AREA, _CUP, 1, 0, 0)", "10100"},
        {"#OBJ.LOADMAIND(3, 3, _AREA, _CUP, 1, 0, 1)", "01101"},
        {"#OBJ.LOADMAINGD(3, 3, _AREA, _CUP, _CRATE, 1, 1, 0)", "11110"},
    };
    for (const auto& c : cases) {
        Do(c.command);
        const CEntite& entity = *Objects().FindEntity(kStranger);
        EXPECT_EQ(FormatText("%d%d%d%d%d", Objects().HasInHand(kStranger, kLeftHand),
                             Objects().HasInHand(kStranger, kRightHand), Objects().IsEntityActive(kStranger),
                             entity.visible, entity.collisions.withDecor),
                  c.expected);
        EXPECT_NEAR(PlaceOf(kStranger).x, 3, 0.01);
        Do("#OBJ.UNLOAD(3)");
        EXPECT_FALSE(Objects().FindEntity(kStranger));
    }
}

TEST_F(Externs, WhatAScriptLoadsEndsWithThatScript) {
    WriteQuestHeader(0, /*chapters=*/2, Section("INIT", "#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)"));
    WriteChapter(0, 2, "");
    ASSERT_TRUE(Start(Section("LOOP", "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)\n#OBJ.LOADACCESS(_CUP, 1)\nENDC")));
    EXPECT_EQ(Step(), RunResult::kNextChapter);
    EXPECT_TRUE(Objects().FindEntity(kPartner));
    EXPECT_FALSE(Objects().FindEntity(kStranger) || Objects().FindEntity(kCup));
}

TEST_F(Externs, MoveACharacter) {
    Do("#OBJ.DISABLECOLLIOBJ(_HERO)\n#OBJ.MOVETOOBJ(_HERO, _PARTNER)");
    EXPECT_LT(Between(kHero, kPartner), 0.01);

    // Position box 1, entry box 1 and the partner are all in one place.
    Do("#OBJ.MOVETOBOX(_PARTNER, 1)");
    for (const std::string goal : {"BOX", "IBOX", "OBJ"}) {
        const std::string walk = "#OBJ.MOVETOBOX(_HERO, 8)\n#OBJ.GOTO" + goal;
        const std::string id = goal == "OBJ" ? "_PARTNER" : "1";
        Do(walk + "(_HERO, " + id + ", 0)");
        Run(12.0);
        EXPECT_LT(Between(kHero, kPartner), 1.5) << goal;
        EXPECT_GT(FacingOf(kHero).z, 0.7) << goal;
        Do(walk + "NEAR(_HERO, " + id + ", 3000, 1)");
        Run(12.0);
        EXPECT_NEAR(Between(kHero, kPartner), 3.8, 0.8) << goal;
    }
}

TEST_F(Externs, KeepInventories) {
    Check({
        {"#INV.ADD(2, 7)", "#INV.DEL(2, 7)", Holds("@INV.EXIST(2, 7)")},
        {"#INV.PUT(2, 40, 7)", "#INV.REM(2, 40, 7)", Holds("@INV.OWN(2, 40, 7)")},
        {"#INV.ADD(_HERO, 8)", "#INV.DEL(_HERO, 8)", Holds("@INV.EXISTPL(8)")},
        {"#INV.PUTPL(41, 8)", "#INV.REMPL(41, 8)", Holds("@INV.OWNPL(41, 8)")},
    });
    Told() = {};
    Do("#INV.PUTPL(42, 8)\n#INV.PUTPLQ(43, 8)");
    EXPECT_EQ(Told().newItems, (std::vector<InventoryItem>{{42, 8}}));
}

TEST_F(Externs, SwitchTheDecor) {
    const auto link = [&](const std::string& domain, const std::string& what, std::function<bool()> isOn) {
        const std::string arguments = FormatText("(1, %d)", CurrentArea());
        return Pair{"#" + domain + ".ENABLE" + what + arguments, "#" + domain + ".DISABLE" + what + arguments, isOn};
    };
    Check({
        link("TRG", "SZ", [&] { return Decor().IsTriggerAEnabled(1); }),
        link("TRG", "SM", [&] { return Decor().IsTriggerBEnabled(1); }),
        link("TRG", "ST", [&] { return Decor().IsTriggerDEnabled(1); }),
        link("COL", "", [&] { return Decor().IsCollisionObjectEnabled(1); }),
        link("OBJ", "DECF", [&] { return Objects().GetEntityTypeFlag(1); }),
        {"#DOO.OPEN(1, _AREA, 1)", "#DOO.CLOSE(1, _AREA, 1)", [&] { return Objects().GetDoorFlag(1); }},
        {"#DOO.LOCK(1, _AREA)", "#DOO.UNLOCK(1, _AREA)", Holds("@DOO.LOCKED(1, _AREA)")},
    });
    EXPECT_EQ(Value("@DEC.AREAZI()"), 0);

    Do("#INT.GOZI(_OTHER_AREA, _ENTRY)");
    Step();
    EXPECT_EQ(Value("@DEC.AREAZI()"), 1);
    Check({link("TRG", "SL", [&] { return Decor().IsTriggerCEnabled(1); })});

    Do("#INT.GOLAND(3, 1)");
    Step();
    EXPECT_EQ(Value("@DEC.AREA()"), place::kMoor);
}

TEST_F(Externs, SteerTheCamera) {
    EXPECT_EQ(Value("@CAM.TRIGACTIVE(1)"), 1);
    EXPECT_EQ(Value("@CAM.TRIGACTIVE(2)"), 0);
    int32_t tracked = 0;
    Check({
        {"#CAM.FIX()", "#CAM.UNFIX()", Holds("@CAM.FIXED()")},
        {"#CAM.LOCK()", "#CAM.UNLOCK()", Holds("@CAM.LOCKED()")},
        {"#CAM.TRACK(1)", "#CAM.TRACK(2)", [&] { return world->GetTrackerTargetId(tracked) && tracked == kHero; }},
        {"#CAM.ENABLE(3)\n#CAM.FORCE(3, 1)", "#CAM.FORCE(1, 0)\n#CAM.DISABLE(3)\n#CAM.FORCE(3, 1)",
         Holds("@CAM.ACTIVE(3)")},
    });

    Do("#CAM.FORCE(1, 0)\n#CAM.UNLOCK()\n#CAM.DISABLETRIG(2)\n#OBJ.MOVETOBOX(_HERO, 8)");
    Steps(2);
    EXPECT_EQ(Value("@CAM.ACTIVE(2)"), 0);
    Do("#CAM.ENABLETRIG(2)");
    Steps(2);
    EXPECT_EQ(Value("@CAM.ACTIVE(2)"), 1);
}

TEST_F(Externs, PlayEffects) {
    const auto isLoaded = [&] { return Objects().HasFXInstance(story::kSpark); };
    const auto isRunning = [&] {
        Step();
        return RunningEffects() == 1;
    };
    Check({
        {"#VFX.LOADBOX(70, 9, _AREA, 1)", "#VFX.UNLOAD(70)", isLoaded},
        {"#VFX.START(70)", "#VFX.STOP(70)", isRunning},
        {"#VFX.PAUSE(70)", "#VFX.RESUME(70)", Holds("@VFX.PAUSED(70)")},
    });
    EXPECT_EQ(Value("@VFX.DONE(70)"), 0);

    const auto carried = [&] { return Partner().cargo.Carried().size(); };
    Do("#VFX.UNLOAD(70)\n#VFX.LOADFLOAT(70)");
    Check({{"#VFX.LINK(70, 2, \"mainD\")", "#VFX.UNLINK(70, 2)", [&] { return carried() == 1; }}});
    Do("#VFX.LOADLINK(71, 2, \"mainG\", 1)");
    EXPECT_EQ(carried(), 2u);

    Do("#OBJ.UNLOAD(2)");
    EXPECT_FALSE(isLoaded());
    Do("#VFX.LOAD(70, _HERO, 0)");
    EXPECT_TRUE(isLoaded());
}

class SoundExterns : public Externs {
protected:
    SoundExterns() {
        TurnSoundOn();
        sandbox.Write("Decor/Modules/Sound/bell.wav", sandbox.Read("Sound/bell.wav"));
        extras.yardLines = "ASND 4 0 100 1 1 \"bell\"\n";
    }
};

TEST_F(SoundExterns, PlaySounds) {
    const auto isHeard = [] { return Listen().left > 0; };
    Do("#SND.LOAD2D(\"bell\", 1)\n#SND.LOAD3D(\"bell\", 2, 4, _AREA)");
    Check({{"#SND.PLAY(1, 100, 1)", "#SND.STOP(1)", isHeard}});
    const int loud = Listen().left;
    Do("#SND.PLAY(1, 50, 1)");
    EXPECT_LT(Listen().left, loud);
    Do("#SND.UNLOAD(1)");
    EXPECT_FALSE(isHeard());
    Check({
        {"#SND.PLAY(2, 100, 0)", "#SND.STOP(2)", isHeard},
        {"#SND.ENABLEDEC(4, _AREA)", "#SND.DISABLEDEC(4, _AREA)", [&] { return Decor().IsDecorSoundEnabled(4); }},
    });
}

TEST_F(Externs, RunTimers) {
    const struct {
        const char* command;
        int active, paused, millisecondsASecondLater;
    } steps[] = {
        {"#TIM.ADD(3)", 0, 0, 0},     {"#TIM.START(3)", 1, 0, 1000}, {"#TIM.PAUSE(3)", 1, 1, 1000},
        {"#TIM.CONT(3)", 1, 0, 2000}, {"#TIM.STOP(3)", 0, 0, 2000},  {"#TIM.DEL(3)", 0, 0, 0},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.command);
        Do(step.command);
        plat::test::Advance(1.0);
        EXPECT_EQ(Value("@TIM.ACTIVE(3)"), step.active);
        EXPECT_EQ(Value("@TIM.PAUSE(3)"), step.paused);
        EXPECT_NEAR(Value("@TIM.VALUE(3)"), step.millisecondsASecondLater, 1);
    }
}

TEST_F(Externs, SpeakAndRecord) {
    Do("#NAR.COMMENT(12)");
    EXPECT_EQ(Value("@NAR.COMMENT()"), 0);
    Step();
    EXPECT_EQ(Value("@NAR.COMMENT()"), 1);
    EXPECT_EQ(Engine().CurrentLine(), 12);

    Do("#BDC.ENABLE(4)\n#BJE.ENABLE(9)\n#BJE.BASIC(1)\n#BJE.EVENT(2, 20)\n#BJE.SUBEVENT(3, 30, 31)\n"
       "#BJE.OPTION(4, 40, 41)\n#BJE.FIGHT(5, 50)\n#BJE.CTR(6, 60)");
    EXPECT_EQ(Told().docEntries, std::vector{4});
    std::string entries;
    for (const auto& [entry, info] : Told().gameEntries) {
        const auto shown = [](int32_t id) { return id == kNone ? std::string("-") : std::to_string(id); };
        entries += shown(entry) + ":" + shown(info.event) + "," + shown(info.sub) + (info.fight ? "F" : "") +
                   (info.controller ? "C " : " ");
    }
    EXPECT_EQ(entries, "1:-,- 2:20,- 3:30,31 4:40,41F 5:50,-F 6:60,-C ");
}

}  // namespace
