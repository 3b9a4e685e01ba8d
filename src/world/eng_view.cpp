// The world's picture, the plates over it and the captures of it.
#include "decor/dec_man.h"
#include "imaging/blit.h"
#include "render/renderer_3d.h"
#include "sound/game_sound.h"
#include "world/eng.h"
#include "world/tracker.h"

namespace {

// Above the game's own callbacks, which may change what is to be seen.
constexpr int32_t kAreaCapturePriority = 500;

}  // namespace

void CEng::DrawView(CImageBase& target, CImageBase* depth) {
    lastTarget = &target;
    lastDepth = depth;
    if (const CGCamera* camera = CurrentCamera()) {
        renderer->RenderFrame(camera->view, target, depth);
        FinishView(target);
    }
}

void CEng::DrawViewSoftware(CImageBase& target) {
    if (const CGCamera* camera = CurrentCamera()) {
        renderer->RenderFrameSoftware(camera->view, target);
        FinishView(target);
    }
}

void CEng::FinishView(CImageBase& target) {
    CommitSoundListener();
    if (captureRequested && requested.image) {
        CopyImage(*requested.image, target);
        captureRequested = false;
    }
}

void CEng::SetViewport(int32_t x, int32_t y, int32_t width, int32_t height) {
    if (renderer) {
        renderer->SetViewport(x, y, width, height);
    }
}

void CEng::GetViewport(int32_t& x, int32_t& y, int32_t& width, int32_t& height) const {
    if (!renderer) {
        return;
    }
    const CRect& viewport = renderer->GetViewport();
    x = viewport.left;
    y = viewport.top;
    width = viewport.right - viewport.left + 1;
    height = viewport.bottom - viewport.top + 1;
}

// ---- Plates ----

void CEng::AddScreenPlate(int32_t id, const CRect& rect, int32_t level) {
    if (renderer) {
        renderer->AddScreenPlate(id, rect, level);
    }
}

bool CEng::RemoveScreenPlate(int32_t id) {
    CScreenPlate* plate = renderer ? renderer->ScreenPlates().FindById(id) : nullptr;
    if (!plate) {
        return false;
    }
    renderer->ScreenPlates().Delete(*plate);
    return true;
}

bool CEng::GetScreenPlateRect(int32_t id, CRect& rect) const {
    const CScreenPlate* plate = renderer ? renderer->ScreenPlates().FindById(id) : nullptr;
    if (plate) {
        rect = plate->rect;
    }
    return plate != nullptr;
}

// ---- Captures ----

bool CEng::CreateCapture1(bool direct) {
    if (CreateCapture(areaLeft, direct)) {
        decMan->AddZoneExitCallback(
            {.call = [this](int32_t, bool) { TakeCapture(areaLeft); }, .priority = kAreaCapturePriority});
    }
    return areaLeft.image != nullptr;
}

bool CEng::CreateCapture2(bool direct) {
    CreateCapture(requested, direct);
    return requested.image != nullptr;
}

bool CEng::CreateCapture3(bool direct) {
    if (CreateCapture(teleportLeft, direct)) {
        decMan->AddTeleportCallback({.call = [this](int32_t) { TakeCapture(teleportLeft); }});
    }
    return teleportLeft.image != nullptr;
}

// False when it exists already, or cannot yet.
bool CEng::CreateCapture(Capture& capture, bool direct) {
    if (capture.image || !renderer) {
        return false;
    }
    int32_t x = 0, y = 0, width = 0, height = 0;
    GetViewport(x, y, width, height);
    capture = {std::make_unique<CImage>(), direct};
    capture.image->Create(width, height, g_ScreenPixelFormat);
    return true;
}

// The view is drawn anew: the last one has subtitles, bars and the cursor on it.
void CEng::TakeCapture(Capture& capture) {
    const CGCamera* camera = CurrentCamera();
    if (camera && capture.direct) {
        renderer->RenderFrameSoftware(camera->view, *capture.image);
    } else if (camera && lastTarget) {
        renderer->RenderFrame(camera->view, *lastTarget, lastDepth);
        CopyImage(*capture.image, *lastTarget);
    }
}
