#include "panorama/warp.h"

#include <utility>

#include "framework/display.h"
#include "imaging/blit.h"

namespace {

constexpr uint32_t kOcclusionSize = 128;

ViewportRect WholeDisplay() {
    return {0, g_ScreenHeight - 1, g_ScreenWidth - 1, 0};
}

template <class Images>
FaceImages PointersTo(Images& images) {
    FaceImages pointers;
    for (size_t face = 0; face < kFaceCount; ++face) {
        pointers[face] = &images[face];
    }
    return pointers;
}

}  // namespace

CWarp::CWarp(const char* firstFolder, const char* secondFolder, const CPixelFormat& depthFormat, bool keepsViews,
             bool filtersFaces, const ViewportRect* givenViewport)
    : keepsViews(keepsViews),
      filtersFaces(filtersFaces),
      firstFolder(firstFolder),
      secondFolder(secondFolder),
      cube(kFaceSize),
      cubeCamera(kFaceSize) {
    SetViewport(givenViewport ? *givenViewport : WholeDisplay());
    const int width = viewport.right - viewport.left + 1;
    const int height = viewport.bottom - viewport.top + 1;
    objectRegion.Resize(static_cast<uint32_t>(width), static_cast<uint32_t>(height));
    zImage.Create(width, height, CPixelFormat().SetFromCode(kFormatZ32));
    if (g_SoftwareWarp) {
        workSurface.Initialize(static_cast<uint32_t>(width), static_cast<uint32_t>(height), g_ScreenPixelFormat,
                               kSurfaceSystemMemory);
    }
    for (size_t face = 0; face < kFaceCount; ++face) {
        if (g_SoftwareWarp) {
            images[face].Create(kFaceSize, kFaceSize, g_ScreenPixelFormat);
        } else {
            surfaces[face].Initialize(kFaceSize, kFaceSize, g_ScreenPixelFormat, kSurfaceTexture | kSurfaceManaged);
        }
        loaded.colours[face].Create(kFaceSize, kFaceSize, g_ScreenPixelFormat);
        loaded.depths[face].Create(kFaceSize, kFaceSize, depthFormat);
        workingDepths[face].Create(kFaceSize, kFaceSize, depthFormat);
        loaded.occlusion[face].Init(kOcclusionSize);
        loaded.occlusion[face].SetScale(kFaceSize, kFaceSize);
    }
    drawable = g_SoftwareWarp ? PointersTo(images) : PointersTo(surfaces);
}

void CWarp::SetViewport(const ViewportRect& rect) {
    viewport = rect;
    raster.SetViewport(rect);
    if (g_Viewport) {
        CDirect3DViewport::Viewport(CRect(rect.left, rect.top, rect.right, rect.bottom));
    }
}

bool CWarp::SetPanorama(const char* name, CCamera& camera) {
    auto* view = static_cast<CWarpView*>(keptViews.FindByName(name, nullptr, true));
    std::unique_ptr<CWarpView> created;
    if (!view) {
        created = std::make_unique<CWarpView>(name, loaded, firstFolder, secondFolder);
        view = created.get();
    }
    if (!Load(*view)) {
        return false;
    }
    camera.Frame.SetPosition(g_RootFrame, view->Origin);
    cubeCamera.Frame().SetPosition(g_RootFrame, view->Origin);
    if (view == current) {
        return true;
    }
    if (current) {
        current->LeaveFaces();
    }
    current = view;
    facesDirty = true;
    if (keepsViews && created) {
        keptViews.Insert(created.release());
    } else if (created) {
        looseView = std::move(created);
    }
    return true;
}

// A load that fails has overwritten some of the faces; the current panorama gets them back.
bool CWarp::Load(CWarpView& view) {
    const auto reloadCurrent = [&] {
        if (current && current != &view) {
            current->LeaveFaces();
            current->LoadPanorama();
        }
    };
    try {
        if (view.LoadPanorama()) {
            return true;
        }
    } catch (...) {
        reloadCurrent();
        throw;
    }
    reloadCurrent();
    return false;
}

void CWarp::ForgetPanoramas() {
    current = nullptr;
    looseView.reset();
    keptViews.DeleteAll();
}

bool CWarp::Draw(const CCamera& camera, CImageBase& target) {
    if (!current) {
        return false;
    }
    if (facesDirty) {
        RestoreFaces();
        return true;
    }
    if (g_SoftwareWarp) {
        DrawSoftware(camera, g_Software3D ? workSurface : target);
    } else {
        DrawD3D(camera);
    }
    return false;
}

void CWarp::DrawSoftware(const CCamera& camera, CImageBase& target) {
    const CImageLock lock(target, kImageWrite);
    raster.SetDestination(&target);
    raster.SetZBuffer(nullptr);
    raster.SetViewport(viewport);
    raster.Begin();
    cube.DrawFaces(raster, camera, drawable, filtersFaces);
    raster.End();
}

void CWarp::DrawD3D(const CCamera& camera) {
    CDirect3DViewport::Viewport(CRect(viewport.left, viewport.top, viewport.right, viewport.bottom));
    batch.Clear();
    g_D3DDevice->BeginScene();
    cube.EmitFaces(batch, camera, surfaces);
    g_D3DDevice->EndScene();
}

void CWarp::DrawDepthPass(const CCamera& camera, CImageBase& zSurface) {
    if (!current) {
        return;
    }
    if (facesDirty) {
        RestoreFaces();
    }
    DrawDepths(camera, g_Software3D ? zImage : zSurface, kImageWrite, objectRegion);
}

void CWarp::DrawShadowDepth(const CCamera& camera, CImageBase& depths) {
    DrawDepths(camera, depths, kImageShadow | kImageWrite, shadowRegion);
}

void CWarp::DrawDepths(const CCamera& camera, CImageBase& target, uint32_t access, const CScreenRegion& region) {
    const CImageLock lock(target, access);
    raster.SetDestination(nullptr);
    raster.SetZBuffer(&target);
    raster.SetRegion(region);
    raster.Begin();
    cube.DrawDepth(raster, camera, PointersTo(workingDepths));
    raster.End();
}

void CWarp::RestoreFaces() {
    for (size_t face = 0; face < kFaceCount; ++face) {
        CopyImage(*drawable[face], loaded.colours[face]);
        CopyImage(workingDepths[face], loaded.depths[face]);
    }
    facesDirty = false;
}

void CWarp::LockFaces() {
    for (size_t face = 0; face < kFaceCount; ++face) {
        workingDepths[face].LockAccess(kImageRead | kImageWrite, 0);
        drawable[face]->LockAccess(kImageRead | kImageWrite, 0);
    }
}

void CWarp::UnlockFaces() {
    for (size_t face = 0; face < kFaceCount; ++face) {
        workingDepths[face].UnlockAccess();
        drawable[face]->UnlockAccess();
    }
}
