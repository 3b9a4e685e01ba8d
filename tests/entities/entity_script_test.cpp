#include "entities/entity_script.h"

#include "stage.h"
#include "support/damage.h"

namespace {

constexpr const char* kDatabase = R"(SCRIPT_ENTITE
SECTION CONFIG
[0, "Config"]
Mesh "Mesh\"  // folders end with a backslash
SECTION END
section perso
[ 425 , "Le Joueur" ]
ROTATION 180 -1 ignored
Type heros
Son 4 7 "pas" 80 50 1 1 "a - b" 1 0
Son 0 8 toux 100 100 0 0 "" 0 1
SECTION END
)";

class EntityDatabase : public testing::Test {
protected:
    bool Parse(const std::string& text) {
        files.Write("Entite.cfg", text);
        return database.Parse();
    }

    plat::test::Sandbox files;
    CEntityScript database{"Entite.cfg"};
};

TEST_F(EntityDatabase, EntriesAreFoundWithTheirLines) {
    ASSERT_TRUE(Parse(kDatabase));
    EXPECT_EQ(database.Folder(EntityKeyword::kMesh), "Mesh\\");
    EXPECT_EQ(database.Folder(EntityKeyword::kAnim), "");
    EXPECT_EQ(database.GetEntry(EntitySection::kObjet, 425), nullptr);
    const EntityScript* hero = database.GetEntry(EntitySection::kPerso, 425);
    ASSERT_NE(hero, nullptr);
    EXPECT_EQ(database.FindEntry(EntitySection::kPerso, "le joueur"), hero);
    EXPECT_EQ(hero->Text(EntityKeyword::kType), "heros");
    EXPECT_EQ(hero->Number(EntityKeyword::kRotation, 1), -1);
    EXPECT_EQ(hero->Number(EntityKeyword::kRayon), std::nullopt);

    CStr text = "Sound\\";
    EXPECT_TRUE(hero->GetString(EntityKeyword::kSon, text, 1, 2));
    EXPECT_FALSE(hero->GetString(EntityKeyword::kSon, text, 2, 2));
    EXPECT_STREQ(text.text, "Sound\\toux");

    const std::vector<EntitySoundDef> sounds = hero->Sounds();
    ASSERT_EQ(sounds.size(), 2u);
    const EntitySoundDef& step = sounds[0];
    EXPECT_EQ(std::tie(step.kind, step.id, step.file, step.volume, step.probability, step.interval, step.state),
              std::tuple(EntitySoundKind::kTransition, 7, "pas", 80, 50, 1, "a - b"));
    EXPECT_TRUE(step.enabled && step.onEnter && !step.loopMode);
    EXPECT_TRUE(!sounds[1].enabled && !sounds[1].onEnter && sounds[1].loopMode);
}

TEST_F(EntityDatabase, ABadLineIsToldWithItsNumber) {
    for (const std::string line : {"Colour 3", "Rotation 180", "Modele two", "Modele 99999999999", "Type \"open", "[2]",
                                   "[two, \"x\"]", "[2, \"x\"", "SECTION OBJET", "Son 5 1 a 1 1 1 1 b 1 1"}) {
        EXPECT_FALSE(Parse("SCRIPT_ENTITE\nSECTION PERSO\n\n[1, \"x\"]\n" + line + "\nSECTION END\n")) << line;
        EXPECT_EQ(TakeWarnings(), u"Entite.cfg,\n\n[ligne 5]: Erreur de syntaxe.") << line;
    }
    for (const std::string rest : {"[1, \"x\"]", "SECTION PERSO\nModele 1", "SECTION PEOPLE", "SECTION PERSO"}) {
        EXPECT_FALSE(Parse("SCRIPT_ENTITE\n" + rest)) << rest;
        EXPECT_NE(TakeWarnings(), u"") << rest;
    }
}

TEST_F(EntityDatabase, AFileOfAnotherKindOrNoneIsRefusedWithoutAWord) {
    EXPECT_FALSE(database.Parse());
    EXPECT_FALSE(Parse("SCRIPT_DECOR\n"));
    EXPECT_EQ(TakeWarnings(), u"");
}

TEST_F(EntityDatabase, ADamagedFileIsReadOrRefused) {
    ForEachDamage(std::string(kDatabase), [this](const std::string& text) {
        Parse(text);
        for (const EntityScript& entry : database.Entries(EntitySection::kPerso)) {
            EXPECT_LE(entry.Sounds().size(), 2u);
        }
    });
}

}  // namespace
