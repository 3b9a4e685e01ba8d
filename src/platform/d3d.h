// The 3D device: draws textured triangles in screen space into a surface and its attached z-buffer.
#pragma once

#include "platform/ddraw.h"

using D3DCOLOR = uint32_t;  // 0xAARRGGBB

constexpr DWORD D3DPT_TRIANGLELIST = 4;
constexpr DWORD D3DDP_DONOTUPDATEEXTENTS = 8;
constexpr DWORD D3DDP_DONOTLIGHT = 0x10;
constexpr DWORD D3DCLEAR_TARGET = 1;
constexpr DWORD D3DCLEAR_ZBUFFER = 2;
constexpr HRESULT D3DENUMRET_CANCEL = 0;
constexpr HRESULT D3DENUMRET_OK = 1;

// Position on the screen, 1/w, two colours and two texture pairs: 40 bytes, the one format that is drawn.
constexpr DWORD D3DFVF_XYZRHW = 4;
constexpr DWORD D3DFVF_DIFFUSE = 0x40;
constexpr DWORD D3DFVF_SPECULAR = 0x80;
constexpr DWORD D3DFVF_TEX2 = 0x200;
constexpr DWORD D3DFVF_SCREENVERTEX = D3DFVF_XYZRHW | D3DFVF_DIFFUSE | D3DFVF_SPECULAR | D3DFVF_TEX2;

constexpr DWORD D3DDEVCAPS_TEXTUREVIDEOMEMORY = 0x200;
constexpr DWORD D3DDEVCAPS_TEXTURENONLOCALVIDMEM = 0x1000;
constexpr DWORD D3DPRASTERCAPS_ZBUFFERLESSHSR = 0x8000;
constexpr DWORD DDBD_16 = 0x400;

// Render states; any other number is stored and read back.
constexpr DWORD D3DRENDERSTATE_TEXTUREPERSPECTIVE = 4;
constexpr DWORD D3DRENDERSTATE_ZENABLE = 7;
constexpr DWORD D3DRENDERSTATE_SHADEMODE = 9;
constexpr DWORD D3DRENDERSTATE_ZWRITEENABLE = 14;
constexpr DWORD D3DRENDERSTATE_ALPHATESTENABLE = 15;
constexpr DWORD D3DRENDERSTATE_SRCBLEND = 19;
constexpr DWORD D3DRENDERSTATE_DESTBLEND = 20;
constexpr DWORD D3DRENDERSTATE_CULLMODE = 22;
constexpr DWORD D3DRENDERSTATE_ZFUNC = 23;
constexpr DWORD D3DRENDERSTATE_ALPHAREF = 24;
constexpr DWORD D3DRENDERSTATE_ALPHAFUNC = 25;
constexpr DWORD D3DRENDERSTATE_ALPHABLENDENABLE = 27;
constexpr DWORD D3DRENDERSTATE_SPECULARENABLE = 29;

constexpr DWORD D3DBLEND_ZERO = 1;
constexpr DWORD D3DBLEND_ONE = 2;
constexpr DWORD D3DBLEND_SRCCOLOR = 3;
constexpr DWORD D3DBLEND_INVSRCCOLOR = 4;
constexpr DWORD D3DBLEND_SRCALPHA = 5;
constexpr DWORD D3DBLEND_INVSRCALPHA = 6;

constexpr DWORD D3DCULL_NONE = 1;
constexpr DWORD D3DCULL_CW = 2;
constexpr DWORD D3DCULL_CCW = 3;

constexpr DWORD D3DCMP_NEVER = 1;
constexpr DWORD D3DCMP_LESS = 2;
constexpr DWORD D3DCMP_EQUAL = 3;
constexpr DWORD D3DCMP_LESSEQUAL = 4;
constexpr DWORD D3DCMP_GREATER = 5;
constexpr DWORD D3DCMP_NOTEQUAL = 6;
constexpr DWORD D3DCMP_GREATEREQUAL = 7;
constexpr DWORD D3DCMP_ALWAYS = 8;

// Texture stage states and their values.
constexpr DWORD D3DTSS_COLOROP = 1;
constexpr DWORD D3DTSS_COLORARG1 = 2;
constexpr DWORD D3DTSS_COLORARG2 = 3;
constexpr DWORD D3DTSS_ALPHAOP = 4;
constexpr DWORD D3DTSS_ALPHAARG1 = 5;
constexpr DWORD D3DTSS_ALPHAARG2 = 6;
constexpr DWORD D3DTSS_ADDRESS = 12;
constexpr DWORD D3DTSS_MAGFILTER = 16;
constexpr DWORD D3DTSS_MINFILTER = 17;
constexpr DWORD D3DTSS_MIPFILTER = 18;

constexpr DWORD D3DTOP_DISABLE = 1;
constexpr DWORD D3DTOP_SELECTARG1 = 2;
constexpr DWORD D3DTOP_SELECTARG2 = 3;
constexpr DWORD D3DTOP_MODULATE = 4;
constexpr DWORD D3DTOP_MODULATE2X = 5;
constexpr DWORD D3DTA_DIFFUSE = 0;
constexpr DWORD D3DTA_CURRENT = 1;
constexpr DWORD D3DTA_TEXTURE = 2;
constexpr DWORD D3DTADDRESS_WRAP = 1;
constexpr DWORD D3DTADDRESS_MIRROR = 2;
constexpr DWORD D3DTADDRESS_CLAMP = 3;
constexpr DWORD D3DTFILTER_POINT = 1;
constexpr DWORD D3DTFILTER_LINEAR = 2;

struct D3DRECT {
    LONG x1, y1, x2, y2;
};

struct D3DVIEWPORT2 {
    DWORD dwSize;
    DWORD dwX, dwY;
    DWORD dwWidth, dwHeight;
    float dvClipX, dvClipY;
    float dvClipWidth, dvClipHeight;
    float dvMinZ, dvMaxZ;
};

struct D3DPRIMCAPS {
    DWORD dwSize;
    DWORD dwRasterCaps;
    DWORD dwAlphaCmpCaps;
};

struct D3DDEVICEDESC {
    DWORD dwSize;
    DWORD dwFlags;  // 0 = no such device
    DWORD dwDevCaps;
    D3DPRIMCAPS dpcTriCaps;
    DWORD dwDeviceZBufferBitDepth;
    DWORD dwMaxTextureWidth;
    DWORD dwMaxTextureHeight;
};

extern const IID IID_IDirect3D3;
extern const IID IID_IDirect3DTexture2;
extern const IID IID_IDirect3DNullDevice;
extern const GUID IID_IDirect3DHALDevice;

struct IDirect3DTexture2 : IUnknown {
    // Copies a texture of the same size and format.
    virtual HRESULT Load(IDirect3DTexture2* source) = 0;

protected:
    ~IDirect3DTexture2() = default;
};

struct IDirect3DViewport3 : IUnknown {
    virtual HRESULT SetViewport2(D3DVIEWPORT2* viewport) = 0;
    virtual HRESULT Clear2(DWORD count, D3DRECT* rects, DWORD flags, D3DCOLOR color, float z, DWORD stencil) = 0;

protected:
    ~IDirect3DViewport3() = default;
};

using LPD3DENUMPIXELFORMATSCALLBACK = HRESULT (*)(DDPIXELFORMAT* format, void* context);
using LPD3DENUMDEVICESCALLBACK = HRESULT (*)(GUID* guid, const char* description, const char* name,
                                             D3DDEVICEDESC* hardware, D3DDEVICEDESC* software, void* context);

struct IDirect3DDevice3 : IUnknown {
    virtual HRESULT AddViewport(IDirect3DViewport3* viewport) = 0;
    virtual HRESULT BeginScene() = 0;
    virtual HRESULT DrawPrimitive(DWORD type, DWORD vertexFormat, void* vertices, DWORD count, DWORD flags) = 0;
    virtual HRESULT EndScene() = 0;
    virtual HRESULT EnumTextureFormats(LPD3DENUMPIXELFORMATSCALLBACK callback, void* context) = 0;
    virtual HRESULT GetRenderState(DWORD state, DWORD* value) = 0;
    virtual HRESULT SetCurrentViewport(IDirect3DViewport3* viewport) = 0;
    virtual HRESULT SetRenderState(DWORD state, DWORD value) = 0;
    // Keeps no reference: a released texture must not be drawn with.
    virtual HRESULT SetTexture(DWORD stage, IDirect3DTexture2* texture) = 0;
    virtual HRESULT SetTextureStageState(DWORD stage, DWORD state, DWORD value) = 0;

protected:
    ~IDirect3DDevice3() = default;
};

struct IDirect3D3 : IUnknown {
    virtual HRESULT CreateDevice(const GUID& device, IDirectDrawSurface* target, IDirect3DDevice3** created,
                                 IUnknown* outer) = 0;
    virtual HRESULT CreateViewport(IDirect3DViewport3** viewport, IUnknown* outer) = 0;
    virtual HRESULT EnumDevices(LPD3DENUMDEVICESCALLBACK callback, void* context) = 0;
    virtual HRESULT EnumZBufferFormats(const GUID& device, LPD3DENUMPIXELFORMATSCALLBACK callback, void* context) = 0;

protected:
    ~IDirect3D3() = default;
};
