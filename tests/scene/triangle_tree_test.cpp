#include "scene/triangle_tree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "scene/collide.h"
#include "scene/mesh_instance.h"
#include "support/shapes.h"

namespace {

using Faces = std::vector<uint16_t>;

CMeshInstance MakeMesh(const std::vector<CVector3>& corners) {
    CMeshDef definition;
    definition.positions = corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        definition.cornerPositions.push_back(static_cast<uint16_t>(i));
    }
    FinishMesh(definition);
    CMeshInstance mesh;
    mesh.Build(definition, kMeshCollision);
    return mesh;
}

// Small triangles about the centres.
CMeshInstance MakeTriangles(const std::vector<CVector3>& centres) {
    std::vector<CVector3> corners;
    for (const CVector3& c : centres) {
        corners.insert(corners.end(),
                       {c + CVector3(-0.1f, -0.1f, 0), c + CVector3(0.2f, -0.1f, 0), c + CVector3(-0.1f, 0.2f, 0)});
    }
    return MakeMesh(corners);
}

Faces FindAll(const CMeshInstance& mesh) {
    CTriangleTree tree;
    tree.Build(mesh);
    CTriangleTreeQuery query;
    tree.QueryBox(query, {{-99, -99, -99}, {99, 99, 99}});
    return query.Faces;
}

}  // namespace

TEST(TriangleTree, FindsWhatBruteForceFinds) {
    std::mt19937 random(11);
    std::uniform_real_distribution<float> place(-10, 10), size(-0.7f, 0.7f);
    std::vector<CVector3> corners;
    for (int i = 0; i < 2000; ++i) {
        const CVector3 centre(place(random), place(random), place(random));
        for (int corner = 0; corner < 3; ++corner) {
            corners.push_back(centre + CVector3(size(random), size(random), size(random)));
        }
    }
    const CMeshInstance mesh = MakeMesh(corners);
    CTriangleTree tree;
    tree.Build(mesh);
    CTriangleTreeQuery query;
    size_t found = 0;
    const auto expect = [&](auto meets) {
        Faces expected;
        for (uint16_t face = 0; face < 2000; ++face) {
            if (meets(ComputeBoundingBox({&corners[3 * face], 3}))) {
                expected.push_back(face);
            }
        }
        std::sort(query.Faces.begin(), query.Faces.end());
        ASSERT_EQ(query.Faces, expected);
        found += expected.size();
    };
    for (int round = 0; round < 300; ++round) {
        const CVector3 a(place(random), place(random), place(random)), b(place(random), place(random), place(random));
        BoundingBox box;
        box.Grow(a);
        box.Grow(a + (b - a) * 0.2f);
        tree.QueryBox(query, box);
        expect([&box](const BoundingBox& other) {
            return other.minimum.x <= box.maximum.x && other.maximum.x >= box.minimum.x &&
                   other.minimum.y <= box.maximum.y && other.maximum.y >= box.minimum.y &&
                   other.minimum.z <= box.maximum.z && other.maximum.z >= box.minimum.z;
        });
        tree.QuerySegment(query, a, b);
        expect([&](const BoundingBox& other) { return SegmentOverlapsBox(a, b, other); });
    }
    EXPECT_GT(found, 1000u);
}

TEST(TriangleTree, CutsAtTheMiddleAndKeepsTheOrder) {
    const struct {
        const char* what;
        std::vector<CVector3> centres;
        Faces order;
    } cases[] = {
        {"no triangle", {}, {}},
        {"one triangle", {{5, 5, 5}}, {0}},
        {"a pile along z", {{0, 0, 3}, {0, 0, 1}, {0, 0, 4}, {0, 0, 2}}, {1, 3, 0, 2}},
        {"along x first, when x and y are as good", {{1, 0, 0}, {0, 1, 0}}, {1, 0}},
        {"all in one place: dealt out in turn", {{}, {}, {}, {}}, {0, 2, 1, 3}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(FindAll(MakeTriangles(c.centres)), c.order) << c.what;
    }
}

TEST(TriangleTree, OneTriangleAnswersForTheWholeMesh) {
    // Its box holds all positions, also those that it does not use.
    CMeshDef definition;
    definition.positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {9, 9, 9}};
    definition.cornerPositions = {0, 1, 2};
    FinishMesh(definition);
    CMeshInstance mesh;
    mesh.Build(definition, kMeshCollision);
    CTriangleTree tree;
    CTriangleTreeQuery query;
    tree.Build(mesh);
    tree.QueryBox(query, {{9, 9, 9}, {10, 10, 10}});
    EXPECT_EQ(query.Faces, Faces{0}) << "boxes that touch meet";

    Faces called;
    query.OnFace = [&called](uint16_t face) { called.push_back(face); };
    tree.QuerySegment(query, {-1, 0.5f, 0.5f}, {2, 0.5f, 0.5f});
    EXPECT_EQ(called, Faces{0});
    EXPECT_TRUE(query.Faces.empty());
}

TEST(TriangleTree, OfDamagedMeshIsEmpty) {
    CMeshDef definition = MakeCubeDef(1);
    definition.cornerPositions[5] = 999;
    CMeshInstance mesh;
    mesh.Build(definition, kMeshCollision);
    EXPECT_EQ(FindAll(mesh), Faces());
}

TEST(TriangleTree, TakesSeveralFacesInOneLeaf) {
    const CMeshInstance mesh = MakeTriangles({{0, 0, 0}, {1, 0, 0}, {10, 0, 0}, {11, 0, 0}});
    CTriangleTree tree;
    CTriangleTreeQuery query;
    tree.Build(mesh, 2);
    tree.QueryBox(query, {{10.9f, -1, -1}, {11, 1, 1}});
    EXPECT_EQ(query.Faces, (Faces{2, 3}));
}
