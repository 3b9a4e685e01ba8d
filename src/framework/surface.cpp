#include "framework/surface.h"

#include <algorithm>
#include <bit>

#include "framework/dd_format.h"
#include "framework/directx.h"
#include "framework/dx_errors.h"
#include "framework/interface_ptr.h"
#include "imaging/image_ops.h"

uint32_t g_DefaultSurfaceFlags = kSurfaceSystemMemory;

namespace {

bool IsBlockCompressed(const CPixelFormat& format) {
    const int code = format.GetCode();
    return code >= kFormatDxt1 && code <= kFormatDxt5;
}

// Block-compressed surfaces have no rows of pixels: their linear size stands for the pitch.
int PitchOf(const DDSURFACEDESC2& description, const CPixelFormat& format) {
    const bool isLinear = (description.dwFlags & DDSD_LINEARSIZE) != 0 || format.BytesPerPixel() == 0;
    return isLinear ? static_cast<int>(description.dwLinearSize) : description.lPitch / format.BytesPerPixel();
}

uint32_t PaletteCaps(uint32_t count) {
    switch (count) {
        case 2:
            return DDPCAPS_1BIT;
        case 4:
            return DDPCAPS_2BIT;
        case 16:
            return DDPCAPS_4BIT;
        case 256:
            return DDPCAPS_8BIT | DDPCAPS_ALLOW256;
        default:
            RaiseDirectDrawError("CDirectDrawPalette::Initialize", static_cast<HRESULT>(count));
    }
}

// Where the surface lives, when its creator wants it to be in a certain place or leaves it to the 3D device.
DDSCAPS2 MemoryCaps(uint32_t flags) {
    if (flags & kSurfaceManaged) {
        return {DDSCAPS_TEXTURE, DDSCAPS2_TEXTUREMANAGE};
    }
    if (flags & kSurfaceLocalVideoMemory) {
        return {DDSCAPS_VIDEOMEMORY | DDSCAPS_LOCALVIDMEM, 0};
    }
    if (flags & kSurfaceNonLocalVideoMemory) {
        return {DDSCAPS_VIDEOMEMORY | DDSCAPS_NONLOCALVIDMEM, 0};
    }
    const Direct3DDeviceInfo* device = CDirect3D::CurrentDriver();
    if ((flags & kSurfaceSystemMemory) || !(flags & kSurfaceTexture) || !device) {
        return {DDSCAPS_SYSTEMMEMORY, 0};
    }
    if (device->Caps().dwDevCaps & D3DDEVCAPS_TEXTURENONLOCALVIDMEM) {
        return {DDSCAPS_VIDEOMEMORY | DDSCAPS_NONLOCALVIDMEM, 0};
    }
    if (device->Caps().dwDevCaps & D3DDEVCAPS_TEXTUREVIDEOMEMORY) {
        return {DDSCAPS_VIDEOMEMORY | DDSCAPS_LOCALVIDMEM, 0};
    }
    return {DDSCAPS_SYSTEMMEMORY, 0};
}

DDSURFACEDESC2 DescribeNewSurface(uint32_t width, uint32_t height, const CPixelFormat& format, uint32_t flags,
                                  int levelCount) {
    const bool isTexture = (flags & kSurfaceTexture) != 0;
    DDSURFACEDESC2 description{};
    description.dwSize = sizeof(description);
    description.dwFlags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_PIXELFORMAT;
    description.dwWidth = width;
    description.dwHeight = height;
    description.dwMipMapCount = static_cast<uint32_t>(levelCount);
    description.ddpfPixelFormat = PixelFormatToDD(format);
    description.dwTextureStage = (flags & kSurfaceTextureStage) >> 8;
    description.ddsCaps = MemoryCaps(flags);
    if (isTexture || IsBlockCompressed(format)) {
        description.dwFlags |= DDSD_MIPMAPCOUNT | DDSD_TEXTURESTAGE;
        description.ddsCaps.dwCaps |= DDSCAPS_MIPMAP | DDSCAPS_TEXTURE | DDSCAPS_COMPLEX;
        if (!IsBlockCompressed(format)) {
            description.ddsCaps.dwCaps |= DDSCAPS_ALLOCONLOAD;
        }
    } else {
        description.ddsCaps.dwCaps |= DDSCAPS_OFFSCREENPLAIN;
    }
    if ((flags & kSurfaceZBuffer) || format.Has(kPixelDepth)) {
        description.ddsCaps.dwCaps |= DDSCAPS_ZBUFFER;
    }
    if (isTexture) {
        description.ddsCaps.dwCaps2 |= (flags & kSurfaceStaticHint ? DDSCAPS2_HINTSTATIC : 0) |
                                       (flags & kSurfaceDynamicHint ? DDSCAPS2_HINTDYNAMIC : 0) |
                                       (flags & kSurfaceZBuffer ? DDSCAPS2_OPAQUE : 0);
    }
    return description;
}

DDSURFACEDESC2 DescriptionOf(IDirectDrawSurface4& surface) {
    DDSURFACEDESC2 description{};
    description.dwSize = sizeof(description);
    description.dwFlags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_PITCH | DDSD_PIXELFORMAT;
    CheckDirectDraw(surface.GetSurfaceDesc(&description), "CDirectDrawSurface::Initialize");
    return description;
}

}  // namespace

// ---- The palette ----

CDirectDrawPalette::~CDirectDrawPalette() {
    Release();
}

void CDirectDrawPalette::Initialize(uint32_t count) {
    Release();
    Describe(static_cast<int>(count), 1, CPixelFormat().SetFromCode(kFormatX8B8G8R8), 0, 0, 1);
    entries.assign(count, {});
    pixels = reinterpret_cast<uint8_t*>(entries.data());
    if (count == 0) {
        return;
    }
    CheckDirectDraw(g_DirectDraw->CreatePalette(PaletteCaps(count), entries.data(), &palette, nullptr),
                    "CDirectDrawPalette::Initialize");
}

void CDirectDrawPalette::Release() {
    ReleaseInterface(palette);
    entries.clear();
    pixels = nullptr;
    pitch = 0;
    flags = 0;
}

void CDirectDrawPalette::Unlock() {
    if (palette) {
        palette->SetEntries(0, 0, static_cast<uint32_t>(entries.size()), entries.data());
    }
}

// ---- Creation ----

CDirectDrawSurface::~CDirectDrawSurface() {
    Release();
}

void CDirectDrawSurface::Initialize(uint32_t newWidth, uint32_t newHeight, const CPixelFormat& newFormat,
                                    uint32_t newFlags) {
    Release();
    if (!g_DirectDraw) {
        return;
    }
    const bool isTexture = (newFlags & kSurfaceTexture) != 0;
    const int levels = isTexture && (newFlags & kSurfaceMipChain) ? std::bit_width(std::min(newWidth, newHeight)) : 1;
    DDSURFACEDESC2 wanted = DescribeNewSurface(newWidth, newHeight, newFormat, newFlags, levels);
    CheckDirectDraw(g_DirectDraw->CreateSurface(&wanted, &surface, nullptr), "CDirectDrawSurface::Initialize");
    flags = kImageOwnsPixels;

    if (isTexture) {
        HRESULT result;
        texture = QueryInterfaceOf<IDirect3DTexture2>(*surface, IID_IDirect3DTexture2, result).release();
        CheckDirectDraw(result, "CDirectDrawSurface::Initialize");
        // A surface that gets its memory with the first load gets it now.
        if (!IsBlockCompressed(newFormat)) {
            texture->Load(texture);
        }
    }

    const DDSURFACEDESC2 description = DescriptionOf(*surface);
    Describe(static_cast<int>(description.dwWidth), static_cast<int>(description.dwHeight),
             PixelFormatFromDD(description.ddpfPixelFormat), PitchOf(description, newFormat),
             (newFlags & 0x0FFFFFFF) | kImageOwnsPixels, levels);
    if (newFormat.Has(kPixelPaletted)) {
        palette.Initialize(1u << newFormat.bitsPerPixel);
        surface->SetPalette(palette.Interface());
    }
    if (isTexture) {
        DDSURFACEDESC2 locked{};
        locked.dwSize = sizeof(locked);
        const HRESULT result = surface->Lock(nullptr, &locked, DDLOCK_WAIT, nullptr);
        if (result == E_NOTIMPL) {
            flags |= kSurfaceLockByCopy;
        } else if (SUCCEEDED(result)) {
            surface->Unlock(nullptr);
        }
    }
}

void CDirectDrawSurface::Initialize(IDirectDrawSurface4* existing) {
    Release();
    surface = existing;
    const DDSURFACEDESC2 description = DescriptionOf(*surface);
    const CPixelFormat itsFormat = PixelFormatFromDD(description.ddpfPixelFormat);
    Describe(static_cast<int>(description.dwWidth), static_cast<int>(description.dwHeight), itsFormat,
             PitchOf(description, itsFormat), 0, 1);
}

void CDirectDrawSurface::Release() noexcept {
    if (lockedSurface || systemCopy) {
        FinishLock();
    }
    if (flags & kImageOwnsPixels) {
        ReleaseInterface(texture);
        palette.Release();
        ReleaseInterface(surface);
    }
    surface = nullptr;
    texture = nullptr;
    pixels = nullptr;
    pitch = 0;
    flags = 0;
}

// ---- Locking ----

// Every level holds the next one, so none needs a reference of its own.
IDirectDrawSurface4* CDirectDrawSurface::LevelSurface(int level) const {
    IDirectDrawSurface4* found = surface;
    for (int i = 0; i < level && (flags & kSurfaceTexture); ++i) {
        DDSCAPS2 caps{DDSCAPS_TEXTURE | DDSCAPS_MIPMAP, 0};
        IDirectDrawSurface4* next = nullptr;
        if (FAILED(found->GetAttachedSurface(&caps, &next))) {
            break;
        }
        next->Release();
        found = next;
    }
    return found;
}

void CDirectDrawSurface::Lock(int level) {
    constexpr const char* context = "CDirectDrawSurface::Lock";
    IDirectDrawSurface4* target;
    if (flags & kSurfaceLockByCopy) {
        DDSURFACEDESC2 wanted{};
        wanted.dwSize = sizeof(wanted);
        wanted.dwFlags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_PIXELFORMAT;
        wanted.dwWidth = static_cast<uint32_t>(std::max(width >> level, 1));
        wanted.dwHeight = static_cast<uint32_t>(std::max(height >> level, 1));
        wanted.ddpfPixelFormat = PixelFormatToDD(format);
        wanted.ddsCaps.dwCaps = DDSCAPS_SYSTEMMEMORY | DDSCAPS_TEXTURE;
        ReleaseInterface(systemCopy);
        CheckDirectDraw(g_DirectDraw->CreateSurface(&wanted, &systemCopy, nullptr), context);
        target = systemCopy;
    } else {
        target = LevelSurface(level);
    }
    DDSURFACEDESC2 description{};
    description.dwSize = sizeof(description);
    CheckDirectDraw(target->Lock(nullptr, &description, DDLOCK_WAIT, nullptr), context);

    lockedSurface = target;
    lockedLevel = level;
    savedWidth = width;
    savedHeight = height;
    pixels = static_cast<uint8_t*>(description.lpSurface);
    if (!(description.dwFlags & DDSD_LINEARSIZE)) {
        width = static_cast<int>(description.dwWidth);
        height = static_cast<int>(description.dwHeight);
    }
    pitch = PitchOf(description, format);
}

void CDirectDrawSurface::Unlock() {
    CheckDirectDraw(FinishLock(), "CDirectDrawSurface::Unlock");
}

HRESULT CDirectDrawSurface::FinishLock() noexcept {
    if (!lockedSurface) {
        ReleaseInterface(systemCopy);
        return DDERR_NOTLOCKED;
    }
    const HRESULT result = lockedSurface->Unlock(nullptr);
    if (systemCopy) {
        const auto source = QueryInterfaceOf<IDirect3DTexture2>(*systemCopy, IID_IDirect3DTexture2);
        const auto target = QueryInterfaceOf<IDirect3DTexture2>(*LevelSurface(lockedLevel), IID_IDirect3DTexture2);
        if (SUCCEEDED(result) && source && target) {
            target->Load(source.get());
        }
        ReleaseInterface(systemCopy);
    }
    lockedSurface = nullptr;
    width = savedWidth;
    height = savedHeight;
    return result;
}

// ---- Drawing by the platform ----

HDC CDirectDrawSurface::GetDC() {
    HDC dc = nullptr;
    CheckDirectDraw(surface->GetDC(&dc), "CDirectDrawSurface::GetDC");
    return dc;
}

int CDirectDrawSurface::ReleaseDC(HDC dc) {
    CheckDirectDraw(surface->ReleaseDC(dc), "CDirectDrawSurface::ReleaseDC");
    return 0;
}

void CDirectDrawSurface::Clear(const CColor& colour) {
    if (IsLocked()) {
        ClearImage(*this, colour.value);
        return;
    }
    DDBLTFX effects{};
    effects.dwSize = sizeof(effects);
    effects.dwFillColor = format.PackColor(colour.value);
    CheckDirectDraw(surface->Blt(nullptr, nullptr, nullptr, DDBLT_COLORFILL | DDBLT_WAIT, &effects), "Clear");
}
