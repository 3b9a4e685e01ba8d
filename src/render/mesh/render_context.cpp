#include "render/mesh/render_context.h"

#include <algorithm>

#include "entities/texture.h"
#include "scene/stage_timer.h"

namespace {

constexpr uint32_t kFirstCapacity = 2048;  // positions and faces; it grows with the meshes

}  // namespace

GroupFate FateOf(const CMaterial* material) {
    if (!material) {
        return GroupFate::kSkip;
    }
    if ((material->Flags & (kMaterialTranslucent | kMaterialAdd | kMaterialSubtract)) == kMaterialTranslucent) {
        return GroupFate::kQueue;
    }
    return material->Texture ? GroupFate::kDraw : GroupFate::kSkip;
}

CRenderContext::CRenderContext(uint32_t lights) : CVertexPipeline(kFirstCapacity, kFirstCapacity, lights) {}

void CRenderContext::DrawMesh(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh) {
    Transform(camera, frame, mesh);
    DrawTransformed(camera, frame, mesh, kRenderTransform);
}

void CRenderContext::DrawSkinnedMesh(const CCamera& camera, const Skeleton& skeleton, const CFrame& frame,
                                     const CMeshInstance& mesh) {
    TransformSkinned(camera, skeleton, mesh);
    DrawTransformed(camera, frame, mesh, kRenderTransform | kRenderCameraSpace);
}

void CRenderContext::DrawTransformed(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh,
                                     uint32_t flags) {
    if (!IsOutsideView()) {
        Materials.resize(mesh.GroupFaceCounts.size());
        flags |= ComputeTexCoords(mesh);
        if (!Lights.empty() && (mesh.Flags & kMeshRenderVertices) != 0) {
            flags |= kRenderLighting | kRenderColours;
            PrepareLights(camera, frame, mesh, flags);
            DiffuseArray = LightVertices(mesh, flags);
            TintColours(mesh);
        }
        const StageTimer timer(Diagnostics.emission);
        EmitMesh(camera, mesh, flags);
    }
    ResetStages();
}

void CRenderContext::TintColours(const CMeshInstance& mesh) {
    if ((Tint & kUntinted) == kUntinted) {
        return;
    }
    for (uint32_t& colour : std::span(Colours.data(), mesh.RenderVertexCount)) {
        const auto channel = [&](int shift) {
            return (colour >> shift & 0xFF) * (255 + (Tint >> shift & 0xFF)) / 510 << shift;
        };
        colour = (colour & 0xFF000000) | channel(16) | channel(8) | channel(0);
    }
}

CMaterial CRenderContext::ShadeMaterial(CTexture& texture, float strength) {
    CMaterial material;
    material.Flags |= kMaterialSubtract | kMaterialTranslucent;
    material.Colour = {strength, strength, strength, strength};
    material.Texture = &texture;
    return material;
}

void CRenderContext::DrawSortedFaces() {
    Queue.Sort();
    for (std::span<const QueuedFace> rest = Queue.Faces(); !rest.empty();) {
        const FaceLook& look = rest.front().look;
        const auto end = std::find_if(rest.begin(), rest.end(), [&](const QueuedFace& f) { return f.look != look; });
        DrawQueued(look, {rest.begin(), end});
        rest = {end, rest.end()};
    }
    Queue.Clear();
}
