#include "render/soft/soft_render_context.h"

#include "base/cpu_info.h"
#include "raster/span_modes.h"
#include "raster/span_registers.h"
#include "render/mesh/face_emitter.h"
#include "render/soft/shade_filler.h"
#include "render/soft/soft_render_state.h"

namespace {

constexpr uint32_t kLightCapacity = 16;
// The rasterizer has no second texture and no specular term.
constexpr uint32_t kDrawnAttributes = kAttributeDiffuse | kAttributeTexture0;

// Green counts twice, as it does for the eye.
float Brightness(uint32_t argb) {
    return static_cast<float>((argb >> 16 & 0xFF) + 2 * (argb >> 8 & 0xFF) + (argb & 0xFF)) * (1.0f / 1020.0f);
}

struct RasterSink {
    CSoftRasterizer& raster;

    GroupFate SetMaterial(const FaceLook& look) { return CSoftRenderState::SetMaterial(raster, look); }
    void EndGroup() {}

    template <uint32_t kAttributes>
    void Add(std::span<const RenderVertex> corners) {
        if (corners.size() < 3) {
            return;
        }
        RasterVertex* vertex = g_Raster.VertexArray;
        for (const auto& [screen, texture, unusedTexture, diffuse, unusedSpecular] : corners) {
            const float shade = (kAttributes & kAttributeDiffuse) != 0 ? Brightness(diffuse) : 1.0f;
            *vertex++ = {screen.x, screen.y, screen.w, texture.u, texture.v, 0.0f, 0.0f, shade, 0.0f};
        }
        g_Raster.VertexEnd = vertex;
        raster.DrawTriangle();
    }
};

struct DepthSink : RasterSink {
    GroupFate SetMaterial(const FaceLook&) { return GroupFate::kDraw; }
};

}  // namespace

CSoftRenderContext::CSoftRenderContext() : CRenderContext(kLightCapacity) {}

void CSoftRenderContext::BeginScene(CImageBase* picture, CImageBase& depths, const CRect& viewport) {
    Queue.Clear();
    if (picture) {
        pictureLock.emplace(*picture, kImageRead | kImageWrite);
    }
    depthLock.emplace(depths, kImageRead | kImageWrite);
    raster.SetDestination(picture);
    raster.SetZBuffer(&depths);
    raster.SetViewport(
        {.top = viewport.top, .bottom = viewport.bottom, .right = viewport.right, .left = viewport.left});
    raster.Begin();
}

void CSoftRenderContext::EndScene() {
    raster.End();
    raster.SetTexture(nullptr);
    raster.SetDestination(nullptr);
    depthLock.reset();
    pictureLock.reset();
}

void CSoftRenderContext::EmitMesh(const CCamera& camera, const CMeshInstance& mesh, uint32_t flags) {
    RasterSink sink{raster};
    EmitFaces<0, kAttributeDiffuse, kAttributeTexture0, kDrawnAttributes>(AttributesOf(flags) & kDrawnAttributes, sink,
                                                                          *this, camera, mesh);
}

void CSoftRenderContext::DrawShade(CTexture& texture, float strength, std::span<const RenderVertex> corners) {
    const CMaterial material = ShadeMaterial(texture, strength);
    RasterSink sink{raster};
    sink.SetMaterial({&material, kAttributeTexture0, true});
    const CShadeFiller filler(texture, 2 * strength);
    sink.Add<kAttributeTexture0>(corners);
}

void CSoftRenderContext::DrawQueued(const FaceLook& look, std::span<const QueuedFace> faces) {
    if (!CSoftRenderState::SetSortedMaterial(raster, look)) {
        return;
    }
    for (const QueuedFace& face : faces) {
        RasterSink{raster}.Add<kDrawnAttributes>(Queue.Corners(face));
    }
}

CPixelFormat CSoftRenderContext::DepthFormat() const {
    CPixelFormat format;
    return raster.ZFormat(format);
}

// The MMX build's depth row, on any processor: the search of the Pentium II class begins behind its own, and ends at
// the portable one, which takes twice as long.
CShadowRenderContext::CShadowRenderContext() {
    raster.ProcessorClass(kCpuMmx);
}

void CShadowRenderContext::EmitMesh(const CCamera& camera, const CMeshInstance& mesh, uint32_t) {
    raster.SelectMode(kDepthOnly16);
    DepthSink sink{{raster}};
    CFaceEmitter<0>(*this, camera, mesh).Emit(sink);
}
