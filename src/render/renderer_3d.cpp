#include "render/renderer_3d.h"

#include <utility>
#include <vector>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/display.h"
#include "imaging/blit.h"
#include "imaging/image_ops.h"
#include "objects/objman.h"
#include "panorama/warp.h"
#include "render/d3d/d3d_render_context.h"
#include "render/entity_painter.h"
#include "render/ground_shades.h"
#include "render/panorama_visibility.h"
#include "render/shadow_maps.h"
#include "render/soft/soft_render_context.h"

namespace {

// Fixed decor objects are part of the panorama.
constexpr EntityList kDrawnLists[] = {EntityList::kCharacters, EntityList::kDecorObjects, EntityList::kLayerObjects,
                                      EntityList::kObjects, EntityList::kDoorLeaves};

ViewportRect ToViewportRect(const CRect& rect) {
    return {.top = rect.top, .bottom = rect.bottom, .right = rect.right, .left = rect.left};
}

bool CastsShadow(const CEntite& entity) {
    return entity.shade.castsShadow && entity.shade.LightLevel() > 0.0f;
}

}  // namespace

struct CRenderer3D::Frame {
    const CCamera& view;
    CPanoramaVisibility visibility;
    std::vector<CEntite*> visible = {};
};

CRenderer3D::CRenderer3D(CObjMan& objMan, CDecMan& decMan, ShadowMode shadowMode)
    : objMan(objMan),
      decMan(decMan),
      shadowMode(shadowMode),
      viewport(0, 0, g_ScreenWidth - 1, g_ScreenHeight - 1),
      softContext(std::make_unique<CSoftRenderContext>()),
      d3dContext(g_Software3D ? nullptr : std::make_unique<CD3DRenderContext>()),
      painter(std::make_unique<CEntityPainter>(decMan)),
      groundShades(shadowMode == ShadowMode::kGroundShade ? std::make_unique<CGroundShades>(decMan) : nullptr) {}

CRenderer3D::~CRenderer3D() = default;

CPixelFormat CRenderer3D::GetDepthFormat() const {
    return softContext->DepthFormat();
}

void CRenderer3D::AttachWarp(CWarp* panorama) {
    warp = panorama;
    shadowMaps = warp && shadowMode == ShadowMode::kShadowMaps ? std::make_unique<CShadowMaps>(decMan, *warp) : nullptr;
}

void CRenderer3D::SetViewport(int32_t x, int32_t y, int32_t width, int32_t height) {
    viewport.Intersect({x, y, x + width - 1, y + height - 1}, {0, 0, g_ScreenWidth - 1, g_ScreenHeight - 1});
}

void CRenderer3D::AddScreenPlate(int32_t id, const CRect& rect, int32_t level) {
    plates.List.Add(std::make_unique<CScreenPlate>(id, rect, level));
}

void CRenderer3D::RenderFrameSoftware(const CCamera& camera, CImageBase& target) {
    if (g_Software3D) {
        RenderFrame(camera, target, nullptr);
    }
}

void CRenderer3D::RenderFrame(const CCamera& camera, CImageBase& target, CImageBase* depth) {
    if (!warp || !warp->CurrentView()) {
        return;
    }
    const CCamera view = FitToViewport(camera);
    DrawPanorama(view, target);
    Frame frame{view, CPanoramaVisibility(*warp, view)};
    PrepareEntities(frame);

    CImageBase& picture = g_Software3D ? warp->WorkSurface() : target;
    if (shadowMaps) {
        shadowMaps->DrawShadowPlates(picture);
    }
    if (g_Software3D) {
        DrawSceneSoft(frame, picture);
        plates.DrawSoft(picture, viewport);
        CopyImageRect(target, picture, viewport);
    } else {
        DrawSceneD3D(frame, depth);
        plates.DrawD3D(*d3dContext, objMan.TextureFolder().text, viewport);
    }
}

// Every viewport shows the whole breadth of the view, with square pixels.
CCamera CRenderer3D::FitToViewport(const CCamera& camera) const {
    const int width = viewport.right - viewport.left + 1;
    const int height = viewport.bottom - viewport.top + 1;
    CCamera view = camera;
    view.SetFieldOfView(camera.FieldOfView(), width, height, width, height);
    view.SetCenter(static_cast<float>(viewport.left + width / 2), static_cast<float>(viewport.top + height / 2));
    view.SetWindow(viewport.top, viewport.bottom, viewport.right, viewport.left);
    return view;
}

// ---- The panorama ----

void CRenderer3D::DrawPanorama(const CCamera& view, CImageBase& target) {
    warp->SetViewport(ToViewportRect(viewport));
    if (std::exchange(objMan.fixedDecorDirty, false)) {
        warp->RestoreFaces();
    } else if (!warp->Draw(view, target)) {
        return;
    }
    // The faces are as they were painted.
    warp->LockFaces();
    for (const auto& entity : objMan.Entities(EntityList::kFixedDecorObjects)) {
        if (entity->enabled) {
            DrawObjectIntoPanorama(*entity);
        }
    }
    warp->UnlockFaces();
    warp->Draw(view, target);
}

// The occlusion maps do not learn of it: they only hide less than they could.
void CRenderer3D::DrawObjectIntoPanorama(const CEntite& entity) {
    const CPanoramaVisibility visibility(*warp);
    for (int face = 0; face < kFaceCount; ++face) {
        if (visibility.IsVisibleOn(face, entity.GetWorldBounds())) {
            CImageBase& picture = warp->DrawableFace(face);
            softContext->BeginScene(&picture, warp->WorkingDepth(face), picture.Bounds());
            painter->Draw(*softContext, warp->CubeCamera().GetFaceCamera(face), entity, true);
            softContext->DrawSortedFaces();
            softContext->EndScene();
            painter->EndScene();
        }
    }
}

// ---- Who is seen ----

void CRenderer3D::PrepareEntities(Frame& frame) {
    warp->ObjectRegion().Clear();
    if (shadowMaps) {
        shadowMaps->BeginFrame(frame.view);
    }
    const auto prepare = [&](CEntite& entity) {
        entity.FaceSpritesToCamera(frame.view.Frame);
        painter->UpdateEntityShade(entity);
        if (MarkEntityOnPanorama(frame, entity)) {
            frame.visible.push_back(&entity);
        }
    };
    for (const EntityList list : kDrawnLists) {
        for (const auto& entity : objMan.Entities(list)) {
            if (entity->visible && objMan.IsPresent(*entity) &&
                decMan.IsModuleVisibleFrom(entity->module, kAnyModule)) {
                prepare(*entity);
            }
        }
    }
    for (CEntite* effect : objMan.VisibleFXObjects(kAnyModule)) {
        prepare(*effect);
    }
}

// The panorama's depths are drawn only where something is marked.
bool CRenderer3D::MarkEntityOnPanorama(const Frame& frame, CEntite& entity) {
    const auto mark = [&](const OrientedBox& box) {
        const ClipRect seen = ProjectBoxToScreen(frame.view, *g_RootFrame, box);
        CRect rect;
        if (!seen.visible || !rect.Intersect(seen.rect, viewport)) {
            return false;
        }
        warp->ObjectRegion().AddRect(ToViewportRect(rect));
        return true;
    };
    const OrientedBox& bounds = entity.GetWorldBounds();
    if (!frame.visibility.IsVisible(bounds) || !mark(bounds)) {
        return false;
    }
    if (shadowMaps && CastsShadow(entity)) {
        shadowMaps->AddCaster(entity);
    } else if (groundShades && CastsShadow(entity)) {
        if (const std::optional<OrientedBox> shade = groundShades->BoundsOf(entity)) {
            mark(*shade);
        }
    }
    return true;
}

// ---- The scene ----

void CRenderer3D::DrawSceneSoft(const Frame& frame, CImageBase& picture) {
    if (frame.visible.empty()) {
        return;
    }
    const CScreenRegion& marked = warp->ObjectRegion();
    FillRect(warp->ZImage(), {viewport.left, marked.TopRow, viewport.right, marked.BottomRow}, 0);
    warp->DrawDepthPass(frame.view, warp->ZImage());
    softContext->BeginScene(&picture, warp->ZImage(), viewport);
    DrawScene(frame, *softContext, true);
    softContext->EndScene();
}

void CRenderer3D::DrawSceneD3D(const Frame& frame, CImageBase* depth) {
    if (frame.visible.empty()) {
        return;
    }
    if (depth) {
        g_Screen.Clear({}, true);
        warp->DrawDepthPass(frame.view, *depth);
    }
    d3dContext->BeginScene();
    DrawScene(frame, *d3dContext, depth != nullptr);
    d3dContext->EndScene();
}

void CRenderer3D::DrawScene(const Frame& frame, CRenderContext& context, bool hasDepths) {
    for (const CEntite* entity : frame.visible) {
        painter->Draw(context, frame.view, *entity, hasDepths);
    }
    context.ZBufferOn = hasDepths;
    for (const CEntite* entity : frame.visible) {
        if (groundShades && CastsShadow(*entity)) {
            groundShades->Draw(context, frame.view, *entity, objMan.TextureFolder().text);
        }
    }
    context.DrawSortedFaces();
    painter->EndScene();
}
