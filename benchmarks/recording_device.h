// Stands between the renderer and the 3D device for as long as it lives, and keeps what is drawn for the peer.
#pragma once

#include <map>
#include <span>
#include <utility>
#include <vector>

#include "benchmarks/gl_peer.h"
#include "framework/directx.h"
#include "framework/surface.h"
#include "framework/vertex_batch.h"
#include "imaging/blit.h"

class CRecordingDevice final : public IDirect3DDevice3 {
public:
    struct Draw {
        unsigned texture;
        std::vector<PeerVertex> triangles;
        bool depthTest, shaded;
    };

    CRecordingDevice(CGlPeer& peer, std::vector<Draw>& draws)
        : peer(peer), draws(draws), device(std::exchange(g_D3DDevice, this)) {}
    ~CRecordingDevice() { g_D3DDevice = device; }

    HRESULT DrawPrimitive(DWORD type, DWORD format, void* vertices, DWORD count, DWORD flags) override {
        DWORD depthTest = 0;
        device->GetRenderState(D3DRENDERSTATE_ZENABLE, &depthTest);
        Draw& draw = draws.emplace_back(Draw{texture, {}, depthTest != 0, shaded});
        for (const D3DBatchVertex& v : std::span(static_cast<const D3DBatchVertex*>(vertices), count)) {
            const auto channel = [&](int shift) { return static_cast<uint8_t>(v.diffuse >> shift); };
            draw.triangles.push_back(
                {v.x, v.y, v.z, v.rhw, channel(16), channel(8), channel(0), channel(24), v.u0, v.v0});
        }
        return device->DrawPrimitive(type, format, vertices, count, flags);
    }
    HRESULT SetTexture(DWORD stage, IDirect3DTexture2* bound) override {
        texture = bound ? PeerTexture(*bound) : texture;
        return device->SetTexture(stage, bound);
    }
    HRESULT SetTextureStageState(DWORD stage, DWORD state, DWORD value) override {
        shaded = state == D3DTSS_COLOROP ? value != D3DTOP_SELECTARG1 : shaded;
        return device->SetTextureStageState(stage, state, value);
    }

    HRESULT QueryInterface(const IID& iid, void** object) override { return device->QueryInterface(iid, object); }
    ULONG AddRef() override { return device->AddRef(); }
    ULONG Release() override { return device->Release(); }
    HRESULT AddViewport(IDirect3DViewport3* viewport) override { return device->AddViewport(viewport); }
    HRESULT SetCurrentViewport(IDirect3DViewport3* viewport) override { return device->SetCurrentViewport(viewport); }
    HRESULT BeginScene() override { return device->BeginScene(); }
    HRESULT EndScene() override { return device->EndScene(); }
    HRESULT GetRenderState(DWORD state, DWORD* value) override { return device->GetRenderState(state, value); }
    HRESULT SetRenderState(DWORD state, DWORD value) override { return device->SetRenderState(state, value); }
    HRESULT EnumTextureFormats(LPD3DENUMPIXELFORMATSCALLBACK callback, void* context) override {
        return device->EnumTextureFormats(callback, context);
    }

private:
    unsigned PeerTexture(IDirect3DTexture2& bound) {
        const auto [known, isNew] = textures.try_emplace(&bound);
        if (isNew) {
            IDirectDrawSurface4* surface = nullptr;
            bound.QueryInterface(IID_IDirectDrawSurface4, reinterpret_cast<void**>(&surface));
            CDirectDrawSurface source;
            source.Initialize(surface);
            CImage texels;
            texels.Create(source.width, source.height, CPixelFormat().SetFromCode(kFormatR5G6B5));
            CopyImage(texels, source);
            known->second = peer.AddTexture(texels.width, texels.height, texels.RowAs<uint16_t>(0), true);
            surface->Release();
        }
        return known->second;
    }

    CGlPeer& peer;
    std::vector<Draw>& draws;
    IDirect3DDevice3* device;
    std::map<IDirect3DTexture2*, unsigned> textures;
    unsigned texture = 0;
    bool shaded = false;
};
