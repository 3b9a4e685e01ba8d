#include "shell/picture_task.h"

#include "framework/display.h"
#include "imaging/blit.h"
#include "imaging/picture_file.h"
#include "shell/screen_picture.h"

namespace {

constexpr int kFadeDuration = 1000;  // milliseconds

}  // namespace

CPictureTask::CPictureTask(const char* folder, const char* name)
    : CGameTask(name, -1, 100, 100), folder(folder), fader(MakeScreenFader()) {
    fader.StartCrossFade(kFadeDuration, false);
    CopyScreen(oldScreen);
}

bool CPictureTask::Init() {
    return LoadScreenPicture((folder + name).text, g_ScreenPixelFormat, picture);
}

int32_t CPictureTask::Run() {
    if (state == kShowing && clicked) {
        state = kFadingOut;
        fader.StartCrossFade(kFadeDuration, false);
    } else if (state == kDone) {
        modalResult = 1;
        modalDone = true;
    }
    return kTaskContinue;
}

bool CPictureTask::Draw() {
    CImageLock pictureLock(picture, kImageRead);
    CImageLock oldLock(oldScreen, kImageRead);
    CImageLock screenLock(g_BackBuffer, kImageWrite);
    if (state == kFadingIn && !fader.Step(g_BackBuffer, oldScreen, &picture)) {
        state = kShowing;
    } else if (state == kShowing) {
        CopyImage(g_BackBuffer, picture);
    } else if (state == kFadingOut && !fader.Step(g_BackBuffer, picture, &oldScreen)) {
        state = kDone;
    }
    return true;
}

bool CPictureTask::LButtonUp(int32_t, int32_t, uint32_t) {
    clicked = true;
    return false;
}
