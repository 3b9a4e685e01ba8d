#include "shell/screen_picture.h"

#include "framework/display.h"
#include "framework/input.h"
#include "imaging/blit.h"
#include "imaging/image_ops.h"
#include "imaging/picture_file.h"
#include "shell/settings.h"

namespace {

constexpr int kFadeDuration = 1500;  // milliseconds
constexpr int kFlipChain = 3;        // pictures to replace until none of the old ones can show again

// Steps the fader over the picture until it has drawn its last frame.
void RunFade(CScreenFader& fader, CImage& picture) {
    bool running = true;
    while (running) {
        {
            CImageLock lock(g_BackBuffer, kImageWrite);
            CImageLock pictureLock(picture, kImageRead);
            running = fader.Step(g_BackBuffer, picture, nullptr);
        }
        g_Screen.Flip();
    }
}

}  // namespace

CStr GetScreensFolder() {
    return MakeDataPath(kFolderScreens, true) + (g_ScreenWidth == 640 ? "640x480\\" : "800x600\\");
}

void CopyScreen(CImage& copy) {
    copy.Create(g_ScreenWidth, g_ScreenHeight, g_ScreenPixelFormat);
    CopyImage(copy, g_BackBuffer);
}

CScreenFader MakeScreenFader() {
    CScreenFader fader;
    fader.BuildTables(g_ScreenPixelFormat.GetCode() == kFormatR5G6B5);
    return fader;
}

bool ShowScreenPicture(const char* name, bool fadeIn) {
    CImage picture;
    if (!LoadScreenPicture((GetScreensFolder() + name).text, g_ScreenPixelFormat, picture)) {
        return false;
    }
    CImage screen;
    screen.Create(g_ScreenWidth, g_ScreenHeight, g_ScreenPixelFormat);
    CopyImage(screen, picture);
    if (fadeIn) {
        CScreenFader fader = MakeScreenFader();
        fader.StartFadeIn(kFadeDuration, false, 0);
        RunFade(fader, screen);
    }
    for (int i = 0; i < kFlipChain; ++i) {
        CopyImage(g_BackBuffer, screen);
        g_Screen.Flip();
    }
    return true;
}

bool ShowCoverPicture() {
    return ShowScreenPicture("Couv", false);
}

void FadeScreenOut() {
    CImage screen;
    CopyScreen(screen);
    CScreenFader fader = MakeScreenFader();
    fader.StartFadeOut(kFadeDuration, false, 0);
    RunFade(fader, screen);
    for (int i = 0; i < kFlipChain; ++i) {
        ClearImage(g_BackBuffer, 0);
        g_Screen.Flip();
    }
    // What the player did meanwhile was not meant for what follows.
    ForgetInput();
}
