// Fonts and text output on a device context. Colours are 0xAARRGGBB (the alpha is dropped), rectangles are inclusive.
// Each function reports by its result only; LoadFont alone may show a warning.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/rect.h"
#include "platform/types.h"

// A font of the given cell height. `face` is the family's name; with `addResource` also the font file that holds it.
HFONT LoadFont(const char* face, int height, bool addResource, bool bold, bool italic, bool underline, bool strikeout,
               bool antialiased, bool quiet);
void UnloadFont(HFONT font, const char* resourceFile, bool wasAdded);

// (x, y) is the top left corner of the first letter's cell.
bool DrawString(HDC dc, int x, int y, const char* text);
bool DrawStringW(HDC dc, int x, int y, const char16_t* text);
bool DrawStringClipped(HDC dc, int x, int y, const CRect& clip, const char* text);
bool DrawStringClippedW(HDC dc, int x, int y, const CRect& clip, const char16_t* text);
// `format` holds the DT_ flags. A clip rectangle of zeros means none.
bool DrawTextInRect(HDC dc, const char* text, const CRect& rect, const CRect& clip, uint32_t format);

// A context of the display without pixels, for measuring.
HDC CreateDisplayIC();
void DeleteDeviceContext(HDC dc);
HGDIOBJ SelectGdiObject(HDC dc, HGDIOBJ object);

void SetTextColorARGB(HDC dc, uint32_t color);
void SetBkColorARGB(HDC dc, uint32_t color);
void SetBkTransparent(HDC dc, bool transparent);

bool GetTextExtent(HDC dc, std::string_view text, SIZE& size);
bool GetTextExtentW(HDC dc, std::u16string_view text, SIZE& size);
