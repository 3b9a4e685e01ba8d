// Finding and opening the keyboard and the mouse.

#include "framework/app.h"
#include "framework/dx_errors.h"
#include "framework/input.h"
#include "framework/interface_ptr.h"
#include "framework/screen_window.h"

IDirectInput* g_DirectInput;
IDirectInputDevice2A* g_Keyboard;
IDirectInputDevice2A* g_MouseDevice;

namespace {

std::vector<DIDEVICEINSTANCEA> g_InputDevices;

BOOL EnumInputDeviceCallback(const DIDEVICEINSTANCEA* instance, void*) {
    g_InputDevices.push_back(*instance);
    return DIENUM_CONTINUE;
}

// Opens the first device of a kind; false when none is attached.
bool OpenFirst(IDirectInputDevice2A*& device, DWORD kind) {
    for (auto it = CDirectInput::DriverBegin(); it != CDirectInput::DriverEnd(); ++it) {
        if ((it->dwDevType & 0xFF) == kind) {
            CDirectInputDevice::Driver(device, *it);
            return true;
        }
    }
    return false;
}

}  // namespace

CDirectInput::DeviceIterator CDirectInput::DriverBegin() {
    if (!g_DirectInput) {
        const HRESULT result = DirectInputCreateA(g_hInstance, 0x700, &g_DirectInput, nullptr);
        if (FAILED(result)) {
            RaiseDirectInputError("CDirectInput::DriverBegin", result);
        }
        g_DirectInput->EnumDevices(0, EnumInputDeviceCallback, nullptr, DIEDFL_ATTACHEDONLY);
    }
    return g_InputDevices.begin();
}

CDirectInput::DeviceIterator CDirectInput::DriverEnd() {
    return g_InputDevices.end();
}

void CDirectInputDevice::Driver(IDirectInputDevice2A*& device, const DIDEVICEINSTANCEA& instance) {
    IDirectInputDeviceA* created = nullptr;
    HRESULT result = g_DirectInput->CreateDevice(instance.guidInstance, &created, nullptr);
    if (SUCCEEDED(result)) {
        const InterfacePtr<IDirectInputDeviceA> first(created);
        device = QueryInterfaceOf<IDirectInputDevice2A>(*first, IID_IDirectInputDevice2A, result).release();
    }
    if (FAILED(result)) {
        RaiseDirectInputError("CDirectInputDevice::Driver", result);
    }
}

void CDirectDrawWindow::OpenKeyboard(uint32_t) {
    if (g_Keyboard || !OpenFirst(g_Keyboard, DIDEVTYPE_KEYBOARD)) {
        return;
    }
    g_Keyboard->SetDataFormat(&c_dfDIKeyboard);
    g_Keyboard->SetCooperativeLevel(window, DISCL_NONEXCLUSIVE | DISCL_FOREGROUND);
    const DIPROPDWORD bufferSize{{sizeof(DIPROPDWORD), sizeof(DIPROPHEADER), 0, DIPH_DEVICE}, 256};
    g_Keyboard->SetProperty(DIPROP_BUFFERSIZE, &bufferSize.diph);
    g_Keyboard->Acquire();
    SetKeyCodeMode(1);
}

void CDirectDrawWindow::OpenMouse(uint32_t openFlags) {
    if (g_MouseDevice || !OpenFirst(g_MouseDevice, DIDEVTYPE_MOUSE)) {
        return;
    }
    g_MouseDevice->SetDataFormat(&c_dfDIMouse);
    g_MouseDevice->SetCooperativeLevel(
        window, DISCL_FOREGROUND | (openFlags & kScreenSharedMouse ? DISCL_NONEXCLUSIVE : DISCL_EXCLUSIVE));
    g_MouseDevice->Acquire();
}

namespace {

// Gives everything back when the program ends.
const struct InputCloser {
    ~InputCloser() {
        for (IDirectInputDevice2A** device : {&g_Keyboard, &g_MouseDevice}) {
            if (*device) {
                (*device)->Unacquire();
                ReleaseInterface(*device);
            }
        }
        ReleaseInterface(g_DirectInput);
    }
} g_InputCloser;

}  // namespace
