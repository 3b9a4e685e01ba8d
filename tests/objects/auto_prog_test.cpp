// Programs, as the reader makes them and the world runs them.
#include "objects/auto_prog.h"
#include "base/errors.h"
#include "entities/entite.h"
#include "objects/prog_auto_script.h"
#include "support/damage.h"
#include "support/near.h"
#include "support/test_world.h"

namespace {

using namespace figure;

constexpr int32_t kActor = DecorEntityId(EntityList::kLayerObjects, 1);

class Program : public WorldTest {
protected:
    // The actor stands on box 3.
    void StartWithFile(const std::string& text) {
        extras.yardLines = "ACT 1 \"stranger\" 3 \"role\" 100\n";
        sandbox.Write("Objets/Program/role.prg", text);
        StartInVillage();
    }
    // His pulse tells that it has ended.
    void Start(const std::string& lines) { StartWithFile("SCRIPT_PROG_AUTO\n" + lines + "\nPULSE 1\nEND\n"); }

    bool HasEnded() const { return Objects().GetEntityPulse(kActor); }

    double SecondsToEnd() {
        int frames = 0;
        RunUntil([&] { return ++frames, HasEnded(); }, 12.0);
        return (frames - 1) * frameSeconds;
    }
};

TEST_F(Program, WaitsAsLongAsItsInstructionsTake) {
    constexpr double kForEver = 12.0;
    const std::pair<const char*, double> cases[] = {
        {"EVENT \"Talk\"\nEVENT \"unknown\"\nTRACE 1\nSYNCGOTO\nSYNCTARGET\nTARGETBOX 1 1", 0},
        {"SYNCTIME 2", 2},
        {"SYNCTIME 1\nSYNCTIME 1", 2},
        {"EVENT \"pick1\"\nSYNCSTATE \"pick 1 - pause\"", 2 * kStateSeconds},
        {"LABEL \"a\"\nSYNCTIME 1\nLOOP \"A\" 2", 3},
        {"LABEL \"a\"\nLABEL \"b\"\nSYNCTIME 1\nLOOP \"b\" 1\nLOOP \"a\" 1", 4},
        {"TARGETOBJ 1 0\nSYNCTARGET", (90 - 20) / kTurnSpeed},
        {"LABEL \"a\"\nLOOP \"a\" 0", kForEver},
        {"SYNCSTATE \"no such state\"", kForEver},
        {"SYNCPULSE 1", kForEver},
    };
    for (const auto& [lines, seconds] : cases) {
        Start(lines);
        EXPECT_NEAR(SecondsToEnd(), seconds, 0.25) << lines;
    }
}

TEST_F(Program, LeadsItsEntityAbout) {
    Start("GOTOBOX 7 0\nSYNCPULSE 100001\nMOVETOBOX 21 0\nGOTOOBJ 1 0\nTARGETBOX 7 1");
    Run(10.0);
    EXPECT_TRUE(IsNear(PlaceOf(kActor), {8, 0, 0}, 1.1f));

    Objects().FindEntity(DecorEntityId(EntityList::kDecorObjects, 1))->pulse = true;
    Frame();
    EXPECT_TRUE(IsNear(PlaceOf(kActor), {20, 0, 0}, 0.1f));
    ASSERT_TRUE(RunUntil([&] { return HasEnded(); }));
    EXPECT_TRUE(IsNear(PlaceOf(kActor), PlaceOf(kHero), 1.2f));
    EXPECT_TRUE(IsNear(FacingOf(kActor), (CVector3(8, 0, 0) - PlaceOf(kActor)).Normalized(), 0.02f));
    int32_t module = 0;
    EXPECT_TRUE(Objects().GetEntityModule(kActor, module) && module == place::kYard);
}

TEST_F(Program, GoesWithItsEntity) {
    Start("SYNCSTATE \"pause\"");
    EXPECT_TRUE(Objects().RemoveEntity(EntityList::kLayerObjects, kActor));
    Run(2.0);
    EXPECT_FALSE(Objects().FindEntity(kActor));
}

TEST_F(Program, BadLinesAreFatal) {
    const std::string syntax = "Erreur de syntaxe\nou\nfin de fichier inattendue...";
    const std::pair<const char*, std::string> cases[] = {
        {"SCRIPT_DECOR\nEND\n", "Prog automate 'role':\n" + UnknownFormMessage("Objets\\Program\\role.prg")},
        {"SCRIPT_PROG_AUTO\n\nJUMP 1\nEND\n", "Prog automate 'role',\n\n[ligne 3]: " + syntax},
        {"SCRIPT_PROG_AUTO\nGOTOBOX 1\nEND\n", "Prog automate 'role',\n\n[ligne 2]: " + syntax},
        {"SCRIPT_PROG_AUTO\nSYNCTIME 1", "Prog automate 'role',\n\n[ligne 2]: " + syntax},
        {"SCRIPT_PROG_AUTO\nLOOP \"a\" 1\nLABEL \"a\"\nEND\n", "AutoProg: label 'a' pas défini..."},
    };
    for (const auto& [text, message] : cases) {
        try {
            StartWithFile(text);
            ADD_FAILURE() << "It took " << text;
        } catch (const std::domain_error& error) {
            EXPECT_EQ(error.what(), message);
        }
    }
}

TEST_F(Program, ADamagedOneRunsOrIsRefusedByName) {
    StartInVillage();
    const std::string good = "SCRIPT_PROG_AUTO\nLABEL \"a\"\nEVENT \"talk\"\nTARGETOBJ 1 1\nLOOP \"a\" 2\nEND\n";
    ForEachDamage(good, [this](const std::string& text) {
        sandbox.Write("role.prg", text);
        try {
            const auto program = ProgAutoScript("", "role").Parse(Objects(), *Objects().Player());
            for (int frame = 0; frame < 5; ++frame) {
                program->Run(frameSeconds);
            }
        } catch (const std::domain_error& error) {
            const std::string_view told = error.what();
            EXPECT_TRUE(told.starts_with("Prog automate 'role'") || told.starts_with("AutoProg: label")) << told;
        }
    });
}

}  // namespace
