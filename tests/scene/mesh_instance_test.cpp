#include "scene/mesh_instance.h"

#include <bit>
#include <cfloat>
#include <sstream>

#include "base/debug_trace.h"
#include "scene/frame.h"
#include "support/near.h"
#include "support/shapes.h"

namespace {

std::string g_Trace;

class MeshInstanceTest : public testing::Test {
protected:
    void SetUp() override {
        g_TraceSink = [](const char* text) { g_Trace += text; };
    }

    CMeshInstance& Build(const CMeshDef& definition) {
        mesh.Build(definition, kMeshCollision | kMeshDrawing);
        return mesh;
    }

    CMeshInstance mesh;
};

TEST_F(MeshInstanceTest, ComputesThePlanesOfItsFacesAndEdges) {
    Build(MakeCubeDef(2));
    ASSERT_EQ(mesh.FaceCount, 12u);
    for (uint32_t face = 0; face < mesh.FaceCount; ++face) {
        const Plane& plane = mesh.FacePlanes[face];
        EXPECT_FLOAT_EQ(plane.distance, 2) << "outward";
        CVector3 middle;
        for (int corner = 0; corner < 3; ++corner) {
            middle = middle + mesh.Positions[mesh.FaceIndices[3 * face + corner]] / 3;
        }
        for (int edge = 0; edge < 3; ++edge) {
            const Plane& side = mesh.EdgePlanes[3 * face + edge];
            EXPECT_GT(side.SignedDistance(middle), 0.5f);
            EXPECT_NEAR(side.SignedDistance(mesh.Positions[mesh.FaceIndices[3 * face + edge]]), 0, 1e-6);
            EXPECT_NEAR(side.SignedDistance(mesh.Positions[mesh.FaceIndices[3 * face + (edge + 1) % 3]]), 0, 1e-6);
        }
    }
}

TEST_F(MeshInstanceTest, FaceWithoutAreaLooksAlongZ) {
    CMeshDef definition;
    definition.positions = {{1, 2, 3}, {4, 5, 6}};
    definition.cornerPositions = {0, 0, 1};
    FinishMesh(definition);
    EXPECT_EQ(Build(definition).FacePlanes[0], (Plane{{0, 0, 1}, 3}));
}

TEST_F(MeshInstanceTest, WeldsCornersByPositionNormalAndMaterial) {
    CMeshDef definition = MakeCubeDef(1);
    Build(definition);
    EXPECT_EQ(mesh.RenderVertexCount, 24u);
    EXPECT_EQ(mesh.Normals.size(), 24u);
    EXPECT_EQ(mesh.Flags, uint32_t{kMeshCollision | kMeshDrawing | kMeshRenderVertices | kMeshTexCoords});
    for (uint32_t corner = 0; corner < mesh.CornerCount; ++corner) {
        const uint16_t vertex = mesh.CornerRenderVertex[corner];
        EXPECT_EQ(mesh.RenderVertexPosition[vertex], mesh.FaceIndices[corner]);
        const CVector4& normal = mesh.Normals[vertex];
        EXPECT_EQ(CVector3(normal.x, normal.y, normal.z), definition.cornerNormals[corner]);
    }

    // The two triangles of the first side get a material each: their common corners split, but share their normals.
    definition.materials = {"stone", "wood"};
    definition.faceMaterials[0] = 1;
    Build(definition);
    EXPECT_EQ(mesh.RenderVertexCount, 26u);
    EXPECT_EQ(mesh.GroupFaceCounts, (AlignedVector<uint16_t>{11, 1}));
    EXPECT_EQ(mesh.GroupVertexCounts, (AlignedVector<uint16_t>{23, 3}));
    EXPECT_NE(mesh.CornerRenderVertex[0], mesh.CornerRenderVertex[3]);
    EXPECT_EQ(mesh.CornerNormal[0], mesh.CornerNormal[3]);
}

TEST_F(MeshInstanceTest, WeldsNormalsThatDifferALittle) {
    CMeshDef definition = MakeCubeDef(1);
    definition.cornerNormals[3] = definition.cornerNormals[0] + CVector3(0, 0.03f, 0);
    EXPECT_EQ(Build(definition).RenderVertexCount, 24u);
    definition.cornerNormals[3] = definition.cornerNormals[0] + CVector3(0, 0.04f, 0);
    EXPECT_EQ(Build(definition).RenderVertexCount, 25u);
}

TEST_F(MeshInstanceTest, GroupsPositionsAndPlanesByFour) {
    CMeshDef definition = MakeCubeDef(1);
    const auto endMark = [](const auto& group) { return std::bit_cast<uint32_t>(group.x[0]) == 0xFFFFFFFF; };
    definition.positions.push_back({7, 8, 9});
    FinishMesh(definition);
    Build(definition);
    ASSERT_EQ(mesh.PositionGroups.size(), 5u) << "9 positions: 3 groups, one to make them even, the end";
    EXPECT_EQ(mesh.PositionGroups[2].z[3], 9);
    EXPECT_EQ(mesh.PositionGroups[3].x[3], -1);
    EXPECT_TRUE(endMark(mesh.PositionGroups[4]));

    definition.cornerPositions.resize(15);
    definition.cornerNormals.clear();
    definition.texCoords[0].clear();
    definition.faceMaterials.resize(5);
    FinishMesh(definition);
    Build(definition);
    ASSERT_EQ(mesh.PlaneGroups.size(), 3u);
    EXPECT_EQ(mesh.PlaneGroups[1].distance[0], 1);
    EXPECT_EQ(mesh.PlaneGroups[1].distance[1], FLT_MAX);
    EXPECT_TRUE(endMark(mesh.PlaneGroups[2]));
}

TEST_F(MeshInstanceTest, TakesStoredRenderVertices) {
    CMeshDef definition;
    definition.positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    definition.cornerPositions = {0, 1, 2};
    definition.materialFaceCounts = {1};
    definition.cornerRenderVertices = {2, 1, 0};
    definition.materialVertexCounts = {3};
    definition.renderVertexPositions = {2, 1, 0};
    definition.renderVertexNormals = {0, 9, 1};
    definition.renderNormals = {{1, 0, 0}, {0, 1, 0}};
    FinishMesh(definition);
    Build(definition);
    EXPECT_EQ(g_Trace, "Error\n") << "one normal that is not there";
    EXPECT_EQ(mesh.Normals[1], CVector4(1, 0, 0, 0)) << "the first one stands in";
    EXPECT_EQ(mesh.CornerNormal, (AlignedVector<uint16_t>{1, 0, 0, 0xFFFF}));
}

TEST_F(MeshInstanceTest, MeshThatDoesNotAddUpStaysEmpty) {
    const struct {
        const char* what;
        void (*spoil)(CMeshDef&);
    } cases[] = {
        {"corner", [](CMeshDef& d) { d.cornerPositions[5] = 8; }},
        {"vertex count", [](CMeshDef& d) { d.vertexCount = 9; }},
        {"face count", [](CMeshDef& d) { d.faceCount = 11; }},
        {"normals", [](CMeshDef& d) { d.cornerNormals.pop_back(); }},
        {"texture coordinates", [](CMeshDef& d) { d.texCoords[0].pop_back(); }},
        {"face materials", [](CMeshDef& d) { d.faceMaterials.pop_back(); }},
        {"planes", [](CMeshDef& d) { d.facePlanes.resize(3); }},
        {"bones", [](CMeshDef& d) { d.positionBones.resize(3); }},
        {"faces of the materials", [](CMeshDef& d) { d.materialFaceCounts = {13}; }},
        {"render vertices",
         [](CMeshDef& d) {
             d.cornerRenderVertices.assign(36, 1);
             d.renderVertexPositions = {0};
             d.renderVertexNormals = {0};
             d.renderNormals = {{}};
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        CMeshDef definition = MakeCubeDef(1);
        c.spoil(definition);
        g_Trace.clear();
        Build(definition);
        EXPECT_EQ(mesh.PositionCount + mesh.FaceCount + mesh.CornerCount + mesh.RenderVertexCount, 0u);
        EXPECT_EQ(mesh.Positions.size(), 1u) << "the end mark";
        EXPECT_EQ(std::count(g_Trace.begin(), g_Trace.end(), '\n'), 1);
        EXPECT_NE(g_Trace.find("\"cube\""), std::string::npos);
    }
}

TEST_F(MeshInstanceTest, BindsItsPositionsToBones) {
    CMeshDef definition;
    definition.positions = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}};
    definition.cornerPositions = {0, 1, 2, 1, 2, 3};
    definition.cornerNormals.assign(6, {0, 0, 1});
    definition.materials = {"skin"};
    definition.faceMaterials = {0, 0};
    definition.boneNames = {"hand", "missing", "head"};
    definition.positionBones = {0, 1, 2, 77};
    FinishMesh(definition);
    Build(definition);

    const CFrame meshFrame(g_RootFrame, {10, 0, 0}, {}, 1);
    CFrame head(g_RootFrame, {0, 5, 0}, {}, 1);
    CFrame tail(g_RootFrame, {}, {}, 1);
    CFrame hand(g_RootFrame, {0, 0, 0}, {}, 2);
    const Skeleton skeleton = {{"head", &head}, {"tail", &tail}, {"hand", &hand}};
    BindMeshToSkeleton(mesh, meshFrame, skeleton);

    EXPECT_EQ(mesh.BoneVertexCounts, (AlignedVector<uint16_t>{3, 0, 1})) << "unknown ones go to the first bone";
    EXPECT_EQ(mesh.Positions, (AlignedVector<CVector3>{{11, -5, 0}, {12, -5, 0}, {13, -5, 0}, {5, 0, 0}}));
    EXPECT_EQ(mesh.FaceIndices, (AlignedVector<uint16_t>{3, 0, 1, 0, 1, 2, 0xFFFF}));
    for (uint32_t corner = 0; corner < mesh.CornerCount; ++corner) {
        EXPECT_EQ(mesh.RenderVertexPosition[mesh.CornerRenderVertex[corner]], mesh.FaceIndices[corner]);
    }
}

}  // namespace
