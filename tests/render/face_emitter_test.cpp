#include "render/mesh/face_emitter.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "imaging/image.h"

namespace {

constexpr float kNear = 2, kFar = 10;
constexpr float kBefore = 1, kInside = 3, kBeyond = 17;
constexpr uint32_t kAll = kAttributeDiffuse | kAttributeSpecular | kAttributeTexture0 | kAttributeTexture1;

using Polygon = std::vector<RenderVertex>;

// A pipeline that a test fills by hand, and the sink of its own emitter.
class CRecorder : public CRenderContext {
public:
    CRecorder() : CRenderContext(0) {
        camera.SetNear(kNear);
        camera.SetFar(kFar);
        ActiveFaceCodes = FaceCodes.data();
        DiffuseArray = kColours;
        SpecularArray = kColours + 1;
    }

    // A group of one face whose corners lie at these depths. Corner c is at x = c, with u = c in the first texture pair
    // and v = c in the second.
    void AddGroup(const CMaterial* material, std::array<float, 3> depths, uint8_t faceCode = 0) {
        for (uint16_t c = 0; c < 3; ++c) {
            const auto position = static_cast<uint16_t>(mesh.FaceIndices.size());
            const CVector3 seen(c, 0, depths[c]);
            ViewVerts[position] = {seen.x, seen.y, seen.z};
            ScreenVerts[position] = camera.ProjectVertex(seen);
            ClipCodes[position] = ClassifyViewPoint(camera.Projection(), seen, kClipNear | kClipFar);
            faceCode |= ClipCodes[position];
            CornerUV[0][position] = {static_cast<float>(c), 0};
            CornerUV[1][position] = {0, static_cast<float>(c)};
            mesh.FaceIndices.push_back(position);
            mesh.CornerRenderVertex.push_back(c);
        }
        FaceCodes[mesh.GroupFaceCounts.size()] = faceCode;
        mesh.GroupFaceCounts.push_back(1);
        Materials.push_back(material);
    }

    void Emit() {
        TexResult[0] = CornerUV[0].data();
        TexResult[1] = CornerUV[1].data();
        CFaceEmitter<kAll>(*this, camera, mesh).Emit(*this);
        DrawSortedFaces();
    }

    GroupFate SetMaterial(const FaceLook& look) { return FateOf(look.material); }
    template <uint32_t>
    void Add(std::span<const RenderVertex> corners) {
        drawn.emplace_back(corners.begin(), corners.end());
    }
    void EndGroup() {}

    std::vector<Polygon> drawn;

private:
    static constexpr uint32_t kColours[] = {0xFF000000, 0xFFFFFFFF, 0x80402010, 0x01020304};

    void EmitMesh(const CCamera&, const CMeshInstance&, uint32_t) override {}
    void DrawShade(CTexture&, float, std::span<const RenderVertex>) override {}
    void DrawQueued(const FaceLook&, std::span<const QueuedFace> faces) override {
        for (const QueuedFace& face : faces) {
            Add<kAll>(Queue.Corners(face));
        }
    }

    CCamera camera;
    CMeshInstance mesh;
};

// A digit for a corner of the face, n and f for points on the near and the far plane.
std::string Describe(const Polygon& polygon) {
    std::string text;
    for (const RenderVertex& corner : polygon) {
        const float z = 1 / corner.screen.w;
        text += std::abs(z - kNear) < 1e-4f  ? 'n'
                : std::abs(z - kFar) < 1e-4f ? 'f'
                                             : static_cast<char>('0' + corner.texture0.u);
    }
    return text;
}

class FaceEmitter : public testing::Test {
protected:
    FaceEmitter() {
        opaque.Texture = translucent.Texture = &texture;
        translucent.Flags |= kMaterialTranslucent;
    }

    CImage texture;
    CMaterial opaque, translucent;
};

}  // namespace

TEST_F(FaceEmitter, CutsAtBothPlanesAndQueuedFacesAtOne) {
    const struct {
        std::array<float, 3> depths;
        const char* drawn;
        const char* queued;
    } cases[] = {{{kInside, kInside, kInside}, "012", "012"},   {{kBefore, kInside, kInside}, "nn12", "nn12"},
                 {{kInside, kInside, kBefore}, "n01n", "n01n"}, {{kBefore, kBefore, kInside}, "nn2", "nn2"},
                 {{kInside, kBeyond, kInside}, "0ff2", "0ff2"}, {{kBefore, kBeyond, kInside}, "nnff2", "nn12"},
                 {{kBefore, kBefore, kBeyond}, "fnnf", "nn2"},  {{kBefore, kBefore, kBefore}, "", ""}};
    for (const auto& c : cases) {
        for (const CMaterial* material : {&opaque, &translucent}) {
            CRecorder context;
            context.AddGroup(material, c.depths);
            context.Emit();
            EXPECT_EQ(context.drawn.empty() ? "" : Describe(context.drawn[0]), material == &opaque ? c.drawn : c.queued)
                << c.drawn;
        }
    }
}

TEST_F(FaceEmitter, ACrossingTakesEveryAttributeFromItsEdge) {
    CRecorder context;
    context.AddGroup(&opaque, {kBefore, kInside, kInside});
    context.Emit();
    const RenderVertex& halfway = context.drawn.at(0).at(1);  // from corner 0 to corner 1
    EXPECT_NEAR(halfway.screen.depth, 0, 1e-6);
    EXPECT_EQ(halfway.diffuse, 0xFF7F7F7F);
    EXPECT_EQ(halfway.specular, 0xBF9F8F87);
    EXPECT_EQ(halfway.texture0, (TexCoord{0.5f, 0}));
    EXPECT_EQ(halfway.texture1, (TexCoord{0, 0.5f}));
    EXPECT_EQ(context.drawn[0].at(3).diffuse, 0x80402010);
}

TEST_F(FaceEmitter, SkipsWhatHasNoLookAndDrawsTranslucentFacesLastFromFarToNear) {
    const CMaterial bare;
    CRecorder context;
    context.AddGroup(&translucent, {4, 4, 4});
    context.AddGroup(nullptr, {5, 5, 5});
    context.AddGroup(&translucent, {8, 8, 8});
    context.AddGroup(&bare, {6, 6, 6});
    context.AddGroup(&opaque, {7, 7, 7}, kClipOutside);
    context.AddGroup(&opaque, {3, 3, 3});
    context.Emit();
    std::vector<float> depths;
    for (const Polygon& polygon : context.drawn) {
        depths.push_back(std::round(1 / polygon[0].screen.w));
    }
    EXPECT_EQ(depths, (std::vector<float>{3, 8, 4}));
}

TEST(RenderFlags, ChooseTheAttributes) {
    EXPECT_EQ(AttributesOf(kRenderTransform | kRenderTexture0 | kRenderColours),
              kAttributeTexture0 | kAttributeDiffuse);
    EXPECT_EQ(AttributesOf(kRenderTexture0 | kRenderTexture1 | kRenderColours | kRenderSpecular), kAll);
    EXPECT_EQ(AttributesOf(kRenderTexture1 | kRenderColours), 0u);
}
