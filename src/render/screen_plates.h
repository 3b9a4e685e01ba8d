// Dark rectangles over the 3D view, on which subtitles can be read.
#pragma once

#include <cstdint>

#include "base/node_list.h"
#include "base/rect.h"
#include "render/optional_texture.h"

class CD3DRenderContext;
class CImageBase;

// The node's key is its level: how much it covers, 0 to 255.
class CScreenPlate : public CNode {
public:
    CScreenPlate(int32_t id, const CRect& rect, int32_t level) : CNode(id, level), rect(rect) {}

    CRect rect;
};

class CScreenPlates {
public:
    // Half as bright, whatever the level.
    void DrawSoft(CImageBase& picture, const CRect& viewport) const;
    // In a scene of their own. Black without their texture.
    void DrawD3D(CD3DRenderContext& context, const char* textureFolder, const CRect& viewport);

    CNodeListOf<CScreenPlate> List;

private:
    COptionalTexture texture{"Plak_ST.tga"};
};
