// The picture on a model's faces, in the forms that the software rasterizer and the 3D device draw with.
#pragma once

#include <cstdint>
#include <memory>

#include "framework/surface.h"
#include "imaging/image.h"

// The image itself is the software form, which is needed on any display: 8 bits with a table of shades as its palette,
// or the screen's format. Its sides are powers of two. No texture may outlive the display.
class CTexture : public CImage {
public:
    // Some texels are see-through: those of the value 0 or, with 8 bits, of KeyIndex.
    bool Keyed = false;
    uint8_t KeyIndex = 0;
    CDirectDrawSurface DeviceSurface;  // empty while the scene is drawn by software

    bool IsPaletted() const { return format.Has(kPixelPaletted); }
};

// The ".tga" in the folder that is called like the last component of `name`. Magenta is see-through, and so is what a
// 32-bit file makes more than half transparent, unless its fourth bytes are all 0. Never null: a file that cannot be
// read gives a checkerboard.
std::unique_ptr<CTexture> LoadTexture(const char* folder, const char* name);
