#include "platform/display/surface.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "platform/device3d/d3d_object.h"
#include "platform/display/rects.h"
#include "platform/display/screen.h"
#include "platform/system/fault.h"
#include "platform/text/gdi_dc.h"

const IID IID_IDirectDrawSurface = {0xD1B00001, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirectDrawSurface2 = {0xD1B00002, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirectDrawSurface3 = {0xDA044E00, 0x69B2, 0x11D0, {0xA1, 0xD5, 0x00, 0xAA, 0x00, 0xB8, 0xDF, 0xBB}};
const IID IID_IDirectDrawSurface4 = {0x0B2B8630, 0xAD35, 0x11D0, {0x8E, 0xA6, 0x00, 0x60, 0x97, 0x97, 0xEA, 0x5B}};
const IID IID_IDirect3DTexture2 = {0xD1B00003, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};

namespace plat {
namespace {

constexpr size_t kAlignment = 64;

bool IsEmpty(const RECT& rect) {
    return rect.left >= rect.right || rect.top >= rect.bottom;
}

bool Contains(const RECT& outer, const RECT& inner) {
    return inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right &&
           inner.bottom <= outer.bottom;
}

// The source pixel whose middle is nearest to that of target pixel `i`.
int SourceOf(int64_t i, int64_t targetSize, int64_t sourceSize) {
    return static_cast<int>((2 * i + 1) * sourceSize / (2 * targetSize));
}

template <class Pixel>
void StretchRow(uint8_t* target, const uint8_t* source, const std::vector<int>& columns) {
    auto* out = reinterpret_cast<Pixel*>(target);
    const auto* in = reinterpret_cast<const Pixel*>(source);
    for (size_t i = 0; i < columns.size(); ++i) {
        out[i] = in[columns[i]];
    }
}

}  // namespace

std::recursive_mutex& DisplayLock() {
    static std::recursive_mutex& lock = *new std::recursive_mutex;
    return lock;
}

Texture::Texture(Surface& pixels) : ComPart(pixels), surface(pixels) {}

HRESULT Texture::Load(IDirect3DTexture2* source) {
    if (HRESULT failure; Fault("IDirect3DTexture2::Load", failure)) {
        return failure;
    }
    if (source == this) {
        return D3D_OK;
    }
    const Surface& from = static_cast<Texture*>(source)->surface;
    if (from.Width() != surface.Width() || from.Height() != surface.Height() || from.Pitch() != surface.Pitch()) {
        return D3DERR_TEXTURE_LOAD_FAILED;
    }
    const std::lock_guard guard(DisplayLock());
    FinishDrawing();
    surface.ForgetTexels();
    std::memcpy(surface.Pixels(), from.Pixels(), static_cast<size_t>(from.Pitch()) * from.Height());
    return D3D_OK;
}

Surface* Surface::Create(IDirectDraw& directDraw, int width, int height, const DDPIXELFORMAT& format,
                         const DDSCAPS2& caps) {
    Surface* surface = new Surface(directDraw, width, height, format, caps);
    if (!surface->pixels) {
        surface->Release();
        return nullptr;
    }
    return surface;
}

Surface::Surface(IDirectDraw& directDraw, int w, int h, const DDPIXELFORMAT& pixelFormat, const DDSCAPS2& surfaceCaps)
    : owner(&directDraw),
      width(w),
      height(h),
      bytesPerPixel(static_cast<int>(pixelFormat.dwRGBBitCount / 8)),
      pitch(static_cast<ptrdiff_t>(w) * bytesPerPixel),
      format(pixelFormat),
      caps(surfaceCaps) {
    // One row more than asked for: pixel loops store and read a little past the last row's end.
    const size_t size = static_cast<size_t>(pitch) * (h + 1);
    size_t space = size + kAlignment;
    memory = AllocateZeroed(space);
    void* start = memory.get();
    pixels = static_cast<uint8_t*>(std::align(kAlignment, size, start, space));
}

Surface::~Surface() {
    const std::lock_guard guard(DisplayLock());
    FinishDrawing();
}

const Texels& Surface::GetTexels(bool wraps) {
    if (!texels[wraps]) {
        texels[wraps] = std::make_unique<Texels>(ReadTexels(pixels, pitch, width, height, format, wraps));
    }
    return *texels[wraps];
}

void Surface::ForgetTexels() {
    texels[0].reset();
    texels[1].reset();
}

Surface* Surface::FindAttached(DWORD wanted) const {
    const auto found = std::ranges::find_if(
        attached, [&](const ComRef<Surface>& one) { return (one->caps.dwCaps & wanted) == wanted; });
    return found == attached.end() ? nullptr : found->Get();
}

IUnknown* Surface::Find(const IID& iid) {
    const struct {
        const IID& iid;
        int level;
    } versions[] = {{IID_IDirectDrawSurface, 0x100},
                    {IID_IDirectDrawSurface2, 0x200},
                    {IID_IDirectDrawSurface3, 0x500},
                    {IID_IDirectDrawSurface4, 0x600}};
    for (const auto& version : versions) {
        if (iid == version.iid && IsOffered(version.level)) {
            return this;
        }
    }
    return iid == IID_IDirect3DTexture2 && (caps.dwCaps & DDSCAPS_TEXTURE) ? &texture : nullptr;
}

HRESULT Surface::AddAttachedSurface(IDirectDrawSurface* surface) {
    if (HRESULT failure; Fault("IDirectDrawSurface::AddAttachedSurface", failure)) {
        return failure;
    }
    auto* added = static_cast<Surface*>(surface);
    if (!added || added == this) {
        return DDERR_CANNOTATTACHSURFACE;
    }
    Attach(ComRef(added));
    return DD_OK;
}

void Surface::Fill(const RECT& area, DWORD color) {
    for (int y = area.top; y < area.bottom; ++y) {
        const int count = area.right - area.left;
        switch (bytesPerPixel) {
            case 1:
                std::memset(At(area.left, y), static_cast<int>(color), count);
                break;
            case 2:
                std::fill_n(reinterpret_cast<uint16_t*>(At(area.left, y)), count, static_cast<uint16_t>(color));
                break;
            case 4:
                std::fill_n(reinterpret_cast<uint32_t*>(At(area.left, y)), count, color);
                break;
        }
    }
}

void Surface::Copy(const RECT& target, const Surface& source, const RECT& from) {
    const int rows = target.bottom - target.top;
    const size_t bytes = static_cast<size_t>(target.right - target.left) * bytesPerPixel;
    // Within one surface, rows that move down are copied from the last.
    const bool upwards = &source == this && target.top > from.top;
    for (int i = 0; i < rows; ++i) {
        const int row = upwards ? rows - 1 - i : i;
        std::memmove(At(target.left, target.top + row), source.At(from.left, from.top + row), bytes);
    }
}

void Surface::Stretch(const RECT& target, const Surface& source, const RECT& from) {
    const RECT visible = Intersect(target, Bounds());
    std::vector<int> columns;
    for (int x = visible.left; x < visible.right; ++x) {
        columns.push_back(SourceOf(x - target.left, target.right - target.left, from.right - from.left));
    }
    for (int y = visible.top; y < visible.bottom; ++y) {
        const int sourceRow = from.top + SourceOf(y - target.top, target.bottom - target.top, from.bottom - from.top);
        const uint8_t* in = source.At(from.left, sourceRow);
        uint8_t* out = At(visible.left, y);
        if (bytesPerPixel == 1) {
            StretchRow<uint8_t>(out, in, columns);
        } else if (bytesPerPixel == 2) {
            StretchRow<uint16_t>(out, in, columns);
        } else {
            StretchRow<uint32_t>(out, in, columns);
        }
    }
}

void Surface::TakePicture() const {
    screen::Take(pixels, pitch, {width, height});
}

HRESULT Surface::Blt(RECT* target, IDirectDrawSurface* source, RECT* sourceRect, DWORD flags, DDBLTFX* effects) {
    if (HRESULT failure; Fault("IDirectDrawSurface::Blt", failure)) {
        return failure;
    }
    const RECT to = target ? *target : Bounds();
    const RECT visible = Intersect(to, Bounds());
    {
        const std::lock_guard guard(DisplayLock());
        FinishDrawing();
        ForgetTexels();
        if (flags & DDBLT_COLORFILL) {
            if (!effects) {
                return DDERR_INVALIDPARAMS;
            }
            Fill(visible, effects->dwFillColor);
        } else {
            const auto* other = static_cast<Surface*>(source);
            if (!other || other->bytesPerPixel != bytesPerPixel) {
                return other ? DDERR_UNSUPPORTEDFORMAT : DDERR_INVALIDPARAMS;
            }
            const RECT from = sourceRect ? *sourceRect : other->Bounds();
            if (IsEmpty(from) || !Contains(other->Bounds(), from)) {
                return DDERR_INVALIDRECT;
            }
            if (IsEmpty(visible)) {
                return DD_OK;
            }
            if (to.right - to.left == from.right - from.left && to.bottom - to.top == from.bottom - from.top) {
                const int left = from.left + visible.left - to.left;
                const int top = from.top + visible.top - to.top;
                Copy(visible, *other,
                     {left, top, left + visible.right - visible.left, top + visible.bottom - visible.top});
            } else {
                Stretch(to, *other, from);
            }
        }
        if (IsPrimary()) {
            TakePicture();
        }
    }
    if (IsPrimary()) {
        screen::Show();
    }
    return DD_OK;
}

HRESULT Surface::BltFast(DWORD x, DWORD y, IDirectDrawSurface* source, RECT* sourceRect, DWORD) {
    if (HRESULT failure; Fault("IDirectDrawSurface::BltFast", failure)) {
        return failure;
    }
    if (!source) {
        return DDERR_INVALIDPARAMS;
    }
    const RECT from = sourceRect ? *sourceRect : static_cast<Surface*>(source)->Bounds();
    const int left = static_cast<int>(x);
    const int top = static_cast<int>(y);
    RECT to = {left, top, left + from.right - from.left, top + from.bottom - from.top};
    if (!Contains(Bounds(), to)) {
        return DDERR_INVALIDRECT;
    }
    return Blt(&to, source, sourceRect, DDBLT_WAIT, nullptr);
}

HRESULT Surface::Flip(IDirectDrawSurface*, DWORD) {
    if (HRESULT failure; Fault("IDirectDrawSurface::Flip", failure)) {
        return failure;
    }
    const Surface* back = FindAttached(DDSCAPS_BACKBUFFER);
    if (!back) {
        return DDERR_NOTFLIPPABLE;
    }
    {
        const std::lock_guard guard(DisplayLock());
        FinishDrawing();
        Copy(Bounds(), *back, Bounds());
        TakePicture();
    }
    screen::Show();
    return DD_OK;
}

HRESULT Surface::GetAttachedSurface(DDSCAPS2* wanted, IDirectDrawSurface** surface) {
    *surface = nullptr;
    if (HRESULT failure; Fault("IDirectDrawSurface::GetAttachedSurface", failure)) {
        return failure;
    }
    Surface* found = FindAttached(wanted->dwCaps);
    if (!found) {
        return DDERR_NOTFOUND;
    }
    found->AddRef();
    *surface = found;
    return DD_OK;
}

HRESULT Surface::GetDC(HDC* context) {
    *context = nullptr;
    if (HRESULT failure; Fault("IDirectDrawSurface::GetDC", failure)) {
        return failure;
    }
    if (dc || bytesPerPixel != 2) {
        return dc ? DDERR_DCALREADYCREATED : DDERR_CANTCREATEDC;
    }
    const std::lock_guard guard(DisplayLock());
    FinishDrawing();
    ForgetTexels();
    PlatDc target;
    target.pixels = pixels;
    target.pitch = pitch;
    target.width = width;
    target.height = height;
    target.is555 = Is555();
    *context = dc = CreateDc(target);
    return DD_OK;
}

HRESULT Surface::ReleaseDC(HDC context) {
    if (HRESULT failure; Fault("IDirectDrawSurface::ReleaseDC", failure)) {
        return failure;
    }
    if (!dc || context != dc) {
        return DDERR_NODC;
    }
    plat::DeleteDc(std::exchange(dc, nullptr));
    return DD_OK;
}

HRESULT Surface::GetDDInterface(void** directDraw) {
    owner->AddRef();
    *directDraw = owner.Get();
    return DD_OK;
}

HRESULT Surface::GetSurfaceDesc(DDSURFACEDESC2* description) {
    if (HRESULT failure; Fault("IDirectDrawSurface::GetSurfaceDesc", failure)) {
        return failure;
    }
    const DWORD size = description->dwSize;
    *description = {};
    description->dwSize = size;
    description->dwFlags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_PITCH | DDSD_PIXELFORMAT;
    description->dwHeight = height;
    description->dwWidth = width;
    description->lPitch = static_cast<LONG>(pitch);
    description->ddpfPixelFormat = format;
    description->ddsCaps = caps;
    return DD_OK;
}

HRESULT Surface::Lock(RECT*, DDSURFACEDESC2* description, DWORD, HANDLE) {
    if (HRESULT failure; Fault("IDirectDrawSurface::Lock", failure)) {
        return failure;
    }
    {
        const std::lock_guard guard(DisplayLock());
        FinishDrawing();
        ForgetTexels();
    }
    GetSurfaceDesc(description);
    description->dwFlags |= DDSD_LPSURFACE;
    description->lpSurface = pixels;
    return DD_OK;
}

HRESULT Surface::Unlock(void*) {
    return FaultOr("IDirectDrawSurface::Unlock", DD_OK);
}

HRESULT Surface::SetClipper(IDirectDrawClipper* added) {
    clipper = ComRef(added);
    return DD_OK;
}

HRESULT Surface::SetPalette(IDirectDrawPalette* added) {
    palette = ComRef(added);
    return DD_OK;
}

}  // namespace plat
