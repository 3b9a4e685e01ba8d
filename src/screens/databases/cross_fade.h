// How a database opens and closes: half a second between a captured screen and its own picture.
#pragma once

#include <memory>

#include "imaging/screen_fader.h"

class CWidgetInterface;

class CCrossFade {
public:
    enum class Towards { kInterface, kCapture };

    explicit CCrossFade(CWidgetInterface& screen) : screen(screen) {}

    void CaptureScreen();
    void BlackenCapture();
    // Until the last picture is drawn the interface hears no input and the cursor is hidden. Nothing without a capture.
    void Start(Towards end);
    bool IsRunning() const { return picture != nullptr; }

    // Both into the back buffer.
    void DrawStep();
    bool DrawCapture();  // false without one

private:
    CWidgetInterface& screen;
    CScreenFader fader;
    Towards towards = Towards::kInterface;
    std::unique_ptr<CImage> capture;
    std::unique_ptr<CImage> picture;  // of the interface, while the fade runs
};
