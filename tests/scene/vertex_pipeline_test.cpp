#include "scene/vertex_pipeline.h"

#include <numbers>
#include <random>

#include "base/cpu_info.h"
#include "support/near.h"
#include "support/shapes.h"

namespace {

constexpr float kDegree = std::numbers::pi_v<float> / 180;

// Every case runs in the plain form and in the one for the vector unit.
class VertexPipelineTest : public testing::TestWithParam<bool> {
protected:
    VertexPipelineTest() {
        g_CpuFeatures = GetParam() ? g_CpuFeatures | kCpuSse : g_CpuFeatures & ~kCpuSse;
        camera.SetFieldOfView(90 * kDegree, 640, 480, 4, 3);
        camera.SetCenter(320, 240);
        camera.SetWindow(0, 479, 639, 0);
        camera.SetFar(1000);
        mesh.Build(MakeCubeDef(1), kMeshCollision | kMeshDrawing);
    }

    int VisibleFaces() const {
        int visible = 0;
        for (uint32_t face = 0; face < mesh.FaceCount; ++face) {
            visible += (pipeline.ActiveFaceCodes[face] & kClipOutside) == 0;
        }
        return visible;
    }

    CCamera camera;
    CFrame frame;
    CMeshInstance mesh;
    CVertexPipeline pipeline{2048, 2048, 0};
};

INSTANTIATE_TEST_SUITE_P(Forms, VertexPipelineTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "Vector" : "Plain"; });

TEST_P(VertexPipelineTest, ShowsTheFrontOfAMeshInsideTheView) {
    frame.SetPosition(g_RootFrame, {0, 0, 11});
    pipeline.Transform(camera, frame, mesh);
    EXPECT_EQ(pipeline.ClipAnd, 0u);
    EXPECT_EQ(pipeline.ClipOr, 0u);
    EXPECT_EQ(VisibleFaces(), 2);
    for (uint32_t i = 0; i < 8; ++i) {
        const bool front = mesh.Positions[i].z < 0;
        EXPECT_EQ(pipeline.ClipCodes[i], front ? kClipUsed : 0);
        if (front) {
            const CVector3 expected = camera.Project(mesh.Positions[i] + CVector3(0, 0, 11));
            EXPECT_NEAR(pipeline.ScreenVerts[i].x, expected.x, 1e-3);
            EXPECT_NEAR(pipeline.ScreenVerts[i].y, expected.y, 1e-3);
            EXPECT_NEAR(pipeline.ScreenVerts[i].w, 0.1f, 1e-6);
            EXPECT_NEAR(pipeline.ScreenVerts[i].depth, 1000 / 999.0 * (1 - 0.1), 1e-5);
        }
    }
}

TEST_P(VertexPipelineTest, RejectsWhatIsOutside) {
    frame.SetPosition(g_RootFrame, {0, 0, -20});
    pipeline.Transform(camera, frame, mesh);
    EXPECT_EQ(pipeline.ClipAnd, uint32_t{kClipPlanes});
    EXPECT_EQ(pipeline.ClipOr, uint32_t{kClipOutside});
}

TEST_P(VertexPipelineTest, CodesWhatCrossesTheView) {
    mesh.Build(MakeCubeDef(10), kMeshDrawing);
    frame.SetPosition(g_RootFrame, {0, -13, 8});  // from -2 to 18: the lower side, at y = -3, reaches behind the eye
    pipeline.Transform(camera, frame, mesh);
    EXPECT_FALSE(pipeline.IsOutsideView());
    int crossing = 0;
    for (uint32_t face = 0; face < mesh.FaceCount; ++face) {
        const uint8_t code = pipeline.FaceCodes[face];
        crossing += (code & kClipOutside) == 0 && (code & kClipNear) != 0;
    }
    EXPECT_EQ(crossing, 2) << "both triangles of the lower side";
    for (uint32_t i = 0; i < 8; ++i) {
        const CVector3 p = mesh.Positions[i] + CVector3(0, -13, 8);
        EXPECT_EQ(pipeline.ClipCodes[i] & kClipPlanes, camera.ClassifyPoint(p));
        EXPECT_TRUE(IsNear({pipeline.ViewVerts[i].x, pipeline.ViewVerts[i].y, pipeline.ViewVerts[i].z}, p));
    }
}

TEST_P(VertexPipelineTest, CullsFacesOutsideOnePlane) {
    CMeshDef definition;
    definition.positions = {{-80, 0, 50}, {-70, 10, 50}, {-60, 0, 50}, {0, 10, 50}, {10, 0, 50}};
    definition.cornerPositions = {0, 1, 2, 2, 3, 4};
    definition.materials = {"m"};
    definition.faceMaterials = {0, 0};
    FinishMesh(definition);
    mesh.Build(definition, kMeshDrawing);
    pipeline.Transform(camera, frame, mesh);
    EXPECT_EQ(pipeline.FaceCodes[0], kClipOutside) << "all of it is left of the view";
    EXPECT_EQ(pipeline.FaceCodes[1] & kClipPlanes, kClipLeft);
    EXPECT_EQ(pipeline.ClipCodes[0], kClipLeft) << "not used";
}

TEST_P(VertexPipelineTest, TakesEachPositionFromItsBone) {
    CMeshDef definition = MakeCubeDef(1);
    definition.boneNames = {"low", "none", "high"};
    for (int i = 0; i < 8; ++i) {
        definition.positionBones.push_back(i < 4 ? 0 : 2);
    }
    mesh.Build(definition, kMeshDrawing);
    CFrame low(g_RootFrame, {0, 0, 11}, {}, 1);
    CFrame none(g_RootFrame, {7, 7, 7}, {}, 1);
    CFrame high(g_RootFrame, {0, 0, 11}, {}, 1);
    const Skeleton skeleton = {{"low", &low}, {"none", &none}, {"high", &high}};
    frame.SetPosition(g_RootFrame, {0, 0, 11});
    BindMeshToSkeleton(mesh, frame, skeleton);

    high.Move(g_RootFrame, {1, 0, 0});
    pipeline.TransformSkinned(camera, skeleton, mesh);
    EXPECT_EQ(VisibleFaces(), 2 + 2) << "leaning to the right shows the left side";
    for (uint32_t i = 0; i < 8; ++i) {
        const float x = i % 2 == 0 ? -1.0f : 1.0f;
        const CVector3 expected(i < 4 ? x : x + 1, i % 4 < 2 ? -1.0f : 1.0f, i < 4 ? 10.0f : 12.0f);
        EXPECT_TRUE(IsNear({pipeline.ViewVerts[i].x, pipeline.ViewVerts[i].y, pipeline.ViewVerts[i].z}, expected));
    }
}

TEST_P(VertexPipelineTest, GrowsWithItsMeshesAndLights) {
    mesh.PositionCount = 2047;
    pipeline.EnsureCapacity(mesh);
    EXPECT_EQ(pipeline.PositionCapacity, 2048u);
    mesh.PositionCount = 2049;
    pipeline.EnsureCapacity(mesh);
    EXPECT_EQ(pipeline.PositionCapacity, 4096u);
    EXPECT_GE(pipeline.ViewVerts.size(), 4096u);
    mesh.RenderVertexCount = 5000;
    pipeline.EnsureCapacity(mesh);
    mesh.RenderVertexCount = 24;
    pipeline.EnsureCapacity(mesh);
    EXPECT_EQ(pipeline.RenderVertexCapacity, 6144u) << "the next mesh leaves the buffers as they are";

    const CLight light;
    for (int i = 1; i <= 9; ++i) {
        pipeline.AddLight(&light);
        EXPECT_EQ(pipeline.LightCapacity, i <= 8 ? 8u : 16u);
    }
}

TEST_P(VertexPipelineTest, HandsOnTextureCoordinates) {
    frame.SetPosition(g_RootFrame, {0, 0, 11});
    pipeline.Transform(camera, frame, mesh);
    EXPECT_EQ(pipeline.ComputeTexCoords(mesh), uint32_t{kRenderTexture0}) << "the second stage starts without";
    EXPECT_EQ(pipeline.TexResult[0], mesh.CornerUVs.data());
    pipeline.ResetStages();
    EXPECT_EQ(pipeline.ComputeTexCoords(mesh), uint32_t{kRenderTexture0 | kRenderTexture1});

    pipeline.TexMode[0] = kTexCoordsScaled;
    pipeline.TexScale[0] = {2, 3};
    pipeline.TexOffset[0] = {10, 20};
    pipeline.ComputeTexCoords(mesh);
    const uint32_t face = static_cast<uint32_t>(std::find(pipeline.FaceCodes.begin(), pipeline.FaceCodes.end(), 0) -
                                                pipeline.FaceCodes.begin());
    EXPECT_EQ(pipeline.TexResult[0][3 * face + 2], (TexCoord{12, 23}));
    mesh.Flags = 0;
    EXPECT_EQ(pipeline.ComputeTexCoords(mesh), 0u) << "a mesh without texture coordinates";
}

// A light's share at the origin of a surface that looks up along z.
TEST(LightContribution, FollowsTheFormOfTheLight) {
    const float cone = 0.5f;
    const float inner = 0.9f;
    struct Case {
        const char* what;
        uint32_t flags;
        CVector3 position;
        float amount;
    };
    const float slope = 1 / std::sqrt(2.0f);
    const Case cases[] = {
        {"directional", kLightDirectional, {}, 1},
        {"directional with a range matches nothing", kLightDirectional | kLightRange, {}, 0},
        {"ambient is not added here", kLightAmbient, {0, 0, 1}, 0},
        {"point above", kLightPoint, {0, 0, 7}, 1},
        {"point aslant", kLightPoint, {7, 0, 7}, slope},
        {"point in the plane", kLightPoint, {7, 0, 0}, 0},
        {"point below", kLightPoint, {0, 0, -7}, 0},
        {"range: where the fall-off starts", kLightRange | kLightPoint, {0, 0, 4}, 1},
        {"range: half-way", kLightRange | kLightPoint, {0, 0, 6}, 0.5f},
        {"range: its end", kLightRange | kLightPoint, {0, 0, 8}, 0},
        {"spot straight down", kLightSpot, {0, 0, 7}, 1},
        {"spot aslant", kLightSpot, {7, 0, 7}, slope * slope * slope},
        {"spot outside its cone", kLightSpot, {13, 0, 7}, 0},
        {"range spot, inner cone", kLightRange | kLightSpot, {0, 0, 4}, 0.5f},
        {"range spot, soft edge",
         kLightRange | kLightSpot,
         {4, 0, 4},
         slope * slope * (slope - cone) / (inner - cone) * (1 - 4 / slope / 8)},
    };
    for (const Case& c : cases) {
        LightRecord light;
        light.flags = c.flags;
        light.position = c.position;
        light.direction = {0, 0, 1};
        light.diffuse = {100, 200, 50, 255};
        light.rangeStart = 4;
        light.rangeEnd = 8;
        light.coneCosine = cone;
        const bool spot = (c.flags & kLightSpot) != 0;
        const bool range = (c.flags & kLightRange) != 0;
        light.innerCone = spot ? inner : 1.0f / 4;
        light.exponent = range ? 1 / (inner - cone) : 2;
        light.inverseRangeEnd = 1.0f / 8;
        CVector4 sum(1, 1, 1, 1);
        LightContribution(sum, light, {}, {0, 0, 1});
        EXPECT_NEAR(sum.x, 1 + 100 * c.amount, 0.1) << c.what;
        EXPECT_NEAR(sum.y, 1 + 200 * c.amount, 0.2) << c.what;
    }
}

// The same light on the same cube, rigid and skinned.
TEST_P(VertexPipelineTest, LightsRigidAndSkinnedMeshesAlike) {
    CMeshDef definition = MakeCubeDef(1);
    definition.boneNames = {"bone"};
    definition.positionBones.assign(8, 0);
    mesh.Build(definition, kMeshDrawing);
    frame.SetPosition(g_RootFrame, {0, 0, 11});
    frame.SetOrientation(g_RootFrame, CQuaternion({1, 1, 0}, 0.6f));
    camera.Frame.SetOrientation(g_RootFrame, CQuaternion({0, 1, 0}, 0.1f));

    CLight ambient;
    ambient.Ambient = {0.1f, 0.1f, 0.1f, 1};
    CLight sun;
    sun.Flags = kLightDirectional;
    sun.Diffuse = {0.8f, 0.4f, 0.2f, 0};
    pipeline.AddLight(&ambient);
    pipeline.AddLight(&sun);
    const CMaterial material;
    pipeline.Materials = {&material};

    pipeline.Transform(camera, frame, mesh);
    pipeline.PrepareLights(camera, frame, mesh, 0);
    const uint32_t* colours = pipeline.LightVertices(mesh, 0);
    // The sun shines along z: the side of the cube that looks at the camera gets its light.
    std::vector<uint32_t> rigid(colours, colours + mesh.RenderVertexCount);
    const CVector3 front = frame.World().orientation.Rotate({0, 0, -1});
    const uint16_t frontVertex = mesh.CornerRenderVertex[3 * 8];
    EXPECT_NEAR(rigid[frontVertex] >> 16 & 0xFF, 25.5 - 0.8 * 255 * front.z, 1.5);
    EXPECT_NEAR(rigid[frontVertex] & 0xFF, 25.5 - 0.2 * 255 * front.z, 1.5);
    EXPECT_EQ(rigid[frontVertex] >> 24, 255u);

    CFrame bone(g_RootFrame, {}, {}, 1);
    const Skeleton skeleton = {{"bone", &bone}};
    BindMeshToSkeleton(mesh, frame, skeleton);
    pipeline.TransformSkinned(camera, skeleton, mesh);
    pipeline.PrepareLights(camera, frame, mesh, kRenderCameraSpace);
    colours = pipeline.LightVertices(mesh, kRenderCameraSpace);
    for (uint32_t corner = 0; corner < mesh.CornerCount; ++corner) {
        if ((pipeline.FaceCodes[corner / 3] & kClipOutside) != 0) {
            continue;
        }
        const uint16_t vertex = mesh.CornerRenderVertex[corner];
        for (const int shift : {0, 8, 16, 24}) {
            EXPECT_NEAR(colours[vertex] >> shift & 0xFF, rigid[vertex] >> shift & 0xFF, 1) << vertex;
        }
    }
}

TEST_P(VertexPipelineTest, ShowsEmissiveColoursWithoutLights) {
    CMaterial glow;
    glow.Emissive = {0.5f, 1, -1, 2};
    pipeline.Materials = {&glow};
    frame.SetPosition(g_RootFrame, {0, 0, 11});
    pipeline.Transform(camera, frame, mesh);
    pipeline.PrepareLights(camera, frame, mesh, 0);
    const uint32_t* colours = pipeline.LightVertices(mesh, 0);
    EXPECT_TRUE(std::all_of(colours, colours + 24, [](uint32_t colour) { return colour == 0xFF7FFFFF; }))
        << "also where no visible face uses it";
    CLight dark;
    pipeline.AddLight(&dark);
    pipeline.PrepareLights(camera, frame, mesh, 0);
    EXPECT_EQ(pipeline.LightVertices(mesh, 0)[mesh.CornerRenderVertex[3 * 8]], 0xFF7FFF00);
}

// Many triangles at random in and around the view: the two forms leave the same codes, marks and records.
TEST(VertexForms, Agree) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> place(-30, 30);
    CMeshDef definition;
    definition.materials = {"m"};
    definition.boneNames = {"a", "b"};
    for (int face = 0; face < 301; ++face) {
        const CVector3 middle(place(random), place(random), place(random));
        for (int corner = 0; corner < 3; ++corner) {
            definition.cornerPositions.push_back(static_cast<uint16_t>(definition.positions.size()));
            definition.positions.push_back(middle + CVector3(place(random), place(random), place(random)) * 0.3f);
            definition.positionBones.push_back(face % 2);
            definition.cornerNormals.push_back({0, 0, 1});
        }
    }
    definition.faceMaterials.assign(301, 0);
    FinishMesh(definition);
    CMeshInstance mesh;
    mesh.Build(definition, kMeshDrawing);
    CMeshInstance skinned = mesh;
    CFrame frame(g_RootFrame, {0, 0, 20}, CQuaternion({1, 2, 3}, 1), 1.5f);
    CFrame a(g_RootFrame, {0, 0, 10}, {}, 1);
    CFrame b(g_RootFrame, {0, 5, 15}, CQuaternion({1, 0, 0}, 1), 1);
    const Skeleton skeleton = {{"a", &a}, {"b", &b}};
    BindMeshToSkeleton(skinned, CFrame(), skeleton);

    CCamera camera;
    camera.SetCenter(320, 240);
    camera.SetWindow(0, 479, 639, 0);
    const uint32_t features = g_CpuFeatures;
    for (const float distance : {-25.0f, 0.0f, 20.0f, 300.0f}) {
        camera.SetFar(distance < 0 ? 30.0f : 32000.0f);  // the first reaches from behind the eye beyond it
        camera.Frame.SetPosition(g_RootFrame, {0, 0, -distance});
        for (const bool skin : {false, true}) {
            SCOPED_TRACE(testing::Message() << distance << (skin ? " skinned" : " rigid"));
            CVertexPipeline plain(1, 1, 0);
            CVertexPipeline vector(1, 1, 0);
            for (CVertexPipeline* pipeline : {&plain, &vector}) {
                g_CpuFeatures = pipeline == &plain ? 0 : features | kCpuSse;
                if (skin) {
                    pipeline->TransformSkinned(camera, skeleton, skinned);
                    pipeline->LightRecords.resize(1);
                    pipeline->LightVertices(skinned, kRenderCameraSpace);
                } else {
                    pipeline->Transform(camera, frame, mesh);
                }
            }
            EXPECT_EQ(plain.ClipAnd, vector.ClipAnd);
            EXPECT_EQ(plain.ClipOr, vector.ClipOr);
            EXPECT_EQ(plain.Diagnostics.projectedPositions, vector.Diagnostics.projectedPositions);
            for (uint32_t face = 0; face < mesh.FaceCount; ++face) {
                EXPECT_EQ(plain.FaceCodes[face], vector.FaceCodes[face]) << face;
            }
            for (uint32_t i = 0; i < mesh.PositionCount; ++i) {
                ASSERT_EQ(plain.ClipCodes[i], vector.ClipCodes[i]) << i;
                if ((plain.ClipCodes[i] & (kClipUsed | kClipNear)) == kClipUsed) {
                    EXPECT_EQ(plain.ScreenVerts[i].x, vector.ScreenVerts[i].x);
                    EXPECT_EQ(plain.ScreenVerts[i].depth, vector.ScreenVerts[i].depth);
                }
            }
            for (uint32_t i = 0; skin && i < skinned.NormalCount; ++i) {
                const VertexNormal& p = plain.VertexNormals[i];
                const VertexNormal& v = vector.VertexNormals[i];
                EXPECT_TRUE(IsNear(CVector3(p.x, p.y, p.z), CVector3(v.x, v.y, v.z), 1e-3f));
                EXPECT_EQ(p.uses, v.uses);
            }
        }
    }
}

}  // namespace
