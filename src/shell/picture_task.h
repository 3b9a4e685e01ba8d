// Shows a picture over the game until the player clicks.
#pragma once

#include "base/str.h"
#include "imaging/image.h"
#include "imaging/screen_fader.h"
#include "shell/game_task.h"

class CPictureTask : public CGameTask {
public:
    // Remembers the screen of this moment, to return to it. `folder` ends with its separator.
    CPictureTask(const char* folder, const char* name);

    bool Init() override;
    int32_t Run() override;
    bool Draw() override;
    bool LButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;

private:
    enum State { kFadingIn, kShowing, kFadingOut, kDone };

    CStr folder;
    CScreenFader fader;
    CImage oldScreen;
    CImage picture;
    State state = kFadingIn;
    bool clicked = false;
};
