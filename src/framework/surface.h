// Images whose pixels live in a DirectDraw surface: the screen, textures, work surfaces.
#pragma once

#include <cstdint>
#include <vector>

#include "base/color.h"
#include "imaging/image.h"
#include "platform/d3d.h"
#include "platform/ddraw.h"

// How a surface is made, in the low bits of its image flags.
enum SurfaceFlags : uint32_t {
    kSurfaceTexture = 0x1,
    kSurfaceSystemMemory = 0x2,
    kSurfaceLocalVideoMemory = 0x4,
    kSurfaceNonLocalVideoMemory = 0x8,
    kSurfaceManaged = 0x10,
    kSurfaceStaticHint = 0x20,
    kSurfaceDynamicHint = 0x40,
    kSurfaceZBuffer = 0x80,         // for a texture also: opaque
    kSurfaceTextureStage = 0x700,   // the stage's number
    kSurfaceMipChain = 0x100000,    // with kSurfaceTexture: all levels
    kSurfaceLockByCopy = 0x1000000  // found out at creation: the texture itself cannot be locked
};

// What a surface gets whose creator names no kind of memory.
extern uint32_t g_DefaultSurfaceFlags;

// The palette of a paletted surface: an image of one row, an entry a pixel.
class CDirectDrawPalette : public CImageBase {
public:
    CDirectDrawPalette() = default;
    CDirectDrawPalette(const CDirectDrawPalette&) = delete;
    CDirectDrawPalette& operator=(const CDirectDrawPalette&) = delete;
    ~CDirectDrawPalette() override;

    // 2, 4, 16 or 256 entries; 0 leaves it without a DirectDraw palette.
    void Initialize(uint32_t count);
    void Release();

    void Lock(int) override {}
    void Unlock() override;  // shows the entries

    IDirectDrawPalette* Interface() const { return palette; }

private:
    std::vector<PALETTEENTRY> entries;
    IDirectDrawPalette* palette = nullptr;
};

class CDirectDrawSurface : public CImageBase {
public:
    CDirectDrawSurface() = default;
    CDirectDrawSurface(const CDirectDrawSurface&) = delete;
    CDirectDrawSurface& operator=(const CDirectDrawSurface&) = delete;
    ~CDirectDrawSurface() override;

    // Creates a surface. Before a driver is selected it does nothing and the image stays empty.
    void Initialize(uint32_t width, uint32_t height, const CPixelFormat& format, uint32_t flags);
    // Shows a surface that stays its owner's.
    void Initialize(IDirectDrawSurface4* existing);
    // Never throws, and unlocks first when needed.
    void Release() noexcept;

    void Lock(int level) override;
    void Unlock() override;

    HDC GetDC();
    int ReleaseDC(HDC dc);

    void Clear(const CColor& colour);

    IDirectDrawSurface4* Surface() const { return surface; }
    IDirect3DTexture2* Texture() const { return texture; }  // null unless it is a texture
    CDirectDrawPalette& Palette() { return palette; }

private:
    IDirectDrawSurface4* LevelSurface(int level) const;
    HRESULT FinishLock() noexcept;

    IDirectDrawSurface4* surface = nullptr;        // of a mip chain, the top level
    IDirectDrawSurface4* systemCopy = nullptr;     // while a lock goes through a copy
    IDirectDrawSurface4* lockedSurface = nullptr;  // the level or its copy
    int savedWidth = 0;
    int savedHeight = 0;
    int lockedLevel = 0;
    CDirectDrawPalette palette;
    IDirect3DTexture2* texture = nullptr;
};
