// The program's window: one class, one top-level window, a full-screen or a windowed style.
#pragma once

#include <cstdint>
#include <string>

#include "imaging/pixel_format.h"
#include "platform/user.h"

constexpr uint32_t kWindowFullscreen = 0x1;  // the flag that the window itself knows; the screen has more

class CMSWindowBase {
public:
    // Where the window keeps its objects, for the window procedure: byte offsets in its extra memory.
    static constexpr int kBaseWord = 0;    // its CMSWindowBase
    static constexpr int kScreenWord = 4;  // its CDirectDrawWindow

    CMSWindowBase() = default;
    CMSWindowBase(const CMSWindowBase&) = delete;
    CMSWindowBase& operator=(const CMSWindowBase&) = delete;
    virtual ~CMSWindowBase() = 0;

    // The first call makes and shows the window and starts `dispatch` as a task of the scheduler; later ones only
    // change its style and size. The class name is the title, too.
    void Open(int width, int height, const CPixelFormat& format, uint32_t flags, WNDPROC windowProc, void (*dispatch)(),
              const char* className);
    // Gives what DestroyWindow says, 0 without a window.
    int Close();

    // Client area in screen coordinates, after the window has moved or changed its size.
    void UpdateClientRect();

    HWND Window() const { return window; }
    uint32_t Flags() const { return flags; }

    bool minimised = false;  // kept by the window procedure, as is `active`
    bool active = false;     // the application has the focus

protected:
    uint32_t flags = 0;
    HWND window = nullptr;
    RECT clientRect{};

private:
    void CreateTheWindow(WNDPROC windowProc);
    void MakeFullscreen();
    void MakeWindowed(int width, int height);

    std::string className;
    bool opened = false;
};
