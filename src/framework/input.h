// Keyboard and mouse, read once in every pass of the main loop, and the window's messages.
#pragma once

#include <cstdint>
#include <vector>

#include "base/rect.h"
#include "framework/callback.h"
#include "framework/keys.h"
#include "platform/dinput.h"
#include "platform/user.h"

extern int32_t g_MouseX;  // in screen pixels, inside g_MouseClip
extern int32_t g_MouseY;
extern CRect g_MouseClip;  // edges included
struct MouseSpeed {
    float x, y;
};
extern MouseSpeed g_MouseSpeed;  // screen pixels for one step of the mouse
extern int32_t g_MouseWheel;     // the sum of all its turns
extern uint32_t g_MouseButtons;  // bit i: button i is down
extern uint32_t g_MousePrevButtons;
extern uint32_t g_MouseChangedButton;  // the bit of the button that g_OnMouseDown or g_OnMouseUp reports

// What the game does about input. They read the state above.
extern CallbackSlot<> g_OnKeyDown;
extern CallbackSlot<> g_OnKeyUp;
extern CallbackSlot<> g_OnMouseMove;
extern CallbackSlot<> g_OnMouseDown;
extern CallbackSlot<> g_OnMouseUp;

extern IDirectInput* g_DirectInput;
extern IDirectInputDevice2A* g_Keyboard;  // null until the screen is opened
extern IDirectInputDevice2A* g_MouseDevice;

class CDirectInput {
public:
    using DeviceIterator = std::vector<DIDEVICEINSTANCEA>::const_iterator;

    // The first call lists the attached devices.
    static DeviceIterator DriverBegin();
    static DeviceIterator DriverEnd();
};

class CDirectInputDevice {
public:
    static void Driver(IDirectInputDevice2A*& device, const DIDEVICEINSTANCEA& instance);
};

// One pass: input, unless the screen is inactive or just opening, then all waiting messages. Ends the program when
// the window was closed.
void DXDispatch();

// Takes what was typed, clicked and moved since the last pass, so that no callback hears of it: the player meant it for
// a film that has ended, for one.
void ForgetInput();

LRESULT CALLBACK DXWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
