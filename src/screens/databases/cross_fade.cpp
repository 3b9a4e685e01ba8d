#include "screens/databases/cross_fade.h"

#include "framework/display.h"
#include "imaging/blit.h"
#include "imaging/image_ops.h"
#include "shell/mouse_task.h"
#include "shell/screen_picture.h"
#include "widgets/widget_interface.h"

namespace {

constexpr int kDuration = 500;  // milliseconds

}  // namespace

void CCrossFade::CaptureScreen() {
    capture = std::make_unique<CImage>();
    CopyScreen(*capture);
}

void CCrossFade::BlackenCapture() {
    if (capture) {
        ClearImage(*capture, 0);
    }
}

void CCrossFade::Start(Towards end) {
    if (!capture) {
        return;
    }
    if (!IsRunning()) {
        screen.input.lockCount++;
    }
    towards = end;
    picture = std::make_unique<CImage>();
    CopyScreen(*picture);  // for what the interface does not cover
    fader = MakeScreenFader();
    fader.StartCrossFade(kDuration, false);
    SetMouseVisible(false);
}

void CCrossFade::DrawStep() {
    screen.DrawTo(picture.get());
    const bool goesOn = towards == Towards::kInterface ? fader.Step(g_BackBuffer, *capture, picture.get())
                                                       : fader.Step(g_BackBuffer, *picture, capture.get());
    if (!goesOn) {
        picture.reset();
        screen.input.lockCount--;
        screen.UpdateHover();
        SetMouseVisible(true);
    }
}

bool CCrossFade::DrawCapture() {
    if (capture) {
        CopyImage(g_BackBuffer, *capture);
    }
    return capture != nullptr;
}
