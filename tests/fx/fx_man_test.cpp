// Effects in the real world, through the object manager.
#include <stdexcept>

#include "entities/entite.h"
#include "framework/callback_node.h"
#include "fx/fx_perso.h"
#include "sample/writers/wav_writer.h"
#include "support/effect_files.h"
#include "support/sound_fixture.h"
#include "support/test_world.h"

namespace {

constexpr int32_t kOnce = 1, kForEver = 2, kBlush = 3, kPair = 4, kOther = 5, kOnceMore = 9;
constexpr double kAtTheEnd = -1;

class Effects : public WorldTest {
protected:
    Effects() {
        extras.entitySections = EffectSection();
        WriteFiles();
        WriteFreeEffect(sandbox, kOnce, "glow(30);");
        WriteFreeEffect(sandbox, kForEver, "loop() glow(30);");
        sandbox.Write("Objets/Effets/fx3.eff",
                      "\xEF\xBB\xBF"
                      "EFFET : PERSO fx3");  // from an editor with habits
        WriteGlowScript(sandbox, kBlush, "variable", "main { glow(30); }");
        WriteFreeEffect(sandbox, kPair, "glow(30); x_twin;");
        sandbox.Write("Objets/Effets/fx4.eff", "EFFET : AUTONOME\ncrate first fx4\ncrate x_twin fx1");
        StartInVillage();
    }

    void Light(int32_t effect) {
        ASSERT_TRUE(Objects().LoadFXOnBox(effect, 9, place::kVillage) && Objects().StartFX(effect));
    }
    std::vector<CEntite*> Seen() const { return Objects().VisibleFXObjects(kAnyModule); }
    const EffectTables& HerosTables() const { return Objects().FindEntity(figure::kHero)->effect; }

    void Await(int32_t effect, double delay, int& calls, bool keep = false) {
        auto waiter = std::make_unique<CFXWaiter>(100, effect, delay, [&calls] { ++calls; });
        waiter->keep = keep;
        ASSERT_TRUE(Objects().AddFXWaiter(std::move(waiter)));
    }
};

}  // namespace

TEST_F(Effects, PlayOnceAndTellTheirWaitersInTime) {
    Light(kOnce);
    int half = 0, end = 0, kept = 0, takenBack = 0;
    Await(kOnce, 0.2, takenBack);
    Await(kOnce, 0.5, half);
    Await(kOnce, kAtTheEnd, end);
    Await(kOnce, kAtTheEnd, kept, true);
    EXPECT_TRUE(Objects().RemoveFXWaiter(100, kOnce));
    Run(0.4);
    EXPECT_EQ(half + end + kept, 0);
    ASSERT_EQ(Seen().size(), 1u);
    EXPECT_EQ(Seen()[0]->effect.materials[1].flags, kMaterialNeutral | kMaterialAdd);
    Run(0.2);
    EXPECT_TRUE(half == 1 && end == 0 && !Objects().IsFXFinished(kOnce));
    Run(0.6);
    EXPECT_TRUE(end == 1 && kept == 1 && Objects().IsFXFinished(kOnce) && Seen().empty());

    Objects().StartFX(kOnce);
    Run(1.2);
    EXPECT_TRUE(half == 1 && end == 1 && kept == 2 && takenBack == 0);
}

TEST_F(Effects, ShareADefinitionUntilTheLastIsUnloaded) {
    Light(kOnce);
    Light(kOnceMore);
    EXPECT_FALSE(Objects().LoadFXOnBox(kOnce, 9, place::kVillage)) << "it has an instance";
    EXPECT_FALSE(Objects().LoadFXOnBox(kOther, 9, place::kVillage)) << "it has no file";
    EXPECT_TRUE(Objects().UnloadFX(kOnce));
    EXPECT_TRUE(Objects().IsFXFinished(kOnce));
    EXPECT_EQ(Seen().size(), 1u);
    EXPECT_TRUE(Objects().UnloadFX(kOnceMore));
    EXPECT_FALSE(Objects().IsFXFinished(kOnce) || Objects().StartFX(kOnce) || Objects().UnloadFX(kOnce));
}

TEST_F(Effects, OneObjectStartsAnotherAtEveryStart) {
    ASSERT_TRUE(Objects().LoadFXOnBox(kPair, 9, place::kVillage));
    for (int round = 0; round < 2; ++round) {
        Objects().StartFX(kPair);
        Run(0.5);
        EXPECT_STREQ(Seen().at(0)->name, "first_4");
        Run(1.0);
        EXPECT_STREQ(Seen().at(0)->name, "x_twin_4");
        Run(1.0);
        EXPECT_TRUE(Seen().empty());
    }
}

TEST_F(Effects, BeginAgainWithAllTheirObjectsWhileOneOfThemPlays) {
    Objects().LoadFXOnBox(kPair, 9, place::kVillage);
    Objects().StartFX(kPair);
    Run(1.5);
    Objects().StartFX(kPair);
    Run(0.8);
    EXPECT_EQ(Seen().size(), 2u) << "the called one had half a second left";
    Run(0.8);
    ASSERT_EQ(Seen().size(), 1u) << "it is called again";
    EXPECT_STREQ(Seen()[0]->name, "x_twin_4");
}

TEST_F(Effects, OnACharacterPlayOnForHours) {
    WriteGlowScript(sandbox, kBlush, "variable", "main { loop(3) parallelEffects { Frame 0 : { glow(30); } }; }");
    CFXPerso effect(*Objects().FindEntity(figure::kHero), "Objets/Effets/", "fx3");
    effect.Start();
    effect.Update(0x10000 / 30);  // the last second whose frames fit into 16 bits
    for (const bool isOver : {false, true}) {
        EXPECT_EQ(effect.IsFinished(), isOver);
        for (int frame = 0; frame < 30; ++frame) {
            effect.Update(0.1);
        }
    }
}

TEST_F(Effects, OnACharacterPauseAndGiveHisLookBack) {
    ASSERT_TRUE(Objects().LoadFXOnEntity(kBlush, figure::kHero) && Objects().StartFX(kBlush));
    Run(0.5);
    Objects().PauseFX(kBlush);
    Run(2.0);
    EXPECT_TRUE(HerosTables().driven && HerosTables().materials[0].flags == (kMaterialNeutral | kMaterialTranslucent));
    Objects().ResumeFX(kBlush);
    Run(0.6);
    EXPECT_TRUE(Objects().IsFXFinished(kBlush) && !HerosTables().driven);

    Objects().StartFX(kBlush);
    Objects().StopFX(kBlush);
    EXPECT_FALSE(Objects().IsFXFinished(kBlush) || HerosTables().driven);
}

TEST_F(Effects, WithAnAnimatedModelKeepTimeByItsFrames) {
    // Rounds of 20 frames. The twin is due in the third, and the glow's own rate counts for nothing.
    sandbox.Write("Objets/Effets/walker.db", WalkerAnimationFile(20, 0));
    sandbox.Write("Objets/Effets/fx5.eff", "EFFET : AUTONOME\nwalker first fx5\ncrate x_twin fx2");
    WriteGlowScript(sandbox, kOther, "additive",
                    "main : parts corps { parallelEffects { Frame 0 : { loop() glow(1); } Frame 50 : { x_twin; } }; }");
    for (int round = 0; round < 2; ++round) {
        SCOPED_TRACE(round);
        ASSERT_TRUE(Objects().LoadFXOnBox(kOther, 9, place::kVillage) && Objects().StartFX(kOther));
        Run(1.0);
        if (round == 1) {
            Objects().PauseFX(kOther);
            Run(3.0);
            Objects().ResumeFX(kOther);
        }
        Run(18.0 / 30);
        EXPECT_EQ(Seen().size(), 1u);
        Run(4.0 / 30);
        EXPECT_EQ(Seen().size(), 2u);
        Objects().UnloadFX(kOther);
    }
}

TEST_F(Effects, EndAlsoWhenARoundIsAsLongAsAFrameOfTheGame) {
    sandbox.Write("Objets/Effets/walker.db", WalkerAnimationFile(3, 0));
    sandbox.Write("Objets/Effets/fx5.eff", "EFFET : AUTONOME\nwalker first fx5");
    WriteGlowScript(sandbox, kOther, "additive", "main : parts corps { glow(30); }");
    frameSeconds = 0.1;
    Light(kOther);
    Run(5 * frameSeconds);
    EXPECT_TRUE(Objects().IsFXFinished(kOther));
}

class EffectSounds : public Effects {
protected:
    EffectSounds() {
        constexpr int kRate = 22050;
        plat::test::PullSound(0);
        EXPECT_TRUE(InitSound(3, 30, 1) && SelectSoundDevice(AnyWindow(), 0, true));
        sandbox.Write("Objets/Effets/Sound/hiss.wav", WriteWav(MakeTone(kRate / 2, 50), kRate, 1));
        sandbox.Write("Objets/Effets/fx1.eff", "EFFET : AUTONOME\ncrate box fx1 none hiss 100 0");
        sandbox.Write("Objets/Effets/fx2.eff", "EFFET : AUTONOME\ncrate box fx2 none hiss 100 1");
        StartInVillage();
    }
    ~EffectSounds() override {
        world.reset();
        ShutdownSound();
    }

    static bool IsHeard() { return Listen().left > 100; }
};

TEST_F(EffectSounds, OneThatLoopsStartsPausesAndStopsWithItsEffect) {
    ASSERT_TRUE(Objects().LoadFXOnBox(kForEver, 9, place::kVillage));
    EXPECT_FALSE(IsHeard());
    const struct {
        bool (CObjMan::*operation)(int32_t);
        bool heard;
    } steps[] = {{&CObjMan::StartFX, true},  {&CObjMan::PauseFX, false}, {&CObjMan::ResumeFX, true},
                 {&CObjMan::PauseFX, false}, {&CObjMan::StopFX, false},  {&CObjMan::ResumeFX, false},
                 {&CObjMan::StartFX, true},  {&CObjMan::StartFX, true},  {&CObjMan::StopFX, false},
                 {&CObjMan::StartFX, true},  {&CObjMan::UnloadFX, false}};
    for (const auto& step : steps) {
        EXPECT_TRUE((Objects().*step.operation)(kForEver));
        Frame();
        plat::test::PullSound(kHeardRate);
        EXPECT_EQ(IsHeard(), step.heard) << "step " << &step - steps;
    }
}

TEST_F(EffectSounds, AnotherIsHeardOnceAndToItsEnd) {
    Light(kOnce);
    Run(1.2);
    EXPECT_TRUE(Objects().IsFXFinished(kOnce) && IsHeard());
    plat::test::PullSound(kHeardRate);
    Objects().PauseFX(kOnce);
    Objects().ResumeFX(kOnce);
    EXPECT_FALSE(IsHeard());
}

TEST_F(Effects, FollowTheHandAndOutliveTheirCarrier) {
    ASSERT_TRUE(Objects().PlaceCharacter(figure::kPartner, 3, place::kVillage));
    ASSERT_TRUE(Objects().LoadFXOnEntityFrame(kForEver, figure::kPartner, "mainD", true) &&
                Objects().StartFX(kForEver));
    ASSERT_TRUE(Objects().LoadFXOnEntity(kBlush, figure::kPartner) && Objects().StartFX(kBlush));
    Objects().PutEntityOnBox(figure::kPartner, 4, true);
    Frame();
    const CVector3 hand = Objects().FindEntity(figure::kPartner)->body.FindFrame("mainD")->World().position;
    EXPECT_NEAR((Seen().at(0)->GetPlacement().position - hand).LengthSquared(), 0, 1e-6);

    int end = 0;
    Await(kBlush, kAtTheEnd, end);
    ASSERT_TRUE(Objects().RemoveEntity(EntityList::kCharacters, figure::kPartner));
    Frame();
    EXPECT_EQ(end, 1);
    Objects().RequestExitToZI(place::kHall, 1, false);
    Run(0.2);
    EXPECT_TRUE(Seen().empty()) << "it stays in the village";
    ASSERT_TRUE(Objects().LinkFX(kForEver, figure::kHero, "mainG", true));
    EXPECT_EQ(Seen().size(), 1u);
}

TEST_F(Effects, ThatHavePlayedAreFinishedAfterARestore) {
    const auto load = [this] {
        for (const int32_t effect : {kOnce, kOnceMore, kForEver, kPair}) {
            ASSERT_TRUE(Objects().LoadFXOnBox(effect, 9, place::kVillage));
        }
    };
    load();
    for (const int32_t effect : {kOnceMore, kForEver, kPair}) {
        Objects().StartFX(effect);
    }
    const std::string saved = WriteSave([this] { return world->Save(); });
    StartInVillage();
    load();
    ASSERT_TRUE(ReadSave([this] { return world->Restore(); }));
    EXPECT_TRUE(Objects().IsFXFinished(kOnceMore) && Objects().IsFXFinished(kPair));
    EXPECT_FALSE(Objects().IsFXFinished(kOnce) || Objects().IsFXFinished(kForEver));
    EXPECT_EQ(WriteSave([this] { return world->Save(); }), saved);
}

TEST_F(Effects, WithWrongFilesSayWhatIsWrong) {
    const struct {
        const char* definition;
        const char* main;
        const char* message;
        bool fatal;
    } cases[] = {
        {"AUTONOME crate a missing", "", "missing.ses Fichier script introuvable", false},
        {"AUTONOME nothing a fx5", "", "nothing", false},
        {"AUTONOME crate a fx5", "main : parts lid { glow(30); }", "La frame lid n'existe pas dans l'objet a_5", true},
        {"AUTONOME crate a fx5", "main : parts planks { x_b; }", "Objet x_b inconnu", true},
        {"AUTONOME crate a fx5", "main : parts planks { glow(30", "", false},
        {"PERSO fx5", "main { glow(30", "Script : fx5 invalide", true},
        {"PERSO fx5", "main : parts a, b, c, d { glow(30); }", "", false},
        {"PERSO", "", "", false},
        {"OTHER crate a fx5", "", "", false}};
    for (const auto& c : cases) {
        sandbox.Write("Objets/Effets/fx5.eff", std::string("EFFET : ") + c.definition);
        WriteGlowScript(sandbox, kOther, "additive", c.main);
        if (c.fatal) {
            EXPECT_THROW(Objects().LoadFXOnEntity(kOther, figure::kHero), std::domain_error);
        } else {
            EXPECT_TRUE(Objects().LoadFXOnEntity(kOther, figure::kHero) && Objects().StartFX(kOther));
            Run(0.2);
        }
        const std::string warnings = TakeWarnings();
        EXPECT_TRUE(*c.message ? warnings.find(c.message) != std::string::npos : warnings.empty())
            << c.definition << warnings;
        Objects().UnloadFX(kOther);
    }
}
