#include <numbers>

#include "base/save_archive.h"
#include "stage.h"

namespace {

class EntitySave : public StageTest {
protected:
    ~EntitySave() override { g_SaveReader.reset(); }

    // The entity's block, as the file has it.
    std::string Save(CEntite& entity) {
        EXPECT_TRUE(CSaveArchive::OpenArchive("Saves\\", 1, 1, 'C', false));
        EXPECT_TRUE(entity.Save());
        EXPECT_TRUE(CSaveArchive::Close());
        const std::string text = files.Read("Saves/USER01/G01C.SAV");
        return text.substr(text.rfind('{'));
    }

    void Restore(CEntite& entity, const std::string& block) {
        files.Write("block.txt", block);
        g_SaveReader = std::make_unique<CTextFile>("block.txt");
        ASSERT_TRUE(g_SaveReader->Open());
        EXPECT_TRUE(CSaveArchive::ForEachBlock([&](const CStr&) {
            entity.Restore();
            return true;
        }));
    }
};

TEST_F(EntitySave, ARestoredEntitySavesTheSameAgain) {
    const auto hero = stage.Walker();
    const auto twin = stage.Walker();
    twin->id = hero->id;
    hero->animator.randomTransitions = false;
    hero->pulse = hero->effect.driven = true;
    hero->SetModule(2);
    hero->SetState("obs pick 1", true);
    hero->dead = true;
    for (int degrees = 0; degrees < 360; ++degrees) {
        const auto n = static_cast<float>(degrees);
        hero->SetPlacement({{{0, 1, 0}, n * std::numbers::pi_v<float> / 180}, {n * 0.3331f, -0.25f, n * -0.017f}},
                           true);
        const std::string saved = Save(*hero);
        Restore(*twin, saved);
        ASSERT_EQ(Save(*twin), saved);
        ASSERT_TRUE(IsNear(FeetOf(*twin), FeetOf(*hero), 1.1e-3f));
        ASSERT_TRUE(IsNear(HeadingOf(*twin), HeadingOf(*hero), 4e-3f));
    }
}

// Or a place that the player had just entered would be entered once more.
TEST_F(EntitySave, WhoeverIsInMidStrideIsWhereHeWas) {
    const auto hero = stage.Walker();
    const auto twin = stage.Walker();
    hero->SetState(kLeftStep, true);
    stage.Play({hero.get()}, 0.25, AutoEvent::walk);
    Restore(*twin, Save(*hero));
    EXPECT_TRUE(IsNear(FeetOf(*twin), FeetOf(*hero), 2e-3f));
    EXPECT_LT(FeetOf(*twin).z, -0.2f);
}

TEST_F(EntitySave, OnlyAHandAndTheLocksOfScriptsAreWritten) {
    const auto hero = stage.Walker();
    const auto cup = stage.Object("cup");
    const auto valueOf = [&](const char* key) {
        const std::string block = Save(*cup);
        const size_t start = block.find(key);
        return start == std::string::npos ? "" : block.substr(start, block.find_first_of("\r\n", start) - start);
    };
    cup->locks.Change(true, true);
    cup->locks.Change(true, false);
    EXPECT_TRUE(valueOf("Lock").ends_with("1"));
    cup->locks.byScripts = -1;  // an UNLOCK too many
    EXPECT_TRUE(valueOf("Lock").ends_with("\t0")) << valueOf("Lock");
    EXPECT_EQ(valueOf("AState"), "");

    hero->cargo.AttachToFrame(*cup, "mainD");
    EXPECT_EQ(valueOf("Parent"), "");
    hero->cargo.PutInHand(*cup, Hand::kTorso);
    EXPECT_TRUE(valueOf("Parent").ends_with("1 2")) << valueOf("Parent");
}

TEST_F(EntitySave, MissingAndSenselessKeysDoNoHarm) {
    const auto hero = stage.Walker();
    hero->pulse = true;
    Restore(*hero, "{\nClass \"Entite\"\nTrans 1500 -250 -25000\nOrient 0 0 0 0\nAState \"unknown\"\n}\n");
    EXPECT_TRUE(hero->pulse);
    EXPECT_TRUE(IsNear(FeetOf(*hero), {1.5f, -0.25f, -25}));

    // He has not come there through the wall.
    stage.Play({hero.get()}, 0.1);
    EXPECT_TRUE(IsNear(FeetOf(*hero), {1.5f, 0, -25}, 1e-3f));
}

}  // namespace
