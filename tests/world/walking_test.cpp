// The hero under the arrow keys.
#include "decor/dec_man.h"
#include "framework/callback_node.h"
#include "support/near.h"
#include "support/test_world.h"

namespace {

using namespace figure;
using Walking = WorldTest;

constexpr float kRadius = 0.3f;

TEST_F(Walking, KeysMoveAndTurnTheHero) {
    const struct {
        std::vector<uint32_t> keys;
        bool run;
        CVector3 moved;
        CVector3 facing;
    } cases[] = {
        {{Key::up}, false, {0, 0, -kWalkSpeed / 2}, {0, 0, -1}},
        {{Key::up}, true, {0, 0, -kWalkSpeed}, {0, 0, -1}},
        {{Key::down}, false, {0, 0, kWalkSpeed / 4}, {0, 0, -1}},
        {{Key::down, Key::up}, false, {0, 0, -kWalkSpeed / 2}, {0, 0, -1}},
        // With y down, the right hand of one who faces -z is at -x.
        {{Key::right}, false, {}, {-1, 0, 0}},
        {{Key::left}, false, {}, {1, 0, 0}},
        {{Key::left, Key::right}, false, {}, {-1, 0, 0}},
    };
    StartInVillage();
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        Objects().PutEntityOnBox(kHero, 1, true);
        world->run = c.run;
        std::ranges::for_each(c.keys, [](uint32_t key) { Hold(key); });
        Run(0.5);
        std::ranges::for_each(c.keys, [](uint32_t key) { Hold(key, false); });
        Run(1.0);
        EXPECT_TRUE(IsNear(PlaceOf(kHero) - CVector3(0, 0, 5), c.moved, 0.01f));
        EXPECT_TRUE(IsNear(FacingOf(kHero), c.facing, 0.01f));
    }
}

TEST_F(Walking, LocksAndPausesHoldHim) {
    StartInVillage();
    Hold(Key::up);
    Objects().LockEntity(kPlayerEntity, true);
    Run(1.0);
    EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 5}, 0.01f));

    Objects().LockEntity(kPlayerEntity, false);
    world->Pause();
    world->Pause();
    Run(1.0);
    EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 5}, 0.01f));

    world->Resume();
    Run(1.0);
    EXPECT_NEAR(PlaceOf(kHero).z, 5 - kWalkSpeed, 0.05);
}

TEST_F(Walking, PaceDoesNotDependOnTheFrameRate) {
    for (const int rate : {20, 47, 60, 240}) {
        StartInVillage();
        frameSeconds = 1.0 / rate;
        Hold(Key::up);
        Frame();  // in which the first step begins
        Run(4.0);
        Hold(Key::up, false);
        EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 5 - 4 * kWalkSpeed}, 0.005f)) << rate << " frames a second";
    }
}

TEST_F(Walking, LongFramesPutNobodyThroughAWall) {
    StartInVillage();
    Objects().PutEntityOnBox(kHero, 3, true);
    world->run = true;
    Hold(Key::up);
    frameSeconds = 5.0;
    for (int frame = 0; frame < 80; ++frame) {
        Frame();
        ASSERT_GT(PlaceOf(kHero).z, -5.9f) << "frame " << frame;
    }
    EXPECT_TRUE(IsNear(PlaceOf(kHero), {3, 0, -5.9f + kRadius}, 0.05f));
}

TEST_F(Walking, HeSlidesAlongAWall) {
    StartInVillage();
    Objects().PutEntityOnBox(kHero, 8, true);
    Hold(Key::right);
    Run(45 / kTurnSpeed);
    Hold(Key::right, false);
    Hold(Key::up);
    Run(5.0);
    EXPECT_NEAR(PlaceOf(kHero).z, -5.9f + kRadius, 0.05f);
    EXPECT_LT(PlaceOf(kHero).x, -3.0f);
}

TEST_F(Walking, FurnitureStopsHimUntilItIsSwitchedOff) {
    constexpr int32_t kCrateOnBox9 = 7;
    extras.yardLines = "OBJ 7 \"crate\" 9 1\n";
    StartInVillage();
    Hold(Key::up);
    Run(5.0);
    EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 0.5f + kRadius}, 0.05f));
    EXPECT_TRUE(Objects().EntityListHas(kPlayerEntity, DecorEntityId(EntityList::kDecorObjects, kCrateOnBox9)));

    EXPECT_TRUE(Objects().TestEntityType(kCrateOnBox9, false));
    Run(2.0);
    EXPECT_LT(PlaceOf(kHero).z, -1.0f);
}

TEST_F(Walking, HowHighHeMeetsObstaclesCanBeTunedInsideAnArea) {
    NewWorld();
    world->SetWorldValue(3.0f);
    EXPECT_EQ(world->GetWorldValue(), 0.0f);

    StartInVillage();
    const float usual = world->GetWorldValue();
    EXPECT_FLOAT_EQ(usual, 0.26f);
    world->SetWorldValue(3.0f);  // above the wall
    Objects().PutEntityOnBox(kHero, 3, true);
    Hold(Key::up);
    Run(10.0);
    EXPECT_LT(PlaceOf(kHero).z, -6.5f);
    world->SetWorldValue(usual);
}

TEST_F(Walking, HeNeverStandsInAnotherPerson) {
    StartInVillage();
    ASSERT_TRUE(Objects().PlaceCharacter(kPartner, 2, place::kVillage));
    Hold(Key::up);
    float least = 100;
    for (int frame = 0; frame < 120; ++frame) {
        Frame();
        least = std::min(least, std::sqrt((PlaceOf(kHero) - PlaceOf(kPartner)).LengthSquared()));
    }
    EXPECT_NEAR(least, 2 * kRadius, 0.05f);
}

TEST_F(Walking, WhoIsPutOnABoxInMidStrideStandsThere) {
    StartInVillage();
    ASSERT_TRUE(Objects().PlaceCharacter(kPartner, 5, place::kVillage));  // before box 1
    world->run = true;
    for (const uint32_t key : {Key::up, Key::down}) {
        for (int frames = 1; frames < 20; ++frames) {
            Objects().PutEntityOnBox(kHero, 9, true);
            Hold(key);
            Run(frames * frameSeconds);
            Hold(key, false);
            Objects().PutEntityOnBox(kHero, 1, true);
            for (const double seconds : {frameSeconds, 1.0}) {
                Run(seconds);
                EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 5}, 0.01f)) << "after " << frames << " frames";
            }
        }
    }
}

TEST_F(Walking, WhoCannotWalkIsPutAtHisGoalInAnotherModule) {
    constexpr int32_t kStatue = 5;
    extras.entitySections = "SECTION PERSO\n[5, \"statue\"]\nModele 1\nAuto \"statue\"\nSECTION END\n";
    WriteFiles();
    sandbox.Write("Objets/Auto/statue.aut", "pause stand break standby\n{\ndefault pause\n}\nend");
    StartInVillage();
    ASSERT_TRUE(Objects().PlaceCharacter(kStatue, 9, place::kVillage) && Objects().GotoBox(kStatue, 21, 0, true));
    int arrivals = 0;
    Objects().AddGotoWaiter(std::make_unique<CNotifyNode>(nullptr, 0, [&] { ++arrivals; }), kStatue);
    Run(4.9);
    EXPECT_TRUE(IsNear(PlaceOf(kStatue), {0, 0, 0}, 0.01f));
    Run(0.3);
    EXPECT_EQ(arrivals, 1);
    EXPECT_TRUE(IsNear(PlaceOf(kStatue), {20 - 2 * kRadius, 0, 0}, 0.1f));
    EXPECT_TRUE(IsNear(FacingOf(kStatue), {1, 0, 0}, 0.01f));
    int32_t module = 0;
    EXPECT_TRUE(Objects().GetEntityModule(kStatue, module) && module == place::kLane);
}

TEST_F(Walking, ByWaypointsIntoAnotherModule) {
    extras.waypoints = true;
    StartInVillage();
    ASSERT_TRUE(Objects().PlaceCharacter(kPartner, 2, place::kVillage));
    ASSERT_TRUE(Objects().GotoBox(kPartner, 21, 0, true));
    float southernmost = 0;
    ASSERT_TRUE(RunUntil([&] {
        southernmost = std::max(southernmost, PlaceOf(kPartner).z);
        return PlaceOf(kPartner).x > 18.5f && Objects().TestEntityState(kPartner);
    }));
    EXPECT_GT(southernmost, 4.0f);
    EXPECT_TRUE(IsNear(PlaceOf(kPartner), {20, 0, 0}, 1.1f));
    int32_t module = 0;
    EXPECT_TRUE(Objects().GetEntityModule(kPartner, module) && module == place::kLane);
    EXPECT_EQ(CurrentModule(), place::kYard);
}

}  // namespace
