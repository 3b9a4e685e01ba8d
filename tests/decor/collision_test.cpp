#include <gtest/gtest.h>

#include <cmath>

#include "decor/collision/collision_group.h"
#include "support/decor_files.h"
#include "support/near.h"

namespace {

constexpr CollisionBody kWalker{.id = 1, .radius = 0.3f};
constexpr float kHeight = -kWalker.radius;  // of a collision frame over the floor

CModuleScene Yard() {
    CModuleScene yard;
    yard.Floor({-20, -20}, {20, 20}).Wall({2, -10}, {2.02f, 10}, 12);
    return yard;
}

constexpr float kWedgeAngle = 0.349f;  // 20 degrees

// Two walls that meet at the origin: one along x, and one turned from there towards z.
CModuleScene Wedge() {
    CModuleScene wedge;
    wedge.Floor({-20, -20}, {20, 20}).Wall({-10, -0.1f}, {10, 0}).Solid("COL_turned", {-10, -2, 0}, {10, 0, 0.1f});
    CSceneObjectDef& wall = wedge.scene.objects["COL_turned"];
    const CQuaternion turn({0, 1, 0}, -kWedgeAngle);
    wall.position = turn.Rotate(wall.position);
    wall.orientation = turn.Multiply(wall.orientation);
    return wedge;
}

bool IsInWedge(const CVector3& place) {
    return place.z > 0 && place.z < place.x * std::tan(kWedgeAngle);
}

// Where the walker ends who tries `count` equal steps.
CVector3 Walk(CCollisionGroup& group, const CVector3& from, const CVector3& step, int count = 1,
              const CollisionBody& body = kWalker) {
    CFrame frame(g_RootFrame, from, {}, 1);
    for (int i = 0; i < count; ++i) {
        const CVector3 previous = frame.World().position;
        frame.Move(g_RootFrame, step);
        group.MoveAgainstCollisions(previous, frame, body);
    }
    return frame.World().position;
}

}  // namespace

TEST(Collisions, HoldAWalkerOverTheNearestGroundBelow) {
    CModuleScene yard = Yard();
    yard.Solid("COL_step", {-6, -0.2f, -1}, {-4, 0, 1}).Solid("COL_roof", {-9, -3, -9}, {0, -2.8f, 9});
    CCollisionGroup group(yard.scene);
    const struct {
        CVector3 start;
        float height;
        bool ground;
    } cases[] = {
        {{0, -2, 0}, kHeight, true},         {{0, 0.1f, 0}, kHeight, true}, {{-5, kHeight, 0}, kHeight - 0.2f, true},
        {{-5, -4, 0}, kHeight - 3.0f, true}, {{9, -7, 0}, -7, false},       {{30, -1, 0}, -1, false},
    };
    for (const auto& c : cases) {
        CFrame frame(g_RootFrame, c.start, {}, 1);
        EXPECT_EQ(group.MoveAgainstCollisions(c.start, frame, kWalker).groundFound, c.ground) << c.start.y;
        EXPECT_TRUE(IsNear(frame.World().position, {c.start.x, c.height, c.start.z}, 1e-4f));
    }
}

TEST(Collisions, AThinWallStopsStepsOfAnyLength) {
    CCollisionGroup group(Yard().scene);
    for (const int count : {400, 40, 7, 1}) {
        const CVector3 end = Walk(group, {0, kHeight, 0}, CVector3(8, 0, 0) / static_cast<float>(count), count);
        EXPECT_TRUE(IsNear(end, {1.7f, kHeight, 0}, 0.01f)) << count << " steps";
    }
}

TEST(Collisions, AWalkerSlidesAlongAWallAndRoundItsEnd) {
    CCollisionGroup group(Yard().scene);
    EXPECT_TRUE(IsNear(Walk(group, {0, kHeight, 0}, {0.05f, 0, 0.05f}, 100), {1.7f, kHeight, 5}, 0.02f));
    const CVector3 past = Walk(group, {0, kHeight, 10.1f}, {0.05f, 0, 0}, 100);
    EXPECT_GT(past.x, 4.0f);
    EXPECT_NEAR(past.z, 10.3f, 0.02f);
}

TEST(Collisions, ScaledAndNestedNodesStandWhereTheyAreSeen) {
    CModuleScene yard;
    yard.Solid("COL_post", {-0.5f, -2, -0.5f}, {0.5f, 0, 0.5f});
    yard.scene.objects["COL_post"].scale = 2;
    yard.scene.objects["COL_post"].parentName = "cOl_group";
    yard.scene.objects["cOl_group"].position = {5, 0, 0};
    yard.scene.objects["COL_loop"].parentName = "COL_loop";
    CCollisionGroup group(yard.scene);
    EXPECT_TRUE(IsNear(Walk(group, {0, kHeight, 0}, {0.1f, 0, 0}, 60), {3.7f, kHeight, 0}, 0.01f));
}

TEST(Collisions, ALongStepIsMadeOfWholeShortOnes) {
    CCollisionGroup group{CSceneDatabase()};
    const struct {
        float radius, wanted, travelled;
    } cases[] = {{1, 0.5f, 0.5f}, {1, 3, 3}, {1, 1, 9.0f / 7}, {0, 2, 2}, {1, 1e9f, 1e9f}};
    for (const auto& c : cases) {
        EXPECT_FLOAT_EQ(Walk(group, {}, {c.wanted, 0, 0}, 1, {.radius = c.radius}).x, c.travelled);
    }
}

TEST(Collisions, ASwitchedOffWallLetsPass) {
    CCollisionGroup group(Yard().scene);
    CColliObj wall(1, 12, group, 1, false);
    EXPECT_NEAR(Walk(group, {0, kHeight, 0}, {0.1f, 0, 0}, 40).x, 4.0f, 0.01f);
    wall.SetEnabled(true);
    EXPECT_NEAR(Walk(group, {0, kHeight, 0}, {0.1f, 0, 0}, 40).x, 1.7f, 0.01f);
    EXPECT_THROW(CColliObj(2, 1, group, 1, true), std::domain_error);
}

TEST(Collisions, ABoxStopsOthersAndIsRemembered) {
    CCollisionGroup group(Yard().scene);
    const CFrame place(g_RootFrame, {-3, 0, 0}, {}, 1);
    group.AddBoxCollider(7, OrientedBox::Of({{-0.5f, -0.5f, -0.5f}, {0.5f, 0, 0.5f}}), place);

    EXPECT_NEAR(Walk(group, {0, kHeight, 0}, {-6, 0, 0}).x, -2.2f, 0.01f);
    ASSERT_EQ(group.Contacts().size(), 1u);
    EXPECT_EQ(group.Contacts()[0].id, 7);
    EXPECT_NEAR(group.Contacts()[0].distance, 854, 5);

    for (const CollisionBody& body : {CollisionBody{7, 0.3f}, CollisionBody{1, 0.3f, true, false}}) {
        EXPECT_NEAR(Walk(group, {0, kHeight, 0}, {-0.1f, 0, 0}, 30, body).x, -3.0f, 0.01f);
        EXPECT_TRUE(group.Contacts().empty());
    }
    // Who is put into a box has no way out, and stays.
    EXPECT_TRUE(IsNear(Walk(group, {-3, kHeight, 0}, {}), {-3, kHeight, 0}));
}

TEST(Collisions, PeopleKeepTheirDistance) {
    CCollisionGroup group(Yard().scene);
    CFrame other(g_RootFrame, {-9, 0, 0}, {}, 1);
    group.AddCylinderCollider(2, other, 0.4f);
    other.SetPosition(g_RootFrame, {-3, 0, 0});

    EXPECT_NEAR(Walk(group, {0, kHeight, 0}, {-6, 0, 0}).x, -2.3f, 0.001f);
    EXPECT_TRUE(IsNear(Walk(group, {-3, kHeight, 0}, {}), {-2.3f, kHeight, 0}));
    const CVector3 past = Walk(group, {0, kHeight, 0.2f}, {-0.05f, 0, 0}, 120);
    EXPECT_LT(past.x, -5.0f);
    EXPECT_NEAR(past.z, 0.7f, 0.02f);

    group.ClearColliders();
    EXPECT_NEAR(Walk(group, {-3, kHeight, 0}, {}).x, -3.0f, 0.001f);
}

TEST(Collisions, NobodyIsShovedThroughAWall) {
    CCollisionGroup group(Yard().scene);
    const CFrame runner(g_RootFrame, {1.6f, 0, 0}, {}, 1);
    group.AddCylinderCollider(2, runner, 0.4f);
    EXPECT_NEAR(Walk(group, {1.69f, kHeight, 0}, {}, 3).x, 1.7f, 0.01f);
}

TEST(Collisions, OneWallOfAWedgePushesNobodyThroughTheOther) {
    CCollisionGroup group(Wedge().scene);
    for (const float step : {0.05f, 0.1f, 0.2f, 0.32f, 3.0f}) {
        const CVector3 end = Walk(group, {4, kHeight, 0.7f}, {-step, 0, 0}, 200);
        EXPECT_TRUE(IsInWedge(end) && end.x < 2) << "steps of " << step << " end at " << end.x << ", " << end.z;
        EXPECT_GT(Walk(group, end, {0.02f, 0, 0}, 150).x, 3.5f) << "no way back after steps of " << step;
    }
}

TEST(Collisions, NobodyIsShovedThroughAWedge) {
    for (const bool isBox : {false, true}) {
        CCollisionGroup group(Wedge().scene);
        CVector3 place(2, kHeight, 0.35f);
        for (float x = 2.6f; x > 0; x -= 0.1f) {
            const CFrame other(g_RootFrame, {x, 0, 0.3f}, {}, 1);
            group.ClearColliders();
            if (isBox) {
                group.AddBoxCollider(2, OrientedBox::Of({{-0.4f, -1, -1}, {0.4f, 0, 1}}), other);
            } else {
                group.AddCylinderCollider(2, other, 0.4f);
            }
            place = Walk(group, place, {});
            ASSERT_TRUE(IsInWedge(place)) << (isBox ? "a box at " : "a person at ") << x;
        }
    }
}

TEST(Collisions, WhoIsPutDeepIntoAWedgeCanWalkOut) {
    CCollisionGroup group(Wedge().scene);
    const CVector3 end = Walk(group, {0.3f, kHeight, 0.05f}, {0.02f, 0, 0}, 150);
    EXPECT_TRUE(IsInWedge(end) && end.x > 3) << end.x << ", " << end.z;
}

TEST(Collisions, AWalkerStepsOffALedge) {
    CModuleScene yard = Yard();
    CCollisionGroup group(yard.Solid("COL_ledge", {-9, -4, -9}, {-5, -3.9f, 9}).scene);
    EXPECT_TRUE(IsNear(Walk(group, {-5.09f, kHeight - 4, 0}, {0.1f, 0, 0}), {-4.99f, kHeight, 0}, 1e-4f));
}

TEST(ShadeCasters, HideALampFromBothSides) {
    CModuleScene yard = Yard();
    yard.ShadeCaster({-2, -1}, {-1, 1});
    const CShadeGroup group(yard.scene);
    const auto isClear = [&](const CVector3& from, const CVector3& to) {
        return group.IsSegmentClear(CFrame(g_RootFrame, from, {}, 1), CFrame(g_RootFrame, to, {}, 1));
    };
    EXPECT_FALSE(isClear({-5, -1, 0.3f}, {0, -1, 0.3f}));
    EXPECT_FALSE(isClear({-1.5f, -1, 0.3f}, {0, -1, 0.3f}));
    EXPECT_TRUE(isClear({-5, -3, 0}, {0, -3, 0}));
    EXPECT_TRUE(isClear({0, -1, 0}, {5, -1, 0})) << "a wall is no shade caster";
}
