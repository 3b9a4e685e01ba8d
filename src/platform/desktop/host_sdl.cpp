#include <SDL.h>
#undef SDL_VIDEO_DRIVER_X11  // its headers name macros like ours
#include <SDL_syswm.h>
#include <dlfcn.h>
#include <poll.h>
#include <pthread.h>
#include <sys/prctl.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/desktop/host.h"
#include "platform/desktop/host_hooks.h"
#include "platform/desktop/window.h"
#include "platform/input/input.h"
#include "platform/input/keyboard.h"
#include "platform/system/threads.h"
#include "platform/user.h"

namespace {

constexpr int kWheelNotch = 120;
constexpr UINT kIconMask = 0xF0;  // of a message box style

struct HostWindow {
    bool triedVideo = false;
    bool hasVideo = false;
    SDL_Window* window = nullptr;
    SDL_Renderer* renderer = nullptr;
    SDL_Texture* texture = nullptr;
    pollfd display = {-1, 0, 0};  // the way to a Wayland compositor
    int textureWidth = 0, textureHeight = 0;
    bool textureIs555 = false;
    plat::host::WindowState state;
    // Where it goes after full screen, unless a window manager sees to that.
    std::optional<SDL_Point> corner = SDL_Point{SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED};
    bool grab = false;
};

HostWindow& TheHost() {
    static HostWindow& host = *new HostWindow;
    return host;
}

// Without a display SDL falls back to a driver that draws nowhere.
bool CanBeSeen() {
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return driver != "offscreen" && driver != "dummy" && driver != "evdev";
}

bool StartVideo() {
    HostWindow& host = TheHost();
    if (host.triedVideo) {
        return host.hasVideo;
    }
    host.triedVideo = true;
    // Ctrl+C in the terminal ends the program as it does any other.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");  // its closing is told already
    if (plat::IsHeadless()) {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    }
    host.hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    if (!plat::IsHeadless() && !(host.hasVideo && CanBeSeen())) {
        std::fputs("There is no display to show the game on. PLAT_HEADLESS=1 runs it without one.\n", stderr);
        std::_Exit(EXIT_FAILURE);  // in the middle of opening the screen: nothing is fit to be cleaned up
    }
    if (host.hasVideo) {
        SDL_StartTextInput();
    }
    return host.hasVideo;
}

void FreeTexture() {
    HostWindow& host = TheHost();
    if (host.texture) {
        SDL_DestroyTexture(host.texture);
        host.texture = nullptr;
    }
}

int ButtonIndex(uint8_t button) {
    switch (button) {
        case SDL_BUTTON_LEFT:
            return 0;
        case SDL_BUTTON_RIGHT:
            return 1;
        case SDL_BUTTON_MIDDLE:
            return 2;
        default:
            return 3;
    }
}

void ReadKey(const SDL_KeyboardEvent& event) {
    const plat::KeyRow* row = plat::FindKeyByHostCode(event.keysym.scancode);
    if (row && !event.repeat) {
        // What it types follows as text, or nothing does: a dead key.
        plat::input::KeyEvent(row->dikCode, event.state == SDL_PRESSED, 0);
    }
}

void ReadWindowEvent(const SDL_WindowEvent& event) {
    const plat::host::WindowState& state = TheHost().state;
    switch (event.event) {
        case SDL_WINDOWEVENT_CLOSE:
            plat::PostToWindow(WM_CLOSE, 0, 0);
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            plat::SetActive(true);
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            plat::SetActive(false);
            break;
        case SDL_WINDOWEVENT_MINIMIZED:
            plat::PostToWindow(WM_SIZE, SIZE_MINIMIZED, 0);
            break;
        case SDL_WINDOWEVENT_RESTORED:
            plat::PostToWindow(WM_SIZE, SIZE_RESTORED, MAKELONG(state.width, state.height));
            break;
        case SDL_WINDOWEVENT_EXPOSED:
            plat::host::Refresh();
            if (!state.fullscreen) {
                plat::RequestPaint();
            }
            break;
    }
}

void ReadEvent(const SDL_Event& event) {
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            ReadKey(event.key);
            break;
        case SDL_TEXTINPUT:
            plat::input::TextEvent(event.text.text);
            break;
        case SDL_MOUSEMOTION:
            plat::input::MouseMotion(event.motion.xrel, event.motion.yrel, 0);
            break;
        case SDL_MOUSEWHEEL:
            plat::input::MouseMotion(0, 0, event.wheel.y * kWheelNotch);
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            plat::input::MouseButton(ButtonIndex(event.button.button), event.button.state == SDL_PRESSED);
            break;
        case SDL_WINDOWEVENT:
            ReadWindowEvent(event.window);
            break;
        case SDL_QUIT:
            plat::PostToWindow(WM_CLOSE, 0, 0);
            break;
    }
}

// The socket that SDL has opened to a Wayland compositor; -1 under X, which ends the program itself.
int FindDisplaySocket(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND) {
        return -1;
    }
    void* library = dlopen("libwayland-client.so.0", RTLD_LAZY | RTLD_NOLOAD);
    void* getSocket = library ? dlsym(library, "wl_display_get_fd") : nullptr;
    return getSocket ? reinterpret_cast<int (*)(wl_display*)>(getSocket)(info.info.wl.display) : -1;
}

// Once a Wayland compositor has ended, a call that speaks to it may never return: from then on there are none.
void LeaveLostDisplay() {
    HostWindow& host = TheHost();
    poll(&host.display, 1, 0);
    if (host.display.revents & (POLLHUP | POLLERR)) {
        host.display = {-1, 0, 0};
        host.hasVideo = false;
        host.window = nullptr;
        host.renderer = nullptr;
        host.texture = nullptr;
        plat::PostToWindow(WM_CLOSE, 0, 0);
    }
}

// Nothing when there is a title bar: whoever has drawn that also moves the window into full screen and back.
std::optional<SDL_Point> FindCorner(SDL_Window* window) {
    int titleBar = 0;
    SDL_GetWindowBordersSize(window, &titleBar, nullptr, nullptr, nullptr);
    if (titleBar > 0) {
        return std::nullopt;
    }
    SDL_Point corner;
    SDL_GetWindowPosition(window, &corner.x, &corner.y);
    return corner;
}

void ApplyGrab(bool grab) {
    if (TheHost().window) {
        SDL_SetRelativeMouseMode(grab ? SDL_TRUE : SDL_FALSE);
    }
}

}  // namespace

namespace plat::host {

void ShowWindow(const WindowState& state) {
    HostWindow& host = TheHost();
    if (!StartVideo() || (host.window && host.state == state)) {
        return;
    }
    // In full screen the window has the display's size from the start: without a window manager nobody enlarges it.
    SDL_Rect place = {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, state.width, state.height};
    if (state.fullscreen) {
        SDL_GetDisplayBounds(host.window ? std::max(0, SDL_GetWindowDisplayIndex(host.window)) : 0, &place);
    }
    const uint32_t fullscreen = state.fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0;
    if (!host.window) {
        host.window = SDL_CreateWindow(state.title.c_str(), place.x, place.y, place.w, place.h, fullscreen);
        // Without a display nobody would see the picture: it is not drawn either.
        host.renderer = host.window && !IsHeadless() ? SDL_CreateRenderer(host.window, -1, 0) : nullptr;
        host.display.fd = host.window ? FindDisplaySocket(host.window) : -1;
        ApplyGrab(host.grab);
    } else if (!state.fullscreen || !host.state.fullscreen) {  // another full-screen mode only scales otherwise
        SDL_SetWindowTitle(host.window, state.title.c_str());
        SDL_SetWindowFullscreen(host.window, 0);
        SDL_SetWindowSize(host.window, place.w, place.h);
        if (state.fullscreen) {
            host.corner = FindCorner(host.window);
        }
        if (host.corner && state.fullscreen != host.state.fullscreen) {
            const SDL_Point corner = state.fullscreen ? SDL_Point{place.x, place.y} : *host.corner;
            SDL_SetWindowPosition(host.window, corner.x, corner.y);
        }
        SDL_SetWindowFullscreen(host.window, fullscreen);
    }
    host.state = state;
}

void CloseWindow() {
    HostWindow& host = TheHost();
    if (!host.window) {
        return;
    }
    FreeTexture();
    if (host.renderer) {
        SDL_DestroyRenderer(host.renderer);
    }
    SDL_DestroyWindow(host.window);
    host.renderer = nullptr;
    host.window = nullptr;
}

void Upload(const uint16_t* pixels, int width, int height, bool is555) {
    HostWindow& host = TheHost();
    if (!host.renderer || width == 0 || height == 0) {
        return;
    }
    if (host.textureWidth != width || host.textureHeight != height || host.textureIs555 != is555) {
        FreeTexture();
    }
    if (!host.texture) {
        host.texture = SDL_CreateTexture(host.renderer, is555 ? SDL_PIXELFORMAT_RGB555 : SDL_PIXELFORMAT_RGB565,
                                         SDL_TEXTUREACCESS_STREAMING, width, height);
        host.textureWidth = width;
        host.textureHeight = height;
        host.textureIs555 = is555;
        SDL_RenderSetLogicalSize(host.renderer, width, height);
    }
    if (host.texture) {
        SDL_UpdateTexture(host.texture, nullptr, pixels, width * 2);
    }
}

void Refresh() {
    const HostWindow& host = TheHost();
    if (host.texture) {
        SDL_RenderClear(host.renderer);
        SDL_RenderCopy(host.renderer, host.texture, nullptr, nullptr);
        SDL_RenderPresent(host.renderer);
    }
}

void ReadEvents() {
    // Nobody sits before a headless window. The focus that a newer SDL gives it would overtake a test's or a script's.
    if (IsHeadless()) {
        return;
    }
    LeaveLostDisplay();
    SDL_Event event;
    while (TheHost().hasVideo && SDL_PollEvent(&event)) {
        ReadEvent(event);
    }
}

void GrabMouse(bool grab) {
    TheHost().grab = grab;
    ApplyGrab(grab);
}

namespace {

bool isBoxShown = false;

// SDL shows a box from a process of its own. It must not outlive the game, whose lock and display it shares.
void EndBoxWithGame() {
    if (isBoxShown) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
    }
}

bool AskHost(const SDL_MessageBoxData& box, int& answer) {
    [[maybe_unused]] static const int registered = pthread_atfork(nullptr, nullptr, EndBoxWithGame);
    isBoxShown = true;
    const bool shown = SDL_ShowMessageBox(&box, &answer) == 0;
    isBoxShown = false;
    return shown;
}

}  // namespace

int ShowMessageBox(const std::string& text, const std::string& title, UINT style) {
    if (IsHeadless() || !IsMainThread()) {
        return 0;
    }
    std::vector<SDL_MessageBoxButtonData> buttons;
    const auto add = [&](int id, const char* name, uint32_t key) { buttons.push_back({key, id, name}); };
    if (style & MB_YESNO) {
        add(IDNO, "No", SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT);
        add(IDYES, "Yes", SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT);
    } else {
        if (style & MB_OKCANCEL) {
            add(IDCANCEL, "Cancel", SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT);
        }
        add(IDOK, "OK", SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT);
    }
    const UINT icon = style & kIconMask;
    const uint32_t kind = icon == MB_ICONERROR     ? SDL_MESSAGEBOX_ERROR
                          : icon == MB_ICONWARNING ? SDL_MESSAGEBOX_WARNING
                                                   : SDL_MESSAGEBOX_INFORMATION;
    const SDL_MessageBoxData box = {
        kind, TheHost().window, title.c_str(), text.c_str(), static_cast<int>(buttons.size()), buttons.data(), nullptr,
    };
    int answer = 0;
    ApplyGrab(false);
    const bool shown = AskHost(box, answer);
    ApplyGrab(TheHost().grab);
    if (!shown) {
        std::fputs("There is no window for this message: it takes a display, and on Wayland zenity or Xwayland.\n",
                   stderr);
        return 0;
    }
    // A box closed by its window's cross has no button: that counts as the first one, as Escape does.
    return answer > 0 ? answer : buttons.front().buttonid;
}

}  // namespace plat::host
