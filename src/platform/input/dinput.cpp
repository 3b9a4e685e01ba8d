#include "platform/dinput.h"

#include <algorithm>
#include <cstring>

#include "platform/desktop/host.h"
#include "platform/input/input.h"
#include "platform/system/com_object.h"
#include "platform/system/fault.h"

const DIDATAFORMAT c_dfDIKeyboard = {sizeof(DIDATAFORMAT), 256};
const DIDATAFORMAT c_dfDIMouse = {sizeof(DIDATAFORMAT), sizeof(DIMOUSESTATE)};

const GUID DIPROP_BUFFERSIZE = {0xD1A00001, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const GUID GUID_SysKeyboard = {0xD1A00002, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const GUID GUID_SysMouse = {0xD1A00003, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirectInputA = {0xD1A00004, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirectInputDeviceA = {0xD1A00005, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirectInputDevice2A = {0xD1A00006, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};

namespace plat {
namespace {

class InputDevice final : public ComObject<IDirectInputDeviceA> {
public:
    explicit InputDevice(bool mouse) : isMouse(mouse) {}
    ~InputDevice() override { Unacquire(); }

    HRESULT SetDataFormat(const DIDATAFORMAT*) override { return FaultOr("IDirectInputDevice::SetDataFormat", DI_OK); }

    HRESULT SetCooperativeLevel(HWND, DWORD flags) override {
        if (HRESULT failure; Fault("IDirectInputDevice::SetCooperativeLevel", failure)) {
            return failure;
        }
        isExclusive = flags & DISCL_EXCLUSIVE;
        return DI_OK;
    }

    HRESULT SetProperty(const GUID&, const DIPROPHEADER*) override {
        return FaultOr("IDirectInputDevice::SetProperty", DI_OK);
    }

    HRESULT Acquire() override {
        if (HRESULT failure; Fault("IDirectInputDevice::Acquire", failure)) {
            return failure;
        }
        if (isAcquired) {
            return S_FALSE;
        }
        isAcquired = true;
        if (isMouse && isExclusive) {
            host::GrabMouse(true);
        }
        return DI_OK;
    }

    HRESULT Unacquire() override {
        if (isAcquired && isMouse && isExclusive) {
            host::GrabMouse(false);
        }
        isAcquired = false;
        return DI_OK;
    }

    HRESULT GetDeviceData(DWORD eventSize, DIDEVICEOBJECTDATA* events, DWORD* count, DWORD) override {
        if (HRESULT failure; Fault("IDirectInputDevice::GetDeviceData", failure)) {
            return failure;
        }
        if (isMouse || eventSize != sizeof(DIDEVICEOBJECTDATA)) {
            return isMouse ? DIERR_NOTBUFFERED : DIERR_INVALIDPARAM;
        }
        input::Pump();
        return input::TakeKeyEvents(events, *count) ? DI_BUFFEROVERFLOW : DI_OK;
    }

    HRESULT GetDeviceState(DWORD size, void* state) override {
        if (HRESULT failure; Fault("IDirectInputDevice::GetDeviceState", failure)) {
            return failure;
        }
        if (!isMouse || size != sizeof(DIMOUSESTATE)) {
            return DIERR_INVALIDPARAM;
        }
        input::Pump();
        const DIMOUSESTATE taken = input::TakeMouseState();
        std::memcpy(state, &taken, sizeof(taken));
        return DI_OK;
    }

protected:
    IUnknown* Find(const IID& iid) override {
        return iid == IID_IDirectInputDeviceA || iid == IID_IDirectInputDevice2A ? this : nullptr;
    }

private:
    const bool isMouse;
    bool isExclusive = false;
    bool isAcquired = false;
};

struct DeviceRow {
    GUID guid;
    DWORD type;
    const char* name;
};
const DeviceRow kDevices[] = {
    {GUID_SysKeyboard, DIDEVTYPE_KEYBOARD, "Keyboard"},
    {GUID_SysMouse, DIDEVTYPE_MOUSE, "Mouse"},
};

class DirectInput final : public ComObject<IDirectInputA> {
public:
    HRESULT EnumDevices(DWORD type, LPDIENUMDEVICESCALLBACKA callback, void* context, DWORD) override {
        if (HRESULT failure; Fault("IDirectInput::EnumDevices", failure)) {
            return failure;
        }
        for (const DeviceRow& row : kDevices) {
            if (type != 0 && type != row.type) {
                continue;
            }
            DIDEVICEINSTANCEA instance = {};
            instance.dwSize = sizeof(instance);
            instance.guidInstance = instance.guidProduct = row.guid;
            instance.dwDevType = row.type;
            std::strcpy(instance.tszInstanceName, row.name);
            std::strcpy(instance.tszProductName, row.name);
            if (callback(&instance, context) == DIENUM_STOP) {
                break;
            }
        }
        return DI_OK;
    }

    HRESULT CreateDevice(const GUID& instance, IDirectInputDeviceA** device, IUnknown*) override {
        *device = nullptr;
        if (HRESULT failure; Fault("IDirectInput::CreateDevice", failure)) {
            return failure;
        }
        const auto row = std::ranges::find(kDevices, instance, &DeviceRow::guid);
        if (row == std::end(kDevices)) {
            return DIERR_DEVICENOTREG;
        }
        *device = new InputDevice(row->type == DIDEVTYPE_MOUSE);
        return DI_OK;
    }

protected:
    IUnknown* Find(const IID& iid) override { return iid == IID_IDirectInputA ? this : nullptr; }
};

}  // namespace
}  // namespace plat

HRESULT DirectInputCreateA(HINSTANCE, DWORD, IDirectInputA** input, IUnknown*) {
    *input = nullptr;
    if (HRESULT failure; plat::Fault("DirectInputCreateA", failure)) {
        return failure;
    }
    *input = new plat::DirectInput;
    return DI_OK;
}
