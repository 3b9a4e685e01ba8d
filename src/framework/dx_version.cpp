#include "framework/dx_version.h"

#include "framework/interface_ptr.h"
#include "platform/ddraw.h"
#include "platform/dinput.h"
#include "platform/kernel.h"

namespace {

constexpr GUID kDirectMusicClass = {0x636B9F10, 0x0C7D, 0x11D1, {0x95, 0xB2, 0x00, 0x20, 0xAF, 0xDC, 0x74, 0x21}};
constexpr GUID kDirectMusicInterface = {0x6536115A, 0x7B2D, 0x11D2, {0xBA, 0x18, 0x00, 0x00, 0xF8, 0x75, 0xAC, 0x12}};

constexpr int32_t kWindows95Family = 1;
constexpr int32_t kWindowsNTFamily = 2;

using DirectDrawCreateFunction = HRESULT (*)(GUID* driver, IDirectDraw** directDraw, IUnknown* outer);
using DirectDrawCreateExFunction = HRESULT (*)(GUID* driver, void** directDraw, const IID& iid, IUnknown* outer);

struct LibraryFreer {
    void operator()(void* library) const { FreeLibrary(library); }
};
using Library = std::unique_ptr<void, LibraryFreer>;

// DirectX 3 is the first with DirectInput.
bool HasDirectInput() {
    const Library library(LoadLibraryA("DINPUT.DLL"));
    if (!library) {
        OutputDebugStringA("Couldn't LoadLibrary DInput\r\n");
        return false;
    }
    if (!GetProcAddress(library.get(), "DirectInputCreateA")) {
        OutputDebugStringA("Couldn't GetProcAddress DInputCreate\r\n");
        return false;
    }
    return true;
}

// DirectX 6.1 is the first with DirectMusic.
bool HasDirectMusic() {
    CoInitialize(nullptr);
    void* music = nullptr;
    const HRESULT result =
        CoCreateInstance(kDirectMusicClass, nullptr, CLSCTX_INPROC_SERVER, kDirectMusicInterface, &music);
    if (SUCCEEDED(result)) {
        static_cast<IUnknown*>(music)->Release();
    } else {
        OutputDebugStringA("Couldn't create CLSID_DirectMusic\r\n");
    }
    CoUninitialize();
    return SUCCEEDED(result);
}

bool HasDirectDraw7(HMODULE library) {
    const auto create = reinterpret_cast<DirectDrawCreateExFunction>(GetProcAddress(library, "DirectDrawCreateEx"));
    void* directDraw = nullptr;
    if (!create || FAILED(create(nullptr, &directDraw, IID_IDirectDraw7, nullptr))) {
        return false;
    }
    static_cast<IUnknown*>(directDraw)->Release();
    return true;
}

// What the surfaces tell: up to DirectX 6. 0 when the display cannot be used at all.
uint32_t VersionBySurface(IDirectDraw& directDraw) {
    if (FAILED(directDraw.SetCooperativeLevel(nullptr, DDSCL_NORMAL))) {
        OutputDebugStringA("Couldn't Set coop level\r\n");
        return 0;
    }
    DDSURFACEDESC description{};
    description.dwSize = sizeof(description);
    description.dwFlags = DDSD_CAPS;
    description.ddsCaps.dwCaps = DDSCAPS_PRIMARYSURFACE;
    IDirectDrawSurface* created = nullptr;
    if (FAILED(directDraw.CreateSurface(&description, &created, nullptr))) {
        OutputDebugStringA("Couldn't CreateSurface\r\n");
        return 0;
    }
    const InterfacePtr<IDirectDrawSurface> surface(created);
    if (!QueryInterfaceOf<IDirectDrawSurface3>(*surface, IID_IDirectDrawSurface3)) {
        return 0x300;
    }
    return QueryInterfaceOf<IDirectDrawSurface4>(*surface, IID_IDirectDrawSurface4) ? 0x600 : 0x500;
}

}  // namespace

void GetDirectXVersion(uint32_t& version, int32_t& platform) {
    version = 0;
    platform = 0;
    OSVERSIONINFOA system{};
    system.dwOSVersionInfoSize = sizeof(system);
    if (!GetVersionExA(&system)) {
        return;
    }
    const bool isNT = system.dwPlatformId == VER_PLATFORM_WIN32_NT;
    if (isNT && system.dwMajorVersion < 5) {
        platform = kWindowsNTFamily;
        if (system.dwMajorVersion == 4) {
            version = HasDirectInput() ? 0x300 : 0x200;
        }
        return;
    }

    const Library library(LoadLibraryA("DDRAW.DLL"));
    if (!library) {
        return;
    }
    const auto create = reinterpret_cast<DirectDrawCreateFunction>(GetProcAddress(library.get(), "DirectDrawCreate"));
    if (!create) {
        OutputDebugStringA("Couldn't LoadLibrary DDraw\r\n");
        return;
    }
    IDirectDraw* created = nullptr;
    if (FAILED(create(nullptr, &created, nullptr))) {
        OutputDebugStringA("Couldn't create DDraw\r\n");
        return;
    }
    platform = isNT ? kWindowsNTFamily : kWindows95Family;
    version = 0x100;
    {
        const InterfacePtr<IDirectDraw> directDraw(created);
        if (!QueryInterfaceOf<IDirectDraw2>(*directDraw, IID_IDirectDraw2)) {
            OutputDebugStringA("Couldn't QI DDraw2\r\n");
            return;
        }
        version = 0x200;
        if (!HasDirectInput()) {
            return;
        }
        version = VersionBySurface(*directDraw);
    }
    if (version == 0x600 && HasDirectMusic()) {
        version = HasDirectDraw7(library.get()) ? 0x700 : 0x601;
    }
}

uint32_t g_DirectXVersion;
int32_t g_DirectXPlatform;

namespace {

const bool g_DirectXVersionInit = [] {
    GetDirectXVersion(g_DirectXVersion, g_DirectXPlatform);
    return true;
}();

}  // namespace
