#include "render/d3d/d3d_render_state.h"

#include "entities/texture.h"
#include "framework/directx.h"

namespace {

void SetStage(DWORD state, DWORD value) {
    g_D3DDevice->SetTextureStageState(0, state, value);
}

void Bind(const CImageBase* texture) {
    g_D3DDevice->SetTexture(0, texture ? static_cast<const CTexture*>(texture)->DeviceSurface.Texture() : nullptr);
}

void SetBlend(DWORD source, DWORD destination) {
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_SRCBLEND, source);
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_DESTBLEND, destination);
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_ALPHABLENDENABLE,
                                destination != D3DBLEND_ZERO || source != D3DBLEND_ONE);
}

void SetKeyTest(bool on) {
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_ALPHATESTENABLE, on);
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_ALPHAREF, 1);
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_ALPHAFUNC, D3DCMP_GREATEREQUAL);
}

enum class DepthUse { kNone, kTest, kTestAndWrite };

void SetDepthUse(DepthUse use) {
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZENABLE, use != DepthUse::kNone);
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZWRITEENABLE, use == DepthUse::kTestAndWrite);
}

DWORD TextureOperation(const FaceLook& look) {
    return (look.attributes & kAttributeDiffuse) != 0 ? D3DTOP_MODULATE : D3DTOP_SELECTARG1;
}

void SetAddedOrSubtracted(CD3DVertexBatch& batch, const FaceLook& look) {
    const CMaterial& material = *look.material;
    if ((material.Flags & kMaterialAdd) != 0) {
        SetBlend(D3DBLEND_ONE, D3DBLEND_ONE);
    } else {
        SetBlend(D3DBLEND_ZERO, D3DBLEND_INVSRCCOLOR);
    }
    batch.OverridesColor = (material.Flags & kMaterialTranslucent) != 0;
    batch.SetColorOverride(PackColor(material.Colour));
    SetStage(D3DTSS_COLOROP, batch.OverridesColor ? D3DTOP_MODULATE2X : D3DTOP_SELECTARG1);
    SetKeyTest(false);
    SetDepthUse(look.zBufferOn ? DepthUse::kTest : DepthUse::kNone);
}

void SetOpaque(CD3DVertexBatch& batch, const FaceLook& look) {
    batch.OverridesColor = false;
    SetBlend(D3DBLEND_ONE, D3DBLEND_ZERO);
    SetStage(D3DTSS_COLOROP, TextureOperation(look));
    SetStage(D3DTSS_ALPHAOP, D3DTOP_SELECTARG1);
    SetKeyTest((look.material->Flags & kMaterialKey) != 0);
    SetDepthUse(look.zBufferOn ? DepthUse::kTestAndWrite : DepthUse::kNone);
}

}  // namespace

void CD3DRenderState::SetupD3DStates() {
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_CULLMODE, D3DCULL_NONE);
    g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZFUNC, D3DCMP_LESSEQUAL);
    SetStage(D3DTSS_ALPHAARG1, D3DTA_TEXTURE);
    SetStage(D3DTSS_ALPHAARG2, D3DTA_DIFFUSE);
    SetStage(D3DTSS_ALPHAOP, D3DTOP_SELECTARG1);
    SetStage(D3DTSS_ADDRESS, D3DTADDRESS_WRAP);  // as the software rasterizer does
}

GroupFate CD3DRenderState::SetMaterial(CD3DVertexBatch& batch, const FaceLook& look) {
    const GroupFate fate = FateOf(look.material);
    if (fate != GroupFate::kDraw) {
        return fate;
    }
    batch.OverridesAlpha = false;
    Bind(look.material->Texture);
    if ((look.material->Flags & (kMaterialAdd | kMaterialSubtract)) != 0) {
        SetAddedOrSubtracted(batch, look);
    } else {
        SetOpaque(batch, look);
    }
    return fate;
}

void CD3DRenderState::SetSortedMaterial(CD3DVertexBatch& batch, const FaceLook& look) {
    const CMaterial& material = *look.material;
    SetOverlay(batch, static_cast<const CTexture*>(material.Texture), PackColor(material.Colour));
    if (material.Texture) {
        SetStage(D3DTSS_COLOROP, TextureOperation(look));
    }
    if ((material.Flags & kMaterialKey) != 0) {
        SetStage(D3DTSS_ALPHAOP, D3DTOP_MODULATE);
        SetKeyTest(true);
    }
    SetDepthUse(look.zBufferOn ? DepthUse::kTest : DepthUse::kNone);
}

void CD3DRenderState::SetOverlay(CD3DVertexBatch& batch, const CTexture* texture, uint32_t argb) {
    batch.SetColorOverride(argb);
    batch.OverridesAlpha = true;
    batch.OverridesColor = texture == nullptr;
    Bind(texture);
    SetStage(D3DTSS_COLOROP, texture ? D3DTOP_SELECTARG1 : D3DTOP_SELECTARG2);
    SetStage(D3DTSS_ALPHAOP, D3DTOP_SELECTARG2);
    SetBlend(D3DBLEND_SRCALPHA, D3DBLEND_INVSRCALPHA);
    SetKeyTest(false);
    SetDepthUse(DepthUse::kNone);
}
