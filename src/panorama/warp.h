// The background of the 3D view: a panorama taken from the place of the current decor camera, with its depths, behind
// which characters can stand.
#pragma once

#include <array>
#include <memory>
#include <string>

#include "framework/surface.h"
#include "framework/vertex_batch.h"
#include "panorama/warp_cube.h"
#include "panorama/warp_raster.h"
#include "panorama/warp_view.h"

// A frame goes: Draw, and when that is true the decor objects into the drawable faces and Draw again; then the cells
// that 3D objects cover into ObjectRegion, and DrawDepthPass under the objects. Main thread only.
class CWarp {
public:
    // Folders end in a separator. With `keepsViews` every panorama that was asked for stays in memory. Without a
    // viewport the whole display is drawn.
    CWarp(const char* firstFolder, const char* secondFolder, const CPixelFormat& depthFormat, bool keepsViews,
          bool filtersFaces, const ViewportRect* givenViewport);
    CWarp(const CWarp&) = delete;
    CWarp& operator=(const CWarp&) = delete;

    // Makes a panorama current and puts the camera where it was taken. False when its files are damaged; the old one
    // then stays. Missing files end the program.
    bool SetPanorama(const char* name, CCamera& camera);
    // Forgets the current panorama and all that are kept.
    void ForgetPanoramas();
    bool IsReady() const { return true; }  // SetPanorama returns when all is loaded

    // True: nothing was drawn, the panorama is new and the drawable faces have just been filled.
    bool Draw(const CCamera& camera, CImageBase& target);
    // The panorama's depths into the scene's z image, where ObjectRegion is marked.
    void DrawDepthPass(const CCamera& camera, CImageBase& zSurface);
    // The same into a shadow's depth image, where ShadowRegion is marked.
    void DrawShadowDepth(const CCamera& camera, CImageBase& depths);

    // Undoes what was drawn into the drawable faces.
    void RestoreFaces();
    void LockFaces();
    void UnlockFaces();

    // Also the 3D device's, where there is one. The images keep their size.
    void SetViewport(const ViewportRect& rect);
    const ViewportRect& Viewport() const { return viewport; }
    void ResizeShadowRegion(uint32_t width, uint32_t height) { shadowRegion.Resize(width, height); }

    CScreenRegion& ObjectRegion() { return objectRegion; }
    CScreenRegion& ShadowRegion() { return shadowRegion; }
    CCubeCamera& CubeCamera() { return cubeCamera; }
    COcclusionMap& OcclusionMap(int face) { return loaded.occlusion[face]; }
    CImageBase& DrawableFace(int face) { return *drawable[face]; }
    CImage& WorkingDepth(int face) { return workingDepths[face]; }
    CDirectDrawSurface& WorkSurface() { return workSurface; }  // only when the panorama is drawn by software
    CImage& ZImage() { return zImage; }
    const CWarpView* CurrentView() const { return current; }
    const CNodeList& Views() const { return keptViews; }

private:
    void DrawSoftware(const CCamera& camera, CImageBase& target);
    void DrawD3D(const CCamera& camera);
    void DrawDepths(const CCamera& camera, CImageBase& target, uint32_t access, const CScreenRegion& region);
    bool Load(CWarpView& view);

    bool keepsViews;
    bool filtersFaces;
    ViewportRect viewport{};
    std::string firstFolder, secondFolder;

    CWarpCube cube;
    CWarpRasterizer raster;
    CD3DVertexBatch batch;
    CScreenRegion objectRegion;
    CScreenRegion shadowRegion;
    CCubeCamera cubeCamera;

    LoadedFaces loaded;
    // The faces that are drawn: textures for the 3D device, or images. Decor objects may be drawn into them.
    std::array<CDirectDrawSurface, kFaceCount> surfaces;
    std::array<CImage, kFaceCount> images;
    FaceImages drawable{};
    std::array<CImage, kFaceCount> workingDepths;
    bool facesDirty = false;  // the loaded faces are newer than the drawable ones
    CDirectDrawSurface workSurface;
    CImage zImage;

    CNodeList keptViews;
    std::unique_ptr<CWarpView> looseView;  // the current one, when views are not kept
    CWarpView* current = nullptr;
};
