#include "platform/desktop/window.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "platform/desktop/host.h"
#include "platform/display/screen.h"
#include "platform/input/input.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/system/threads.h"
#include "platform/user.h"

struct PlatWindow {
    std::string className, title;
    WNDPROC procedure;
    DWORD style, exStyle;
    RECT rect;
    std::vector<LONG_PTR> extra;  // one slot for each four bytes that the class asked for
    LONG_PTR userData = 0;
    bool visible = false;
    bool needsPaint = false;
    bool alive = true;
};

namespace {

constexpr DWORD kInvalidWindow = 1400;
constexpr DWORD kInvalidIndex = 1413;
constexpr DWORD kClassExists = 1410;
constexpr DWORD kNoSuchClass = 1411;
constexpr std::chrono::milliseconds kIdlePause{5};

struct WindowClass {
    std::string name;
    WNDCLASSA record;
};

struct Windows {
    std::deque<WindowClass> classes;
    // Dead windows stay here: their handles are still asked about.
    std::vector<std::unique_ptr<PlatWindow>> windows;
    std::atomic<PlatWindow*> shown = nullptr;
    bool active = true;
    bool quit = false;

    std::mutex lock;  // of the queue
    std::deque<MSG> queue;
};

Windows& All() {
    static Windows& windows = *new Windows;
    return windows;
}

PlatWindow* Alive(HWND window) {
    const bool alive =
        std::ranges::any_of(All().windows, [&](const auto& one) { return one.get() == window; }) && window->alive;
    if (!alive) {
        SetLastError(kInvalidWindow);
    }
    return alive ? window : nullptr;
}

WindowClass* FindClass(const char* name) {
    auto& classes = All().classes;
    const auto found = std::ranges::find(classes, name, &WindowClass::name);
    return found == classes.end() ? nullptr : &*found;
}

void SendPlace(HWND window, bool moved, bool sized) {
    const RECT& rect = window->rect;
    if (moved) {
        SendMessageA(window, WM_MOVE, 0, MAKELONG(rect.left, rect.top));
    }
    if (sized) {
        SendMessageA(window, WM_SIZE, SIZE_RESTORED, MAKELONG(rect.right - rect.left, rect.bottom - rect.top));
    }
}

// The slot behind a window-word index, or null.
LONG_PTR* FindWord(PlatWindow& window, int index) {
    if (index == GWL_USERDATA) {
        return &window.userData;
    }
    const size_t slot = static_cast<size_t>(index) / 4;
    return index >= 0 && index % 4 == 0 && slot < window.extra.size() ? &window.extra[slot] : nullptr;
}

std::optional<MSG> TakeNext(bool remove) {
    Windows& all = All();
    {
        const std::lock_guard guard(all.lock);
        if (!all.queue.empty()) {
            const MSG next = all.queue.front();
            if (remove) {
                all.queue.pop_front();
            }
            return next;
        }
    }
    if (all.quit) {
        return MSG{nullptr, WM_QUIT, 0, 0};
    }
    PlatWindow* shown = all.shown;
    if (shown && shown->needsPaint) {
        return MSG{shown, WM_PAINT, 0, 0};
    }
    return std::nullopt;
}

}  // namespace

namespace plat {

HWND ShownWindow() {
    return All().shown;
}

const std::string& WindowTitle(HWND window) {
    return window->title;
}

void PostToWindow(UINT message, WPARAM wParam, LPARAM lParam) {
    Windows& all = All();
    if (all.shown) {
        const std::lock_guard guard(all.lock);
        all.queue.push_back({all.shown, message, wParam, lParam});
    }
}

void SetActive(bool active) {
    if (All().active != active) {
        All().active = active;
        PostToWindow(WM_ACTIVATEAPP, active, 0);
    }
}

bool IsActive() {
    return All().active;
}

void RequestPaint() {
    if (PlatWindow* shown = All().shown) {
        shown->needsPaint = true;
    }
}

}  // namespace plat

WORD RegisterClassA(const WNDCLASSA* windowClass) {
    if (plat::Fault("RegisterClassA")) {
        return 0;
    }
    if (FindClass(windowClass->lpszClassName)) {
        SetLastError(kClassExists);
        return 0;
    }
    auto& classes = All().classes;
    WindowClass& added = classes.emplace_back(WindowClass{windowClass->lpszClassName, *windowClass});
    added.record.lpszClassName = added.name.c_str();
    added.record.lpszMenuName = nullptr;
    return static_cast<WORD>(classes.size());
}

BOOL UnregisterClassA(const char* name, HINSTANCE) {
    return std::erase_if(All().classes, [&](const WindowClass& one) { return one.name == name; }) > 0;
}

BOOL GetClassInfoA(HINSTANCE, const char* name, WNDCLASSA* windowClass) {
    const WindowClass* found = FindClass(name);
    if (!found) {
        SetLastError(kNoSuchClass);
        return FALSE;
    }
    *windowClass = found->record;
    return TRUE;
}

BOOL GetClassInfoExA(HINSTANCE instance, const char* name, WNDCLASSEXA* windowClass) {
    WNDCLASSA found;
    if (!GetClassInfoA(instance, name, &found)) {
        return FALSE;
    }
    *windowClass = {sizeof(WNDCLASSEXA), found.style,        found.lpfnWndProc,  found.cbClsExtra,
                    found.cbWndExtra,    found.hInstance,    found.hIcon,        found.hCursor,
                    found.hbrBackground, found.lpszMenuName, found.lpszClassName};
    return TRUE;
}

int GetClassNameA(HWND window, char* name, int size) {
    if (!Alive(window) || size <= 0) {
        return 0;
    }
    const size_t length = window->className.copy(name, static_cast<size_t>(size) - 1);
    name[length] = 0;
    return static_cast<int>(length);
}

HWND CreateWindowExA(DWORD exStyle, const char* className, const char* title, DWORD style, int x, int y, int width,
                     int height, HWND, HMENU, HINSTANCE, void*) {
    if (plat::Fault("CreateWindowExA")) {
        return nullptr;
    }
    const WindowClass* windowClass = FindClass(className);
    if (!windowClass) {
        SetLastError(kNoSuchClass);
        return nullptr;
    }
    x = x == CW_USEDEFAULT ? 0 : x;
    y = y == CW_USEDEFAULT ? 0 : y;
    const plat::screen::Mode desktop = plat::screen::Size();
    width = width == CW_USEDEFAULT ? desktop.width : width;
    height = height == CW_USEDEFAULT ? desktop.height : height;

    auto window = std::make_unique<PlatWindow>();
    window->className = className;
    window->title = title ? title : "";
    window->procedure = windowClass->record.lpfnWndProc;
    window->style = style;
    window->exStyle = exStyle;
    window->rect = {x, y, x + width, y + height};
    window->extra.resize(static_cast<size_t>(windowClass->record.cbWndExtra) / 4);
    return All().windows.emplace_back(std::move(window)).get();
}

BOOL DestroyWindow(HWND window) {
    if (!Alive(window)) {
        return FALSE;
    }
    SendMessageA(window, WM_DESTROY, 0, 0);
    Windows& all = All();
    window->alive = false;
    {
        const std::lock_guard guard(all.lock);
        std::erase_if(all.queue, [&](const MSG& message) { return message.hwnd == window; });
    }
    if (all.shown == window) {
        const auto next = std::ranges::find_if(all.windows, [](const auto& one) { return one->alive && one->visible; });
        all.shown = next == all.windows.end() ? nullptr : next->get();
    }
    return TRUE;
}

LONG_PTR GetWindowLongA(HWND window, int index) {
    if (!Alive(window)) {
        return 0;
    }
    if (index == GWL_STYLE || index == GWL_EXSTYLE) {
        return index == GWL_STYLE ? window->style : window->exStyle;
    }
    const LONG_PTR* word = FindWord(*window, index);
    SetLastError(word ? 0 : kInvalidIndex);
    return word ? *word : 0;
}

LONG_PTR SetWindowLongA(HWND window, int index, LONG_PTR value) {
    if (plat::Fault("SetWindowLongA") || !Alive(window)) {
        return 0;
    }
    // Callers tell a stored 0 from a failure by the last error.
    SetLastError(0);
    if (index == GWL_STYLE || index == GWL_EXSTYLE) {
        return std::exchange(index == GWL_STYLE ? window->style : window->exStyle, static_cast<DWORD>(value));
    }
    LONG_PTR* word = FindWord(*window, index);
    if (!word) {
        SetLastError(kInvalidIndex);
        return 0;
    }
    return std::exchange(*word, value);
}

BOOL ShowWindow(HWND window, int show) {
    if (!Alive(window)) {
        return FALSE;
    }
    const bool wasVisible = std::exchange(window->visible, show != SW_HIDE);
    if (wasVisible || !window->visible) {
        return wasVisible;
    }
    Windows& all = All();
    all.shown = window;
    all.active = true;
    SendMessageA(window, WM_ACTIVATEAPP, 1, 0);
    SendPlace(window, true, true);
    return FALSE;
}

BOOL UpdateWindow(HWND window) {
    return Alive(window) != nullptr;
}

HWND SetFocus(HWND) {
    return nullptr;
}

BOOL SetWindowPos(HWND window, HWND, int x, int y, int width, int height, UINT flags) {
    if (!Alive(window)) {
        return FALSE;
    }
    const RECT old = window->rect;
    if (flags & SWP_NOMOVE) {
        x = old.left;
        y = old.top;
    }
    if (flags & SWP_NOSIZE) {
        width = old.right - old.left;
        height = old.bottom - old.top;
    }
    window->rect = {x, y, x + width, y + height};
    SendPlace(window, x != old.left || y != old.top, width != old.right - old.left || height != old.bottom - old.top);
    if (flags & SWP_SHOWWINDOW) {
        ShowWindow(window, SW_SHOWNORMAL);
    }
    return TRUE;
}

BOOL GetWindowRect(HWND window, RECT* rect) {
    if (!Alive(window)) {
        return FALSE;
    }
    *rect = window->rect;
    return TRUE;
}

BOOL GetClientRect(HWND window, RECT* rect) {
    if (!GetWindowRect(window, rect)) {
        return FALSE;
    }
    *rect = {0, 0, rect->right - rect->left, rect->bottom - rect->top};
    return TRUE;
}

BOOL ClientToScreen(HWND window, POINT* point) {
    if (!Alive(window)) {
        return FALSE;
    }
    point->x += window->rect.left;
    point->y += window->rect.top;
    return TRUE;
}

BOOL AdjustWindowRectEx(RECT*, DWORD, BOOL, DWORD) {
    return TRUE;
}

HMENU GetMenu(HWND) {
    return nullptr;
}

int GetSystemMetrics(int index) {
    const plat::screen::Mode desktop = plat::screen::Size();
    return index == SM_CXSCREEN ? desktop.width : index == SM_CYSCREEN ? desktop.height : 0;
}

BOOL SystemParametersInfoA(UINT action, UINT, void* data, UINT) {
    if (action != SPI_GETWORKAREA) {
        return FALSE;
    }
    const plat::screen::Mode desktop = plat::screen::Size();
    *static_cast<RECT*>(data) = {0, 0, desktop.width, desktop.height};
    return TRUE;
}

// Icons and cursors are only numbers: nobody draws them.
HICON LoadIconA(HINSTANCE, const char*) {
    static char icon;
    return &icon;
}

HCURSOR LoadCursorA(HINSTANCE, const char*) {
    static char cursor;
    return &cursor;
}

HCURSOR SetCursor(HCURSOR cursor) {
    static HCURSOR current = nullptr;
    return std::exchange(current, cursor);
}

int ShowCursor(BOOL show) {
    static int count = 0;
    return count += show ? 1 : -1;
}

BOOL PeekMessageA(MSG* message, HWND, UINT, UINT, UINT remove) {
    plat::input::Pump();
    if (plat::IsMainThread()) {
        plat::screen::Update();
    }
    const std::optional<MSG> next = TakeNext(remove & PM_REMOVE);
    if (!next) {
        // Nothing is drawn in the background: leave the processor to whoever is in front.
        if (!plat::IsActive() && plat::screen::IsPaced()) {
            std::this_thread::sleep_for(kIdlePause);
        }
        return FALSE;
    }
    if (next->message == WM_QUIT && (remove & PM_REMOVE)) {
        All().quit = false;
    }
    *message = *next;
    return TRUE;
}

BOOL GetMessageA(MSG* message, HWND window, UINT first, UINT last) {
    while (!PeekMessageA(message, window, first, last, PM_NOREMOVE)) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (message->message == WM_QUIT) {
        return FALSE;
    }
    return PeekMessageA(message, window, first, last, PM_REMOVE);
}

BOOL TranslateMessage(const MSG*) {
    return FALSE;
}

LRESULT DispatchMessageA(const MSG* message) {
    return message->hwnd ? SendMessageA(message->hwnd, message->message, message->wParam, message->lParam) : 0;
}

LRESULT SendMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (window == HWND_BROADCAST || !Alive(window)) {
        return 0;
    }
    return CallWindowProcA(window->procedure, window, message, wParam, lParam);
}

void PostQuitMessage(int) {
    All().quit = true;
}

LRESULT DefWindowProcA(HWND window, UINT message, WPARAM wParam, LPARAM) {
    if (!Alive(window)) {
        return 0;
    }
    const bool closes = message == WM_CLOSE || (message == WM_SYSCOMMAND && (wParam & ~WPARAM{15}) == SC_CLOSE);
    if (closes) {
        DestroyWindow(window);
    } else if (message == WM_PAINT) {
        window->needsPaint = false;
    }
    return 0;
}

LRESULT CallWindowProcA(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return procedure(window, message, wParam, lParam);
}
