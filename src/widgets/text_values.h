// How a text looks, as templates give it behind TEXTE and BULLE.
#pragma once

#include <cstdint>

#include "base/str.h"
#include "imaging/text_draw.h"

class CTemplateLine;

// In the order of the template.
struct TextFlags {
    bool fontFile = false;  // the face is a font file to register
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeOut = false;
    bool smooth = false;
    bool quiet = true;  // no warning when the font file cannot be registered
    bool shadow = false;
    bool outline = false;  // not together with a shadow
};

// The place of a text in its widget. Single lines know the first three, in the middle of the height.
enum TextAlignment : int32_t {
    kAlignLeft = 0,
    kAlignCentre = 1,
    kAlignRight = 2,
    kAlignMiddleCentre = 10,
    kAlignMiddleLeft = 11,
    kAlignMiddleRight = 12,
    kAlignBottomCentre = 20,
    kAlignBottomLeft = 21,
    kAlignBottomRight = 22,
};

struct TextValues {
    int32_t textId = -1;           // in g_TextCatalog; 0 or less: none
    uint32_t colour = 0xFFFFFFFF;  // 0xAARRGGBB
    CStr face;
    int32_t height = 10;
    TextFlags flags;
    int32_t alignment = kAlignCentre;
    bool multiLine = false;
    int32_t margin = 2;  // between the text and the left or right edge, in pixels
};

// The lists of values that the widget types have behind TEXTE. All begin with id, colour, face, height and flags.
enum class TextValueList {
    kCaption,    // nothing more: centred
    kEdit,       // alignment; margin 10
    kMultiLine,  // alignment, margin; always of several lines
    kFull,       // alignment, several lines (0 or 1), margin
};

TextFlags ReadTextFlags(CTemplateLine& line);
TextValues ReadTextValues(CTemplateLine& line, TextValueList list);

// For a text at that point.
TextDrawParams MakeTextParams(const CWStr& text, POINT position, const CStr& face, int32_t height,
                              const TextFlags& flags);
