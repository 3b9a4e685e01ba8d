// Whatever is wrong with the files, the player gets a message or the world a refusal: never a crash, never a hang.
#include <filesystem>

#include "support/test_world.h"

namespace {

using namespace figure;
using namespace place;

constexpr const char* kProgram = R"(SCRIPT_PROG_AUTO
LABEL "again"
EVENT "talk"
SYNCSTATE "parle"
GOTOBOX 4 0
LOOP "again" 0
END
)";

class BadData : public WorldTest {
protected:
    BadData() {
        extras.yardLines = "ACT 1 \"stranger\" 3 \"role\" 100\n";
        WriteFiles();
        sandbox.Write("Objets/Program/role.prg", kProgram);
    }

    // A short game that touches every file. Gives what the player was told, and where it had to stop.
    std::string Play() {
        std::string end;
        try {
            world = std::make_unique<CEng>(setup);
            end = !world->Init3D() ? "no database" : !world->GotoArea(0, true) ? "no area" : PlayInVillage();
        } catch (const std::exception& error) {
            end = std::string("fatal: ") + error.what();
        }
        return TakeWarnings() + end;
    }

    std::string PlayInVillage() {
        const bool hasHero = Objects().PlaceCharacter(kHero, 8, kVillage);
        world->doorCheckPending = true;
        frameSeconds = 0.1;
        Run(1.5);
        return hasHero ? "" : "no hero";
    }

    std::string PlayWith(const std::string& file, const std::optional<std::string>& content) {
        const std::string good = sandbox.Read(file);
        std::filesystem::remove(file);
        if (content) {
            sandbox.Write(file, *content);
        }
        std::string told = Play();
        sandbox.Write(file, good);
        return told;
    }
};

testing::AssertionResult Tells(const std::string& told, std::initializer_list<const char*> parts) {
    for (const char* part : parts) {
        if (told.find(part) == std::string::npos) {
            return testing::AssertionFailure() << "There is no \"" << part << "\" in \"" << told << "\".";
        }
    }
    return testing::AssertionSuccess();
}

TEST_F(BadData, MissingFilesAreNamed) {
    ASSERT_EQ(Play(), "");
    const auto without = [&](const char* file) { return PlayWith(file, std::nullopt); };
    EXPECT_TRUE(Tells(without("Objets/Entite.cfg"), {"no database"}));
    EXPECT_TRUE(Tells(without("Objets/Events.cfg"), {"Objets\\Events.cfg"}));
    EXPECT_TRUE(Tells(without("Objets/Mesh/walker.db"), {"Mesh\\walker.db", "no hero"}));
    EXPECT_TRUE(Tells(without("Objets/Mesh/door.db"), {"Mesh\\door.db"}));
    EXPECT_TRUE(Tells(without("Objets/Anim/step.db"), {"chargement anim \"step\"", "no hero"}));
    EXPECT_TRUE(Tells(without("Objets/Auto/player.aut"), {"player.aut:\nFile not found...", "no hero"}));
    EXPECT_TRUE(Tells(without("Objets/Program/role.prg"), {"Program\\role.prg"}));
    EXPECT_EQ(without("Objets/Texture/cloth.tga"), "");
    EXPECT_TRUE(Tells(without("Decor/Q000.sdc"), {"no area"}));
    EXPECT_TRUE(Tells(without("Decor/Modules/LANE.db"), {"LANE"}));
    EXPECT_TRUE(Tells(without("Warps/YARD02.vxm"), {"fatal: ", "YARD02"}));
}

TEST_F(BadData, AWrongLineIsNamedWithItsFileAndNumber) {
    const auto withThirdLine = [&](const char* file) {
        std::string text = sandbox.Read(file);
        return PlayWith(file, text.insert(text.find('\n', text.find('\n') + 1) + 1, "nonsense\n"));
    };
    EXPECT_TRUE(Tells(withThirdLine("Objets/Entite.cfg"), {"Entite.cfg,\n\n[ligne 3]: ", "no database"}));
    EXPECT_EQ(withThirdLine("Objets/Events.cfg"), "Objets\\Events.cfg,\n\n[ligne 3]: Erreur de syntaxe.\n");
    EXPECT_EQ(withThirdLine("Decor/Q000.sdc"), "Decor\\Q000.sdc,\n\n[ligne 3]: Erreur de syntaxe.\n");
    EXPECT_TRUE(Tells(withThirdLine("Objets/Auto/door.aut"), {"door.aut:\nErreur de syntaxe ligne #3..."}));
    EXPECT_TRUE(Tells(withThirdLine("Objets/Program/role.prg"), {"fatal: Prog automate 'role',\n\n[ligne 3]: "}));
}

TEST_F(BadData, WhatTheDatabaseOrTheDecorLacksIsNamedAndLeftOut) {
    extras.yardLines = "DOOR 2 \"gate\" 3 1 0 0 0\n";
    extras.entitySections =
        "SECTION OBJET\n[20, \"ghost\"]\nModele 99\nSECTION END\nSECTION EFFET\n[7, \"fire\"]\nSECTION END\n";
    WriteFiles();
    StartInVillage();
    EXPECT_TRUE(Tells(TakeWarnings(), {"FX #7", "ObjMan: entit\xE9 'gate' (porte #2)\npas d\xE9"}));
    EXPECT_FALSE(Objects().SetDoorFlag(2, true) || Objects().LoadFXFloat(7));

    EXPECT_FALSE(Objects().PlaceCharacter(77, 1, kVillage) || Objects().PlaceObject(20, 1) ||
                 Objects().PlaceObject(kCup, 88) || Objects().LoadFXOnBox(7, 88, kVillage) ||
                 Objects().LoadFXOnEntity(7, 77));
    EXPECT_TRUE(Tells(TakeWarnings(), {"#77\n", "'ghost'", "Objet #10 :\nboite de position #88 inexistante...",
                                       "FX #7 :\nboite de position #88", "e #77 inexistante..."}));
    EXPECT_FALSE(world->GotoAreaEntry(99));
    EXPECT_EQ(CurrentArea(), kVillage);
}

TEST_F(BadData, NobodyIsPlacedOutsideAnArea) {
    NewWorld();
    EXPECT_FALSE(Objects().PlaceCharacter(kHero, 3, kVillage));
    EXPECT_TRUE(Tells(TakeWarnings(), {"Perso #1 :\nboite de position #3 inexistante\net aucune autre boite valide"}));
}

class CutOffText : public BadData, public testing::WithParamInterface<const char*> {};

// The sanitizers and the time limit judge. Each reader's own test goes byte by byte; this one plays on what was read.
TEST_P(CutOffText, NeitherCrashesNorHangs) {
    constexpr size_t kCuts = 12;
    const std::string whole = sandbox.Read(GetParam());
    int complaints = 0;
    for (size_t cut = 0; cut < kCuts; ++cut) {
        complaints += !PlayWith(GetParam(), whole.substr(0, whole.size() * cut / kCuts)).empty();
    }
    EXPECT_GT(complaints, 0);
}

INSTANTIATE_TEST_SUITE_P(BadData, CutOffText,
                         testing::Values("Objets/Entite.cfg", "Objets/Events.cfg", "Objets/Auto/player.aut",
                                         "Objets/Program/role.prg", "Decor/Q000.sdc"));

}  // namespace
