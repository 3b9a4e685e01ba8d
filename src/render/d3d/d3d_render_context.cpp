#include "render/d3d/d3d_render_context.h"

#include "framework/directx.h"
#include "render/d3d/d3d_render_state.h"
#include "render/mesh/face_emitter.h"

namespace {

constexpr uint32_t kLightCapacity = 16;
constexpr uint32_t kAllAttributes = kAttributeDiffuse | kAttributeSpecular | kAttributeTexture0 | kAttributeTexture1;

struct BatchSink {
    CD3DVertexBatch& batch;

    GroupFate SetMaterial(const FaceLook& look) { return CD3DRenderState::SetMaterial(batch, look); }
    void EndGroup() { batch.Flush(); }

    template <uint32_t kAttributes>
    void Add(std::span<const RenderVertex> corners) {
        batch.BeginPolygon();
        for (const RenderVertex& corner : corners) {
            if constexpr ((kAttributes & kAttributeDiffuse) != 0) {
                batch.Next().diffuse = corner.diffuse;
            }
            if constexpr ((kAttributes & kAttributeSpecular) != 0) {
                batch.Next().specular = corner.specular;
            }
            if constexpr ((kAttributes & kAttributeTexture0) != 0) {
                batch.SetTexCoord0(corner.texture0.u, corner.texture0.v);
            }
            if constexpr ((kAttributes & kAttributeTexture1) != 0) {
                batch.SetTexCoord1(corner.texture1.u, corner.texture1.v);
            }
            batch.AddVertex(corner.screen.x, corner.screen.y, corner.screen.depth, corner.screen.w);
        }
    }
};

}  // namespace

CD3DRenderContext::CD3DRenderContext() : CRenderContext(kLightCapacity) {}

void CD3DRenderContext::BeginScene() {
    Queue.Clear();
    batch.Clear();
    CD3DRenderState::SetupD3DStates();
    g_D3DDevice->BeginScene();
}

void CD3DRenderContext::EndScene() {
    g_D3DDevice->EndScene();
    // The device holds no reference, and the texture may die before the next scene.
    g_D3DDevice->SetTexture(0, nullptr);
    // The panorama's faces must not take colours from their opposite edge.
    g_D3DDevice->SetTextureStageState(0, D3DTSS_ADDRESS, D3DTADDRESS_MIRROR);
}

void CD3DRenderContext::EmitMesh(const CCamera& camera, const CMeshInstance& mesh, uint32_t flags) {
    // No texture pair, the first one or both; each with any of the two colours.
    BatchSink sink{batch};
    EmitFaces<0, 1, 2, 3, 4, 5, 6, 7, 12, 13, 14, 15>(AttributesOf(flags), sink, *this, camera, mesh);
}

void CD3DRenderContext::DrawShade(CTexture& texture, float strength, std::span<const RenderVertex> corners) {
    const CMaterial material = ShadeMaterial(texture, strength);
    BatchSink sink{batch};
    sink.SetMaterial({&material, kAttributeTexture0, ZBufferOn});
    sink.Add<kAttributeTexture0>(corners);
    sink.EndGroup();
}

void CD3DRenderContext::DrawOverlay(const CRect& rect, const CTexture* texture, uint32_t argb) {
    const auto corner = [&rect](float u, float v) {
        const auto along = [](int32_t low, int32_t high, float t) {
            return static_cast<float>(low) + static_cast<float>(high + 1 - low) * t;
        };
        return RenderVertex{{along(rect.left, rect.right, u), along(rect.top, rect.bottom, v), 0.0f, 1.0f}, {u, v}, {}};
    };
    const RenderVertex corners[] = {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)};
    CD3DRenderState::SetOverlay(batch, texture, argb);
    BatchSink{batch}.Add<kAttributeTexture0>(corners);
    batch.Flush();
}

void CD3DRenderContext::DrawQueued(const FaceLook& look, std::span<const QueuedFace> faces) {
    CD3DRenderState::SetSortedMaterial(batch, look);
    for (const QueuedFace& face : faces) {
        BatchSink{batch}.Add<kAllAttributes>(Queue.Corners(face));
    }
    batch.Flush();
}
