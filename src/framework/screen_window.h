// The screen: a window with the surfaces that every frame is drawn into and shown from.
#pragma once

#include "base/color.h"
#include "base/rect.h"
#include "framework/directx.h"
#include "framework/surface.h"
#include "framework/window_base.h"

// How the screen is opened.
constexpr uint32_t kScreenFullscreen = kWindowFullscreen;
constexpr uint32_t kScreen3D = 0x2;           // with a 3D device, a viewport and a z-buffer
constexpr uint32_t kScreenSharedMouse = 0x4;  // other programs keep the mouse, too
constexpr uint32_t kScreenOffscreen = 0x20;   // the back buffer is a surface of its own and is copied to the screen

extern IDirectDrawSurface4* g_PrimarySurface;
extern IDirectDrawSurface4* g_BackSurface;
extern IDirectDrawSurface4* g_ZSurface;

// Images over the two surfaces that frames are drawn into. Inline, so that they outlive the screen.
inline CDirectDrawSurface g_BackBuffer;
inline CDirectDrawSurface g_ZBuffer;

class CDirect3DViewport {
public:
    static void Viewport(const CRect& area);
    static void Release();
};

class CDirectDrawWindow : public CMSWindowBase {
public:
    CDirectDrawWindow();
    ~CDirectDrawWindow() override;

    // Any failing DirectDraw call throws. Surfaces of an earlier opening must have been released.
    void Open(int width, int height, const CPixelFormat& format, uint32_t flags, const CPixelFormat& zFormat,
              const char* className);

    // Shows the back buffer.
    void Flip();
    // With a viewport its area and the z-buffer, or the z-buffer alone; else the whole back buffer.
    void Clear(CColor colour, bool zOnly);

    void RestoreSurfaces();
    void ReleaseSurfaces();

    // The window has the focus and the display is ours: frames can be drawn.
    bool IsReady() const;
    bool IsOpening() const { return opening; }
    bool IsFullscreen() const { return (flags & kScreenFullscreen) != 0; }

private:
    uint32_t DeviceCaps() const;
    void CreateFullscreenSurfaces(int width, int height, const CPixelFormat& format);
    void CreateWindowedSurfaces(int width, int height);
    void CreateZBuffer(int width, int height, const CPixelFormat& zFormat);
    void CreateD3DDevice();
    void CreateViewport(int width, int height);
    void CreateClipper();
    HRESULT Present();

    // Both take the first such device; without one the game goes on without it.
    void OpenKeyboard(uint32_t flags);
    void OpenMouse(uint32_t flags);

    bool opening = false;
};

// The one live screen, for the window procedure, the input task and the release of the DirectX objects.
extern CDirectDrawWindow* g_ScreenWindow;
