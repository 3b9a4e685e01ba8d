// The shadow of one character: a depth picture of it from the place of a light, the projector, and its way from there
// onto the screen.
#pragma once

#include <cstdint>
#include <vector>

#include "imaging/image.h"
#include "raster/screen_region.h"
#include "raster/soft_rasterizer.h"
#include "scene/bounds.h"
#include "scene/frame.h"

class CCamera;

// Each frame the owner fills in the cameras, the images, the box and the plane, calls Update, draws the character from
// the projector into Image (cleared to 0, depths only), and calls ProjectHull and Draw.
class CShadowMap {
public:
    CShadowMap(int width, int height);

    // Turns the projector to the caster and moves it to where the caster fills its picture. It keeps its direction as
    // seen from there, so it must stand away from the caster.
    void Update();

    // Finds the part of the screen that the shadow may fall on, and adds it to the region.
    void ProjectHull(CScreenRegion& region);

    // Writes Colour into Destination wherever the caster hides the projector from the scene, as DepthTarget knows it.
    void Draw();

    CImage Image;                       // "z16"
    CImageBase* DepthTarget = nullptr;  // the depths of the scene that the shadow falls on
    CImageBase* Destination = nullptr;  // a shadow image; the rasterizer draws no shadows into the screen's formats
    ViewportRect Viewport;              // all of Image
    CCamera* Projector = nullptr;
    CCamera* Viewer = nullptr;                      // the scene camera
    Plane ReceiverPlane{{0.0f, 0.0f, 1.0f}, 0.0f};  // the ground, in PlaneFrame's space
    CFrame PlaneFrame;
    OrientedBox CasterBox;  // in BoxFrame's space
    CFrame BoxFrame;
    std::vector<ScreenPoint> Hull;  // the convex outline of what ProjectHull found
    int32_t Grey = 158;  // how much nearer than the ground the caster must be, in steps of Image, to shade it
    uint32_t Colour = 0x7F7F7F7F;

private:
    ScreenPoint GroundPoint(int column, int row) const;

    CSoftRasterizer Rasterizer;
};
