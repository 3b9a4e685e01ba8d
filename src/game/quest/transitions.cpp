#include "game/quest/transitions.h"

#include <utility>

#include "framework/display.h"
#include "game/quest/stage.h"
#include "shell/screen_picture.h"

namespace {

// Milliseconds.
constexpr int kCrossFadeDuration = 1000;
constexpr int kColourFadeDuration = 1500;
constexpr int kIrisDuration = 1500;

// Not with 64 levels: they leave every other pixel as it is, and the new view is drawn below in each frame.
CScreenFader StartCrossFade() {
    CScreenFader fader = MakeScreenFader();
    fader.StartCrossFade(kCrossFadeDuration, false);
    return fader;
}

// False once the fader has drawn its last picture.
bool StepOntoScreen(CScreenFader& fader, CImage& first, CImage& second) {
    const CImageLock firstLock(first, kImageRead);
    const CImageLock secondLock(second, kImageRead);
    const CImageLock screenLock(g_BackBuffer, kImageWrite);
    return fader.Step(g_BackBuffer, first, &second);
}

}  // namespace

void CTransitions::OpenIris() {
    iris.emplace().Start(kIrisDuration, CColor(0xFF000000 | kBlack));
}

void CTransitions::FadeToColor(uint32_t colour) {
    fadeColour = colour;
    colourFade = MakeScreenFader();
    colourFade->StartFadeOut(kColourFadeDuration, false, static_cast<uint16_t>(g_ScreenPixelFormat.PackColor(colour)));
}

void CTransitions::BeforeView() {
    if (std::exchange(stage.world.ObjMan().moduleChanged, false)) {
        teleportFade = StartCrossFade();
    }
    // An area that a script has entered has no camera until the world's next step.
    if (crossFadeRequested && stage.world.HasView()) {
        crossFadeRequested = false;
        areaFade = StartCrossFade();
        stage.SetPaused(PauseCause::kCrossFade, true);
    }
}

void CTransitions::DrawOverView() {
    if (!teleportFade) {
        return;
    }
    CImage view;
    CopyScreen(view);
    if (!StepOntoScreen(*teleportFade, *stage.world.Capture3(), view)) {
        teleportFade.reset();
    }
}

void CTransitions::DrawOverAll() {
    if (areaFade) {
        StepAreaFade();
    }
    if (iris) {
        StepIris();
    }
    if (colourFade) {
        StepColourFade();
    }
}

void CTransitions::StepAreaFade() {
    if (!StepOntoScreen(*areaFade, *stage.world.Capture1(), *stage.world.Capture2())) {
        areaFade.reset();
        stage.SetPaused(PauseCause::kCrossFade, false);
    }
}

void CTransitions::StepIris() {
    CImage& picture = *stage.world.Capture2();
    const CImageLock pictureLock(picture, kImageRead);
    const CImageLock screenLock(g_BackBuffer, kImageWrite);
    if (!iris->Step(g_BackBuffer, picture)) {
        iris.reset();
    }
}

void CTransitions::StepColourFade() {
    CImage screen;
    CopyScreen(screen);
    if (!StepOntoScreen(*colourFade, screen, screen)) {
        colourFade.reset();
        plainColour = fadeColour;
    }
}
