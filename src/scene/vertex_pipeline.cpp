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

// The vector unit works on four at a time and writes whole steps.
constexpr size_t WholeSteps(uint32_t count) {
    return (size_t{count} + 3) / 4 * 4;
}

}  // namespace

CVertexPipeline::CVertexPipeline(uint32_t positions, uint32_t faces, uint32_t lights) {
    Resize(positions, faces, positions, lights);
}

void CVertexPipeline::Resize(uint32_t positions, uint32_t faces, uint32_t renderVerts, uint32_t lights) {
    if (positions != PositionCapacity) {
        // A run of positions may start anywhere, so its last step can reach three further.
        ViewVerts.assign(WholeSteps(positions + 3), {});
        ScreenVerts.assign(WholeSteps(positions), {});
        ClipCodes.assign(WholeSteps(positions + 3), 0);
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
    const uint32_t renderVerts = Grow(mesh.RenderVertexCount, PositionCapacity);
    if (positions != PositionCapacity || faces != FaceCapacity || renderVerts != RenderVertexCapacity) {
        Resize(positions, faces, renderVerts, LightCapacity);
    }
}

void CVertexPipeline::Transform(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh) {
    EnsureCapacity(mesh);
    ActiveFaceCodes = FaceCodes.data();
    ++Diagnostics.transforms;

    const RelativePlacement toCamera = RelativeTransform(camera.Frame, frame, RelativeKind::Placement);
    {
        const StageTimer timer(Diagnostics.boxTest);
        ClipOr = camera.ClassifyBox(toCamera, mesh.Box);
    }
    EyeInObject = frame.World().ToInner(camera.Frame.World().position);
    if (ClipOr == kClipOutside) {
        ClipAnd = kClipPlanes;
    } else if (ClipOr == 0) {
        TransformInsideView(camera, toCamera, mesh);
    } else {
        TransformClipped(camera, toCamera, mesh);
    }
}

void CVertexPipeline::TransformInsideView(const CCamera& camera, const RelativePlacement& toCamera,
                                          const CMeshInstance& mesh) {
    // Nothing to clip: the faces come first, so that only what they use is transformed, and straight to the screen.
    const VertexStages& stages = PickVertexStages();
    ClipAnd = 0;
    ++Diagnostics.visibleMeshes;
    {
        const StageTimer timer(Diagnostics.faces);
        std::fill_n(ClipCodes.begin(), WholeSteps(mesh.PositionCount), uint8_t{0});
        stages.ClassifyFacesUnclipped(EyeInObject, mesh, ClipCodes.data(), FaceCodes.data());
    }
    const StageTimer timer(Diagnostics.vertices);
    Diagnostics.projectedPositions +=
        stages.TransformAndProject(camera.Projection(), toCamera, mesh, ClipCodes.data(), ScreenVerts.data());
}

void CVertexPipeline::TransformClipped(const CCamera& camera, const RelativePlacement& toCamera,
                                       const CMeshInstance& mesh) {
    const VertexStages& stages = PickVertexStages();
    {
        const StageTimer timer(Diagnostics.vertices);
        const CodeSummary codes =
            stages.TransformVertices(camera.Projection(), toCamera, mesh, ViewVerts.data(), ClipCodes.data());
        ClipAnd = codes.all;
        ClipOr = codes.any;
    }
    if (IsOutsideView()) {
        return;
    }
    ++Diagnostics.visibleMeshes;
    {
        const StageTimer timer(Diagnostics.faces);
        const auto classify = ClipOr == 0 ? stages.ClassifyFacesUnclipped : stages.ClassifyFaces;
        classify(EyeInObject, mesh, ClipCodes.data(), FaceCodes.data());
    }
    ProjectVertices(camera, mesh);
}

void CVertexPipeline::TransformSkinned(const CCamera& camera, const Skeleton& skeleton, const CMeshInstance& mesh) {
    EnsureCapacity(mesh);
    ActiveFaceCodes = FaceCodes.data();

    const VertexStages& stages = PickVertexStages();
    TransformBones(camera, skeleton, mesh);
    if (IsOutsideView()) {
        return;
    }
    {
        const StageTimer timer(Diagnostics.faces);
        const auto classify = ClipOr == 0 ? stages.ClassifyFacesInViewUnclipped : stages.ClassifyFacesInView;
        classify(ViewVerts.data(), mesh, ClipCodes.data(), FaceCodes.data(), FaceNormals.data());
    }
    ProjectVertices(camera, mesh);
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
            RelativeTransform(camera.Frame, *skeleton[bone].Frame, RelativeKind::Placement);
        const CodeSummary codes = PickVertexStages().TransformSkinnedVertices(
            camera.Projection(), toCamera, {&mesh.Positions[first], count}, &ViewVerts[first], &ClipCodes[first]);
        ClipAnd &= codes.all;
        ClipOr |= codes.any;
        first += count;
    }
}

void CVertexPipeline::ProjectVertices(const CCamera& camera, const CMeshInstance& mesh) {
    const StageTimer timer(Diagnostics.projection);
    Diagnostics.projectedPositions += PickVertexStages().ProjectVertices(
        camera.Projection(), ViewVerts.data(), ClipCodes.data(), mesh.PositionCount, ScreenVerts.data());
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
    TexMode[0] = TexMode[1] = kTexCoordsOfMesh;
}
