// Windows, their messages, the keyboard's text and message boxes.
// The desktop is the layer's own: its size is that of the display mode, and windows have no frame, so that a window's
// rectangle is its client area. Where the host shows the window does not matter here.
#pragma once

#include "platform/types.h"

using WNDPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);

struct WNDCLASSA {
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground;
    const char* lpszMenuName;
    const char* lpszClassName;
};

struct WNDCLASSEXA {
    UINT cbSize;
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground;
    const char* lpszMenuName;
    const char* lpszClassName;
};

struct MSG {
    HWND hwnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
};

struct MINMAXINFO {
    POINT ptMaxSize;
    POINT ptMinTrackSize;
    POINT ptMaxTrackSize;
};

constexpr UINT CS_VREDRAW = 1;
constexpr UINT CS_HREDRAW = 2;

constexpr DWORD WS_OVERLAPPED = 0;
constexpr DWORD WS_MAXIMIZEBOX = 0x10000;
constexpr DWORD WS_MINIMIZEBOX = 0x20000;
constexpr DWORD WS_THICKFRAME = 0x40000;
constexpr DWORD WS_SYSMENU = 0x80000;
constexpr DWORD WS_CAPTION = 0xC00000;
constexpr DWORD WS_OVERLAPPEDWINDOW = 0xCF0000;
constexpr DWORD WS_POPUP = 0x80000000;
constexpr DWORD WS_EX_TOPMOST = 8;
constexpr DWORD WS_EX_APPWINDOW = 0x40000;
constexpr int CW_USEDEFAULT = static_cast<int>(0x80000000);

constexpr int GWL_STYLE = -16;
constexpr int GWL_EXSTYLE = -20;
constexpr int GWL_USERDATA = -21;

constexpr int SW_HIDE = 0;

constexpr UINT SWP_NOSIZE = 1;
constexpr UINT SWP_NOMOVE = 2;
constexpr UINT SWP_NOZORDER = 4;
constexpr UINT SWP_NOACTIVATE = 0x10;
constexpr UINT SWP_FRAMECHANGED = 0x20;
constexpr UINT SWP_SHOWWINDOW = 0x40;
inline const HWND HWND_TOPMOST = reinterpret_cast<HWND>(intptr_t{-1});
inline const HWND HWND_NOTOPMOST = reinterpret_cast<HWND>(intptr_t{-2});
inline const HWND HWND_BROADCAST = reinterpret_cast<HWND>(intptr_t{0xFFFF});

constexpr int SM_CXSCREEN = 0;
constexpr int SM_CYSCREEN = 1;
constexpr UINT SPI_GETWORKAREA = 0x30;

inline const char* const IDI_APPLICATION = "application";
inline const char* const IDC_ARROW = "arrow";

constexpr UINT WM_DESTROY = 0x02;
constexpr UINT WM_MOVE = 0x03;
constexpr UINT WM_SIZE = 0x05;
constexpr UINT WM_ACTIVATE = 0x06;
constexpr UINT WM_PAINT = 0x0F;
constexpr UINT WM_CLOSE = 0x10;
constexpr UINT WM_QUIT = 0x12;
constexpr UINT WM_ERASEBKGND = 0x14;
constexpr UINT WM_ACTIVATEAPP = 0x1C;
constexpr UINT WM_FONTCHANGE = 0x1D;
constexpr UINT WM_SETCURSOR = 0x20;
constexpr UINT WM_GETMINMAXINFO = 0x24;
constexpr UINT WM_DISPLAYCHANGE = 0x7E;
constexpr UINT WM_SETICON = 0x80;
constexpr UINT WM_KEYDOWN = 0x100;
constexpr UINT WM_KEYUP = 0x101;
constexpr UINT WM_SYSCOMMAND = 0x112;
constexpr UINT WM_ENTERMENULOOP = 0x211;
constexpr UINT WM_EXITMENULOOP = 0x212;
constexpr UINT WM_APP = 0x8000;

// First parameter of WM_SIZE.
constexpr WPARAM SIZE_RESTORED = 0;
constexpr WPARAM SIZE_MINIMIZED = 1;
constexpr WPARAM SIZE_MAXIMIZED = 2;

// First parameter of WM_SYSCOMMAND; its low four bits are the system's own.
constexpr WPARAM SC_CLOSE = 0xF060;
constexpr WPARAM SC_SCREENSAVE = 0xF140;
constexpr WPARAM SC_MONITORPOWER = 0xF170;

constexpr UINT PM_NOREMOVE = 0;
constexpr UINT PM_REMOVE = 1;

// Virtual keys; those of letters and digits are their ASCII codes.
constexpr int VK_RETURN = 0x0D;
constexpr int VK_SHIFT = 0x10;
constexpr int VK_CONTROL = 0x11;
constexpr int VK_MENU = 0x12;
constexpr int VK_CAPITAL = 0x14;
constexpr int VK_ESCAPE = 0x1B;
constexpr int VK_SPACE = 0x20;

constexpr UINT MB_OK = 0;
constexpr UINT MB_OKCANCEL = 1;
constexpr UINT MB_YESNO = 4;
constexpr UINT MB_ICONERROR = 0x10;
constexpr UINT MB_ICONQUESTION = 0x20;
constexpr UINT MB_ICONWARNING = 0x30;
constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;
constexpr int IDYES = 6;
constexpr int IDNO = 7;

// Windows. They belong to the main thread.
WORD RegisterClassA(const WNDCLASSA* windowClass);
BOOL UnregisterClassA(const char* name, HINSTANCE instance);
BOOL GetClassInfoA(HINSTANCE instance, const char* name, WNDCLASSA* windowClass);
BOOL GetClassInfoExA(HINSTANCE instance, const char* name, WNDCLASSEXA* windowClass);
int GetClassNameA(HWND window, char* name, int size);

HWND CreateWindowExA(DWORD exStyle, const char* className, const char* title, DWORD style, int x, int y, int width,
                     int height, HWND parent, HMENU menu, HINSTANCE instance, void* parameter);
BOOL DestroyWindow(HWND window);
// The extra words of a window lie four bytes apart, as their callers number them, and hold a pointer each.
LONG_PTR GetWindowLongA(HWND window, int index);
LONG_PTR SetWindowLongA(HWND window, int index, LONG_PTR value);
// The first show tells the window, before it returns, that the application is active, then its size and place.
BOOL ShowWindow(HWND window, int show);
BOOL UpdateWindow(HWND window);
HWND SetFocus(HWND window);
BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
BOOL GetWindowRect(HWND window, RECT* rect);
BOOL GetClientRect(HWND window, RECT* rect);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL AdjustWindowRectEx(RECT* rect, DWORD style, BOOL menu, DWORD exStyle);
HMENU GetMenu(HWND window);
int GetSystemMetrics(int index);
BOOL SystemParametersInfoA(UINT action, UINT parameter, void* data, UINT flags);
HICON LoadIconA(HINSTANCE instance, const char* name);
HCURSOR LoadCursorA(HINSTANCE instance, const char* name);
HCURSOR SetCursor(HCURSOR cursor);
int ShowCursor(BOOL show);

// Messages: one queue, read by the main thread. Reading it takes in what the host has to tell.
BOOL PeekMessageA(MSG* message, HWND window, UINT first, UINT last, UINT remove);
// 0 for WM_QUIT, which stays in the queue until PeekMessageA removes it.
BOOL GetMessageA(MSG* message, HWND window, UINT first, UINT last);
BOOL TranslateMessage(const MSG* message);
LRESULT DispatchMessageA(const MSG* message);
LRESULT SendMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);
LRESULT DefWindowProcA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProcA(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// The keyboard's text. Scan codes are DirectInput key codes.
BOOL GetKeyboardState(BYTE* state);
// kind 0: virtual key to scan code; 1: scan code to virtual key; 0 when there is none.
UINT MapVirtualKeyA(UINT code, UINT kind);
// The character that the key gave when it was last pressed, as a byte of the code page; the number of characters.
int ToAscii(UINT key, UINT scanCode, const BYTE* state, WORD* character, UINT flags);

// Message boxes return the chosen button. Without a display they never block: the answer is Cancel, or the first button
// of a box that has none.
int MessageBoxA(HWND owner, const char* text, const char* title, UINT style);
int MessageBoxW(HWND owner, const char16_t* text, const char16_t* title, UINT style);
