#include "platform/gdi.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/blend16.h"
#include "platform/crt.h"
#include "platform/display/rects.h"
#include "platform/system/fault.h"
#include "platform/text/gdi_dc.h"
#include "platform/text/typeface.h"

struct PlatGdiObject {
    // A font when there is a typeface, else a region.
    std::shared_ptr<plat::Typeface> typeface = nullptr;
    bool underline = false;
    bool strikeout = false;
    RECT region = {};

    int selections = 0;    // contexts that hold it
    bool deleted = false;  // by its owner, while it was selected
};

namespace {

constexpr int kDefaultHeight = 16;
constexpr int kTallest = 512;

// What a context writes with before a font is selected. It counts as selected for ever, so nobody deletes it.
HFONT DefaultFont() {
    static const HFONT font = new PlatGdiObject{
        .typeface = plat::Typeface::Find({.name = "arial", .height = kDefaultHeight}), .selections = 1};
    return font;
}

const PlatGdiObject& FontOf(const PlatDc& dc) {
    return dc.font ? *dc.font : *DefaultFont();
}

void Deselect(HGDIOBJ object) {
    if (object && --object->selections == 0 && object->deleted) {
        delete object;
    }
}

std::u16string Wide(const char* text, int length) {
    std::u16string wide(std::max(length, 0), u'\0');
    if (length > 0) {
        wide.resize(MultiByteToWideChar(CP_ACP, 0, text, length, wide.data(), length));
    }
    return wide;
}

int WidthOf(const PlatGdiObject& font, std::u16string_view text) {
    int width = 0;
    if (font.typeface) {
        for (const char16_t c : text) {
            width += font.typeface->Get(c).advance;
        }
    }
    return width;
}

bool Measure(const PlatDc& dc, std::u16string_view text, SIZE& size) {
    const PlatGdiObject& font = FontOf(dc);
    size = {WidthOf(font, text), font.typeface ? font.typeface->height : 0};
    return font.typeface != nullptr;
}

uint16_t Pack(COLORREF color, bool is555) {
    return plat::Pack16(color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF, is555);
}

uint16_t* PixelAt(const PlatDc& dc, int x, int y) {
    return reinterpret_cast<uint16_t*>(dc.pixels + y * dc.pitch) + x;
}

void Fill(const PlatDc& dc, const RECT& area, COLORREF color) {
    const uint16_t pixel = Pack(color, dc.is555);
    for (int y = area.top; y < area.bottom; ++y) {
        if (area.left < area.right) {
            std::fill_n(PixelAt(dc, area.left, y), area.right - area.left, pixel);
        }
    }
}

void DrawGlyph(const PlatDc& dc, const plat::Glyph& glyph, int x, int y, const RECT& clip, uint16_t color) {
    const RECT cell = {x + glyph.left, y + glyph.top, x + glyph.left + glyph.width, y + glyph.top + glyph.height};
    const RECT seen = plat::Intersect(cell, clip);
    const auto blend = dc.is555 ? &plat::BlendColorRow16<plat::Layout555> : &plat::BlendColorRow16<plat::Layout565>;
    for (int row = seen.top; row < seen.bottom && seen.left < seen.right; ++row) {
        const uint8_t* coverage = glyph.coverage.data() + (row - cell.top) * glyph.width + (seen.left - cell.left);
        blend(PixelAt(dc, seen.left, row), color, coverage, seen.right - seen.left);
    }
}

// `limit` is a further clip rectangle, or null.
bool DrawLine(const PlatDc& dc, int x, int y, const RECT* limit, std::u16string_view text) {
    const PlatGdiObject& font = FontOf(dc);
    if (!dc.pixels || !font.typeface) {
        return false;
    }
    RECT clip = {0, 0, dc.width, dc.height};
    if (dc.clipped) {
        clip = plat::Intersect(clip, dc.clip);
    }
    if (limit) {
        clip = plat::Intersect(clip, *limit);
    }
    const int width = dc.backMode == OPAQUE || font.underline || font.strikeout ? WidthOf(font, text) : 0;
    if (dc.backMode == OPAQUE) {
        Fill(dc, plat::Intersect({x, y, x + width, y + font.typeface->height}, clip), dc.backColor);
    }
    const uint16_t color = Pack(dc.textColor, dc.is555);
    int pen = x;
    for (const char16_t c : text) {
        const plat::Glyph& glyph = font.typeface->Get(c);
        DrawGlyph(dc, glyph, pen, y, clip, color);
        pen += glyph.advance;
    }
    const auto drawBar = [&](const plat::TextBar& bar) {
        Fill(dc, plat::Intersect({x, y + bar.top, x + width, y + bar.top + bar.thickness}, clip), dc.textColor);
    };
    if (font.underline) {
        drawBar(font.typeface->underline);
    }
    if (font.strikeout) {
        drawBar(font.typeface->strikeout);
    }
    return true;
}

// The lines that DrawTextA puts below each other.
std::vector<std::u16string_view> Lines(const PlatGdiObject& font, std::u16string_view text, int width, UINT format) {
    std::vector<std::u16string_view> lines;
    if (format & DT_SINGLELINE) {
        return {text};
    }
    while (!text.empty()) {
        std::u16string_view line = text.substr(0, text.find(u'\n'));
        size_t next = line.size() + 1;
        if ((format & DT_WORDBREAK) && WidthOf(font, line) > width) {
            // The last blank before which everything fits; a word wider than the rectangle stays whole.
            size_t fit = line.find(u' ');
            for (size_t blank = fit; blank != line.npos && WidthOf(font, line.substr(0, blank)) <= width;
                 blank = line.find(u' ', blank + 1)) {
                fit = blank;
            }
            if (fit != line.npos) {
                line = line.substr(0, fit);
                next = fit + 1;
            }
        }
        lines.push_back(line.ends_with(u'\r') ? line.substr(0, line.size() - 1) : line);
        text.remove_prefix(std::min(next, text.size()));
    }
    return lines;
}

}  // namespace

namespace plat {

HDC CreateDc(const PlatDc& target) {
    return new PlatDc(target);
}

void DeleteDc(HDC dc) {
    if (dc) {
        Deselect(dc->font);
        delete dc;
    }
}

}  // namespace plat

int AddFontResourceA(const char* file) {
    return plat::Fault("AddFontResourceA") ? 0 : plat::AddFontFile(plat::HostPath(file), file);
}

BOOL RemoveFontResourceA(const char* file) {
    return plat::RemoveFontFile(file);
}

HFONT CreateFontA(int height, int, int, int, int weight, DWORD italic, DWORD underline, DWORD strikeOut, DWORD, DWORD,
                  DWORD, DWORD quality, DWORD, const char* face) {
    if (plat::Fault("CreateFontA")) {
        return nullptr;
    }
    auto typeface = plat::Typeface::Find({.name = face ? face : "",
                                          .height = height > 0 ? std::min(height, kTallest) : kDefaultHeight,
                                          .bold = weight >= FW_BOLD,
                                          .italic = italic != 0,
                                          .antialiased = quality != NONANTIALIASED_QUALITY});
    if (!typeface) {
        return nullptr;
    }
    return new PlatGdiObject{.typeface = std::move(typeface), .underline = underline != 0, .strikeout = strikeOut != 0};
}

BOOL DeleteObject(HGDIOBJ object) {
    if (!object) {
        return FALSE;
    }
    if (object->selections > 0) {
        object->deleted = true;
    } else {
        delete object;
    }
    return TRUE;
}

HGDIOBJ SelectObject(HDC dc, HGDIOBJ object) {
    if (!dc || !object || !object->typeface) {
        return nullptr;
    }
    const HGDIOBJ old = dc->font ? dc->font : DefaultFont();
    ++object->selections;
    Deselect(dc->font);
    dc->font = object;
    return old;
}

HDC CreateICA(const char*, const char*, const char*, const void*) {
    return plat::Fault("CreateICA") ? nullptr : new PlatDc;
}

BOOL DeleteDC(HDC dc) {
    plat::DeleteDc(dc);
    return dc != nullptr;
}

COLORREF SetTextColor(HDC dc, COLORREF color) {
    return std::exchange(dc->textColor, color);
}

COLORREF SetBkColor(HDC dc, COLORREF color) {
    return std::exchange(dc->backColor, color);
}

int SetBkMode(HDC dc, int mode) {
    return std::exchange(dc->backMode, mode);
}

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return new PlatGdiObject{.region = {left, top, right, bottom}};
}

int SelectClipRgn(HDC dc, HRGN region) {
    dc->clipped = region != nullptr;
    if (region) {
        dc->clip = region->region;
    }
    return 2;  // a simple region
}

BOOL TextOutA(HDC dc, int x, int y, const char* text, int length) {
    return dc && DrawLine(*dc, x, y, nullptr, Wide(text, length));
}

BOOL TextOutW(HDC dc, int x, int y, const char16_t* text, int length) {
    return dc && DrawLine(*dc, x, y, nullptr, {text, static_cast<size_t>(std::max(length, 0))});
}

BOOL ExtTextOutA(HDC dc, int x, int y, UINT options, const RECT* clip, const char* text, UINT length, const int*) {
    return dc && DrawLine(*dc, x, y, options & ETO_CLIPPED ? clip : nullptr, Wide(text, static_cast<int>(length)));
}

BOOL ExtTextOutW(HDC dc, int x, int y, UINT options, const RECT* clip, const char16_t* text, UINT length, const int*) {
    return dc && DrawLine(*dc, x, y, options & ETO_CLIPPED ? clip : nullptr, {text, length});
}

int DrawTextA(HDC dc, const char* text, int length, RECT* rect, UINT format) {
    const PlatGdiObject& font = FontOf(*dc);
    if (!font.typeface) {
        return 0;
    }
    const std::u16string wide = Wide(text, length < 0 ? static_cast<int>(std::string_view(text).size()) : length);
    const int lineHeight = font.typeface->height;
    const auto lines = Lines(font, wide, rect->right - rect->left, format);
    const int total = lineHeight * static_cast<int>(lines.size());

    int y = rect->top;
    if (format & DT_SINGLELINE) {
        if (format & DT_VCENTER) {
            y += (rect->bottom - rect->top - total) / 2;
        } else if (format & DT_BOTTOM) {
            y = rect->bottom - total;
        }
    }
    for (const std::u16string_view line : lines) {
        if ((format & DT_EDITCONTROL) && y + lineHeight > rect->bottom) {
            break;
        }
        int x = rect->left;
        if (format & DT_CENTER) {
            x += (rect->right - rect->left - WidthOf(font, line)) / 2;
        } else if (format & DT_RIGHT) {
            x = rect->right - WidthOf(font, line);
        }
        DrawLine(*dc, x, y, format & DT_NOCLIP ? nullptr : rect, line);
        y += lineHeight;
    }
    return total;
}

BOOL GetTextExtentPoint32A(HDC dc, const char* text, int length, SIZE* size) {
    return dc && Measure(*dc, Wide(text, length), *size);
}

BOOL GetTextExtentPoint32W(HDC dc, const char16_t* text, int length, SIZE* size) {
    return dc && Measure(*dc, {text, static_cast<size_t>(std::max(length, 0))}, *size);
}
