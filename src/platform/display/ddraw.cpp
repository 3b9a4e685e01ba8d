#include "platform/ddraw.h"

#include <algorithm>

#include "platform/device3d/d3d_object.h"
#include "platform/display/screen.h"
#include "platform/display/surface.h"
#include "platform/system/com_object.h"
#include "platform/system/fault.h"
#include "platform/testing.h"

const IID IID_IDirectDraw = {0xD1B00010, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirectDraw2 = {0xB3A6F3E0, 0x2B43, 0x11CF, {0xA2, 0xDE, 0x00, 0xAA, 0x00, 0xB9, 0x33, 0x56}};
const IID IID_IDirectDraw4 = {0xD1B00011, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirectDraw7 = {0x15E65EC0, 0x3B9C, 0x11D2, {0xB9, 0x2F, 0x00, 0x60, 0x97, 0x97, 0xEA, 0x5B}};

namespace plat {
namespace {

constexpr DWORD kMaxSide = 16384;
constexpr char kDriverDescription[] = "Primary Display Driver";
constexpr char kDriverName[] = "display";  // also the default of the game's settings

int& OfferedLevel() {
    static int& level = *new int(0x600);
    return level;
}

class Clipper final : public ComObject<IDirectDrawClipper> {
public:
    // Blits clip to the surface in any case, and the player sees only what lies under the window.
    HRESULT SetHWnd(DWORD, HWND) override { return FaultOr("IDirectDrawClipper::SetHWnd", DD_OK); }

protected:
    IUnknown* Find(const IID&) override { return nullptr; }
};

class Palette final : public ComObject<IDirectDrawPalette> {
public:
    HRESULT SetEntries(DWORD, DWORD first, DWORD count, PALETTEENTRY* source) override {
        if (HRESULT failure; Fault("IDirectDrawPalette::SetEntries", failure)) {
            return failure;
        }
        if (first > std::size(entries) || count > std::size(entries) - first) {
            return DDERR_INVALIDPARAMS;
        }
        std::copy_n(source, count, entries + first);
        return DD_OK;
    }

protected:
    IUnknown* Find(const IID&) override { return nullptr; }

private:
    PALETTEENTRY entries[256] = {};
};

class DirectDraw final : public ComObject<IDirectDraw> {
public:
    ~DirectDraw() override { LeaveFullscreen(); }

    HRESULT CreatePalette(DWORD, PALETTEENTRY*, IDirectDrawPalette** palette, IUnknown*) override {
        *palette = nullptr;
        if (HRESULT failure; Fault("IDirectDraw::CreatePalette", failure)) {
            return failure;
        }
        *palette = new Palette;
        return DD_OK;
    }

    HRESULT CreateSurface(DDSURFACEDESC2* description, IDirectDrawSurface** surface, IUnknown*) override {
        *surface = nullptr;
        if (HRESULT failure; Fault("IDirectDraw::CreateSurface", failure)) {
            return failure;
        }
        const bool primary = description->ddsCaps.dwCaps & DDSCAPS_PRIMARYSURFACE;
        if (!primary && (!(description->dwFlags & DDSD_WIDTH) || !(description->dwFlags & DDSD_HEIGHT) ||
                         description->dwWidth - 1 >= kMaxSide || description->dwHeight - 1 >= kMaxSide)) {
            return DDERR_INVALIDPARAMS;
        }
        const bool hasFormat = !primary && (description->dwFlags & DDSD_PIXELFORMAT);
        const DDPIXELFORMAT format = hasFormat ? description->ddpfPixelFormat : screen::Format();
        const DWORD bits = format.dwRGBBitCount;
        if ((format.dwFlags & DDPF_FOURCC) || (bits != 8 && bits != 16 && bits != 32)) {
            return DDERR_INVALIDPIXELFORMAT;
        }
        Surface* created = primary ? CreatePrimary(*description, format) : CreateLevels(*description, format);
        *surface = created;
        return created ? DD_OK : DDERR_OUTOFMEMORY;
    }

    HRESULT EnumDisplayModes(DWORD, DDSURFACEDESC2*, void* context, LPDDENUMMODESCALLBACK2 callback) override {
        if (HRESULT failure; Fault("IDirectDraw::EnumDisplayModes", failure)) {
            return failure;
        }
        for (const screen::Mode& mode : screen::Modes()) {
            DDSURFACEDESC2 description = {};
            description.dwSize = sizeof(description);
            description.dwFlags = DDSD_HEIGHT | DDSD_WIDTH | DDSD_PITCH | DDSD_PIXELFORMAT;
            description.dwWidth = mode.width;
            description.dwHeight = mode.height;
            description.lPitch = mode.width * 2;
            description.ddpfPixelFormat = screen::Format();
            if (callback(&description, context) == DDENUMRET_CANCEL) {
                break;
            }
        }
        return DD_OK;
    }

    HRESULT FlipToGDISurface() override { return FaultOr("IDirectDraw::FlipToGDISurface", DD_OK); }

    HRESULT GetCaps(DDCAPS* driver, DDCAPS* emulation) override {
        if (HRESULT failure; Fault("IDirectDraw::GetCaps", failure)) {
            return failure;
        }
        for (DDCAPS* caps : {driver, emulation}) {
            if (caps) {
                *caps = {caps->dwSize, 0, DDCAPS2_CANRENDERWINDOWED};
            }
        }
        return DD_OK;
    }

    HRESULT RestoreAllSurfaces() override { return FaultOr("IDirectDraw::RestoreAllSurfaces", DD_OK); }

    HRESULT SetCooperativeLevel(HWND, DWORD flags) override {
        if (HRESULT failure; Fault("IDirectDraw::SetCooperativeLevel", failure)) {
            return failure;
        }
        if (flags & DDSCL_FULLSCREEN) {
            ownsScreen = true;
            screen::EnterFullscreen();
        } else {
            LeaveFullscreen();
        }
        return DD_OK;
    }

    HRESULT SetDisplayMode(DWORD width, DWORD height, DWORD bits, DWORD, DWORD) override {
        if (HRESULT failure; Fault("IDirectDraw::SetDisplayMode", failure)) {
            return failure;
        }
        const bool known = std::ranges::any_of(screen::Modes(), [&](const screen::Mode& mode) {
            return static_cast<DWORD>(mode.width) == width && static_cast<DWORD>(mode.height) == height;
        });
        if (!known || (bits != 15 && bits != 16)) {
            return DDERR_UNSUPPORTEDMODE;
        }
        if (!ownsScreen) {
            return DDERR_NOEXCLUSIVEMODE;
        }
        screen::SetMode({static_cast<int>(width), static_cast<int>(height)});
        return DD_OK;
    }

    HRESULT TestCooperativeLevel() override { return FaultOr("IDirectDraw::TestCooperativeLevel", DD_OK); }

    HRESULT WaitForVerticalBlank(DWORD, HANDLE) override {
        if (HRESULT failure; Fault("IDirectDraw::WaitForVerticalBlank", failure)) {
            return failure;
        }
        screen::WaitForFrame();
        return DD_OK;
    }

protected:
    IUnknown* Find(const IID& iid) override {
        if (iid == IID_IDirect3D3) {
            return &direct3D;
        }
        const bool offered = iid == IID_IDirectDraw || (iid == IID_IDirectDraw2 && IsOffered(0x200)) ||
                             (iid == IID_IDirectDraw4 && IsOffered(0x600));
        return offered ? this : nullptr;
    }

private:
    // The screen and, for a flipping chain, one back buffer however many are asked for: a flip copies.
    Surface* CreatePrimary(const DDSURFACEDESC2& description, const DDPIXELFORMAT& format) {
        const auto [width, height] = screen::Size();
        Surface* front = Surface::Create(*this, width, height, format, description.ddsCaps);
        if (!front || !(description.ddsCaps.dwCaps & DDSCAPS_FLIP)) {
            return front;
        }
        DDSCAPS2 caps = description.ddsCaps;
        caps.dwCaps = (caps.dwCaps & ~DDSCAPS_PRIMARYSURFACE) | DDSCAPS_BACKBUFFER;
        return AttachNew(front, Surface::Create(*this, width, height, format, caps));
    }

    // The surface and, for a texture that asks for them, its smaller levels: each hangs on the one before.
    Surface* CreateLevels(const DDSURFACEDESC2& description, const DDPIXELFORMAT& format) {
        const bool hasLevels =
            (description.dwFlags & DDSD_MIPMAPCOUNT) && (description.ddsCaps.dwCaps & DDSCAPS_MIPMAP);
        const DWORD levels = hasLevels ? std::clamp<DWORD>(description.dwMipMapCount, 1, 15) : 1;
        Surface* level = nullptr;
        for (DWORD i = levels; i-- > 0;) {
            const int width = std::max(1, static_cast<int>(description.dwWidth >> i));
            const int height = std::max(1, static_cast<int>(description.dwHeight >> i));
            Surface* larger = Surface::Create(*this, width, height, format, description.ddsCaps);
            level = i == levels - 1 ? larger : AttachNew(larger, level);
            if (!level) {
                return nullptr;
            }
        }
        return level;
    }

    // Hangs a new surface on another; releases both and gives null when one could not be made.
    static Surface* AttachNew(Surface* surface, Surface* added) {
        ComRef<Surface> owned = ComRef<Surface>::Own(added);
        if (!surface || !added) {
            if (surface) {
                surface->Release();
            }
            return nullptr;
        }
        surface->Attach(std::move(owned));
        return surface;
    }

    void LeaveFullscreen() {
        if (std::exchange(ownsScreen, false)) {
            screen::LeaveFullscreen();
        }
    }

    bool ownsScreen = false;
    Direct3D direct3D{*this};
};

}  // namespace

bool IsOffered(int directXLevel) {
    return directXLevel <= OfferedLevel();
}

}  // namespace plat

void plat::test::SetDirectXLevel(int level) {
    OfferedLevel() = level;
}

HRESULT DirectDrawCreate(GUID*, IDirectDraw** directDraw, IUnknown*) {
    *directDraw = nullptr;
    if (HRESULT failure; plat::Fault("DirectDrawCreate", failure)) {
        return failure;
    }
    *directDraw = new plat::DirectDraw;
    return DD_OK;
}

HRESULT DirectDrawCreateClipper(DWORD, IDirectDrawClipper** clipper, IUnknown*) {
    *clipper = nullptr;
    if (HRESULT failure; plat::Fault("DirectDrawCreateClipper", failure)) {
        return failure;
    }
    *clipper = new plat::Clipper;
    return DD_OK;
}

HRESULT DirectDrawEnumerateA(LPDDENUMCALLBACKA callback, void* context) {
    callback(nullptr, plat::kDriverDescription, plat::kDriverName, context);
    return DD_OK;
}

HRESULT DirectDrawEnumerateExA(LPDDENUMCALLBACKEXA callback, void* context, DWORD) {
    callback(nullptr, plat::kDriverDescription, plat::kDriverName, context, nullptr);
    return DD_OK;
}
