#include "framework/window_base.h"

#include <algorithm>

#include "base/orvex.h"
#include "framework/app.h"
#include "framework/scheduler.h"

namespace {

CTask g_DispatchTask;

}  // namespace

CMSWindowBase::~CMSWindowBase() {
    Close();
}

void CMSWindowBase::Open(int width, int height, const CPixelFormat&, uint32_t newFlags, WNDPROC windowProc,
                         void (*dispatch)(), const char* newClassName) {
    className = newClassName;
    flags = newFlags;
    if (!opened) {
        CreateTheWindow(windowProc);
        g_DispatchTask.onTick = [dispatch](CTask&) { dispatch(); };
        g_DispatchTask.Start();
    }

    // While its style changes, the window's messages reach no object.
    SetWindowLongA(window, kBaseWord, 0);
    SetWindowLongA(window, kScreenWord, 0);
    if (flags & kWindowFullscreen) {
        MakeFullscreen();
    } else {
        MakeWindowed(width, height);
    }
    SetWindowLongA(window, kBaseWord, reinterpret_cast<LONG_PTR>(this));

    if (!opened) {
        SetFocus(window);
        ShowWindow(window, g_nCmdShow);
        UpdateWindow(window);
    }
    opened = true;
    UpdateClientRect();
}

void CMSWindowBase::CreateTheWindow(WNDPROC windowProc) {
    WNDCLASSA windowClass{};
    if (!GetClassInfoA(g_hInstance, className.c_str(), &windowClass)) {
        windowClass.style = CS_HREDRAW | CS_VREDRAW;
        windowClass.lpfnWndProc = windowProc;
        windowClass.cbWndExtra = 8;
        windowClass.hInstance = g_hInstance;
        windowClass.hIcon = LoadIconA(nullptr, IDI_APPLICATION);
        windowClass.hCursor = LoadCursorA(nullptr, IDC_ARROW);
        windowClass.hbrBackground = reinterpret_cast<HBRUSH>(6);  // the system's window colour
        windowClass.lpszMenuName = className.c_str();
        windowClass.lpszClassName = className.c_str();
        if (!RegisterClassA(&windowClass)) {
            throw Orvex::CException("CMSWindowBase::Open, window class registration impossible");
        }
    }
    window = CreateWindowExA(WS_EX_APPWINDOW, className.c_str(), className.c_str(), WS_OVERLAPPEDWINDOW, CW_USEDEFAULT,
                             CW_USEDEFAULT, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN), nullptr,
                             nullptr, g_hInstance, nullptr);
    if (!window) {
        throw Orvex::CException("CMSWindowBase::Open, cannot create window");
    }
}

void CMSWindowBase::MakeFullscreen() {
    const LONG_PTR style = GetWindowLongA(window, GWL_STYLE);
    SetWindowLongA(window, GWL_STYLE, (style & ~LONG_PTR{WS_OVERLAPPEDWINDOW}) | LONG_PTR{WS_POPUP});
    SetWindowPos(window, HWND_TOPMOST, 0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN),
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CMSWindowBase::MakeWindowed(int width, int height) {
    constexpr LONG_PTR frame = WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX;
    const LONG_PTR oldStyle = GetWindowLongA(window, GWL_STYLE);
    const LONG_PTR style = (oldStyle & ~LONG_PTR{WS_POPUP | WS_MAXIMIZEBOX}) | frame;
    SetWindowLongA(window, GWL_STYLE, style);

    RECT outer{0, 0, width, height};
    AdjustWindowRectEx(&outer, static_cast<DWORD>(style), GetMenu(window) != nullptr,
                       static_cast<DWORD>(GetWindowLongA(window, GWL_EXSTYLE)));
    SetWindowPos(window, nullptr, 0, 0, outer.right - outer.left, outer.bottom - outer.top,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    SetWindowPos(window, HWND_NOTOPMOST, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE);

    // A task bar at the left or at the top must not hide the corner.
    RECT workArea{};
    SystemParametersInfoA(SPI_GETWORKAREA, 0, &workArea, 0);
    GetWindowRect(window, &outer);
    SetWindowPos(window, nullptr, std::max(outer.left, workArea.left), std::max(outer.top, workArea.top), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

int CMSWindowBase::Close() {
    if (!window) {
        return 0;
    }
    SetWindowLongA(window, kBaseWord, 0);
    const int result = DestroyWindow(window);
    window = nullptr;
    return result;
}

void CMSWindowBase::UpdateClientRect() {
    GetClientRect(window, &clientRect);
    POINT topLeft{clientRect.left, clientRect.top};
    POINT bottomRight{clientRect.right, clientRect.bottom};
    ClientToScreen(window, &topLeft);
    ClientToScreen(window, &bottomRight);
    clientRect = {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
}
