#include "render/shadow_maps.h"

#include <algorithm>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/display.h"
#include "imaging/image_ops.h"
#include "imaging/shadow_pass.h"
#include "panorama/warp.h"
#include "render/entity_painter.h"
#include "scene/shadow_map.h"

namespace {

constexpr uint32_t kWhite = 0xFFFFFF;
// A smaller caster would stand before the projector's near plane.
constexpr float kSmallestCaster = 0.25f;
// Divided by the square of the projector's distance, this is 2 cm in the steps of its 16-bit depths: so near the ground
// a caster begins to shade it.
constexpr float kThresholdAtOneMetre = 655.0f;

// In the shadow image, whose format spreads the value's twelve bits over three channels.
uint32_t ShadowColour(float strength) {
    const uint32_t light = kNoShadow - static_cast<uint32_t>(strength * (kNoShadow / 2 + 1));
    return (light & 0xF00) << 12 | (light & 0xF0) << 8 | (light & 0xF) << 4;
}

}  // namespace

CShadowMaps::CShadowMaps(const CDecMan& decMan, CWarp& warp) : decMan(decMan), warp(warp) {
    shadowImage.Create(g_ScreenWidth, g_ScreenHeight, CPixelFormat().SetFromCode(kFormatA4R4G4B4));
    shadowDepth.Create(g_ScreenWidth, g_ScreenHeight, CPixelFormat().SetFromCode(kFormatZ32));
    warp.ResizeShadowRegion(static_cast<uint32_t>(g_ScreenWidth), static_cast<uint32_t>(g_ScreenHeight));
}

void CShadowMaps::BeginFrame(const CCamera& camera) {
    view = camera;
    hasLight = decMan.GetModuleTransform2(kAnyModule, light);
    casters.clear();
    warp.ShadowRegion().Clear();
}

// Each CShadowMap::Update moves it from there towards its caster.
void CShadowMaps::PlaceProjector() {
    projector.Frame.SetPosition(g_RootFrame, light.World().position);
    projector.Frame.SetOrientation(g_RootFrame, light.World().orientation);
}

void CShadowMaps::AddCaster(CEntite& caster) {
    if (hasLight && caster.GetWorldBounds().radius >= kSmallestCaster) {
        PlaceProjector();
        caster.UpdateShadowMap(&projector, &view, warp.ShadowRegion(), &shadowImage, &shadowDepth);
        casters.push_back(&caster);
    }
}

void CShadowMaps::DrawShadowPlates(CImageBase& picture) {
    const CScreenRegion& region = warp.ShadowRegion();
    CRect rows;
    if (!region.Dirty ||
        !rows.Intersect({0, region.TopRow, shadowImage.width - 1, region.BottomRow}, shadowImage.Bounds())) {
        return;
    }
    FillRect(shadowDepth, rows, 0);
    FillRect(shadowImage, rows, kWhite);
    warp.DrawShadowDepth(view, shadowDepth);
    // Where two shadows meet, the stronger one is seen.
    std::ranges::sort(casters, {}, [](const CEntite* caster) { return caster->shade.LightLevel(); });
    for (CEntite* caster : casters) {
        DrawEntityShadow(*caster);
    }
    KeepInsideView(rows);
    ApplyShadowMask16(picture, shadowImage, region);
}

void CShadowMaps::DrawEntityShadow(CEntite& caster) {
    CShadowMap& map = caster.shade.ShadowMap();
    if (map.Hull.empty()) {
        return;
    }
    PlaceProjector();
    map.Update();
    ClearImage(map.Image, 0);
    context.BeginScene(nullptr, map.Image, map.Image.Bounds());
    CEntityPainter::DrawOutline(context, projector, caster);
    context.EndScene();

    const float squaredDistance = (map.CasterBox.centre - projector.Frame.World().position).LengthSquared();
    map.Grey = std::max(1, static_cast<int32_t>(kThresholdAtOneMetre / squaredDistance));
    map.Colour = ShadowColour(caster.shade.LightLevel());
    map.Draw();
}

// The maps know the whole screen only, and a shadow darkens the pixel to its right, too.
void CShadowMaps::KeepInsideView(const CRect& rows) {
    const CRect& window = view.Window();
    if (window == shadowImage.Bounds()) {
        return;
    }
    const CRect sides[] = {{0, 0, rows.right, window.top - 1},
                           {0, window.bottom + 1, rows.right, rows.bottom},
                           {0, 0, window.left - 1, rows.bottom},
                           {window.right - 1, 0, rows.right, rows.bottom}};
    for (const CRect& side : sides) {
        if (CRect outside; outside.Intersect(side, rows)) {
            FillRect(shadowImage, outside, kWhite);
        }
    }
}
