// Keyboard and mouse as devices: buffered key events and relative motion.
#pragma once

#include "platform/directx_errors.h"
#include "platform/types.h"

constexpr DWORD DIDEVTYPE_MOUSE = 2;
constexpr DWORD DIDEVTYPE_KEYBOARD = 3;
constexpr DWORD DIEDFL_ATTACHEDONLY = 1;
constexpr int DIENUM_STOP = 0;
constexpr int DIENUM_CONTINUE = 1;
constexpr DWORD DISCL_EXCLUSIVE = 1;
constexpr DWORD DISCL_NONEXCLUSIVE = 2;
constexpr DWORD DISCL_FOREGROUND = 4;
constexpr DWORD DIPH_DEVICE = 0;

struct DIDEVICEINSTANCEA {
    DWORD dwSize;
    GUID guidInstance;
    GUID guidProduct;
    DWORD dwDevType;  // the kind of device in the low byte
    char tszInstanceName[260];
    char tszProductName[260];
};

// One key event: dwOfs is the key code, dwData 0x80 for a press and 0 for a release.
struct DIDEVICEOBJECTDATA {
    DWORD dwOfs;
    DWORD dwData;
    DWORD dwTimeStamp;
    DWORD dwSequence;
};

// The motion since the last reading, and which buttons are down (0x80).
struct DIMOUSESTATE {
    LONG lX;
    LONG lY;
    LONG lZ;
    BYTE rgbButtons[4];
};

struct DIPROPHEADER {
    DWORD dwSize;
    DWORD dwHeaderSize;
    DWORD dwObj;
    DWORD dwHow;
};

struct DIPROPDWORD {
    DIPROPHEADER diph;
    DWORD dwData;
};

struct DIDATAFORMAT {
    DWORD dwSize;
    DWORD dwDataSize;
};
extern const DIDATAFORMAT c_dfDIKeyboard;
extern const DIDATAFORMAT c_dfDIMouse;

extern const GUID DIPROP_BUFFERSIZE;
extern const GUID GUID_SysKeyboard;
extern const GUID GUID_SysMouse;
extern const IID IID_IDirectInputA;
extern const IID IID_IDirectInputDeviceA;
extern const IID IID_IDirectInputDevice2A;

struct IDirectInputDeviceA : IUnknown {
    virtual HRESULT SetDataFormat(const DIDATAFORMAT* format) = 0;
    virtual HRESULT SetCooperativeLevel(HWND window, DWORD flags) = 0;
    virtual HRESULT SetProperty(const GUID& property, const DIPROPHEADER* value) = 0;
    virtual HRESULT Acquire() = 0;
    virtual HRESULT Unacquire() = 0;
    // Takes up to *count events out of the buffer and stores their number; 1 when events were lost.
    virtual HRESULT GetDeviceData(DWORD eventSize, DIDEVICEOBJECTDATA* events, DWORD* count, DWORD flags) = 0;
    virtual HRESULT GetDeviceState(DWORD size, void* state) = 0;

protected:
    ~IDirectInputDeviceA() = default;
};
using IDirectInputDevice2A = IDirectInputDeviceA;

using LPDIENUMDEVICESCALLBACKA = BOOL (*)(const DIDEVICEINSTANCEA* instance, void* context);

struct IDirectInputA : IUnknown {
    virtual HRESULT EnumDevices(DWORD type, LPDIENUMDEVICESCALLBACKA callback, void* context, DWORD flags) = 0;
    virtual HRESULT CreateDevice(const GUID& instance, IDirectInputDeviceA** device, IUnknown* outer) = 0;

protected:
    ~IDirectInputA() = default;
};
using IDirectInput = IDirectInputA;

HRESULT DirectInputCreateA(HINSTANCE instance, DWORD version, IDirectInputA** input, IUnknown* outer);
