#include "base/gdi_text.h"

#include <cstring>
#include <string>

#include "base/errors.h"
#include "platform/gdi.h"
#include "platform/user.h"

namespace {

constexpr DWORD kVariablePitch = 2;

int LengthOf(const char* text) {
    return static_cast<int>(std::strlen(text));
}

int LengthOf(const char16_t* text) {
    return static_cast<int>(std::char_traits<char16_t>::length(text));
}

// The system's rectangles end before their right and bottom edges.
RECT SystemRect(const CRect& rect) {
    return {rect.left, rect.top, rect.right + 1, rect.bottom + 1};
}

COLORREF SystemColor(uint32_t argb) {
    return (argb & 0xFF) << 16 | (argb & 0xFF00) | (argb >> 16 & 0xFF);
}

void TellFontsChanged() {
    SendMessageA(HWND_BROADCAST, WM_FONTCHANGE, 0, 0);
}

}  // namespace

HFONT LoadFont(const char* face, int height, bool addResource, bool bold, bool italic, bool underline, bool strikeout,
               bool antialiased, bool quiet) {
    const bool added = addResource && AddFontResourceA(face) != 0;
    if (addResource && !added && !quiet) {
        RaiseWarning("Unable to load font '%s %u'...", face, static_cast<unsigned>(height));
    }
    const HFONT font =
        CreateFontA(height, 0, 0, 0, bold ? FW_BOLD : FW_NORMAL, italic, underline, strikeout, DEFAULT_CHARSET, 0, 0,
                    antialiased ? ANTIALIASED_QUALITY : NONANTIALIASED_QUALITY, kVariablePitch, face);
    if (added) {
        if (font) {
            TellFontsChanged();
        } else {
            RemoveFontResourceA(face);
        }
    }
    return font;
}

void UnloadFont(HFONT font, const char* resourceFile, bool wasAdded) {
    DeleteObject(font);
    if (wasAdded) {
        RemoveFontResourceA(resourceFile);
        TellFontsChanged();
    }
}

bool DrawString(HDC dc, int x, int y, const char* text) {
    return TextOutA(dc, x, y, text, LengthOf(text)) != FALSE;
}

bool DrawStringW(HDC dc, int x, int y, const char16_t* text) {
    return TextOutW(dc, x, y, text, LengthOf(text)) != FALSE;
}

bool DrawStringClipped(HDC dc, int x, int y, const CRect& clip, const char* text) {
    const RECT area = SystemRect(clip);
    return ExtTextOutA(dc, x, y, ETO_CLIPPED, &area, text, LengthOf(text), nullptr) != FALSE;
}

bool DrawStringClippedW(HDC dc, int x, int y, const CRect& clip, const char16_t* text) {
    const RECT area = SystemRect(clip);
    return ExtTextOutW(dc, x, y, ETO_CLIPPED, &area, text, LengthOf(text), nullptr) != FALSE;
}

bool DrawTextInRect(HDC dc, const char* text, const CRect& rect, const CRect& clip, uint32_t format) {
    const bool clipped = clip != CRect();
    if (clipped) {
        const RECT area = SystemRect(clip);
        const HRGN region = CreateRectRgn(area.left, area.top, area.right, area.bottom);
        SelectClipRgn(dc, region);
        DeleteObject(region);
    }
    RECT area = SystemRect(rect);
    const bool drawn = DrawTextA(dc, text, -1, &area, format) != 0;
    if (clipped) {
        SelectClipRgn(dc, nullptr);
    }
    return drawn;
}

HDC CreateDisplayIC() {
    return CreateICA("DISPLAY", nullptr, nullptr, nullptr);
}

void DeleteDeviceContext(HDC dc) {
    DeleteDC(dc);
}

HGDIOBJ SelectGdiObject(HDC dc, HGDIOBJ object) {
    return SelectObject(dc, object);
}

void SetTextColorARGB(HDC dc, uint32_t color) {
    SetTextColor(dc, SystemColor(color));
}

void SetBkColorARGB(HDC dc, uint32_t color) {
    SetBkColor(dc, SystemColor(color));
}

void SetBkTransparent(HDC dc, bool transparent) {
    SetBkMode(dc, transparent ? TRANSPARENT : OPAQUE);
}

bool GetTextExtent(HDC dc, std::string_view text, SIZE& size) {
    return GetTextExtentPoint32A(dc, text.data(), static_cast<int>(text.size()), &size) != FALSE;
}

bool GetTextExtentW(HDC dc, std::u16string_view text, SIZE& size) {
    return GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &size) != FALSE;
}
