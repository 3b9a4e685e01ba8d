#include "decor/decor_script.h"

#include "decor_fixture.h"
#include "support/damage.h"

namespace {

class DecorScript : public testing::Test {
protected:
    bool Parse(const std::string& text) {
        sandbox.Write("Q.sdc", text);
        return script.Parse();
    }

    plat::test::Sandbox sandbox;
    CDecorScript script{"Q.sdc"};
};

}  // namespace

TEST_F(DecorScript, KeepsSectionsEntriesAndLinesInOrder) {
    ASSERT_TRUE(
        Parse("// The lake.\r\nscript_decor\r\n"
              "Section Land\nid 2\n[def,1]\nregion \"Le lac\"\n"
              "[MOD, 7]\nIN 1 2 0  // the jetty\nIN 3 4 0\n[ mod , 3 ]\nACT 1 \"heron\" 2 \"\" 40\nSECTION END\n"
              "SECTION ZINTER\nID 2\nSECTION END"));
    EXPECT_EQ(TakeWarning(), kNoWarning);
    const DecorSection* lake = script.FindSection(DecorSectionKind::kLandscape, 2);
    ASSERT_TRUE(lake);
    EXPECT_STREQ(lake->Definition().FirstLine("REGION")->Text(0), "Le lac");
    ASSERT_EQ(lake->modules.size(), 2u);
    EXPECT_EQ(lake->modules[0].Number(), 7);
    ASSERT_EQ(lake->modules[0].Lines("IN").size(), 2u);
    EXPECT_EQ(lake->modules[0].Lines("IN")[1].Int(1), 4);
    EXPECT_TRUE(lake->modules[1].Lines("IN").empty());
    EXPECT_EQ(lake->modules[1].FirstLine("ACT")->Int(4), 40);
    EXPECT_FALSE(script.FindSection(DecorSectionKind::kInterior, 2)->Definition().FirstLine("REGION"));
    EXPECT_FALSE(script.FindSection(DecorSectionKind::kStart, 2));
}

TEST_F(DecorScript, WarnsOfABadLineAndGoesOn) {
    for (const char* bad : {"GATE 1", "IN 1 2", "FILE bare", "[mod]", "[mod, 2", "[hut, 2]", "[mod, -1]", "SECTION"}) {
        ASSERT_TRUE(Parse(
            FormatText("SCRIPT_DECOR\n\nSECTION LAND\nID 2\n[mod, 1]\n%s\n[mod, 1]\nIN 1 2 0\nSECTION END", bad)));
        EXPECT_EQ(TakeWarning(), "Q.sdc,\n\n[ligne 6]: Erreur de syntaxe.") << bad;
        const DecorSection* land = script.FindSection(DecorSectionKind::kLandscape, 2);
        ASSERT_EQ(land->modules.size(), 1u) << bad;
        EXPECT_EQ(land->modules[0].Lines("IN").size(), 1u) << bad;
    }
    for (const char* stray : {"IN 1 2 0", "[mod, 1]", "SECTION END", "SECTION SEA"}) {
        EXPECT_TRUE(Parse(std::string("SCRIPT_DECOR\n") + stray));
        EXPECT_EQ(TakeWarning(), "Q.sdc,\n\n[ligne 2]: Erreur de syntaxe.") << stray;
    }
}

TEST_F(DecorScript, RefusesAFileThatIsMissingForeignOrCutOff) {
    EXPECT_FALSE(script.Parse());
    EXPECT_FALSE(Parse(""));
    EXPECT_FALSE(Parse("SCRIPT_ENTITE\n"));
    EXPECT_FALSE(Parse("SCRIPT_DECOR\nSECTION LAND\nID 2\n"));
    EXPECT_EQ(TakeWarning(), "Q.sdc,\n\n[ligne 3]: Fin de fichier inattendue.");
}

TEST_F(DecorScript, OfAnotherFormIsNotCalledMissing) {
    CTestDecor decor(sandbox);
    EXPECT_FALSE(decor.LoadArea(0, true));
    EXPECT_EQ(TakeWarning(), kNoWarning);
    sandbox.Write("Q000.sdc", std::string("\0\1compiled", 10));
    EXPECT_FALSE(decor.LoadArea(0, true));
    EXPECT_NE(TakeWarning().find("in a form that the game does not read"), std::string::npos);
}

TEST_F(DecorScript, DamageEndsInAMessageAtWorst) {
    sandbox.Write("first/R.db", CModuleScene().Box(1, {}).Trigger(1, {}, {1, 1}).File());
    const std::string good =
        "SCRIPT_DECOR\nSECTION IN\n[def,1]\nAREA 0 1\nSECTION END\nSECTION LAND\nID 1\n[mod,1]\n"
        "FILE \"R\"\nIN 1 1 0\nPBOX 1 1 0\nTELEP 1 1 1 1\nOBJ 1 \"a\" 1 1\nSECTION END";
    const auto enters = [&](const std::string& text) {
        sandbox.Write("Q000.sdc", text);
        CTestDecor decor(sandbox);
        bool entered = false;
        ErrorOf([&] { entered = decor.LoadArea(0, true); });
        EXPECT_EQ(decor.GetFirstEntryBox() != nullptr, entered);
        return entered;
    };
    ASSERT_TRUE(enters(good));
    ForEachDamage(good, [&](const std::string& text) {
        const bool entered = enters(text);
        const bool passesSilently = TakeWarning() == kNoWarning && entered;
        EXPECT_FALSE(passesSilently && text.size() < good.size());
    });
}
