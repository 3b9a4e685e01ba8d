#include "render/soft/soft_render_state.h"

#include <algorithm>

#include "entities/texture.h"
#include "framework/vertex_batch.h"
#include "raster/span_modes.h"

namespace {

uint32_t KindOf(const FaceLook& look) {
    const uint32_t flags = look.material->Flags;
    const bool translucent = (flags & kMaterialTranslucent) != 0;
    const bool keyed = (flags & kMaterialKey) != 0;
    if ((flags & kMaterialAdd) != 0) {
        return translucent ? kKindAddVar : kKindAdd;
    }
    if ((flags & kMaterialSubtract) != 0) {
        return translucent ? kKindDestSubSrcVar : kKindDestSubSrc;
    }
    if (translucent) {
        return keyed ? kKindVarOpacityShade : kKindVarShade;
    }
    if ((look.attributes & kAttributeDiffuse) != 0) {
        return keyed ? kKindOpacityShade : kKindShade;
    }
    return keyed ? kKindOpacity : kKindPlain;
}

const TextureGroup& GroupOf(const CTexture& texture, bool zBufferOn) {
    if (texture.IsPaletted()) {
        return zBufferOn ? kZi32Texture8 : kTexture8;
    }
    return zBufferOn ? kZi32Texture16 : kTexture16;
}

void Bind(CSoftRasterizer& raster, const FaceLook& look) {
    const CMaterial& material = *look.material;
    if ((look.attributes & kAttributeTexture0) == 0) {
        raster.SetColor(PackColor(material.Colour));
        raster.SelectMode(look.zBufferOn ? kFlatZ32 : kFlat);
        return;
    }
    auto& texture = static_cast<CTexture&>(*material.Texture);
    raster.SetTexture(&texture);
    raster.SetShadeTable(texture.IsPaletted() ? &texture.palette : nullptr);
    if (texture.IsPaletted()) {
        raster.SetKeyColor8(texture.KeyIndex);
    } else {
        raster.SetKeyColor(0);
    }
    const auto factor = [](float channel) { return std::clamp(channel, 0.0f, 1.0f); };
    raster.SetBlendColor(factor(material.Colour.x), factor(material.Colour.y), factor(material.Colour.z), 0.0f);
    raster.SelectMode(GroupOf(texture, look.zBufferOn).perspective | KindOf(look));
}

}  // namespace

GroupFate CSoftRenderState::SetMaterial(CSoftRasterizer& raster, const FaceLook& look) {
    const GroupFate fate = FateOf(look.material);
    if (fate == GroupFate::kDraw) {
        Bind(raster, look);
    }
    return fate;
}

bool CSoftRenderState::SetSortedMaterial(CSoftRasterizer& raster, const FaceLook& look) {
    if (!look.material->Texture) {
        return false;
    }
    Bind(raster, look);
    return true;
}
