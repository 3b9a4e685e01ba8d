// Surfaces, blits and the screen. One interface serves every version of the platform's; each version keeps its own IID.
#pragma once

#include "platform/directx_errors.h"
#include "platform/types.h"

// Description flags: which fields hold something.
constexpr DWORD DDSD_CAPS = 1;
constexpr DWORD DDSD_HEIGHT = 2;
constexpr DWORD DDSD_WIDTH = 4;
constexpr DWORD DDSD_PITCH = 8;
constexpr DWORD DDSD_BACKBUFFERCOUNT = 0x20;
constexpr DWORD DDSD_LPSURFACE = 0x800;
constexpr DWORD DDSD_PIXELFORMAT = 0x1000;
constexpr DWORD DDSD_MIPMAPCOUNT = 0x20000;
constexpr DWORD DDSD_LINEARSIZE = 0x80000;
constexpr DWORD DDSD_TEXTURESTAGE = 0x100000;

constexpr DWORD DDPF_ALPHAPIXELS = 1;
constexpr DWORD DDPF_ALPHA = 2;
constexpr DWORD DDPF_FOURCC = 4;
constexpr DWORD DDPF_PALETTEINDEXED4 = 8;
constexpr DWORD DDPF_PALETTEINDEXEDTO8 = 0x10;
constexpr DWORD DDPF_PALETTEINDEXED8 = 0x20;
constexpr DWORD DDPF_RGB = 0x40;
constexpr DWORD DDPF_ZBUFFER = 0x400;
constexpr DWORD DDPF_PALETTEINDEXED1 = 0x800;
constexpr DWORD DDPF_PALETTEINDEXED2 = 0x1000;
constexpr DWORD DDPF_ZPIXELS = 0x2000;
constexpr DWORD DDPF_STENCILBUFFER = 0x4000;
constexpr DWORD DDPF_LUMINANCE = 0x20000;
constexpr DWORD DDPF_BUMPLUMINANCE = 0x40000;
constexpr DWORD DDPF_BUMPDUDV = 0x80000;

constexpr DWORD DDSCAPS_BACKBUFFER = 4;
constexpr DWORD DDSCAPS_COMPLEX = 8;
constexpr DWORD DDSCAPS_FLIP = 0x10;
constexpr DWORD DDSCAPS_OFFSCREENPLAIN = 0x40;
constexpr DWORD DDSCAPS_PRIMARYSURFACE = 0x200;
constexpr DWORD DDSCAPS_SYSTEMMEMORY = 0x800;
constexpr DWORD DDSCAPS_TEXTURE = 0x1000;
constexpr DWORD DDSCAPS_3DDEVICE = 0x2000;
constexpr DWORD DDSCAPS_VIDEOMEMORY = 0x4000;
constexpr DWORD DDSCAPS_ZBUFFER = 0x20000;
constexpr DWORD DDSCAPS_MIPMAP = 0x400000;
constexpr DWORD DDSCAPS_ALLOCONLOAD = 0x4000000;
constexpr DWORD DDSCAPS_LOCALVIDMEM = 0x10000000;
constexpr DWORD DDSCAPS_NONLOCALVIDMEM = 0x20000000;

constexpr DWORD DDSCAPS2_HINTDYNAMIC = 4;
constexpr DWORD DDSCAPS2_HINTSTATIC = 8;
constexpr DWORD DDSCAPS2_TEXTUREMANAGE = 0x10;
constexpr DWORD DDSCAPS2_OPAQUE = 0x80;

constexpr DWORD DDCAPS2_CANRENDERWINDOWED = 0x80000;

constexpr DWORD DDSCL_FULLSCREEN = 1;
constexpr DWORD DDSCL_ALLOWREBOOT = 2;
constexpr DWORD DDSCL_NORMAL = 8;
constexpr DWORD DDSCL_EXCLUSIVE = 0x10;

constexpr DWORD DDLOCK_WAIT = 1;
constexpr DWORD DDLOCK_NOSYSLOCK = 0x800;
constexpr DWORD DDBLT_COLORFILL = 0x400;
constexpr DWORD DDBLT_WAIT = 0x1000000;
constexpr DWORD DDBLTFAST_WAIT = 0x10;
constexpr DWORD DDFLIP_WAIT = 1;
constexpr DWORD DDWAITVB_BLOCKBEGIN = 1;

constexpr DWORD DDPCAPS_4BIT = 0x1;
constexpr DWORD DDPCAPS_8BIT = 0x4;
constexpr DWORD DDPCAPS_ALLOW256 = 0x40;
constexpr DWORD DDPCAPS_1BIT = 0x100;
constexpr DWORD DDPCAPS_2BIT = 0x200;

constexpr DWORD DDEDM_REFRESHRATES = 1;
constexpr DWORD DDEDM_STANDARDVGAMODES = 2;
constexpr DWORD DDENUMEX_ATTACHEDSECONDARYDEVICES = 1;
constexpr DWORD DDENUMEX_DETACHEDSECONDARYDEVICES = 2;
constexpr DWORD DDENUMEX_NONDISPLAYDEVICES = 4;
constexpr BOOL DDENUMRET_CANCEL = 0;
constexpr BOOL DDENUMRET_OK = 1;

// The kinds of formats share their words; the version probe and the format conversion rely on which.
struct DDPIXELFORMAT {
    DWORD dwSize;
    DWORD dwFlags;
    DWORD dwFourCC;
    union {
        DWORD dwRGBBitCount;
        DWORD dwZBufferBitDepth;
        DWORD dwLuminanceBitCount;
        DWORD dwAlphaBitDepth;
    };
    union {
        DWORD dwRBitMask;
        DWORD dwStencilBitDepth;
        DWORD dwLuminanceBitMask;
    };
    union {
        DWORD dwGBitMask;
        DWORD dwZBitMask;
    };
    union {
        DWORD dwBBitMask;
        DWORD dwStencilBitMask;
    };
    DWORD dwRGBAlphaBitMask;
};

struct DDSCAPS2 {
    DWORD dwCaps;
    DWORD dwCaps2;
};
using DDSCAPS = DDSCAPS2;

struct DDSURFACEDESC2 {
    DWORD dwSize;
    DWORD dwFlags;
    DWORD dwHeight;
    DWORD dwWidth;
    union {
        LONG lPitch;  // bytes from row to row
        DWORD dwLinearSize;
    };
    DWORD dwBackBufferCount;
    DWORD dwMipMapCount;
    void* lpSurface;
    DDPIXELFORMAT ddpfPixelFormat;
    DDSCAPS2 ddsCaps;
    DWORD dwTextureStage;
};
using DDSURFACEDESC = DDSURFACEDESC2;

struct DDBLTFX {
    DWORD dwSize;
    DWORD dwFillColor;
};

struct DDCAPS {
    DWORD dwSize;
    DWORD dwCaps;
    DWORD dwCaps2;
};

struct PALETTEENTRY {
    BYTE peRed;
    BYTE peGreen;
    BYTE peBlue;
    BYTE peFlags;
};

extern const IID IID_IDirectDraw;
extern const IID IID_IDirectDraw2;
extern const IID IID_IDirectDraw4;
extern const IID IID_IDirectDraw7;
extern const IID IID_IDirectDrawSurface;
extern const IID IID_IDirectDrawSurface2;
extern const IID IID_IDirectDrawSurface3;
extern const IID IID_IDirectDrawSurface4;

struct IDirectDraw;

struct IDirectDrawClipper : IUnknown {
    virtual HRESULT SetHWnd(DWORD flags, HWND window) = 0;

protected:
    ~IDirectDrawClipper() = default;
};

struct IDirectDrawPalette : IUnknown {
    virtual HRESULT SetEntries(DWORD flags, DWORD first, DWORD count, PALETTEENTRY* entries) = 0;

protected:
    ~IDirectDrawPalette() = default;
};

struct IDirectDrawSurface : IUnknown {
    virtual HRESULT AddAttachedSurface(IDirectDrawSurface* surface) = 0;
    // A null rectangle is the whole surface. Sizes may differ: the nearest source pixel is taken.
    virtual HRESULT Blt(RECT* target, IDirectDrawSurface* source, RECT* sourceRect, DWORD flags, DDBLTFX* effects) = 0;
    virtual HRESULT BltFast(DWORD x, DWORD y, IDirectDrawSurface* source, RECT* sourceRect, DWORD flags) = 0;
    // Shows the back buffer, which keeps its picture.
    virtual HRESULT Flip(IDirectDrawSurface* target, DWORD flags) = 0;
    virtual HRESULT GetAttachedSurface(DDSCAPS2* caps, IDirectDrawSurface** surface) = 0;
    virtual HRESULT GetDC(HDC* dc) = 0;
    virtual HRESULT GetDDInterface(void** directDraw) = 0;
    virtual HRESULT GetSurfaceDesc(DDSURFACEDESC2* description) = 0;
    virtual HRESULT Lock(RECT* rect, DDSURFACEDESC2* description, DWORD flags, HANDLE event) = 0;
    virtual HRESULT ReleaseDC(HDC dc) = 0;
    virtual HRESULT SetClipper(IDirectDrawClipper* clipper) = 0;
    virtual HRESULT SetPalette(IDirectDrawPalette* palette) = 0;
    virtual HRESULT Unlock(void* rect) = 0;

protected:
    ~IDirectDrawSurface() = default;
};
using IDirectDrawSurface2 = IDirectDrawSurface;
using IDirectDrawSurface3 = IDirectDrawSurface;
using IDirectDrawSurface4 = IDirectDrawSurface;

using LPDDENUMMODESCALLBACK2 = HRESULT (*)(DDSURFACEDESC2* mode, void* context);

struct IDirectDraw : IUnknown {
    virtual HRESULT CreatePalette(DWORD caps, PALETTEENTRY* entries, IDirectDrawPalette** palette, IUnknown* outer) = 0;
    virtual HRESULT CreateSurface(DDSURFACEDESC2* description, IDirectDrawSurface** surface, IUnknown* outer) = 0;
    virtual HRESULT EnumDisplayModes(DWORD flags, DDSURFACEDESC2* filter, void* context,
                                     LPDDENUMMODESCALLBACK2 callback) = 0;
    virtual HRESULT FlipToGDISurface() = 0;
    virtual HRESULT GetCaps(DDCAPS* driver, DDCAPS* emulation) = 0;
    virtual HRESULT RestoreAllSurfaces() = 0;
    virtual HRESULT SetCooperativeLevel(HWND window, DWORD flags) = 0;
    virtual HRESULT SetDisplayMode(DWORD width, DWORD height, DWORD bits, DWORD refreshRate, DWORD flags) = 0;
    virtual HRESULT TestCooperativeLevel() = 0;
    virtual HRESULT WaitForVerticalBlank(DWORD flags, HANDLE event) = 0;

protected:
    ~IDirectDraw() = default;
};
using IDirectDraw2 = IDirectDraw;
using IDirectDraw4 = IDirectDraw;

using LPDDENUMCALLBACKA = BOOL (*)(GUID* guid, const char* description, const char* name, void* context);
using LPDDENUMCALLBACKEXA = BOOL (*)(GUID* guid, const char* description, const char* name, void* context,
                                     void* monitor);

HRESULT DirectDrawCreate(GUID* driver, IDirectDraw** directDraw, IUnknown* outer);
HRESULT DirectDrawCreateClipper(DWORD flags, IDirectDrawClipper** clipper, IUnknown* outer);
HRESULT DirectDrawEnumerateA(LPDDENUMCALLBACKA callback, void* context);
HRESULT DirectDrawEnumerateExA(LPDDENUMCALLBACKEXA callback, void* context, DWORD flags);
