// The mouse cursor: an animated sprite above everything else.
#pragma once

#include <cstdint>
#include <memory>

#include "imaging/sprite.h"
#include "shell/game_task.h"

// The shapes of the cursor.
enum CursorKind : int32_t {
    kCursorNone = -1,
    kCursorBusy = 100,
    kCursorObject,
    kCursorDialogue,
    kCursorNormal,
    kCursorHand,
    kCursorNext,
    kCursorSword,
    kCursorSword2,
    kCursorObject2,
    kCursorHorse,
};

class CMouseTask : public CGameTask {
public:
    CMouseTask();

    bool Init() override;
    int32_t Run() override { return kTaskContinue; }
    bool Draw() override;
    bool MouseMove(int32_t x, int32_t y, uint32_t modifiers) override;

    // While the cursor is busy the shape waits until it no longer is.
    int32_t SetCursor(int32_t newKind);
    void SetBusy(bool on);
    void SetFrameRate(float rate);

    CSprite* FindCursorSprite(const char* name);
    CSprite* CursorSpriteForKind(int32_t wanted);  // null for a kind without a picture: no cursor is drawn

    int32_t x = 0;
    int32_t y = 0;
    std::unique_ptr<CSpriteManager> sprites;
    CSprite* cursorSprite = nullptr;
    int32_t frameWidth = 0;
    int32_t frameHeight = 0;
    bool visible = true;
    int32_t kind = kCursorNone;
    bool busy = false;
    int32_t savedKind = kCursorNone;
};

CMouseTask* FindMouseTask();  // the task named "Mouse", or null

// On that task, when there is one.
void SetMouseCursor(int32_t kind);
void SetMouseBusy(bool on);
void SetMouseVisible(bool on);
