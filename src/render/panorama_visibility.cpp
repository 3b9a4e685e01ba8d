#include "render/panorama_visibility.h"

#include "panorama/warp.h"

CPanoramaVisibility::CPanoramaVisibility(CWarp& warp) : warp(warp) {
    windows.fill({{0, 0, kFaceSize - 1, kFaceSize - 1}, true});
}

CPanoramaVisibility::CPanoramaVisibility(CWarp& warp, const CCamera& view) : warp(warp) {
    for (int face = 0; face < kFaceCount; ++face) {
        windows[static_cast<size_t>(face)] = CameraWindowOverlap(warp.CubeCamera().GetFaceCamera(face), view);
    }
}

bool CPanoramaVisibility::IsVisibleOn(int face, const OrientedBox& box) const {
    const ClipRect& window = windows[static_cast<size_t>(face)];
    if (!window.visible) {
        return false;
    }
    const DepthRect seen = ProjectBoxToScreenDepth(warp.CubeCamera().GetFaceCamera(face), *g_RootFrame, box);
    CRect rect;
    return seen.visible && rect.Intersect(seen.rect, window.rect) &&
           warp.OcclusionMap(face).IsVisible(static_cast<float>(rect.left), static_cast<float>(rect.top),
                                             static_cast<float>(rect.right), static_cast<float>(rect.bottom),
                                             seen.depth);
}

bool CPanoramaVisibility::IsVisible(const OrientedBox& box) const {
    for (int face = 0; face < kFaceCount; ++face) {
        if (IsVisibleOn(face, box)) {
            return true;
        }
    }
    return false;
}
