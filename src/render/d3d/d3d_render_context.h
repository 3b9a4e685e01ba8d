// Draws meshes through the 3D device, into the back buffer.
#pragma once

#include "framework/vertex_batch.h"
#include "render/mesh/render_context.h"

class CD3DRenderContext : public CRenderContext {
public:
    CD3DRenderContext();

    void BeginScene();
    void EndScene();

    void EmitMesh(const CCamera& camera, const CMeshInstance& mesh, uint32_t flags) override;
    void DrawShade(CTexture& texture, float strength, std::span<const RenderVertex> corners) override;
    // Covers the rectangle with the whole texture or, without one, with the colour; by the colour's alpha.
    void DrawOverlay(const CRect& rect, const CTexture* texture, uint32_t argb);

private:
    void DrawQueued(const FaceLook& look, std::span<const QueuedFace> faces) override;

    CD3DVertexBatch batch;
};
