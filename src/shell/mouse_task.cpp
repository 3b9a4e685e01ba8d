#include "shell/mouse_task.h"

#include <cstring>
#include <iterator>

#include "framework/screen_window.h"
#include "shell/interface_state.h"
#include "shell/task_list.h"

namespace {

constexpr int32_t kCursorLayer = 30200;
constexpr float kFramesPerSecond = 30.0f;

// In the order of CursorKind, from kCursorBusy.
constexpr const char* kCursorFiles[] = {"sablier", "objet", "dialogue", "pointoff", "pointon",
                                        "suite",   "epee",  "epee",     "objet",    "cheval"};

}  // namespace

CMouseTask* FindMouseTask() {
    return static_cast<CMouseTask*>(FindGameTask("Mouse"));
}

CMouseTask::CMouseTask() : CGameTask("Mouse", -1, 100, kCursorLayer) {}

bool CMouseTask::Init() {
    sprites = std::make_unique<CSpriteManager>(g_ResourceRoot.text, g_ScreenPixelFormat);
    for (const char* name : kCursorFiles) {
        sprites->CreateSprite(name, -1);
    }
    SetCursor(kCursorNormal);
    savedKind = kCursorNormal;
    sprites->SetClipRect(CRect(0, 0, g_InterfaceWidth - 1, g_InterfaceHeight - 1));
    SetFrameRate(kFramesPerSecond);
    return true;
}

bool CMouseTask::Draw() {
    if (!visible || !cursorSprite) {
        return true;
    }
    CImageLock lock(g_BackBuffer, kImageWrite);
    cursorSprite->x = x;
    cursorSprite->y = y;
    cursorSprite->noPosition = false;
    cursorSprite->Draw(g_BackBuffer, kCurrentFrame);
    return true;
}

bool CMouseTask::MouseMove(int32_t newX, int32_t newY, uint32_t) {
    x = newX;
    y = newY;
    return false;
}

int32_t CMouseTask::SetCursor(int32_t newKind) {
    if (busy) {
        savedKind = newKind;
        return newKind;
    }
    if (newKind == kind) {
        return kind;
    }
    kind = newKind;
    cursorSprite = CursorSpriteForKind(kind);
    frameWidth = 0;
    frameHeight = 0;
    if (!cursorSprite) {
        return 0;
    }
    const SIZE size = cursorSprite->file->GetFrameSize(cursorSprite->frame);
    frameWidth = size.cx;
    frameHeight = size.cy;
    const int32_t frames = cursorSprite->file->GetFrameCount();
    if (frames > 0) {
        cursorSprite->step = 1;
    }
    return frames;
}

void CMouseTask::SetBusy(bool on) {
    if (on == busy) {
        return;
    }
    if (on) {
        const int32_t shown = kind;
        SetCursor(kCursorBusy);
        savedKind = shown;
        busy = true;
    } else {
        busy = false;
        SetCursor(savedKind);
    }
}

void CMouseTask::SetFrameRate(float rate) {
    for (CSprite* sprite = sprites->FirstSprite(); sprite; sprite = sprites->NextSprite()) {
        sprite->framePosition = 0;
        sprite->framesPerSecond = rate;
        if (rate == 0) {
            sprite->lastTime = -1.0;
        }
    }
}

CSprite* CMouseTask::FindCursorSprite(const char* name) {
    CSprite* sprite = sprites->FirstSprite();
    while (sprite && std::strcmp(sprite->name, name) != 0) {
        sprite = sprites->NextSprite();
    }
    return sprite;
}

CSprite* CMouseTask::CursorSpriteForKind(int32_t wanted) {
    const int32_t index = wanted - kCursorBusy;
    return index >= 0 && index < int32_t(std::size(kCursorFiles)) ? FindCursorSprite(kCursorFiles[index]) : nullptr;
}

void SetMouseCursor(int32_t kind) {
    if (CMouseTask* mouse = FindMouseTask()) {
        mouse->SetCursor(kind);
    }
}

void SetMouseBusy(bool on) {
    if (CMouseTask* mouse = FindMouseTask()) {
        mouse->SetBusy(on);
    }
}

void SetMouseVisible(bool on) {
    if (CMouseTask* mouse = FindMouseTask()) {
        mouse->visible = on;
    }
}
