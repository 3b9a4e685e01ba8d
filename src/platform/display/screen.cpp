#include "platform/display/screen.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "platform/desktop/host.h"
#include "platform/desktop/host_hooks.h"
#include "platform/desktop/window.h"
#include "platform/input/script.h"
#include "platform/system/threads.h"
#include "platform/testing.h"

namespace {

using plat::screen::Mode;
using Clock = std::chrono::steady_clock;

constexpr Mode kModes[] = {{512, 384}, {640, 400}, {640, 480}, {800, 600}, {1024, 768}};
constexpr Mode kDesktop = {1024, 768};
constexpr std::chrono::nanoseconds kFrameTime{1'000'000'000 / 60};

struct Screen {
    Mode size = kDesktop;
    bool fullscreen = false;
    bool is555 = false;

    std::mutex lock;  // of the picture and the pace
    std::vector<uint16_t> pixels;
    Mode shown = {};
    bool isNew = false;
    Clock::time_point nextFrame;

    int frames = 0;
    std::function<void(int)> onFrame;
};

Screen& State() {
    static Screen& screen = *new Screen;
    return screen;
}

// The part of the desktop that the player sees.
RECT View() {
    const HWND window = plat::ShownWindow();
    RECT view = {0, 0, State().size.width, State().size.height};
    if (window && !State().fullscreen) {
        GetWindowRect(window, &view);
    }
    return view;
}

void UpdateHostWindow() {
    const HWND window = plat::ShownWindow();
    if (!window) {
        plat::host::CloseWindow();
        return;
    }
    const RECT view = View();
    plat::host::ShowWindow(
        {plat::WindowTitle(window), view.right - view.left, view.bottom - view.top, State().fullscreen});
}

uint32_t ToRgb(uint16_t pixel, bool is555) {
    const uint32_t red = is555 ? pixel >> 10 & 31 : pixel >> 11;
    const uint32_t green = is555 ? pixel >> 5 & 31 : pixel >> 5 & 63;
    const uint32_t blue = pixel & 31;
    return red * 255 / 31 << 16 | green * 255 / (is555 ? 31 : 63) << 8 | blue * 255 / 31;
}

}  // namespace

namespace plat::screen {

std::span<const Mode> Modes() {
    return kModes;
}

Mode Size() {
    return State().size;
}

DDPIXELFORMAT Format() {
    DDPIXELFORMAT format = {};
    format.dwSize = sizeof(format);
    format.dwFlags = DDPF_RGB;
    format.dwRGBBitCount = 16;
    format.dwRBitMask = State().is555 ? 0x7C00 : 0xF800;
    format.dwGBitMask = State().is555 ? 0x3E0 : 0x7E0;
    format.dwBBitMask = 0x1F;
    return format;
}

void EnterFullscreen() {
    State().fullscreen = true;
}

void SetMode(Mode mode) {
    State().size = mode;
}

void LeaveFullscreen() {
    State().fullscreen = false;
    State().size = kDesktop;
}

void Take(const uint8_t* pixels, ptrdiff_t pitch, Mode size) {
    const RECT view = View();
    Screen& screen = State();
    const std::lock_guard guard(screen.lock);
    screen.shown = {std::max(0, view.right - view.left), std::max(0, view.bottom - view.top)};
    screen.pixels.resize(static_cast<size_t>(screen.shown.width) * screen.shown.height);
    screen.isNew = true;

    // Beyond the desktop there is nothing to see.
    const int left = std::clamp(view.left, 0, size.width);
    const int right = std::clamp(view.right, left, size.width);
    for (int y = 0; y < screen.shown.height; ++y) {
        uint16_t* row = screen.pixels.data() + static_cast<size_t>(y) * screen.shown.width;
        const int source = view.top + y;
        if (source < 0 || source >= size.height || right - left < screen.shown.width) {
            std::fill_n(row, screen.shown.width, uint16_t{0});
        }
        if (source >= 0 && source < size.height) {
            std::memcpy(row + (left - view.left), pixels + source * pitch + left * 2,
                        static_cast<size_t>(right - left) * 2);
        }
    }
}

void Show() {
    if (IsMainThread()) {
        Update();
    }
    WaitForFrame();
}

void Update() {
    UpdateHostWindow();
    Screen& screen = State();
    {
        const std::lock_guard guard(screen.lock);
        if (!std::exchange(screen.isNew, false)) {
            return;
        }
        host::Upload(screen.pixels.data(), screen.shown.width, screen.shown.height, screen.is555);
    }
    host::Refresh();

    FramePassed();
    const int frame = ++screen.frames;
    PlayScript(frame);
    if (screen.onFrame) {
        // A copy: the callback may set another.
        const auto callback = screen.onFrame;
        callback(frame);
    }
}

void WaitForFrame() {
    if (!IsPaced()) {
        return;
    }
    Clock::time_point due;
    {
        const std::lock_guard guard(State().lock);
        due = std::max(State().nextFrame, Clock::now());
        State().nextFrame = due + kFrameTime;
    }
    std::this_thread::sleep_until(due);
}

bool IsPaced() {
    return !IsHeadless() || HasScript();
}

}  // namespace plat::screen

namespace plat::test {

Picture Shown() {
    Screen& screen = State();
    const std::lock_guard guard(screen.lock);
    Picture picture{screen.shown.width, screen.shown.height, {}};
    picture.rgb.reserve(screen.pixels.size());
    for (const uint16_t pixel : screen.pixels) {
        picture.rgb.push_back(ToRgb(pixel, screen.is555));
    }
    return picture;
}

void OnFrame(std::function<void(int frame)> callback) {
    State().onFrame = std::move(callback);
}

void SetScreen555(bool on) {
    State().is555 = on;
}

}  // namespace plat::test
