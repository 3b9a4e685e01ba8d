// A block of pixels with its format: the screen, its back buffer, the z-buffer, textures with their smaller levels.
#pragma once

#include <cstddef>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/d3d.h"
#include "platform/device3d/texels.h"
#include "platform/system/com_object.h"
#include "platform/zeroed_memory.h"

namespace plat {

class Surface;

class Texture final : public ComPart<IDirect3DTexture2> {
public:
    explicit Texture(Surface& pixels);
    HRESULT Load(IDirect3DTexture2* source) override;

    Surface& surface;
};

class Surface final : public ComObject<IDirectDrawSurface> {
public:
    // Null when the memory does not suffice. The surface keeps its DirectDraw object alive.
    static Surface* Create(IDirectDraw& directDraw, int width, int height, const DDPIXELFORMAT& format,
                           const DDSCAPS2& caps);

    int Width() const { return width; }
    int Height() const { return height; }
    ptrdiff_t Pitch() const { return pitch; }
    uint8_t* Pixels() const { return pixels; }
    const DDPIXELFORMAT& Format() const { return format; }
    bool Is555() const { return format.dwGBitMask == 0x3E0; }  // else 5-6-5, when it has 16 bits
    RECT Bounds() const { return {0, 0, width, height}; }
    // The attached surface that has all these caps, or null.
    Surface* FindAttached(DWORD caps) const;
    void Attach(ComRef<Surface> surface) { attached.push_back(std::move(surface)); }
    void Fill(const RECT& area, DWORD color);
    // The pixels for the rasterizer, which may keep them until FinishDrawing.
    const Texels& GetTexels(bool wraps);
    // To be called, after FinishDrawing, by whoever changes the pixels.
    void ForgetTexels();

    HRESULT AddAttachedSurface(IDirectDrawSurface* surface) override;
    HRESULT Blt(RECT* target, IDirectDrawSurface* source, RECT* sourceRect, DWORD flags, DDBLTFX* effects) override;
    HRESULT BltFast(DWORD x, DWORD y, IDirectDrawSurface* source, RECT* sourceRect, DWORD flags) override;
    HRESULT Flip(IDirectDrawSurface* target, DWORD flags) override;
    HRESULT GetAttachedSurface(DDSCAPS2* caps, IDirectDrawSurface** surface) override;
    HRESULT GetDC(HDC* dc) override;
    HRESULT GetDDInterface(void** directDraw) override;
    HRESULT GetSurfaceDesc(DDSURFACEDESC2* description) override;
    HRESULT Lock(RECT* rect, DDSURFACEDESC2* description, DWORD flags, HANDLE event) override;
    HRESULT ReleaseDC(HDC dc) override;
    HRESULT SetClipper(IDirectDrawClipper* clipper) override;
    HRESULT SetPalette(IDirectDrawPalette* palette) override;
    HRESULT Unlock(void* rect) override;

protected:
    IUnknown* Find(const IID& iid) override;

private:
    Surface(IDirectDraw& directDraw, int width, int height, const DDPIXELFORMAT& format, const DDSCAPS2& caps);
    ~Surface() override;
    bool IsPrimary() const { return caps.dwCaps & DDSCAPS_PRIMARYSURFACE; }
    uint8_t* At(int x, int y) const { return pixels + y * pitch + x * bytesPerPixel; }
    void Copy(const RECT& target, const Surface& source, const RECT& from);
    void Stretch(const RECT& target, const Surface& source, const RECT& from);
    // After a change to the primary surface, with the display lock held; Show follows without it.
    void TakePicture() const;

    ComRef<IDirectDraw> owner;
    const int width, height, bytesPerPixel;
    const ptrdiff_t pitch;
    const DDPIXELFORMAT format;
    const DDSCAPS2 caps;
    ZeroedMemory memory;
    uint8_t* pixels = nullptr;
    std::vector<ComRef<Surface>> attached;
    ComRef<IDirectDrawClipper> clipper;
    ComRef<IDirectDrawPalette> palette;
    HDC dc = nullptr;
    std::unique_ptr<Texels> texels[2];  // with the edge repeated, and wrapped
    Texture texture{*this};
};

// One lock for everything that draws: the movie's thread and a repaint on the main thread can meet. It is never held
// while code outside the layer runs.
std::recursive_mutex& DisplayLock();

// The DirectX version that the interfaces pretend to, as the version probe counts: 0x600 unless a test says otherwise.
bool IsOffered(int directXLevel);

}  // namespace plat
