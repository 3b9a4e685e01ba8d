#include "sample/writers/wav_writer.h"
#include "sound/snd_bank.h"
#include "stage.h"
#include "support/sound_fixture.h"

namespace {

using Kind = EntitySoundKind;

class EntitySounds : public GameSound {
protected:
    EntitySounds() {
        for (const std::string name : {"hum", "hum_P", "cough", "sigh", "rustle"}) {
            sandbox.Write(name + ".wav", WriteWav(MakeTone(kHeardRate / 20, 100), kHeardRate, 1));
        }
        stage.bank = &bank;
    }

    void MakeHero(std::vector<EntitySoundDef> sounds) {
        EntitySetup setup = stage.Driven("player");
        setup.sounds = std::move(sounds);
        hero = stage.Make(stage.WalkerModel(), setup);
    }

    std::string Playing() const {
        std::string names;
        for (const CSndInstance& sound : Each<CSndInstance>(bank.instances)) {
            names += sound.IsPlaying() ? sound.name : "";
        }
        return names;
    }

    // What plays in each of these tenths of a second, counted. A sound that does not loop is over within one.
    std::map<std::string, int> Hear(int tenths) {
        std::map<std::string, int> heard;
        for (int i = 0; i < tenths; ++i) {
            plat::test::PullSound(kHeardRate / 15);
            stage.Play({hero.get()}, 0.1, AutoEvent::none, 10);
            ++heard[Playing()];
        }
        return heard;
    }

    CStage stage{sandbox};
    CSndBank bank{""};
    std::unique_ptr<CEntite> hero;
};

TEST_F(EntitySounds, APermanentSoundFollowsItsEntityWhileThatIsOn) {
    MakeHero({{.file = "hum"}, {.file = "missing"}, {.file = "cough", .enabled = false}});
    EXPECT_EQ(Hear(5)["hum"], 5);
    const int near = Listen().left;
    hero->PutOnBox(2, false);
    Hear(1);
    EXPECT_LT(Listen().left, near / 4);

    hero->SetEnabled(false);
    EXPECT_EQ(Hear(5)[""], 5);
    hero->SetEnabled(true);
    EXPECT_EQ(Hear(5)["hum"], 5);
    hero.reset();
    EXPECT_EQ(bank.buffers.count, 0);
}

TEST_F(EntitySounds, TheModulesAmbienceChoosesTheVariant) {
    MakeHero({{.file = "hum"}, {.file = "sigh"}});
    hero->PutOnBox(3, false);
    EXPECT_EQ(Hear(1)["hum_Psigh"], 1);
    hero->PutOnBox(1, false);
    EXPECT_EQ(Hear(1)["humsigh"], 1);
    EXPECT_EQ(bank.instances.count, 2);
    EXPECT_EQ(BuildSoundVariantName("hum", 6), "");
    EXPECT_EQ(BuildSoundVariantName("hum", -1), "");
}

TEST_F(EntitySounds, ASetPlaysOneAtATimeByWeight) {
    MakeHero({{.kind = Kind::kRandomSet, .file = "cough", .probability = 10},
              {.kind = Kind::kRandomSet, .file = "hum", .probability = 20, .enabled = false},
              {.kind = Kind::kRandomSet, .file = "sigh", .probability = 40}});
    auto heard = Hear(2200);  // 200 draws
    EXPECT_NEAR(heard["cough"], 20, 12);
    EXPECT_NEAR(heard["sigh"], 80, 20);
    EXPECT_EQ(heard.size(), 3u);
}

TEST_F(EntitySounds, StateSoundsBeginAndEndWithTheirState) {
    MakeHero({{.kind = Kind::kStateAmbient, .file = "missing", .state = "refuse"},
              {.kind = Kind::kStateAmbient, .file = "hum", .state = "parle"},
              {.kind = Kind::kTransition, .file = "rustle", .state = "trouve", .onEnter = true},
              {.kind = Kind::kTransition, .file = "cough", .state = "refuse", .onEnter = true, .loopMode = true},
              {.kind = Kind::kTransition, .file = "sigh", .state = "refuse"}});
    using Heard = std::map<std::string, int>;
    const std::pair<int32_t, Heard> cases[] = {
        {AutoEvent::talk, {{"hum", 5}, {"", 5}}},
        {AutoEvent::found, {{"rustle", 5}, {"", 5}}},
        {AutoEvent::refuse, {{"cough", 1}, {"sigh", 1}, {"", 8}}},
    };
    for (const auto& [event, heard] : cases) {
        hero->PostEvent(event);
        EXPECT_EQ(Hear(10), heard) << event;
    }
}

TEST_F(EntitySounds, AStatesSetIsOnlyHeardInIt) {
    MakeHero({{.kind = Kind::kStateRandomSet, .file = "sigh", .interval = 2, .state = "pause"},
              {.kind = Kind::kStateRandomSet, .file = "cough", .state = "parle"}});
    auto heard = Hear(80);  // after one second, and then after three
    EXPECT_EQ(heard["sigh"], 3);
    EXPECT_EQ(heard["cough"], 0);
}

TEST_F(EntitySounds, ALoopEndsWhenItsStateIsLeftByAJump) {
    MakeHero({{.kind = Kind::kTransition, .file = "hum", .state = "parle", .onEnter = true}});
    hero->PostEvent(AutoEvent::talk);
    ASSERT_EQ(Hear(2)["hum"], 2);
    hero->SetState("combat 29", true);
    hero->dead = true;  // so no other state will follow
    EXPECT_EQ(Hear(10)["hum"], 0);
}

TEST_F(EntitySounds, WhoDiesAtAnAnimationsEndMakesItsSoundOnce) {
    MakeHero({{.kind = Kind::kTransition, .file = "sigh", .state = "combat 29"}});
    hero->AddStateWaiter(Waiter("combat 29", [this] { hero->dead = true; }));
    hero->SetState("combat 29", true);
    EXPECT_EQ(Hear(20)["sigh"], 1);
}

}  // namespace
