// Draws meshes with the software rasterizer. It shades without colour: a coloured lamp shows as a grey one of the same
// brightness.
#pragma once

#include <optional>

#include "imaging/image.h"
#include "raster/soft_rasterizer.h"
#include "render/mesh/render_context.h"

class CSoftRenderContext : public CRenderContext {
public:
    CSoftRenderContext();

    // Both images are locked until the scene ends, and no other rasterizer may draw meanwhile.
    void BeginScene(CImageBase* picture, CImageBase& depths, const CRect& viewport);
    void EndScene();

    void EmitMesh(const CCamera& camera, const CMeshInstance& mesh, uint32_t flags) override;
    void DrawShade(CTexture& texture, float strength, std::span<const RenderVertex> corners) override;

    CPixelFormat DepthFormat() const;

protected:
    CSoftRasterizer raster;

private:
    void DrawQueued(const FaceLook& look, std::span<const QueuedFace> faces) override;

    std::optional<CImageLock> pictureLock, depthLock;
};

// Draws the 16-bit depths of all faces, whatever their material, into a scene without a picture.
class CShadowRenderContext : public CSoftRenderContext {
public:
    CShadowRenderContext();

    void EmitMesh(const CCamera& camera, const CMeshInstance& mesh, uint32_t flags) override;
};
