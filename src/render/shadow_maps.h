// The fine kind of shadow: each caster is drawn from the light, and darkens the panorama where it hides it from there.
//
// It falls on the panorama alone, before any mesh is drawn: afterwards it would darken a character with the shadow on
// the ground behind him.
#pragma once

#include <vector>

#include "imaging/image.h"
#include "render/soft/soft_render_context.h"
#include "scene/camera.h"

class CDecMan;
class CEntite;
class CWarp;

// A frame goes: BeginFrame, AddCaster for each, DrawShadowPlates.
class CShadowMaps {
public:
    CShadowMaps(const CDecMan& decMan, CWarp& warp);

    void BeginFrame(const CCamera& camera);
    void AddCaster(CEntite& caster);
    void DrawShadowPlates(CImageBase& picture);

private:
    void PlaceProjector();
    void DrawEntityShadow(CEntite& caster);
    void KeepInsideView(const CRect& rows);

    const CDecMan& decMan;
    CWarp& warp;
    CCamera view;
    CFrame light;
    bool hasLight = false;
    std::vector<CEntite*> casters;

    CCamera projector;
    CShadowRenderContext context;
    CImage shadowImage;  // of the screen's size; white where no shadow falls
    CImage shadowDepth;  // the panorama's depths, as the viewer sees them
};
