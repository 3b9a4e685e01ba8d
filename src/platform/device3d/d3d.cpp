#include "platform/d3d.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <initializer_list>
#include <utility>
#include <vector>

#include "platform/blend16.h"
#include "platform/device3d/d3d_object.h"
#include "platform/device3d/d3d_raster.h"
#include "platform/display/rects.h"
#include "platform/display/screen.h"
#include "platform/display/surface.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"

const IID IID_IDirect3D3 = {0xD1C00001, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirect3DNullDevice = {0x8767DF22, 0xBACC, 0x11D1, {0x89, 0x69, 0x00, 0xA0, 0xC9, 0x06, 0x29, 0xA8}};
const GUID IID_IDirect3DHALDevice = {0xD1C00002, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};

namespace plat {
namespace {

constexpr DWORD kMaxTextureSide = 1024;
// More vertices than any frame has: what waits is drawn before it grows without end.
constexpr size_t kMaxWaiting = 1 << 19;

WORD ToDepth(float z) {
    return static_cast<WORD>(std::clamp(z * 65536.0f, 0.0f, 65535.0f));
}

// Numbered values as the program set them.
class States {
public:
    // `served` are the states that the rasterizer obeys, with their defaults; others are kept and named once.
    States(const char* kind, std::initializer_list<std::pair<DWORD, DWORD>> served) : name(kind) {
        for (const auto& [state, value] : served) {
            values[state] = value;
            known[state] = true;
        }
    }
    DWORD Get(DWORD state) const { return state < kCount ? values[state] : 0; }
    void Set(DWORD state, DWORD value) {
        if (state >= kCount) {
            return;
        }
        if (!known[state]) {
            known[state] = true;
            char text[80];
            std::snprintf(text, sizeof(text), "Direct3D: %s %u = %u has no effect\n", name, state, value);
            OutputDebugStringA(text);
        }
        values[state] = value;
    }

private:
    static constexpr DWORD kCount = 256;
    const char* name;
    std::array<DWORD, kCount> values = {};
    std::array<bool, kCount> known = {};
};

class Device;

class Viewport final : public ComObject<IDirect3DViewport3> {
public:
    HRESULT SetViewport2(D3DVIEWPORT2* viewport) override;
    HRESULT Clear2(DWORD count, D3DRECT* rects, DWORD flags, D3DCOLOR color, float z, DWORD stencil) override;

    RECT area = {};
    Device* device = nullptr;

protected:
    IUnknown* Find(const IID&) override { return nullptr; }
};

class Device final : public ComObject<IDirect3DDevice3> {
public:
    explicit Device(Surface& surface) : target(&surface) {}
    ~Device() override;

    HRESULT AddViewport(IDirect3DViewport3* added) override {
        static_cast<Viewport*>(added)->device = this;
        return D3D_OK;
    }
    HRESULT SetCurrentViewport(IDirect3DViewport3* current) override {
        if (HRESULT failure; Fault("IDirect3DDevice::SetCurrentViewport", failure)) {
            return failure;
        }
        viewport = ComRef(static_cast<Viewport*>(current));
        return D3D_OK;
    }
    HRESULT BeginScene() override { return D3D_OK; }
    HRESULT EndScene() override { return D3D_OK; }
    HRESULT DrawPrimitive(DWORD type, DWORD vertexFormat, void* vertices, DWORD count, DWORD flags) override;
    HRESULT EnumTextureFormats(LPD3DENUMPIXELFORMATSCALLBACK callback, void* context) override;
    HRESULT GetRenderState(DWORD state, DWORD* value) override {
        *value = renderStates.Get(state);
        return D3D_OK;
    }
    HRESULT SetRenderState(DWORD state, DWORD value) override {
        renderStates.Set(state, value);
        return D3D_OK;
    }
    HRESULT SetTexture(DWORD stage, IDirect3DTexture2* added) override {
        if (stage == 0) {
            texture = added ? &static_cast<Texture*>(added)->surface : nullptr;
        }
        return D3D_OK;
    }
    HRESULT SetTextureStageState(DWORD stage, DWORD state, DWORD value) override {
        if (stage == 0) {
            stageStates.Set(state, value);
        }
        return D3D_OK;
    }

    void Clear(const RECT& area, DWORD flags, D3DCOLOR color, float z);
    void Finish();

protected:
    IUnknown* Find(const IID&) override { return nullptr; }

private:
    Surface* Depth() const { return target->FindAttached(DDSCAPS_ZBUFFER); }
    raster::State MakeState() const;
    raster::Combine MakeCombine(DWORD operation, DWORD first, DWORD second) const;

    ComRef<Surface> target;
    ComRef<Viewport> viewport;
    Surface* texture = nullptr;
    States renderStates{"render state",
                        {{D3DRENDERSTATE_TEXTUREPERSPECTIVE, 1},
                         {D3DRENDERSTATE_ZENABLE, 1},
                         {D3DRENDERSTATE_SHADEMODE, 2},
                         {D3DRENDERSTATE_ZWRITEENABLE, 1},
                         {D3DRENDERSTATE_ALPHATESTENABLE, 0},
                         {D3DRENDERSTATE_SRCBLEND, D3DBLEND_ONE},
                         {D3DRENDERSTATE_DESTBLEND, D3DBLEND_ZERO},
                         {D3DRENDERSTATE_CULLMODE, D3DCULL_CCW},
                         {D3DRENDERSTATE_ZFUNC, D3DCMP_LESSEQUAL},
                         {D3DRENDERSTATE_ALPHAREF, 0},
                         {D3DRENDERSTATE_ALPHAFUNC, D3DCMP_ALWAYS},
                         {D3DRENDERSTATE_ALPHABLENDENABLE, 0},
                         {D3DRENDERSTATE_SPECULARENABLE, 0}}};
    States stageStates{"texture stage state",
                       {{D3DTSS_COLOROP, D3DTOP_MODULATE},
                        {D3DTSS_COLORARG1, D3DTA_TEXTURE},
                        {D3DTSS_COLORARG2, D3DTA_CURRENT},
                        {D3DTSS_ALPHAOP, D3DTOP_SELECTARG1},
                        {D3DTSS_ALPHAARG1, D3DTA_TEXTURE},
                        {D3DTSS_ALPHAARG2, D3DTA_CURRENT},
                        {D3DTSS_ADDRESS, D3DTADDRESS_WRAP},
                        {D3DTSS_MAGFILTER, D3DTFILTER_POINT},
                        {D3DTSS_MINFILTER, D3DTFILTER_POINT},
                        {D3DTSS_MIPFILTER, 1}}};

    // What waits to be drawn.
    std::vector<raster::Vertex> vertices;
    std::vector<raster::Draw> draws;
};

// The device whose triangles wait; one at a time. Guarded by the display lock.
Device* waiting = nullptr;

HRESULT Viewport::SetViewport2(D3DVIEWPORT2* viewport) {
    if (HRESULT failure; Fault("IDirect3DViewport::SetViewport2", failure)) {
        return failure;
    }
    area = {static_cast<LONG>(viewport->dwX), static_cast<LONG>(viewport->dwY),
            static_cast<LONG>(viewport->dwX + viewport->dwWidth),
            static_cast<LONG>(viewport->dwY + viewport->dwHeight)};
    return D3D_OK;
}

HRESULT Viewport::Clear2(DWORD count, D3DRECT* rects, DWORD flags, D3DCOLOR color, float z, DWORD) {
    if (HRESULT failure; Fault("IDirect3DViewport::Clear2", failure)) {
        return failure;
    }
    if (!device) {
        return D3DERR_VIEWPORTHASNODEVICE;
    }
    for (DWORD i = 0; i < count; ++i) {
        device->Clear(Intersect({rects[i].x1, rects[i].y1, rects[i].x2, rects[i].y2}, area), flags, color, z);
    }
    return D3D_OK;
}

Device::~Device() {
    const std::lock_guard guard(DisplayLock());
    Finish();
    if (viewport) {
        viewport->device = nullptr;
    }
}

void Device::Clear(const RECT& area, DWORD flags, D3DCOLOR color, float z) {
    const std::lock_guard guard(DisplayLock());
    FinishDrawing();
    if (flags & D3DCLEAR_TARGET) {
        target->Fill(Intersect(area, target->Bounds()),
                     Pack16(color >> 16 & 0xFF, color >> 8 & 0xFF, color & 0xFF, target->Is555()));
    }
    Surface* depth = Depth();
    if (depth && (flags & D3DCLEAR_ZBUFFER)) {
        depth->Fill(Intersect(area, depth->Bounds()), ToDepth(z));
    }
}

raster::Combine Device::MakeCombine(DWORD operation, DWORD first, DWORD second) const {
    // Without a texture, or with the stage off, the diffuse colour goes through as it is.
    if (!texture || stageStates.Get(D3DTSS_COLOROP) == D3DTOP_DISABLE || stageStates.Get(operation) == D3DTOP_DISABLE) {
        return {D3DTOP_SELECTARG1, false, false};
    }
    return {stageStates.Get(operation), stageStates.Get(first) == D3DTA_TEXTURE,
            stageStates.Get(second) == D3DTA_TEXTURE};
}

raster::State Device::MakeState() const {
    const Surface* depth = Depth();
    const bool hasDepth = depth && renderStates.Get(D3DRENDERSTATE_ZENABLE);
    const bool blends = renderStates.Get(D3DRENDERSTATE_ALPHABLENDENABLE);
    raster::State state = {};
    state.clip = target->Bounds();
    if (depth) {
        state.clip = Intersect(state.clip, depth->Bounds());
    }
    if (viewport) {
        state.clip = Intersect(viewport->area, state.clip);
    }
    state.color = MakeCombine(D3DTSS_COLOROP, D3DTSS_COLORARG1, D3DTSS_COLORARG2);
    state.alpha = MakeCombine(D3DTSS_ALPHAOP, D3DTSS_ALPHAARG1, D3DTSS_ALPHAARG2);
    state.address = stageStates.Get(D3DTSS_ADDRESS);
    if (texture && (state.color.ReadsTexture() || state.alpha.ReadsTexture())) {
        state.texels = &texture->GetTexels(state.address == D3DTADDRESS_WRAP);
    }
    state.magnifyLinear = stageStates.Get(D3DTSS_MAGFILTER) >= D3DTFILTER_LINEAR;
    state.minifyLinear = stageStates.Get(D3DTSS_MINFILTER) >= D3DTFILTER_LINEAR;
    state.zTest = hasDepth;
    state.zWrite = hasDepth && renderStates.Get(D3DRENDERSTATE_ZWRITEENABLE);
    state.zFunction = renderStates.Get(D3DRENDERSTATE_ZFUNC);
    state.alphaTest = renderStates.Get(D3DRENDERSTATE_ALPHATESTENABLE);
    state.alphaFunction = renderStates.Get(D3DRENDERSTATE_ALPHAFUNC);
    state.alphaReference = static_cast<int>(renderStates.Get(D3DRENDERSTATE_ALPHAREF) & 0xFF);
    state.sourceBlend = blends ? renderStates.Get(D3DRENDERSTATE_SRCBLEND) : D3DBLEND_ONE;
    state.targetBlend = blends ? renderStates.Get(D3DRENDERSTATE_DESTBLEND) : D3DBLEND_ZERO;
    state.addSpecular = renderStates.Get(D3DRENDERSTATE_SPECULARENABLE);
    state.cull = renderStates.Get(D3DRENDERSTATE_CULLMODE);
    return state;
}

HRESULT Device::DrawPrimitive(DWORD type, DWORD vertexFormat, void* added, DWORD count, DWORD) {
    if (HRESULT failure; Fault("IDirect3DDevice::DrawPrimitive", failure)) {
        return failure;
    }
    if (type != D3DPT_TRIANGLELIST || vertexFormat != D3DFVF_SCREENVERTEX) {
        return type != D3DPT_TRIANGLELIST ? D3DERR_INVALIDPRIMITIVETYPE : D3DERR_INVALIDVERTEXFORMAT;
    }
    const std::lock_guard guard(DisplayLock());
    if (waiting != this || vertices.size() > kMaxWaiting) {
        FinishDrawing();
        waiting = this;
    }
    const raster::State state = MakeState();
    const auto* first = static_cast<const raster::Vertex*>(added);
    const DWORD whole = count / 3 * 3;
    draws.push_back({state, vertices.size(), whole});
    vertices.insert(vertices.end(), first, first + whole);
    return D3D_OK;
}

void Device::Finish() {
    if (waiting != this) {
        return;
    }
    waiting = nullptr;
    const Surface* depth = Depth();
    const int width = depth ? std::min(target->Width(), depth->Width()) : target->Width();
    raster::DrawTriangles({width, target->Pixels(), target->Pitch(), target->Is555(), depth ? depth->Pixels() : nullptr,
                           depth ? depth->Pitch() : 0},
                          vertices, draws);
    vertices.clear();
    draws.clear();
}

HRESULT Device::EnumTextureFormats(LPD3DENUMPIXELFORMATSCALLBACK callback, void* context) {
    if (HRESULT failure; Fault("IDirect3DDevice::EnumTextureFormats", failure)) {
        return failure;
    }
    const auto withAlpha = [](DWORD bits, DWORD red, DWORD green, DWORD blue, DWORD alpha) {
        DDPIXELFORMAT format = {
            sizeof(DDPIXELFORMAT), DDPF_RGB | DDPF_ALPHAPIXELS, 0, {bits}, {red}, {green}, {blue}, 0};
        format.dwRGBAlphaBitMask = alpha;
        return format;
    };
    DDPIXELFORMAT formats[] = {screen::Format(), withAlpha(16, 0x7C00, 0x3E0, 0x1F, 0x8000),
                               withAlpha(16, 0xF00, 0xF0, 0xF, 0xF000),
                               withAlpha(32, 0xFF0000, 0xFF00, 0xFF, 0xFF000000)};
    for (DDPIXELFORMAT& format : formats) {
        if (callback(&format, context) == D3DENUMRET_CANCEL) {
            break;
        }
    }
    return D3D_OK;
}

}  // namespace

void FinishDrawing() {
    if (waiting) {
        waiting->Finish();
    }
}

HRESULT Direct3D::EnumDevices(LPD3DENUMDEVICESCALLBACK callback, void* context) {
    if (HRESULT failure; Fault("IDirect3D::EnumDevices", failure)) {
        return failure;
    }
    GUID guid = IID_IDirect3DHALDevice;
    D3DDEVICEDESC hardware = {};
    hardware.dwSize = sizeof(hardware);
    hardware.dwFlags = 1;
    hardware.dwDevCaps = D3DDEVCAPS_TEXTUREVIDEOMEMORY;
    hardware.dpcTriCaps = {sizeof(D3DPRIMCAPS), 0, 0xFF};
    hardware.dwDeviceZBufferBitDepth = DDBD_16;
    hardware.dwMaxTextureWidth = hardware.dwMaxTextureHeight = kMaxTextureSide;
    D3DDEVICEDESC software = {};
    software.dwSize = sizeof(software);
    callback(&guid, "Triangles on all processor cores", "Direct3D HAL", &hardware, &software, context);
    return D3D_OK;
}

HRESULT Direct3D::EnumZBufferFormats(const GUID&, LPD3DENUMPIXELFORMATSCALLBACK callback, void* context) {
    if (HRESULT failure; Fault("IDirect3D::EnumZBufferFormats", failure)) {
        return failure;
    }
    DDPIXELFORMAT format = {};
    format.dwSize = sizeof(format);
    format.dwFlags = DDPF_ZBUFFER;
    format.dwZBufferBitDepth = 16;
    format.dwZBitMask = 0xFFFF;
    callback(&format, context);
    return D3D_OK;
}

HRESULT Direct3D::CreateDevice(const GUID& device, IDirectDrawSurface* target, IDirect3DDevice3** created, IUnknown*) {
    *created = nullptr;
    if (HRESULT failure; Fault("IDirect3D::CreateDevice", failure)) {
        return failure;
    }
    auto* surface = static_cast<Surface*>(target);
    if (!(device == IID_IDirect3DHALDevice) || !surface || surface->Format().dwRGBBitCount != 16) {
        return device == IID_IDirect3DHALDevice ? DDERR_INVALIDPIXELFORMAT : D3DERR_INVALID_DEVICE;
    }
    *created = new Device(*surface);
    return D3D_OK;
}

HRESULT Direct3D::CreateViewport(IDirect3DViewport3** viewport, IUnknown*) {
    *viewport = nullptr;
    if (HRESULT failure; Fault("IDirect3D::CreateViewport", failure)) {
        return failure;
    }
    *viewport = new Viewport;
    return D3D_OK;
}

}  // namespace plat
