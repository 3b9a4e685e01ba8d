// Draws a frame of the 3D view: the panorama, then shadows, characters, things and effects where the panorama's depths
// let them be seen, then the plates under the subtitles.
#pragma once

#include <cstdint>
#include <memory>

#include "base/rect.h"
#include "imaging/pixel_format.h"
#include "render/screen_plates.h"
#include "render/shadow_mode.h"

class CCamera;
class CD3DRenderContext;
class CDecMan;
class CEntite;
class CEntityPainter;
class CGroundShades;
class CImageBase;
class CObjMan;
class CRenderContext;
class CShadowMaps;
class CSoftRenderContext;
class CWarp;

// Made for the display that is open. It dies before the panorama and the two managers.
class CRenderer3D {
public:
    CRenderer3D(CObjMan& objMan, CDecMan& decMan, ShadowMode shadowMode);
    ~CRenderer3D();

    CPixelFormat GetDepthFormat() const;  // that the panorama is to keep its depths in
    void AttachWarp(CWarp* panorama);

    // The whole screen at first. A smaller one shows the same breadth of the view.
    void SetViewport(int32_t x, int32_t y, int32_t width, int32_t height);
    const CRect& GetViewport() const { return viewport; }

    // Darkens the rectangle at the end of each frame. The level, 0 to 255, counts only on the 3D device.
    void AddScreenPlate(int32_t id, const CRect& rect, int32_t level);
    CNodeListOf<CScreenPlate>& ScreenPlates() { return plates.List; }

    // Changes nothing outside the viewport, and nothing at all without a current panorama. The 3D device draws into the
    // back buffer, whatever the target; `depth` is its z-buffer, and null when the scene is drawn by software.
    void RenderFrame(const CCamera& camera, CImageBase& target, CImageBase* depth);
    // The same, but nothing on a display with a 3D device.
    void RenderFrameSoftware(const CCamera& camera, CImageBase& target);

private:
    struct Frame;

    CCamera FitToViewport(const CCamera& camera) const;
    void DrawPanorama(const CCamera& view, CImageBase& target);
    void DrawObjectIntoPanorama(const CEntite& entity);
    void PrepareEntities(Frame& frame);
    bool MarkEntityOnPanorama(const Frame& frame, CEntite& entity);
    void DrawSceneSoft(const Frame& frame, CImageBase& picture);
    void DrawSceneD3D(const Frame& frame, CImageBase* depth);
    void DrawScene(const Frame& frame, CRenderContext& context, bool hasDepths);

    CObjMan& objMan;
    CDecMan& decMan;
    CWarp* warp = nullptr;
    ShadowMode shadowMode;
    CRect viewport;
    CScreenPlates plates;

    std::unique_ptr<CSoftRenderContext> softContext;  // on any display: it draws decor objects into the panorama
    std::unique_ptr<CD3DRenderContext> d3dContext;
    std::unique_ptr<CEntityPainter> painter;
    std::unique_ptr<CGroundShades> groundShades;  // at most one of these two
    std::unique_ptr<CShadowMaps> shadowMaps;
};
