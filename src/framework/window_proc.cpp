// What the screen's window does about its messages.

#include "framework/input.h"
#include "framework/screen_window.h"
#include "platform/kernel.h"

namespace {

// After its return the program waits up to a second for the display. When it takes longer, IsReady skips the frames.
constexpr int kReadyPolls = 100;
constexpr DWORD kReadyPollPause = 10;

void Acquire(bool acquire) {
    for (IDirectInputDevice2A* device : {g_Keyboard, g_MouseDevice}) {
        if (device) {
            acquire ? device->Acquire() : device->Unacquire();
        }
    }
}

HRESULT WaitForDisplay(bool fullscreen) {
    const HRESULT notYet = fullscreen ? DDERR_NOEXCLUSIVEMODE : DDERR_EXCLUSIVEMODEALREADYSET;
    HRESULT result = g_DirectDraw->TestCooperativeLevel();
    for (int i = 0; i < kReadyPolls && result == notYet; ++i) {
        Sleep(kReadyPollPause);
        result = g_DirectDraw->TestCooperativeLevel();
    }
    return result;
}

void OnActivate(CMSWindowBase& base, CDirectDrawWindow* screen, bool active) {
    const bool changed = base.active != active;
    base.active = active;
    if (!changed || !screen || screen->IsOpening()) {
        return;
    }
    Acquire(active);
    if (active && g_DirectDraw && WaitForDisplay(screen->IsFullscreen()) == DD_OK) {
        screen->RestoreSurfaces();
        if (screen->IsFullscreen()) {
            screen->Clear(CColor(), false);
        }
    }
}

void OnSize(CMSWindowBase& base, WPARAM kind) {
    if (kind == SIZE_MINIMIZED) {
        base.minimised = true;
    } else if (kind == SIZE_RESTORED || kind == SIZE_MAXIMIZED) {
        base.minimised = false;
    }
}

// The window keeps its size, whatever the player pulls at.
void FixSize(HWND window, MINMAXINFO& limits) {
    RECT outer{};
    GetWindowRect(window, &outer);
    const POINT size{outer.right - outer.left, outer.bottom - outer.top};
    limits.ptMaxSize = limits.ptMinTrackSize = limits.ptMaxTrackSize = size;
}

}  // namespace

LRESULT CALLBACK DXWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* base = reinterpret_cast<CMSWindowBase*>(GetWindowLongA(window, CMSWindowBase::kBaseWord));
    auto* screen = reinterpret_cast<CDirectDrawWindow*>(GetWindowLongA(window, CMSWindowBase::kScreenWord));
    const bool isWindowed = screen && !screen->IsFullscreen();

    switch (message) {
        case WM_DESTROY:
            PostQuitMessage(0);
            return 0;

        case WM_SIZE:
        case WM_MOVE:
            if (base) {
                if (message == WM_SIZE) {
                    OnSize(*base, wParam);
                }
                base->UpdateClientRect();
            }
            return 0;

        case WM_PAINT:
            if (isWindowed) {
                screen->Flip();
            }
            break;

        case WM_ERASEBKGND:
            return 1;

        case WM_ACTIVATEAPP:
            if (base) {
                OnActivate(*base, screen, wParam != 0);
            }
            return 0;

        case WM_ACTIVATE:
        case WM_ENTERMENULOOP:
        case WM_EXITMENULOOP:
        case WM_SETCURSOR:
            return 0;

        case WM_GETMINMAXINFO:
            if (base && !base->minimised) {
                FixSize(window, *reinterpret_cast<MINMAXINFO*>(lParam));
                return 0;
            }
            break;

        case WM_DISPLAYCHANGE:
            if (isWindowed && g_DirectDraw && g_DirectDraw->TestCooperativeLevel() == DDERR_WRONGMODE) {
                screen->Flip();
            }
            return 0;

        case WM_SYSCOMMAND:
            // No screen saver and no dark monitor while the player listens or thinks.
            if ((wParam & ~WPARAM{15}) == SC_SCREENSAVE || (wParam & ~WPARAM{15}) == SC_MONITORPOWER) {
                return 0;
            }
            break;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}
