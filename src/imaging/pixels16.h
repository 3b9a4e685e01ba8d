// Lines, panels and half-transparent drawing on 16-bit images.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/image.h"

// On a locked image in the screen's pixel format, clipped to it. Colours are 0xAARRGGBB, ends are included; blending
// mixes half and half.
void PutPixel16(CImageBase& image, uint32_t colour, int x, int y);
void BlendPixel16(CImageBase& image, uint32_t colour, int x, int y);
void DrawHLine16(CImageBase& image, uint32_t colour, int x0, int x1, int y);
void BlendHLine16(CImageBase& image, uint32_t colour, int x0, int x1, int y);
void DrawVLine16(CImageBase& image, uint32_t colour, int y0, int y1, int x);
void BlendVLine16(CImageBase& image, uint32_t colour, int y0, int y1, int x);

// Clears the lowest bit of every channel, so that halved pixels can be added: for the screen's pixel format.
uint16_t HalfMask16();

// On raw pixels, not clipped. The pitch is in pixels; a count below 1 draws nothing.
void StorePixel16(uint16_t* pixel, uint16_t value);
void BlendPixel16Raw(uint16_t* pixel, uint16_t value, uint16_t mask);
void FillSpan16(uint16_t* first, int count, uint16_t value);
void BlendSpan16(uint16_t* first, int count, uint16_t value, uint16_t mask);
void FillColumn16(uint16_t* first, int pitch, int count, uint16_t value);
void BlendColumn16(uint16_t* first, int pitch, int count, uint16_t value, uint16_t mask);
void FillRect16(uint16_t* first, int pitch, int width, int height, uint16_t value);
// Darkens to half intensity.
void BlendRect16(uint16_t* first, int pitch, int width, int height, uint16_t mask);

// Mirrors a picture top to bottom. The rows of both lie without gaps.
void CopyRowsFlipped(const void* source, void* destination, size_t rowBytes, size_t rows);
