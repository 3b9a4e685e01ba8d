#include "framework/directx.h"

#include "framework/dd_format.h"
#include "framework/dx_errors.h"
#include "framework/interface_ptr.h"
#include "framework/screen_window.h"
#include "platform/kernel.h"

IDirectDraw4* g_DirectDraw;
IDirect3D3* g_Direct3D;
IDirect3DDevice3* g_D3DDevice;
IDirect3DViewport3* g_Viewport;
const DirectDrawDriverInfo* g_CurrentDDrawDriver;
const Direct3DDeviceInfo* g_CurrentD3DDevice;

namespace {

using EnumerateExFunction = HRESULT (*)(LPDDENUMCALLBACKEXA callback, void* context, DWORD flags);

BOOL EnumDDrawDriverCallback(GUID* guid, const char* description, const char* name, void*, void*) {
    IDirectDraw* created = nullptr;
    if (FAILED(DirectDrawCreate(guid, &created, nullptr))) {
        return DDENUMRET_OK;
    }
    const InterfacePtr<IDirectDraw> first(created);
    const auto directDraw = QueryInterfaceOf<IDirectDraw4>(*first, IID_IDirectDraw4);
    if (!directDraw) {
        return DDENUMRET_OK;
    }
    DirectDrawDriverInfo& driver = g_DDrawDrivers.emplace_back();
    if (guid) {
        driver.guid = *guid;
    }
    driver.description = description;
    driver.name = name;
    driver.driverCaps.dwSize = sizeof(DDCAPS);
    driver.emulationCaps.dwSize = sizeof(DDCAPS);
    directDraw->GetCaps(&driver.driverCaps, &driver.emulationCaps);
    return DDENUMRET_OK;
}

BOOL EnumPrimaryDDrawDriverCallback(GUID* guid, const char* description, const char* name, void* context) {
    return EnumDDrawDriverCallback(guid, description, name, context, nullptr);
}

HRESULT EnumDisplayModeCallback(DDSURFACEDESC2* mode, void*) {
    g_DisplayModes.push_back({mode->dwWidth, mode->dwHeight, PixelFormatFromDD(mode->ddpfPixelFormat)});
    return DDENUMRET_OK;
}

HRESULT EnumD3DDeviceCallback(GUID* guid, const char* description, const char* name, D3DDEVICEDESC* hardware,
                              D3DDEVICEDESC* software, void*) {
    // The null device draws nothing, and nothing behind it is of use.
    if (!guid || !hardware || !software || *guid == IID_IDirect3DNullDevice) {
        return D3DENUMRET_CANCEL;
    }
    g_D3DDevices.push_back({*guid, description, name, *hardware, *software});
    return D3DENUMRET_OK;
}

HRESULT EnumZBufferFormatCallback(DDPIXELFORMAT* format, void*) {
    g_ZBufferFormats.push_back(PixelFormatFromDD(*format));
    return D3DENUMRET_OK;
}

}  // namespace

CDirectDraw::DriverIterator CDirectDraw::DriverBegin() {
    static bool enumerated = false;
    if (!enumerated) {
        enumerated = true;
        g_DDrawDrivers.clear();
        const HMODULE library = GetModuleHandleA("DDRAW.DLL");
        const auto enumerateEx = reinterpret_cast<EnumerateExFunction>(
            library ? GetProcAddress(library, "DirectDrawEnumerateExA") : nullptr);
        if (enumerateEx) {
            enumerateEx(
                EnumDDrawDriverCallback, nullptr,
                DDENUMEX_ATTACHEDSECONDARYDEVICES | DDENUMEX_DETACHEDSECONDARYDEVICES | DDENUMEX_NONDISPLAYDEVICES);
        } else {
            DirectDrawEnumerateA(EnumPrimaryDDrawDriverCallback, nullptr);
        }
    }
    return g_DDrawDrivers.begin();
}

CDirectDraw::DriverIterator CDirectDraw::DriverEnd() {
    return g_DDrawDrivers.end();
}

void CDirectDraw::Driver(const DirectDrawDriverInfo& driver) {
    ReleaseDirectXObjects();
    g_CurrentDDrawDriver = &driver;

    IDirectDraw* created = nullptr;
    CheckDirectDraw(DirectDrawCreate(driver.Guid(), &created, nullptr), "CDirectDraw::Driver");
    const InterfacePtr<IDirectDraw> first(created);
    HRESULT result;
    g_DirectDraw = QueryInterfaceOf<IDirectDraw4>(*first, IID_IDirectDraw4, result).release();
    CheckDirectDraw(result, "CDirectDraw::Driver");

    g_DisplayModes.clear();
    g_DirectDraw->EnumDisplayModes(DDEDM_REFRESHRATES | DDEDM_STANDARDVGAMODES, nullptr, nullptr,
                                   EnumDisplayModeCallback);
    CDirect3D::Initialize();
}

void CDirectDraw::Release() {
    ReleaseInterface(g_DirectDraw);
}

void CDirect3D::Initialize() {
    HRESULT result;
    g_Direct3D = QueryInterfaceOf<IDirect3D3>(*g_DirectDraw, IID_IDirect3D3, result).release();
    CheckDirectDraw(result, "CDirect3D::Initialize");
    g_D3DDevices.clear();
    g_Direct3D->EnumDevices(EnumD3DDeviceCallback, nullptr);
}

void CDirect3D::Driver(const Direct3DDeviceInfo& device) {
    g_CurrentD3DDevice = &device;
    EnumZBufferFormats();
}

void CDirect3D::EnumZBufferFormats() {
    g_ZBufferFormats.clear();
    g_Direct3D->EnumZBufferFormats(g_CurrentD3DDevice->guid, EnumZBufferFormatCallback, nullptr);
}

void CDirect3D::ReleaseDevice() {
    ReleaseInterface(g_D3DDevice);
}

void CDirect3D::Release() {
    ReleaseInterface(g_Direct3D);
    g_CurrentD3DDevice = nullptr;
}

void ReleaseDirectXObjects() {
    CDirect3DViewport::Release();
    CDirect3D::ReleaseDevice();
    if (g_ScreenWindow) {
        g_ScreenWindow->ReleaseSurfaces();
    }
    CDirect3D::Release();
    CDirectDraw::Release();
}

namespace {

// For a program that ends without ever having had a screen.
const struct DirectXObjectsReleaser {
    ~DirectXObjectsReleaser() { ReleaseDirectXObjects(); }
} g_DirectXObjectsReleaser;

}  // namespace
