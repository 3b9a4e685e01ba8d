#include "framework/screen_window.h"

#include <algorithm>

#include "framework/dd_format.h"
#include "framework/dx_errors.h"
#include "framework/input.h"
#include "framework/interface_ptr.h"

IDirectDrawSurface4* g_PrimarySurface;
IDirectDrawSurface4* g_BackSurface;
IDirectDrawSurface4* g_ZSurface;
CDirectDrawWindow* g_ScreenWindow;

namespace {

D3DVIEWPORT2 g_ViewportData;  // last given to the viewport

DDSURFACEDESC2 SurfaceWith(uint32_t caps) {
    DDSURFACEDESC2 description{};
    description.dwSize = sizeof(description);
    description.dwFlags = DDSD_CAPS;
    description.ddsCaps.dwCaps = caps;
    return description;
}

DDSURFACEDESC2 SurfaceWith(uint32_t caps, int width, int height) {
    DDSURFACEDESC2 description = SurfaceWith(caps);
    description.dwFlags |= DDSD_HEIGHT | DDSD_WIDTH;
    description.dwWidth = static_cast<uint32_t>(width);
    description.dwHeight = static_cast<uint32_t>(height);
    return description;
}

HRESULT Create(DDSURFACEDESC2 description, IDirectDrawSurface4*& surface) {
    return g_DirectDraw->CreateSurface(&description, &surface, nullptr);
}

void SetViewportArea(int x, int y, int width, int height) {
    g_ViewportData = {sizeof(D3DVIEWPORT2),
                      static_cast<DWORD>(x),
                      static_cast<DWORD>(y),
                      static_cast<DWORD>(width),
                      static_cast<DWORD>(height),
                      -1.0f,
                      1.0f,
                      2.0f,
                      2.0f,
                      0.0f,
                      1.0f};
}

HRESULT EnumTextureFormatCallback(DDPIXELFORMAT* format, void*) {
    g_TextureFormats.push_back(PixelFormatFromDD(*format));
    return D3DENUMRET_OK;
}

}  // namespace

// ---- The viewport ----

void CDirect3DViewport::Viewport(const CRect& area) {
    SetViewportArea(area.left, area.top, area.right - area.left + 1, area.bottom - area.top + 1);
    CheckDirectDraw(g_Viewport->SetViewport2(&g_ViewportData), "CDirect3DViewport::Viewport");
}

void CDirect3DViewport::Release() {
    ReleaseInterface(g_Viewport);
}

// ---- Opening ----

CDirectDrawWindow::CDirectDrawWindow() {
    g_ScreenWindow = this;
}

CDirectDrawWindow::~CDirectDrawWindow() {
    if (window) {
        SetWindowLongA(window, kScreenWord, 0);
    }
    ReleaseDirectXObjects();
    g_ScreenWindow = nullptr;
}

void CDirectDrawWindow::Open(int width, int height, const CPixelFormat& format, uint32_t newFlags,
                             const CPixelFormat& zFormat, const char* className) {
    opening = true;
    if (!(CDirectDraw::CurrentDriver()->driverCaps.dwCaps2 & DDCAPS2_CANRENDERWINDOWED)) {
        newFlags |= kScreenFullscreen;
    }
    if (!CDirect3D::CurrentDriver()) {
        newFlags &= ~kScreen3D;
    }
    CMSWindowBase::Open(width, height, format, newFlags, DXWindowProc, DXDispatch, className);
    SetWindowLongA(window, kScreenWord, reinterpret_cast<LONG_PTR>(this));
    OpenKeyboard(flags);
    OpenMouse(flags);
    g_MouseClip = CRect(0, 0, width - 1, height - 1);
    // The screen before this one may have been larger.
    g_MouseX = std::min(g_MouseX, g_MouseClip.right);
    g_MouseY = std::min(g_MouseY, g_MouseClip.bottom);

    if (IsFullscreen()) {
        CreateFullscreenSurfaces(width, height, format);
    } else {
        CreateWindowedSurfaces(width, height);
    }
    g_BackBuffer.Initialize(g_BackSurface);
    if (flags & kScreen3D) {
        CreateZBuffer(width, height, zFormat);
        CreateD3DDevice();
        CreateViewport(width, height);
    }
    if (!IsFullscreen()) {
        CreateClipper();
    }
    opening = false;
    Clear(CColor(), false);
}

// What Direct3D needs of the surfaces that it draws into.
uint32_t CDirectDrawWindow::DeviceCaps() const {
    return flags & kScreen3D ? DDSCAPS_3DDEVICE | CDirect3D::CurrentDriver()->MemoryCaps() : 0;
}

void CDirectDrawWindow::CreateFullscreenSurfaces(int width, int height, const CPixelFormat& format) {
    constexpr const char* context = "CDirectDrawWindow::Open";
    CheckDirectDraw(g_DirectDraw->SetCooperativeLevel(window, DDSCL_FULLSCREEN | DDSCL_ALLOWREBOOT | DDSCL_EXCLUSIVE),
                    context);
    CheckDirectDraw(
        g_DirectDraw->SetDisplayMode(static_cast<DWORD>(width), static_cast<DWORD>(height), format.bitsPerPixel, 0, 0),
        context);

    DDSURFACEDESC2 chain = SurfaceWith(DDSCAPS_PRIMARYSURFACE | DDSCAPS_FLIP | DDSCAPS_COMPLEX | DeviceCaps());
    chain.dwFlags |= DDSD_BACKBUFFERCOUNT;
    const bool is2D = !(flags & kScreen3D);
    chain.dwBackBufferCount = is2D ? 2 : 1;
    HRESULT result = Create(chain, g_PrimarySurface);
    if (FAILED(result) && is2D) {
        chain.dwBackBufferCount = 1;
        result = Create(chain, g_PrimarySurface);
    }
    if (FAILED(result) && is2D) {
        // No flipping at all: a back buffer of its own, copied to the screen.
        flags |= kScreenOffscreen;
        result = Create(SurfaceWith(DDSCAPS_PRIMARYSURFACE), g_PrimarySurface);
    }
    CheckDirectDraw(result, context);

    if (flags & kScreenOffscreen) {
        CheckDirectDraw(Create(SurfaceWith(DDSCAPS_OFFSCREENPLAIN | DeviceCaps(), width, height), g_BackSurface),
                        context);
    } else {
        DDSCAPS2 back{DDSCAPS_BACKBUFFER, 0};
        CheckDirectDraw(g_PrimarySurface->GetAttachedSurface(&back, &g_BackSurface), context);
    }
}

void CDirectDrawWindow::CreateWindowedSurfaces(int width, int height) {
    constexpr const char* context = "CDirectDrawWindow::Open";
    CheckDirectDraw(g_DirectDraw->SetCooperativeLevel(window, DDSCL_NORMAL), context);
    CheckDirectDraw(Create(SurfaceWith(DDSCAPS_PRIMARYSURFACE | DeviceCaps()), g_PrimarySurface), context);
    CheckDirectDraw(Create(SurfaceWith(DDSCAPS_OFFSCREENPLAIN | DeviceCaps(), width, height), g_BackSurface), context);
}

void CDirectDrawWindow::CreateZBuffer(int width, int height, const CPixelFormat& zFormat) {
    constexpr const char* context = "CDirectDrawWindow::CreateZBuffer";
    const Direct3DDeviceInfo* device = CDirect3D::CurrentDriver();
    if (!device || !zFormat.Has(kPixelDepth | kPixelStencil) ||
        (device->Caps().dpcTriCaps.dwRasterCaps & D3DPRASTERCAPS_ZBUFFERLESSHSR)) {
        return;
    }
    DDSURFACEDESC2 description = SurfaceWith(DDSCAPS_ZBUFFER | device->MemoryCaps(), width, height);
    description.dwFlags |= DDSD_PIXELFORMAT;
    description.ddpfPixelFormat = PixelFormatToDD(zFormat);
    CheckDirectDraw(Create(description, g_ZSurface), context);
    CheckDirectDraw(g_BackSurface->AddAttachedSurface(g_ZSurface), context);
    g_ZBuffer.Initialize(g_ZSurface);
}

void CDirectDrawWindow::CreateD3DDevice() {
    CheckDirectDraw(g_Direct3D->CreateDevice(CDirect3D::CurrentDriver()->guid, g_BackSurface, &g_D3DDevice, nullptr),
                    "CDirectDrawWindow::CreateD3DDevice");
    g_TextureFormats.clear();
    g_D3DDevice->EnumTextureFormats(EnumTextureFormatCallback, nullptr);
}

void CDirectDrawWindow::CreateViewport(int width, int height) {
    constexpr const char* context = "CDirectDrawWindow::CreateViewport";
    SetViewportArea(0, 0, width, height);
    CheckDirectDraw(g_Direct3D->CreateViewport(&g_Viewport, nullptr), context);
    CheckDirectDraw(g_D3DDevice->AddViewport(g_Viewport), context);
    CheckDirectDraw(g_D3DDevice->SetCurrentViewport(g_Viewport), context);
    CheckDirectDraw(g_Viewport->SetViewport2(&g_ViewportData), context);
}

void CDirectDrawWindow::CreateClipper() {
    constexpr const char* context = "CDirectDrawWindow::Open";
    IDirectDrawClipper* created = nullptr;
    CheckDirectDraw(DirectDrawCreateClipper(0, &created, nullptr), context);
    const InterfacePtr<IDirectDrawClipper> clipper(created);
    CheckDirectDraw(clipper->SetHWnd(0, window), context);
    CheckDirectDraw(g_PrimarySurface->SetClipper(clipper.get()), context);
}

// ---- Frames ----

HRESULT CDirectDrawWindow::Present() {
    if (!IsFullscreen()) {
        return g_PrimarySurface->Blt(&clientRect, g_BackSurface, nullptr, DDBLT_WAIT, nullptr);
    }
    if (flags & kScreenOffscreen) {
        return g_PrimarySurface->Blt(nullptr, g_BackSurface, nullptr, DDBLT_WAIT, nullptr);
    }
    return g_PrimarySurface->Flip(nullptr, DDFLIP_WAIT);
}

void CDirectDrawWindow::Flip() {
    if (minimised || !g_PrimarySurface || !g_BackSurface) {
        return;
    }
    HRESULT result = Present();
    if (result == DDERR_SURFACELOST) {
        RestoreSurfaces();
        result = Present();
    }
    // Surfaces that stay lost belong to another program for now: IsReady says when they are back.
    if (FAILED(result) && result != DDERR_SURFACELOST) {
        RaiseDirectDrawError("CDirectDrawWindow::Flip", result);
    }
}

void CDirectDrawWindow::Clear(CColor colour, bool zOnly) {
    if (!g_Viewport) {
        g_BackBuffer.Clear(colour);
        return;
    }
    const DWORD clear = (zOnly ? 0 : D3DCLEAR_TARGET) | (g_ZSurface ? D3DCLEAR_ZBUFFER : 0);
    if (!clear) {
        return;
    }
    const D3DVIEWPORT2& view = g_ViewportData;
    // One pixel beyond the edge; the viewport clips it.
    D3DRECT area{static_cast<LONG>(view.dwX), static_cast<LONG>(view.dwY),
                 static_cast<LONG>(view.dwX + view.dwWidth + 1), static_cast<LONG>(view.dwY + view.dwHeight + 1)};
    CheckDirectDraw(g_Viewport->Clear2(1, &area, clear, colour.value, 1.0f, 0), "CDirectDrawWindow::Clear");
}

bool CDirectDrawWindow::IsReady() const {
    return active && g_DirectDraw && g_DirectDraw->TestCooperativeLevel() == DD_OK;
}

void CDirectDrawWindow::RestoreSurfaces() {
    if (g_DirectDraw) {
        g_DirectDraw->RestoreAllSurfaces();
    }
}

void CDirectDrawWindow::ReleaseSurfaces() {
    g_BackBuffer.Release();
    g_ZBuffer.Release();
    ReleaseInterface(g_BackSurface);
    ReleaseInterface(g_ZSurface);
    ReleaseInterface(g_PrimarySurface);
}
