#include "framework/display.h"

#include <algorithm>
#include <string_view>

#include "base/debug_trace.h"
#include "base/errors.h"
#include "framework/app.h"
#include "framework/dx_version.h"

CDirectDrawWindow g_Screen;
CStr g_DisplayDriverName;
uint32_t g_DisplayMode;
bool g_Software3D;
bool g_SoftwareWarp;
int32_t g_ScreenWidth;
int32_t g_ScreenHeight;
bool g_Fullscreen;
bool g_DisplayOpen;
CNodeList g_DisplayDrivers;

namespace {

constexpr char kHalName[] = "Direct3D HAL";
constexpr uint32_t kSmallestWarpTexture = 512;  // the panorama's textures

const Direct3DDeviceInfo* FindD3DDevice(std::string_view name) {
    const auto found = std::find_if(g_D3DDevices.begin(), g_D3DDevices.end(),
                                    [name](const Direct3DDeviceInfo& device) { return device.name == name; });
    return found == g_D3DDevices.end() ? nullptr : &*found;
}

void SetDeviceStates() {
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_TEXTUREPERSPECTIVE, 1);
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_CULLMODE, D3DCULL_NONE);
    g_D3DDevice->SetTextureStageState(0, D3DTSS_COLOROP, D3DTOP_SELECTARG1);
    g_D3DDevice->SetTextureStageState(0, D3DTSS_COLORARG1, D3DTA_TEXTURE);
    g_D3DDevice->SetTextureStageState(0, D3DTSS_COLORARG2, D3DTA_DIFFUSE);
    g_D3DDevice->SetTextureStageState(0, D3DTSS_MAGFILTER, D3DTFILTER_LINEAR);
    g_D3DDevice->SetTextureStageState(0, D3DTSS_MINFILTER, D3DTFILTER_LINEAR);
    g_D3DDevice->SetTextureStageState(0, D3DTSS_ADDRESS, D3DTADDRESS_MIRROR);
}

// A 16-bit format with one bit of alpha, or else the last one with four.
void ChooseTexFormatAlpha1() {
    for (const CPixelFormat& format : g_TextureFormats) {
        const int alphaBits = CountMaskBits(format.alphaMask);
        if (format.bitsPerPixel == 16 && (alphaBits == 1 || alphaBits == 4)) {
            g_TexFormatAlpha1 = format;
            if (alphaBits == 1) {
                return;
            }
        }
    }
}

// The most alpha that is not wider than red.
void ChooseTexFormatAlpha() {
    int best = 1;
    for (const CPixelFormat& format : g_TextureFormats) {
        const int alphaBits = CountMaskBits(format.alphaMask);
        if (alphaBits >= best && alphaBits <= CountMaskBits(format.redMask)) {
            g_TexFormatAlpha = format;
            best = alphaBits;
        }
    }
}

// Who draws what, once a 3D device is open.
void ShareOutDrawing(uint32_t mode) {
    if (mode == kDisplaySoftwareWarp) {
        g_SoftwareWarp = true;
        g_Software3D = false;
        return;
    }
    const Direct3DDeviceInfo* device = CDirect3D::CurrentDriver();
    if (device && device->IsHardware()) {
        g_SoftwareWarp = device->hardware.dwMaxTextureWidth < kSmallestWarpTexture;
    }
    g_Software3D = mode == kDisplaySoftwareScene;
}

}  // namespace

// ---- Drivers ----

bool ListDisplayDrivers() {
    g_DisplayDrivers.DeleteAll();
    for (auto driver = CDirectDraw::DriverBegin(); driver != CDirectDraw::DriverEnd(); ++driver) {
        CDirectDraw::Driver(*driver);
        const Direct3DDeviceInfo* hal = FindD3DDevice(kHalName);
        auto* entry = new DisplayDriverEntry(driver->name.c_str());
        entry->description = driver->description.c_str();
        entry->hasHal =
            hal && (hal->hardware.dwDeviceZBufferBitDepth & DDBD_16) && (hal->hardware.dpcTriCaps.dwAlphaCmpCaps & 7);
        g_DisplayDrivers.Insert(entry);
    }
    return g_DisplayDrivers.count > 0;
}

void WritePixelFormat(std::ostream& stream, const CPixelFormat& format) {
    stream << format.GetName();
}

bool SelectDDrawDriver(const char* driverName) {
    if (g_DirectXVersion < 0x600) {
        MessageBoxA(nullptr, "Requires Direct X 6.0...", "Error", MB_OK);
        CApplication().AppExit(1);
    }
    const auto driver =
        std::find_if(CDirectDraw::DriverBegin(), CDirectDraw::DriverEnd(),
                     [driverName](const DirectDrawDriverInfo& info) { return info.name == driverName; });
    if (driver == CDirectDraw::DriverEnd()) {
        return false;
    }
    DebugTrace << "Driver Direct Draw : " << driver->description << " - " << driver->name << '\n';
    CDirectDraw::Driver(*driver);
    DebugTrace << "Resolutions disponibles : \n";
    for (const DisplayModeInfo& mode : g_DisplayModes) {
        DebugTrace << mode.width << 'x' << mode.height << ' ';
        WritePixelFormat(DebugTrace, mode.format);
        DebugTrace << '\n';
    }
    return true;
}

bool SelectD3DDriver(const char* driverName, const char* deviceName) {
    if (!SelectDDrawDriver(driverName)) {
        return false;
    }
    const Direct3DDeviceInfo* device = FindD3DDevice(deviceName);
    if (!device) {
        return false;
    }
    DebugTrace << "Device Direct 3D : " << device->description << " - " << device->name << '\n';
    CDirect3D::Driver(*device);
    DebugTrace << "Formats disponibles pour le ZBuffer : \n";
    for (const CPixelFormat& format : g_ZBufferFormats) {
        WritePixelFormat(DebugTrace, format);
        DebugTrace << '\n';
    }
    return true;
}

// ---- Opening ----

bool OpenDisplayD3D(const char* driverName, int width, int height, bool fullscreen, const char* title) {
    const auto* entry = static_cast<DisplayDriverEntry*>(g_DisplayDrivers.FindByName(driverName, nullptr, true));
    if (!entry || !entry->hasHal || !SelectD3DDriver(driverName, kHalName)) {
        return false;
    }
    g_Screen.Open(width, height, CPixelFormat().SetFromCode(kFormatR5G5B5),
                  kScreen3D | (fullscreen ? kScreenFullscreen : 0), CPixelFormat().SetFromCode(kFormatD16), title);
    SetDeviceStates();

    const auto screenFormat = std::find(g_TextureFormats.begin(), g_TextureFormats.end(), g_BackBuffer.format);
    if (screenFormat != g_TextureFormats.end()) {
        g_ScreenPixelFormat = *screenFormat;
    }
    ChooseTexFormatAlpha1();
    ChooseTexFormatAlpha();
    return screenFormat != g_TextureFormats.end();
}

bool OpenDisplaySoftware(const char* driverName, int width, int height, bool fullscreen, const char* title) {
    if (!SelectDDrawDriver(driverName)) {
        return false;
    }
    g_Screen.Open(width, height, CPixelFormat().SetFromCode(kFormatR5G5B5), fullscreen ? kScreenFullscreen : 0,
                  CPixelFormat(), title);
    g_Software3D = true;
    g_SoftwareWarp = true;
    g_ScreenPixelFormat = g_BackBuffer.format;
    return true;
}

bool OpenDisplay(const char* driverName, int width, int height, bool fullscreen, const char* title, uint32_t mode) {
    g_DisplayDriverName = driverName;
    g_DisplayMode = mode;
    // Errors from now on stand over this screen.
    g_MessageBoxHost.prepare = [] { FlipToGDI(); };
    g_MessageBoxHost.owner = [] { return g_Screen.Window(); };

    if (mode != kDisplaySoftware && OpenDisplayD3D(driverName, width, height, fullscreen, title)) {
        ShareOutDrawing(mode);
    } else if (!OpenDisplaySoftware(driverName, width, height, fullscreen, title)) {
        return false;
    }
    g_ScreenWidth = width;
    g_ScreenHeight = height;
    g_Fullscreen = fullscreen;
    // One for each buffer that the driver may show in turn.
    for (int i = 0; i < 3; ++i) {
        g_BackBuffer.Clear(CColor());
        g_Screen.Flip();
    }
    g_DisplayOpen = true;
    return true;
}

void CloseDisplayFlag() {
    g_DisplayOpen = false;
}

// ---- Text and message boxes on the screen ----

HDC SurfaceGetDC() {
    return g_BackBuffer.GetDC();
}

void SurfaceReleaseDC(HDC dc) {
    g_BackBuffer.ReleaseDC(dc);
}

HDC ScreenGetDC() {
    return SurfaceGetDC();
}

void ScreenReleaseDC(HDC dc) {
    SurfaceReleaseDC(dc);
}

bool FlipToGDI() {
    return g_ScreenWindow && g_DirectDraw && SUCCEEDED(g_DirectDraw->FlipToGDISurface());
}
