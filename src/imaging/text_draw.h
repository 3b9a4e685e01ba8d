// One text with its font, colours, shadow or outline, drawn at a point of a device context.
#pragma once

#include <cstdint>

#include "base/node_list.h"
#include "base/rect.h"
#include "base/str.h"
#include "platform/types.h"

// What a text is built from. Face and all that follows go to LoadFont.
struct TextDrawParams {
    int id = 0;
    const char16_t* text = u"";
    POINT position{0, 0};
    const char* face = "";
    int fontHeight = 0;
    bool fontResource = false;  // the face is a font file to register
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    bool antialiased = false;
    bool quiet = false;
};

// The caller's device context, or a temporary one of the display when there is none, with the font selected.
class CMeasuringDC {
public:
    CMeasuringDC(HDC given, HFONT font);
    ~CMeasuringDC();
    CMeasuringDC(const CMeasuringDC&) = delete;
    CMeasuringDC& operator=(const CMeasuringDC&) = delete;

    const HDC dc;

private:
    const bool temporary;
};

class CTextDraw : public CNode {
public:
    // Throws std::domain_error when there is no font.
    explicit CTextDraw(const TextDrawParams& params);
    ~CTextDraw() override;
    CTextDraw(const CTextDraw&) = delete;
    CTextDraw& operator=(const CTextDraw&) = delete;

    virtual void Draw(HDC dc);
    // Size of the whole text, its shadow or outline included. Without a context a temporary one is used.
    bool Measure(SIZE& size, HDC dc = nullptr) const;

    HFONT font;
    CStr face;
    CStr text8;
    CWStr text;
    bool fontResource;
    int fontHeight;
    CRect clip{0, 0, 0, 0};  // all zero: none
    uint32_t textColor = 0xFFFFFFFF;
    uint32_t backColor = 0xFF000000;
    uint32_t shadowColor = 0xFF000000;
    bool transparent = true;
    bool shadow = false;
    bool outline = false;
    bool wide = true;  // draws `text`; else `text8`
    int x;
    int y;

protected:
    bool HasClip() const;
    void SelectInto(HDC dc) const;
};
