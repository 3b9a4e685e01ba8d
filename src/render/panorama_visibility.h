// Whether the decor of a panorama may leave something of a box to be seen. Coarse, and cheap: the answer may be a wrong
// yes, never a wrong no.
#pragma once

#include <array>

#include "panorama/cube_camera.h"
#include "scene/bounds.h"
#include "scene/screen_rect.h"

class CWarp;

class CPanoramaVisibility {
public:
    // From the panorama's place in any direction ...
    explicit CPanoramaVisibility(CWarp& warp);
    // ... or only through the window of a camera that stands there.
    CPanoramaVisibility(CWarp& warp, const CCamera& view);

    // The box lies in world space.
    bool IsVisibleOn(int face, const OrientedBox& box) const;
    bool IsVisible(const OrientedBox& box) const;

private:
    CWarp& warp;
    std::array<ClipRect, kFaceCount> windows;  // what counts of each face
};
