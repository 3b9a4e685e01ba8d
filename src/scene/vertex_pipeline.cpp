#include "scene/vertex_pipeline.h"

#include <algorithm>

#include "scene/stage_timer.h"
#include "scene/vertex_stages.h"

namespace {

constexpr uint32_t kCapacityStep = 2048;
constexpr uint32_t kLightStep = 8;

uint32_t Grow(uint32_t count, uint32_t capacity) {
    return count > capacity ? (count / kCapacityStep + 1) * kCapacityStep : capacity;
}

// The vector unit works on up to eight at a time and writes whole steps.
constexpr uint32_t kStep = 8;
constexpr size_t WholeSteps(uint32_t count) {
    return (size_t{count} + kStep - 1) / kStep * kStep;
}

}  // namespace

CVertexPipeline::CVertexPipeline(uint32_t positions, uint32_t faces, uint32_t lights) {
    Resize(positions, faces, positions, lights);
}

void CVertexPipeline::Resize(uint32_t positions, uint32_t faces, uint32_t renderVerts, uint32_t lights) {
    if (positions != PositionCapacity) {
        // A run of positions may start anywhere, so its last step reaches further.
        ViewVerts.assign(size_t{positions} + kStep, {});
        ScreenVerts.assign(WholeSteps(positions), {});
        ClipCodes.assign(size_t{positions} + kStep, 0);
        marks.assign(positions, 0);
    }
    if (faces != FaceCapacity) {
        FaceCodes.assign(WholeSteps(faces), 0);
        FaceNormals.assign(WholeSteps(faces), {0.0f, 0.0f, 1.0f, 0.0f});
        for (AlignedVector<TexCoord>& stage : CornerUV) {
            stage.assign(3 * size_t{faces}, {});
        }
    }
    if (renderVerts != RenderVertexCapacity) {
        Colours.assign(renderVerts, 0);
        VertexNormals.assign(renderVerts, {});
    }
    if (lights != 0 && lights != LightCapacity) {
        LightRecords.assign(lights, {});
    }
    PositionCapacity = positions;
    FaceCapacity = faces;
    RenderVertexCapacity = renderVerts;
    LightCapacity = lights;
}

void CVertexPipeline::EnsureCapacity(const CMeshInstance& mesh) {
    const uint32_t positions = Grow(mesh.PositionCount, PositionCapacity);
    const uint32_t faces = Grow(mesh.FaceCount, FaceCapacity);
    const uint32_t renderVerts = Grow(mesh.RenderVertexCount, std::max(PositionCapacity, RenderVertexCapacity));
    if (positions != PositionCapacity || faces != FaceCapacity || renderVerts != RenderVertexCapacity) {
        Resize(positions, faces, renderVerts, LightCapacity);
    }
}

void CVertexPipeline::Transform(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh) {
    EnsureCapacity(mesh);
    ActiveFaceCodes = FaceCodes.data();
    ++Diagnostics.transforms;

    const RelativePlacement toCamera = RelativeTransform(camera.Frame, frame, RelativeKind::kPlacement);
    {
        const StageTimer timer(Diagnostics.boxTest);
        ClipOr = camera.ClassifyBox(toCamera, mesh.Box);
    }
    if (ClipOr == kClipOutside) {
        ClipAnd = kClipPlanes;
    } else if (ClipOr == 0) {
        ClipAnd = 0;
        std::fill_n(ClipCodes.begin(), WholeSteps(mesh.PositionCount), uint8_t{0});
    } else {
        TransformClipped(camera, toCamera, mesh);
    }
    if (IsOutsideView()) {
        return;
    }
    ++Diagnostics.visibleMeshes;

    const VertexStages& stages = PickVertexStages();
    EyeInObject = frame.World().ToInner(camera.Frame.World().position);
    ClassifyFaces(mesh, [&](uint8_t* marks) {
        const auto classify = ClipOr == 0 ? stages.ClassifyFacesUnclipped : stages.ClassifyFaces;
        classify(EyeInObject, mesh, ClipCodes.data(), marks, FaceCodes.data());
    });
    const StageTimer timer(Diagnostics.projection);
    Diagnostics.projectedPositions +=
        stages.TransformAndProject(camera.Projection(), toCamera, mesh, ClipCodes.data(), ScreenVerts.data());
}

void CVertexPipeline::TransformClipped(const CCamera& camera, const RelativePlacement& toCamera,
                                       const CMeshInstance& mesh) {
    const StageTimer timer(Diagnostics.vertices);
    // A box that reaches behind the eye has not been held against the far plane.
    const uint32_t planes = (ClipOr & kClipNear) != 0 ? ClipOr | kClipFar : ClipOr;
    const CodeSummary codes =
        PickVertexStages().CodeVertices(camera.Projection(), toCamera, mesh, planes, ClipCodes.data());
    ClipAnd = codes.all;
    ClipOr = codes.any;
    if (!IsOutsideView() && (ClipOr & (kClipNear | kClipFar)) != 0) {
        // Faces that cross these planes are cut in camera space.
        PickVertexStages().TransformVertices(toCamera, mesh, ViewVerts.data());
    }
}

void CVertexPipeline::TransformSkinned(const CCamera& camera, const Skeleton& skeleton, const CMeshInstance& mesh) {
    EnsureCapacity(mesh);
    ActiveFaceCodes = FaceCodes.data();
    TransformBones(camera, skeleton, mesh);
    if (IsOutsideView()) {
        return;
    }
    const VertexStages& stages = PickVertexStages();
    ClassifyFaces(mesh, [&](uint8_t* marks) {
        const auto classify = ClipOr == 0 ? stages.ClassifyFacesInViewUnclipped : stages.ClassifyFacesInView;
        classify(ViewVerts.data(), mesh, ClipCodes.data(), marks, FaceCodes.data(), FaceNormals.data());
    });
    const StageTimer timer(Diagnostics.projection);
    Diagnostics.projectedPositions += stages.ProjectVertices(camera.Projection(), ViewVerts.data(), ClipCodes.data(),
                                                             mesh.PositionCount, ScreenVerts.data());
}

template <class Classify>
void CVertexPipeline::ClassifyFaces(const CMeshInstance& mesh, Classify classify) {
    const StageTimer timer(Diagnostics.faces);
    std::fill_n(marks.begin(), mesh.PositionCount, uint8_t{0});
    classify(marks.data());
    std::transform(marks.begin(), marks.begin() + mesh.PositionCount, ClipCodes.begin(), ClipCodes.begin(),
                   [](uint8_t mark, uint8_t code) { return mark | code; });
}

void CVertexPipeline::TransformBones(const CCamera& camera, const Skeleton& skeleton, const CMeshInstance& mesh) {
    const StageTimer timer(Diagnostics.vertices);
    ClipAnd = 0xFFFFFFFF;
    ClipOr = 0;
    // The positions lie bone after bone, each bone's in its own space.
    size_t first = 0;
    const size_t bones = std::min(skeleton.size(), mesh.BoneVertexCounts.size());
    for (size_t bone = 0; bone < bones; ++bone) {
        const size_t count = mesh.BoneVertexCounts[bone];
        if (count == 0) {
            continue;
        }
        const RelativePlacement toCamera =
            RelativeTransform(camera.Frame, *skeleton[bone].Frame, RelativeKind::kPlacement);
        const CodeSummary codes = PickVertexStages().TransformSkinnedVertices(
            camera.Projection(), toCamera, {&mesh.Positions[first], count}, &ViewVerts[first], &ClipCodes[first]);
        ClipAnd &= codes.all;
        ClipOr |= codes.any;
        first += count;
    }
}

void CVertexPipeline::AddLight(const CLight* light) {
    if (Lights.size() == LightCapacity) {
        Resize(PositionCapacity, FaceCapacity, RenderVertexCapacity, LightCapacity + kLightStep);
    }
    Lights.push_back(light);
}

void CVertexPipeline::ClearLights() {
    Lights.clear();
}

void CVertexPipeline::ResetStages() {
    DiffuseArray = nullptr;
    TexResult[0] = TexResult[1] = nullptr;
    TexMode[0] = TexMode[1] = kTexCoordsOfMesh;
}
