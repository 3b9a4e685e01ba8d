// The integer and handle types of the platform that the engine was written for.
#pragma once

#include <cstdint>

using BYTE = uint8_t;
using WORD = uint16_t;
using DWORD = uint32_t;
using UINT = uint32_t;
using ULONG = uint32_t;
using LONG = int32_t;
using INT = int32_t;
using BOOL = int32_t;
using HRESULT = int32_t;
using WCHAR = char16_t;

// Wide enough for a pointer: messages and window words carry them.
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;
using LONG_PTR = intptr_t;
using DWORD_PTR = uintptr_t;

using HANDLE = void*;
using HMODULE = void*;
using HINSTANCE = void*;
using HWND = struct PlatWindow*;
using HDC = struct PlatDc*;
using HGDIOBJ = struct PlatGdiObject*;
using HFONT = HGDIOBJ;
using HRGN = HGDIOBJ;
using HICON = void*;
using HCURSOR = void*;
using HBRUSH = void*;
using HMENU = void*;
using HKEY = struct PlatKey*;
using HMMIO = struct PlatMmio*;

inline const HANDLE INVALID_HANDLE_VALUE = reinterpret_cast<HANDLE>(intptr_t{-1});

constexpr BOOL TRUE = 1;
constexpr BOOL FALSE = 0;

struct GUID {
    uint32_t data1;
    uint16_t data2;
    uint16_t data3;
    uint8_t data4[8];
    bool operator==(const GUID&) const = default;
};
using IID = GUID;
using CLSID = GUID;

// Right and bottom are the first column and row outside.
struct RECT {
    LONG left, top, right, bottom;
};

struct POINT {
    LONG x, y;
};

struct SIZE {
    LONG cx, cy;
};

using COLORREF = uint32_t;  // 0x00BBGGRR

struct D3DVECTOR {
    float x, y, z;
};

struct LARGE_INTEGER {
    int64_t QuadPart;
};

constexpr int SW_SHOWNORMAL = 1;  // how a program is asked to show its window

#define WINAPI
#define CALLBACK
#define PASCAL

constexpr bool FAILED(HRESULT result) {
    return result < 0;
}
constexpr bool SUCCEEDED(HRESULT result) {
    return result >= 0;
}
constexpr DWORD MAKELONG(DWORD low, DWORD high) {
    return (low & 0xFFFF) | (high << 16);
}
constexpr WORD LOWORD(DWORD_PTR value) {
    return static_cast<WORD>(value);
}
constexpr WORD HIWORD(DWORD_PTR value) {
    return static_cast<WORD>(value >> 16);
}

constexpr HRESULT S_OK = 0;
constexpr HRESULT S_FALSE = 1;
constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
constexpr HRESULT E_NOINTERFACE = static_cast<HRESULT>(0x80004002);
constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
constexpr HRESULT E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E);
constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);

// The root of every interface of the display, input and sound layers. QueryInterface adds a reference.
struct IUnknown {
    virtual HRESULT QueryInterface(const IID& iid, void** object) = 0;
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0;

protected:
    ~IUnknown() = default;
};
