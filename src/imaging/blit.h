// Copies pictures into each other, from any colour format to any other.
#pragma once

#include <cstdint>

#include "base/rect.h"
#include "imaging/image.h"

// The copies cover the top-left area that both images have. Formats that do not convert leave the destination alone.
// A key is a pixel of the source, or a palette index: such pixels become 0, transparent black. A palette is an image
// whose first row holds the colours. When colours of a palette have to be converted, index 0 always becomes 0.

// The images lock themselves (CImageLock) in all but this one, which expects them locked.
void BlitConvert(CImageBase& destination, const CImageBase& source, const CImageBase* palette, bool useKey,
                 uint32_t key);

void Blit(CImageBase& destination, CImageBase& source, bool useKey, uint32_t key);
void CopyImage(CImageBase& destination, CImageBase& source);
void CopyImageKeyed(CImageBase& destination, CImageBase& source, uint32_t key);

void BlitPaletted(CImageBase& destination, CImageBase& source, CImageBase& palette, bool useKey, uint32_t key);
void CopyImagePaletted(CImageBase& destination, CImageBase& source, CImageBase& palette);
void CopyImagePalettedKeyed(CImageBase& destination, CImageBase& source, CImageBase& palette, uint32_t key);

// Copies a rectangle that lies inside both images to the same place. They have one format.
void CopyImageRect(CImageBase& destination, CImageBase& source, const CRect& rect);

// Copies between 16-bit images of one format. Pixels of the colour 0x00RRGGBB leave the destination as it was.
void BlitTransparent16(CImageBase& destination, const CRect& destinationRect, CImageBase& source,
                       const CRect& sourceRect, uint32_t colour);

// Float depth, 0 to 1, into integer depth or into 16 bits of 5 exponent and 11 mantissa bits.
void ConvertDepth(CImageBase& destination, const CImageBase& source);

// The common part of two rectangles with their edges; false, and a copy of `a`, when they are apart.
bool IntersectRects(const CRect& a, const CRect& b, CRect& common);
