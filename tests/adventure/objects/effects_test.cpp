// Visual effects on boxes and on characters, and the scripts' sounds.
#include <functional>
#include <regex>

#include "entities/entite.h"
#include "support/sound_fixture.h"
#include "support/test_adventure.h"

namespace {

using namespace figure;
using namespace place;
using namespace story;

class Effects : public AdventureTest {
protected:
    Effects() { Begin(); }
};

TEST_F(Effects, OneOnABoxComesAndGoesWithItsAreaUntilItHasFinished) {
    EXPECT_TRUE(Engine().LoadFXOnBox(Scope::kChapter, kSpark, kHallBox, kHall, true));
    EXPECT_TRUE(Engine().StartFX(kSpark));
    EXPECT_FALSE(Objects().HasFXInstance(kSpark));

    for (int visit = 0; visit < 2; ++visit) {
        GoTo(kHall);
        EXPECT_EQ(RunningEffects(), 1);
        GoTo(kVillage);
        EXPECT_FALSE(Objects().HasFXInstance(kSpark));
    }

    GoTo(kHall);
    Run(kSparkSeconds + 0.5);
    ASSERT_TRUE(Objects().IsFXFinished(kSpark));
    GoTo(kVillage);
    GoTo(kHall);
    EXPECT_TRUE(Objects().HasFXInstance(kSpark));
    EXPECT_EQ(RunningEffects(), 0);
}

TEST_F(Effects, OneOnABoxIsPausedStoppedAndUnloaded) {
    ASSERT_TRUE(Engine().LoadFXOnBox(Scope::kChapter, kSpark, kFreeBox, kVillage, true));
    EXPECT_FALSE(Engine().LoadFXOnBox(Scope::kChapter, kSpark, kFreeBox, kVillage, true));
    EXPECT_TRUE(Engine().StartFX(kSpark) && Engine().PauseFX(kSpark));
    EXPECT_TRUE(Engine().IsFXPaused(kSpark));

    EXPECT_TRUE(Engine().ResumeFX(kSpark));
    EXPECT_FALSE(Engine().IsFXPaused(kSpark));
    EXPECT_EQ(RunningEffects(), 1);
    EXPECT_TRUE(Engine().StopFX(kSpark));
    EXPECT_EQ(RunningEffects(), 0);

    EXPECT_TRUE(Engine().UnloadFX(kSpark));
    EXPECT_FALSE(Objects().HasFXInstance(kSpark) || Engine().StartFX(kSpark) || Engine().UnloadFX(kSpark));
}

TEST_F(Effects, ThoseOfACharacterComeAndGoWithHim) {
    Engine().LoadPerso({Scope::kChapter, kPartner, kHall, kHallBox});
    EXPECT_TRUE(Engine().LoadFX(kOtherSpark, kPartner));
    EXPECT_TRUE(Engine().LoadFXOnPerso(kSpark, kPartner, "mainD", true));
    EXPECT_TRUE(Engine().StartFX(kSpark));
    EXPECT_FALSE(Engine().StopFX(kSpark)) << "out of reach";

    GoTo(kHall);
    EXPECT_TRUE(Objects().HasFXInstance(kOtherSpark));
    EXPECT_EQ(RunningEffects(), 1);
    Engine().DisablePerso(kPartner);
    Engine().EnablePerso(kPartner);
    EXPECT_EQ(RunningEffects(), 0);

    GoTo(kVillage);
    EXPECT_FALSE(Objects().HasFXInstance(kSpark) || Objects().HasFXInstance(kOtherSpark));
    GoTo(kHall);
    EXPECT_EQ(RunningEffects(), 0);
}

TEST_F(Effects, AFloatingOneGoesFromHandToHandAndKeepsItsScope) {
    Engine().LoadPerso({Scope::kChapter, kPartner, kHall, kHallBox});
    EXPECT_FALSE(Engine().LinkFX(kSpark, kHero, "mainD"));
    ASSERT_TRUE(Engine().LoadFloatFX(Scope::kQuest, kSpark));
    EXPECT_TRUE(Engine().LinkFX(kSpark, kHero, "mainD"));
    EXPECT_FALSE(Engine().LinkFX(kSpark, kPartner, "mainD"));
    EXPECT_TRUE(Engine().UnlinkFX(kSpark, kHero));
    EXPECT_TRUE(Engine().LinkFX(kSpark, kPartner, "mainD"));

    GoTo(kHall);
    EXPECT_TRUE(Engine().StartFX(kSpark));
    EXPECT_EQ(RunningEffects(), 1);

    EXPECT_TRUE(Engine().UnlinkFX(kSpark, kPartner));
    Engine().CloseChapter();
    EXPECT_TRUE(Objects().HasFXInstance(kSpark));
    Engine().CloseQuest();
    EXPECT_FALSE(Objects().HasFXInstance(kSpark));
}

// An endless effect, of which one id can burn in several areas.
class Flame : public AdventureTest {
protected:
    static constexpr int32_t kNobody = -1;
    static constexpr int32_t kABox = 0;

    Flame() {
        const std::string spark = sandbox.Read("Objets/Effets/spark.ses");
        sandbox.Write("Objets/Effets/spark.ses", std::regex_replace(spark, std::regex("glow\\(30\\)"), "loop() $&"));
        NewGame();
    }

    void Open() {
        Begin();
        Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kPartnerBox});
        Engine().LoadPerso({Scope::kChapter, kStranger, kHall, kHallBox});
    }
    void LightOnBox(int32_t area) {
        Engine().LoadFXOnBox(Scope::kChapter, kSpark, kFreeBox, area, true);
        LightIn(area);
    }
    void LightOn(int32_t id) {
        Engine().LoadFXOnPerso(kSpark, id, "mainD", true);
        LightIn(Engine().FindPerso(id)->area);
    }
    void LightIn(int32_t area) {
        GoTo(area);
        Engine().StartFX(kSpark);
        GoTo(kVillage);
    }
    // Who has the flame that is seen here.
    int32_t Bearer() const {
        const std::vector<CEntite*> flames = Objects().VisibleFXObjects(CurrentModule());
        const CEntite* holder = flames.empty() ? nullptr : flames.front()->cargo.Holder();
        return holder ? holder->id : flames.empty() ? kNobody : kABox;
    }
};

TEST_F(Flame, HangsOnOnePersonOrBoxOfAnAreaAndStaysWithWhomItIsElsewhere) {
    const struct {
        const char* name;
        std::function<void()> play;
        std::vector<int32_t> bearers;  // in the village, the hall, and the village again
    } cases[] = {
        {"from one to another",
         [this] {
             LightOn(kHero);
             Engine().LoadFXOnPerso(kSpark, kPartner, "mainG", true);
         },
         {kPartner, kNobody, kPartner}},
        {"from a box",
         [this] {
             LightOnBox(kVillage);
             Engine().LoadFXOnPerso(kSpark, kPartner, "mainG", true);
         },
         {kPartner, kNobody, kPartner}},
        {"not to a box",
         [this] {
             LightOn(kPartner);
             LightOnBox(kVillage);
         },
         {kPartner, kNobody, kPartner}},
        {"two boxes",
         [this] {
             LightOnBox(kVillage);
             LightOnBox(kHall);
         },
         {kABox, kABox, kABox}},
        {"two people",
         [this] {
             LightOn(kPartner);
             LightOn(kStranger);
         },
         {kPartner, kStranger, kPartner}},
        {"somebody and a box",
         [this] {
             LightOnBox(kVillage);
             LightOn(kStranger);
         },
         {kABox, kStranger, kABox}},
        {"a guest",
         [this] {
             LightOnBox(kHall);
             LightOn(kHero);
         },
         {kHero, kHero, kHero}},
        {"a guest of somebody who has one too",
         [this] {
             LightOn(kStranger);
             LightOn(kHero);
         },
         {kHero, kStranger, kHero}},
        {"another guest",
         [this] {
             LightOn(kPartner);
             LightOn(kStranger);
             GoTo(kHall);
             Engine().SetControlledPerso(kStranger);
             GoTo(kVillage);
         },
         {kPartner, kStranger, kPartner}},
    };
    for (const auto& c : cases) {
        for (const bool isLoaded : {false, true}) {
            SCOPED_TRACE(std::string(c.name) + (isLoaded ? ", after a load" : ""));
            Open();
            c.play();
            ASSERT_TRUE(!isLoaded || Restore(Save(), [this] { Open(); }));
            std::vector<int32_t> bearers = {Bearer()};
            for (const int32_t area : {kHall, kVillage}) {
                GoTo(area);
                bearers.push_back(Bearer());
            }
            EXPECT_EQ(bearers, c.bearers);
        }
    }
}

class Sounds : public AdventureTest {
protected:
    Sounds() {
        TurnSoundOn();
        Begin();
    }
};

TEST_F(Sounds, AFlatOnePlaysEverywhereUntilItsScopeEnds) {
    ASSERT_TRUE(Engine().LoadSound2D(Scope::kChapter, kBellSound, 1));
    EXPECT_TRUE(Engine().PlaySound(1, 100, true));
    const int loud = Listen().left;
    EXPECT_TRUE(Engine().StopSound(1));
    EXPECT_EQ(Listen().left, 0);

    Engine().PlaySound(1, 70, true);
    GoTo(kHall);
    EXPECT_GT(Listen().left, 0);
    EXPECT_LT(Listen().left, loud);

    Engine().CloseChapter();
    EXPECT_EQ(Listen().left, 0);
    EXPECT_FALSE(Engine().PlaySound(1, 100, true));
}

TEST_F(Sounds, OneOnABoxIsLoadedInItsAreaOnly) {
    ASSERT_TRUE(Engine().LoadSound3D(Scope::kGame, kBellSound, 1, kHallBox, kHall));
    EXPECT_FALSE(Engine().PlaySound(1, 100, true));

    GoTo(kHall);
    EXPECT_TRUE(Engine().PlaySound(1, 100, true));
    EXPECT_GT(Listen().left, 0);
    GoTo(kVillage);
    EXPECT_EQ(Listen().left, 0);

    GoTo(kHall);
    EXPECT_TRUE(Engine().PlaySound(1, 100, true));
    NewGame();
    EXPECT_EQ(Listen().left, 0);
}

TEST_F(Sounds, OfThoseThatTheChapterBeginsWithOnlyALoopIsHeardAfterALoad) {
    const std::string save = Save();
    for (const bool loops : {false, true}) {
        ASSERT_TRUE(Restore(save, [&] {
            Begin();
            Engine().LoadSound2D(Scope::kChapter, kBellSound, 1);
            Engine().PlaySound(1, 100, loops);
        }));
        EXPECT_EQ(Listen().left > 0, loops);
    }
}

TEST_F(Sounds, ThatOfAnEffectThatIsOverIsNotHeardAgainAfterALoad) {
    sandbox.Write("Objets/Effets/spark.eff", "EFFET : AUTONOME\ncup one spark cup bell 100 0\n");
    sandbox.Write("Objets/Effets/Sound/bell.wav", sandbox.Read("Sound/bell.wav"));
    NewGame();
    Begin();
    const auto load = [this] { Engine().LoadFXOnBox(Scope::kChapter, kSpark, kFreeBox, kVillage, true); };
    load();
    Engine().StartFX(kSpark);
    EXPECT_GT(Listen().left, 0);
    Run(kSparkSeconds + 0.5);
    ASSERT_TRUE(Restore(Save(), [&] {
        Begin();
        load();
    }));
    EXPECT_EQ(Listen().left, 0);
}

TEST_F(Sounds, OneThatIsMissingOrUnloadedDoesNotPlay) {
    EXPECT_FALSE(Engine().LoadSound2D(Scope::kChapter, "lost", 1));
    EXPECT_NE(TakeWarnings().find("lost"), std::string::npos);
    Engine().LoadSound2D(Scope::kChapter, kBellSound, 2);
    Engine().LoadSound3D(Scope::kChapter, kBellSound, 3, kFreeBox, kVillage);
    EXPECT_TRUE(Engine().UnloadSound(2) && Engine().UnloadSound(3));
    for (const int32_t id : {1, 2, 3}) {
        EXPECT_FALSE(Engine().PlaySound(id, 100, false) || Engine().StopSound(id)) << id;
    }
}

TEST_F(Sounds, ACommentIsSpokenInTheVoiceThatItsChapterNames) {
    Engine().QueueComment(kVoicedLine);
    Frame();
    EXPECT_GT(Listen().left, 0);
    GoTo(kHall);
    EXPECT_EQ(Listen().left, 0);
}

}  // namespace
