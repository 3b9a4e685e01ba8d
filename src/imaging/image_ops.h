// Drawing that works on every image whatever its pixel width. Colours are 0x00RRGGBB, or the index in a paletted image.
#pragma once

#include <cstdint>

#include "base/rect.h"
#include "imaging/image.h"
#include "platform/types.h"

// These two lock the image (CImageLock). The rectangle must lie inside it.
void FillRect(CImageBase& image, const CRect& rect, uint32_t colour);
void ClearImage(CImageBase& image, uint32_t colour);

// The others expect a locked image.
void PutPixelClipped(CImageBase& image, const POINT& point, const CRect& clip, uint32_t colour);
void PutPixel(CImageBase& image, const POINT& point, uint32_t colour);

// Cuts a segment to the part inside the rectangle; false when nothing of it is.
bool ClipLine(const CRect& rect, int& x0, int& y0, int& x1, int& y1);
// Both ends are drawn. The clip rectangle must lie inside the image.
void DrawLine(CImageBase& image, const POINT& from, const POINT& to, const CRect& clip, uint32_t colour);

// White and black cells; it stands for a texture that is missing.
void DrawCheckerboard(CImageBase& image, int cellSize);
