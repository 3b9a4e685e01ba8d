#include "framework/input.h"

#include <algorithm>
#include <bitset>

#include "framework/app.h"
#include "framework/dx_errors.h"
#include "framework/screen_window.h"

int32_t g_MouseX;
int32_t g_MouseY;
CRect g_MouseClip;
MouseSpeed g_MouseSpeed{1.0f, 1.0f};
int32_t g_MouseWheel;
uint32_t g_MouseButtons;
uint32_t g_MousePrevButtons;
uint32_t g_MouseChangedButton;

constinit CallbackSlot<> g_OnKeyDown;
constinit CallbackSlot<> g_OnKeyUp;
constinit CallbackSlot<> g_OnMouseMove;
constinit CallbackSlot<> g_OnMouseDown;
constinit CallbackSlot<> g_OnMouseUp;

namespace {

// Keys and buttons whose press counts for nothing: nobody hears of their release either.
std::bitset<256> g_ForgottenKeys;
uint32_t g_ForgottenButtons;

// Reads a device, which other programs may have taken in the meantime.
template <class Read>
void ReadDevice(IDirectInputDevice2A* device, Read read, const char* acquireContext, const char* readContext) {
    HRESULT result = read();
    while (result == DIERR_INPUTLOST || result == DIERR_NOTACQUIRED) {
        const HRESULT acquired = device->Acquire();
        if (acquired != DI_OK && acquired != S_FALSE) {
            RaiseDirectInputError(acquireContext, acquired);
        }
        result = read();
    }
    if (FAILED(result)) {
        RaiseDirectInputError(readContext, result);
    }
}

void DispatchKeyboard(bool tell) {
    DIDEVICEOBJECTDATA events[256];
    DWORD count;
    bool areEventsLost = false;
    const auto read = [&] {
        count = std::size(events);
        const HRESULT result = g_Keyboard->GetDeviceData(sizeof(DIDEVICEOBJECTDATA), events, &count, 0);
        areEventsLost |= result == DI_BUFFEROVERFLOW;
        return result;
    };
    ReadDevice(g_Keyboard, read, "DXDispatch, cannot acquire keyboard", "DXDispatch, keyboard handling");

    for (DWORD i = 0; i < count; ++i) {
        const bool isDown = events[i].dwData & 0x80;
        const uint32_t key = events[i].dwOfs & 0xFF;
        const bool wasForgotten = g_ForgottenKeys[key];
        g_LastKey = key;
        g_KeyState[key] = isDown;
        g_ForgottenKeys[key] = isDown && !tell;
        if (tell && (isDown || !wasForgotten)) {
            (isDown ? g_OnKeyDown : g_OnKeyUp).Call();
        }
    }
    // Any key's release may be among the lost: none is down until it is pressed anew.
    if (areEventsLost) {
        std::ranges::fill(g_KeyState, uint8_t{0});
        g_ForgottenKeys.set();
    }
}

int32_t Moved(int32_t position, int32_t steps, float speed, int32_t low, int32_t high) {
    position += static_cast<int32_t>(static_cast<float>(steps) * speed);
    return position < low ? low : std::min(position, high);
}

DIMOUSESTATE ReadMouse(uint32_t& buttons) {
    DIMOUSESTATE state;
    const auto read = [&] {
        state = {};
        return g_MouseDevice->GetDeviceState(sizeof(state), &state);
    };
    ReadDevice(g_MouseDevice, read, "DXDispatch, cannot acquire mouse", "DXDispatch, mouse handling");
    buttons = 0;
    for (uint32_t i = 0; i < std::size(state.rgbButtons); ++i) {
        buttons |= state.rgbButtons[i] & 0x80 ? 1u << i : 0;
    }
    return state;
}

void DispatchMouse() {
    uint32_t buttons;
    const DIMOUSESTATE state = ReadMouse(buttons);
    g_MouseX = Moved(g_MouseX, state.lX, g_MouseSpeed.x, g_MouseClip.left, g_MouseClip.right);
    g_MouseY = Moved(g_MouseY, state.lY, g_MouseSpeed.y, g_MouseClip.top, g_MouseClip.bottom);
    g_MouseWheel += state.lZ;
    if (state.lX || state.lY || state.lZ) {
        g_OnMouseMove.Call();
    }

    g_ForgottenButtons &= buttons;
    g_MouseButtons = buttons & ~g_ForgottenButtons;
    for (uint32_t i = 0; i < std::size(state.rgbButtons); ++i) {
        const uint32_t button = 1u << i;
        if ((g_MouseButtons ^ g_MousePrevButtons) & button) {
            // Before the call: it may open a box, which comes here again while it waits.
            g_MousePrevButtons ^= button;
            g_MouseChangedButton = button;
            (g_MouseButtons & button ? g_OnMouseDown : g_OnMouseUp).Call();
        }
    }
}

bool HasInput() {
    return g_ScreenWindow && g_ScreenWindow->active && !g_ScreenWindow->IsOpening();
}

}  // namespace

void ForgetInput() {
    if (HasInput() && g_Keyboard) {
        DispatchKeyboard(false);
    }
    if (HasInput() && g_MouseDevice) {
        uint32_t buttons;
        ReadMouse(buttons);
        g_ForgottenButtons |= buttons & ~g_MousePrevButtons;
    }
}

void DXDispatch() {
    if (HasInput()) {
        if (g_Keyboard) {
            DispatchKeyboard(true);
        }
        if (g_MouseDevice) {
            DispatchMouse();
        }
    }

    MSG message;
    while (PeekMessageA(&message, nullptr, 0, 0, PM_NOREMOVE)) {
        if (!GetMessageA(&message, nullptr, 0, 0)) {
            CApplication().AppExit(0);
        }
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
}
