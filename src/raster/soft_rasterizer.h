// The front of the software rasterizer: binds images and colours, and chooses the routines for a drawing mode.
//
// A pass binds destination, z image and viewport, locks the images and calls Begin. Each material locks and binds its
// texture and shade table, sets key, blend factors and colour, and selects its mode last, since the choice depends on
// what is bound. Each polygon is written from g_Raster.VertexArray on and drawn by DrawTriangle when CurMode has
// kModeLinearTwin, else by ScanConverterPtr. End and the unlocking close the pass.
#pragma once

#include <cstdint>
#include <vector>

#include "raster/viewport_rect.h"

class CCamera;
class CImageBase;
struct CPixelFormat;
struct SpanTableRow;

class CSoftRasterizer {
public:
    CSoftRasterizer();

    void Begin();
    void End();

    void SetViewport(const ViewportRect& rect);
    void SetColor(uint32_t argb);
    void SetKeyColor(uint32_t argb);    // after SetTexture: the key is packed for the texture
    void SetKeyColor8(uint32_t index);  // for 8-bit textures
    void SetBlendColor(float red, float green, float blue, float alpha);

    // Null unbinds.
    void SetDestination(CImageBase* image);
    void SetZBuffer(CImageBase* image);
    void SetTexture(CImageBase* image);
    void SetShadeTable(CImageBase* image);

    // Chooses the routines for the mode. A mode whose inputs are not bound draws white outlines.
    void SelectMode(uint32_t mode);
    // The same for the destination and the processor of another RowIndex.
    void SelectRow(uint32_t mode, uint32_t index);

    // Draws the polygon in the vertex array; small ones without perspective correction.
    void DrawTriangle();

    // Takes the processor from a feature word (see base/cpu_info.h).
    void ProcessorClass(uint32_t featureWord);

    // The format of a z image that the rasterizer draws into.
    CPixelFormat& ZFormat(CPixelFormat& out) const;

    // The mapping from the viewer's screen to the projector's picture, which the shadow modes draw with. Begins a new
    // polygon and keeps `mode` in FaceFlags. Defined with the cameras, in scene/shadow_map.cpp.
    void SetProjection(uint32_t mode, CCamera& viewer, CCamera& projector);

    // Pixel class of the destination << 8 | processor class.
    uint32_t RowIndex() const { return Index; }

    uint32_t FaceFlags = 0;  // of the face at hand; for the callers, nothing here reads it

private:
    void LoadRow(const SpanTableRow& row);

    const SpanTableRow* Row = nullptr;
    bool Active = false;
    CImageBase* ZImage = nullptr;
    CImageBase* TextureImage = nullptr;
    CImageBase* ShadeImage = nullptr;
    ViewportRect Viewport{};
    uint32_t Resources = 0;  // which inputs are bound, as bits of a mode word
    uint32_t Index = 0;
    uint32_t ZMode = 0;  // the z kind of modes that name none
    uint32_t Color = 0;
    uint32_t Key = 0;
    std::vector<uint8_t> paddedTexture;  // stands in for a texture with fewer texels than its power-of-two size
};
