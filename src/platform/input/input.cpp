#include "platform/input/input.h"

#include <algorithm>
#include <deque>
#include <utility>

#include "platform/crt.h"
#include "platform/desktop/host.h"
#include "platform/desktop/window.h"
#include "platform/input/keyboard.h"
#include "platform/kernel.h"
#include "platform/system/threads.h"

namespace {

constexpr size_t kKeyBufferSize = 256;
constexpr DWORD kDown = 0x80;

struct Button {
    bool down = false;
    bool clicked = false;  // went down since the last reading, however short
};

struct InputState {
    std::deque<DIDEVICEOBJECTDATA> keys;
    DWORD sequence = 0;
    bool lostKeys = false;
    int dx = 0, dy = 0, wheel = 0;
    Button buttons[4];
};

InputState& State() {
    static InputState& state = *new InputState;
    return state;
}

// The code page's byte for one character; 0 when the code page lacks it.
uint8_t ToCodePage(const std::string& utf8) {
    for (int byte = ' '; byte < 256; ++byte) {
        const char narrow = static_cast<char>(byte);
        char16_t wide = 0;
        if (MultiByteToWideChar(CP_ACP, 0, &narrow, 1, &wide, 1) == 1 && plat::Utf8({&wide, 1}) == utf8) {
            return static_cast<uint8_t>(byte);
        }
    }
    return 0;
}

}  // namespace

namespace plat::input {

void Pump() {
    if (IsMainThread()) {
        host::ReadEvents();
    }
}

void KeyEvent(int dikCode, bool down, int character) {
    // Releases count in the background too, or a key held while the player switches away would stay down for good.
    if (down && !IsActive()) {
        return;
    }
    RecordKey(dikCode, down, character);

    InputState& state = State();
    if (state.keys.size() < kKeyBufferSize) {
        state.keys.push_back({static_cast<DWORD>(dikCode), down ? kDown : 0, timeGetTime(), ++state.sequence});
    } else {
        state.lostKeys = true;
    }
    const KeyRow* row = FindKeyByDik(dikCode);
    PostToWindow(down ? WM_KEYDOWN : WM_KEYUP, row ? row->virtualKey : 0, 0);
}

void TextEvent(const std::string& text) {
    if (const uint8_t character = ToCodePage(text)) {
        RecordText(character);
    }
}

void MouseMotion(int dx, int dy, int wheel) {
    if (!IsActive()) {
        return;
    }
    InputState& state = State();
    state.dx += dx;
    state.dy += dy;
    state.wheel += wheel;
}

void MouseButton(int index, bool down) {
    if (index < 0 || index > 3 || (down && !IsActive())) {
        return;
    }
    Button& button = State().buttons[index];
    button.down = down;
    button.clicked |= down;
}

bool TakeKeyEvents(DIDEVICEOBJECTDATA* events, DWORD& count) {
    InputState& state = State();
    count = std::min(count, static_cast<DWORD>(state.keys.size()));
    const auto end = state.keys.begin() + count;
    std::copy(state.keys.begin(), end, events);
    state.keys.erase(state.keys.begin(), end);
    return std::exchange(state.lostKeys, false);
}

DIMOUSESTATE TakeMouseState() {
    InputState& state = State();
    DIMOUSESTATE taken = {std::exchange(state.dx, 0), std::exchange(state.dy, 0), std::exchange(state.wheel, 0), {}};
    for (int i = 0; i < 4; ++i) {
        Button& button = state.buttons[i];
        taken.rgbButtons[i] = button.down || button.clicked ? kDown : 0;
        button.clicked = false;
    }
    return taken;
}

}  // namespace plat::input
