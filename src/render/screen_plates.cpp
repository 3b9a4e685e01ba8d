#include "render/screen_plates.h"

#include <algorithm>

#include "imaging/pixels16.h"
#include "render/d3d/d3d_render_context.h"

void CScreenPlates::DrawSoft(CImageBase& picture, const CRect& viewport) const {
    const CImageLock lock(picture, kImageRead | kImageWrite);
    for (const CScreenPlate& plate : List) {
        CRect rect;
        if (!rect.Intersect(plate.rect, viewport)) {
            continue;
        }
        for (int y = rect.top; y <= rect.bottom; ++y) {
            BlendHLine16(picture, 0, rect.left, rect.right, y);
        }
    }
}

void CScreenPlates::DrawD3D(CD3DRenderContext& context, const char* textureFolder, const CRect& viewport) {
    if (List.IsEmpty()) {
        return;
    }
    context.BeginScene();
    for (const CScreenPlate& plate : List) {
        CRect rect;
        if (rect.Intersect(plate.rect, viewport)) {
            context.DrawOverlay(rect, texture.Get(textureFolder),
                                static_cast<uint32_t>(std::clamp(plate.key, 0, 255)) << 24);
        }
    }
    context.EndScene();
}
