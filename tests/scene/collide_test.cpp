#include "scene/collide.h"

#include <cfloat>
#include <random>

#include "scene/frame.h"
#include "scene/mesh_instance.h"
#include "support/near.h"
#include "support/shapes.h"

namespace {

// A triangle in the plane z = 0 that looks along z. Its edges run along x, down the diagonal and along y.
CMeshInstance MakeFace() {
    CMeshDef definition;
    definition.positions = {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}};
    definition.cornerPositions = {0, 1, 2};
    FinishMesh(definition);
    CMeshInstance mesh;
    mesh.Build(definition, kMeshCollision);
    return mesh;
}

constexpr uint32_t kBothSides = kContactFront | kContactBack;
constexpr uint32_t kFrontFace = kContactFront | kContactFace;
constexpr uint32_t kBackFace = kContactBack | kContactFace;
constexpr uint32_t kFrontEdge = kContactFront | kContactEdge;

}  // namespace

TEST(Collide, SphereMeetsFace) {
    const CMeshInstance mesh = MakeFace();
    const struct {
        const char* what;
        CVector3 centre;
        float radius;
        uint32_t wanted;
        CVector3 point;
        uint32_t kind;
    } cases[] = {
        {"over the middle", {1, 1, 0.5f}, 1, kFrontFace, {1, 1, 0}, kFrontFace},
        {"behind the face", {1, 1, -0.5f}, 1, kFrontFace, {}, 0},
        {"behind it, from either side", {1, 1, -0.5f}, 1, kFrontFace | kContactBack, {1, 1, 0}, kBackFace},
        {"exactly on the plane", {1, 1, 0}, 1, kFrontFace, {}, 0},
        {"only touching", {1, 1, 1}, 1, kFrontFace, {}, 0},
        {"edges alone, over the middle", {1, 1, 0.5f}, 1, kFrontEdge, {}, 0},
        {"no side wanted", {1, 1, 0.5f}, 1, kContactFace, {}, 0},
        {"beside the first edge", {1, -0.5f, 0.5f}, 1, kFrontEdge, {1, 0, 0}, kFrontEdge},
        {"beside the first edge, faces alone", {1, -0.5f, 0.5f}, 1, kFrontFace, {}, 0},
        {"past the corner", {-0.25f, -0.25f, 0.5f}, 1, kFrontEdge, {0, 0, 0}, kFrontEdge},
        {"too far from the edge", {1, -0.9f, 0.5f}, 1, kFrontEdge, {}, 0},
        {"the first edge alone decides", {-0.3f, -0.99f, 0.1f}, 1, kFrontEdge, {}, 0},
    };
    for (const auto& c : cases) {
        const CollisionContact contact = SphereVsMeshFace(c.centre, c.radius, mesh, 0, c.wanted, 0.001f);
        EXPECT_EQ(contact.kind, c.kind) << c.what;
        EXPECT_TRUE(IsNear(contact.point, c.kind != 0 ? c.point : c.centre)) << c.what;
    }
}

TEST(Collide, SegmentMeetsFace) {
    const CMeshInstance mesh = MakeFace();
    const struct {
        const char* what;
        CVector3 a, b;
        uint32_t sides;
        uint32_t kind;
    } cases[] = {
        {"from the front", {1, 1, 1}, {1, 1, -3}, kFrontFace, kFrontFace},
        {"from behind, front alone", {1, 1, -3}, {1, 1, 1}, kContactFront, 0},
        {"from behind", {1, 1, -3}, {1, 1, 1}, kBothSides, kBackFace},
        {"starts on the plane", {1, 1, 0}, {1, 1, -1}, kContactFront, 0},
        {"ends on the plane", {1, 1, 1}, {1, 1, 0}, kBothSides, 0},
        {"stays in front", {1, 1, 2}, {1, 1, 1}, kBothSides, 0},
        {"a hair outside the edge", {1, -1e-7f, 1}, {1, -1e-7f, -1}, kBothSides, kFrontFace},
        {"outside the edge", {1, -1e-6f, 1}, {1, -1e-6f, -1}, kBothSides, 0},
    };
    for (const auto& c : cases) {
        const CollisionContact contact = SegmentVsMeshFace(c.a, c.b, mesh, 0, c.sides);
        EXPECT_EQ(contact.kind, c.kind) << c.what;
        EXPECT_TRUE(IsNear(contact.point, c.kind != 0 ? CVector3(c.a.x, c.a.y, 0) : c.a)) << c.what;
    }
}

TEST(Collide, SphereMeetsBox) {
    // Turned by a quarter about z: its long side lies along y.
    const OrientedBox box = {{10, 0, 0}, std::sqrt(14.0f), {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, {3, 2, 1}};
    const struct {
        const char* what;
        CVector3 centre;
        uint32_t wanted;
        CVector3 point;
        uint32_t kind;
    } cases[] = {
        {"inside", {11, 2, 0}, 0, {11, 2, 0}, kContactInside},
        {"at a side", {10, 3.5f, 0}, kFrontFace, {10, 3, 0}, kFrontFace},
        {"at the other side", {7.5f, 1, 0}, kFrontFace, {8, 1, 0}, kFrontFace},
        {"at a side, edges alone", {10, 3.5f, 0}, kFrontEdge, {}, 0},
        {"apart", {10, 4.5f, 0}, kFrontFace, {}, 0},
        {"at an edge", {12.5f, 3.5f, 0.5f}, kFrontEdge, {12, 3, 0.5f}, kFrontEdge},
        {"at an edge, faces alone", {12.5f, 3.5f, 0.5f}, kFrontFace, {}, 0},
        {"near an edge, but apart", {12.8f, 3.8f, 0.5f}, kFrontEdge, {}, 0},
        {"at a corner", {12.5f, -3.5f, 1.5f}, kFrontEdge, {12, -3, 1}, kFrontEdge},
    };
    for (const auto& c : cases) {
        const CollisionContact contact = SphereVsOrientedBox(c.centre, 1, box, c.wanted);
        EXPECT_EQ(contact.kind, c.kind) << c.what;
        EXPECT_TRUE(IsNear(contact.point, c.kind != 0 ? c.point : c.centre)) << c.what;
    }
}

TEST(Collide, SegmentMeetsAxisAlignedBox) {
    const BoundingBox box = {{0, 0, 0}, {1, 1, 1}};
    const struct {
        CVector3 a, b;
        bool meets;
    } cases[] = {
        {{0.2f, 0.2f, 0.2f}, {0.4f, 0.3f, 0.2f}, true},   // inside
        {{1.5f, 0.5f, -1}, {0.5f, 1.5f, -1}, false},      // below
        {{2.5f, 0.5f, 0.5f}, {0.5f, 2.5f, 0.5f}, false},  // past the edge
        {{1.5f, 0.5f, 0.5f}, {0.5f, 1.5f, 0.5f}, true},   // through the edge
        {{1, -1, 0.5f}, {1, 2, 0.5f}, true},              // along a side
        {{3, 3, 3}, {3, 3, 3}, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SegmentOverlapsBox(c.a, c.b, box), c.meets) << c.a.x << ", " << c.a.y << ", " << c.a.z;
    }
}

// Sums of odd numbers round, so a segment on a side may seem to lie beyond it.
TEST(Collide, SegmentOnASideMeetsTheBox) {
    std::mt19937 random(11);
    std::uniform_real_distribution<float> place(-10, 10);
    for (int i = 0; i < 1000; ++i) {
        BoundingBox box;
        box.Grow({place(random), place(random), place(random)});
        box.Grow({place(random), place(random), place(random)});
        const CVector3 a(box.minimum.x, (box.minimum.y + box.maximum.y) / 2, box.maximum.z);
        ASSERT_TRUE(SegmentOverlapsBox(a, {box.maximum.x, a.y, a.z}, box)) << i;
    }
}

// Cuts the segment at each side of the box; what remains is inside.
TEST(Collide, SegmentMeetsBoxWhereSomeOfItIsInside) {
    std::mt19937 random(5);
    std::uniform_real_distribution<float> place(-3, 3);
    int meetings = 0;
    for (int i = 0; i < 20000; ++i) {
        const CVector3 a(place(random), place(random), place(random)), b(place(random), place(random), place(random));
        float enter = 0, leave = 1;
        for (const auto& [from, to] : {std::pair{a.x, b.x}, {a.y, b.y}, {a.z, b.z}}) {
            const float atLow = (-1 - from) / (to - from), atHigh = (1 - from) / (to - from);
            enter = std::max(enter, std::min(atLow, atHigh));
            leave = std::min(leave, std::max(atLow, atHigh));
        }
        if (std::fabs(leave - enter) > 1e-4f) {
            ASSERT_EQ(SegmentOverlapsBox(a, b, {{-1, -1, -1}, {1, 1, 1}}), enter < leave) << i;
            meetings += enter < leave;
        }
    }
    EXPECT_GT(meetings, 2000);
}

TEST(Collide, FindsTheClosestPoints) {
    EXPECT_TRUE(SpheresOverlap({}, 1, {1.9f, 0, 0}, 1));
    EXPECT_FALSE(SpheresOverlap({}, 1, {2, 0, 0}, 1));
    const CVector3 p(5, 3, 0), a(0, 0, 0), b(4, 0, 0);
    EXPECT_TRUE(IsNear(ClosestPointOnLine(p, a, b), {5, 0, 0}));
    EXPECT_TRUE(IsNear(ClosestPointOnSegment(p, a, b), b));
    EXPECT_TRUE(IsNear(ClosestPointOnSegment(p, b, b), b));
    EXPECT_TRUE(IsNear(ClosestPointOnPlane(p, {{0, 2, 0}, 2}), {5, 1, 0}));
    EXPECT_EQ(ClosestPointOnPlane(p, {}), p);
}

TEST(Collide, LinesAndSegmentsCrossPlanes) {
    const Plane ground = {{0, 1, 0}, 2};
    EXPECT_EQ(SegmentPlaneHit({0, 0, 0}, {0, 1, 0}, ground), (PlaneHit{{0, 2, 0}, true})) << "beyond the end";
    EXPECT_EQ(SegmentPlaneHit({0, 2, 0}, {9, 2.001f, 0}, ground), (PlaneHit{{0, 2, 0}, false})) << "parallel";
    EXPECT_EQ(SegmentPlaneCross({0, 0, 0}, {0, 1, 0}, ground), (PlaneHit{{0, 0, 0}, false}));
    EXPECT_EQ(SegmentPlaneCross({0, 0, 0}, {0, 4, 8}, ground), (PlaneHit{{0, 2, 4}, true}));
    EXPECT_FALSE(SegmentPlaneCross({0, 0, 0}, {0, 2, 0}, ground).hit) << "ends on the plane";
}

TEST(Collide, BoundsPointsAndBoxes) {
    EXPECT_EQ(ComputeBoundingBox({}), BoundingBox());
    const CVector3 points[] = {{1, 5, 3}, {4, 2, 6}};
    EXPECT_EQ(ComputeBoundingBox(points), (BoundingBox{{1, 2, 3}, {4, 5, 6}}));

    // From a box two metres before a frame that is turned to the side, into one that is twice as large.
    const CFrame source(g_RootFrame, {10, 0, 0}, {{0, 1, 0}, 1.5707963f}, 1);
    const CFrame target(g_RootFrame, {0, 0, 0}, {}, 2);
    const BoundingBox box = TransformBoundingBox(target, source, {{-1, -1, 2}, {1, 1, 4}});
    EXPECT_TRUE(IsNear(box.minimum, {6, -0.5f, -0.5f}));
    EXPECT_TRUE(IsNear(box.maximum, {7, 0.5f, 0.5f}));
}

TEST(Collide, BoundsSkinnedMeshes) {
    CMeshDef definition;
    definition.positions = {{1, 0, 0}, {2, 0, 0}, {5, 0, 0}};
    definition.boneNames = {"arm", "hand"};
    definition.positionBones = {0, 0, 1};
    FinishMesh(definition);
    CMeshInstance mesh;
    mesh.Build(definition, kMeshDrawing);
    CFrame arm(g_RootFrame, {}, {}, 1), spare(g_RootFrame, {}, {}, 1), hand(&arm, {}, {}, 1);
    const Skeleton skeleton = {{"arm", &arm}, {"spare", &spare}, {"hand", &hand}};
    BindMeshToSkeleton(mesh, *g_RootFrame, skeleton);
    hand.SetPosition(&arm, {0, 3, 0});

    const CFrame target(g_RootFrame, {0, 0, 10}, {}, 1);
    const OrientedBox box = ComputeSkinnedBounds(target, skeleton, mesh);
    EXPECT_TRUE(IsNear(box.centre, {3, 1.5f, -10}));
    EXPECT_TRUE(IsNear({box.halfExtents[0], box.halfExtents[1], box.halfExtents[2]}, {2, 1.5f, 0}));
    EXPECT_FLOAT_EQ(box.radius, 2.5f);

    EXPECT_EQ(ComputeSkinnedBounds(target, skeleton, {}).halfExtents[0], -FLT_MAX) << "nothing to hold";
}
