// The text of a widget.
#include <string>

#include "base/text_words.h"
#include "platform/gdi.h"
#include "widgets/widget_objet.h"

namespace {

// How a text box is told the alignment of several lines.
uint32_t BoxFormat(int32_t alignment) {
    const struct {
        int32_t alignment;
        uint32_t format;
    } formats[] = {{kAlignCentre, DT_CENTER},
                   {kAlignRight, DT_RIGHT},
                   {kAlignMiddleCentre, DT_VCENTER | DT_CENTER},
                   {kAlignMiddleLeft, DT_VCENTER},
                   {kAlignMiddleRight, DT_VCENTER | DT_RIGHT},
                   {kAlignBottomCentre, DT_BOTTOM | DT_CENTER},
                   {kAlignBottomLeft, DT_BOTTOM},
                   {kAlignBottomRight, DT_BOTTOM | DT_RIGHT}};
    for (const auto& entry : formats) {
        if (entry.alignment == alignment) {
            return DT_WORDBREAK | entry.format;
        }
    }
    return DT_WORDBREAK;
}

}  // namespace

void CWidgetObjet::SetTextStyle(const TextValues& values) {
    hasText = true;
    style = values;
    if (style.textId > 0 && !g_TextCatalog.GetString(style.textId, text)) {
        style.textId = -1;
    }
    textScroll = 0;
    RebuildText();
}

void CWidgetObjet::SetTextAndStyle(const char16_t* newText, const TextValues& values) {
    if (newText) {
        text = newText;
        SetTextStyle(values);
    }
}

void CWidgetObjet::SetText(const char16_t* newText) {
    text = newText;
    hasText = true;
    style.textId = -1;
    textScroll = 0;
    RebuildText();
}

bool CWidgetObjet::SetTextId(int32_t textId) {
    CWStr found;
    if (textId <= 0 || !g_TextCatalog.GetString(textId, found)) {
        return false;
    }
    SetText(found.text);
    style.textId = textId;
    return true;
}

void CWidgetObjet::SetNumber(int32_t value) {
    text = CWStr(std::to_string(value).c_str());
    style.textId = -1;
    RebuildText();
}

int32_t CWidgetObjet::GetNumber() const {
    return static_cast<int32_t>(DecimalValue(text.text + (*text.text == u'+' ? 1 : 0)));
}

bool CWidgetObjet::SetTextColor(uint32_t colour) {
    if (colour == style.colour) {
        return false;
    }
    style.colour = colour;
    if (textDraw) {
        textDraw->textColor = colour;
    }
    Invalidate();
    return true;
}

bool CWidgetObjet::SetTextBackground(uint32_t colour) {
    textTransparent = false;
    if (colour == textBackground) {
        return false;
    }
    textBackground = colour;
    if (textDraw) {
        textDraw->backColor = colour;
        textDraw->transparent = false;
    }
    Invalidate();
    return true;
}

bool CWidgetObjet::SetFontSize(int32_t size) {
    if (size == style.height) {
        return false;
    }
    style.height = size;
    RebuildText();
    return true;
}

void CWidgetObjet::SetTextScroll(int32_t pixels) {
    textScroll = pixels;
    PlaceText();
    Invalidate();
}

std::unique_ptr<CTextDraw> CWidgetObjet::CreateTextDraw(const CWStr& shown) const {
    return std::make_unique<CTextDraw>(MakeTextParams(shown, GetPosition(), style.face, style.height, style.flags));
}

std::unique_ptr<CWidgetTextSprite> CWidgetObjet::CreateTextSprite(const CWStr& shown) const {
    auto sprite = std::make_unique<CWidgetTextSprite>(
        MakeTextParams(shown, GetPosition(), style.face, style.height, style.flags));
    sprite->format = BoxFormat(style.alignment);
    sprite->box = TextBox();
    sprite->clip = GetAdjustedRect(style.margin, 0, 0, 0);
    return sprite;
}

CWidgetTextSprite* CWidgetObjet::GetTextSprite() const {
    return style.multiLine ? static_cast<CWidgetTextSprite*>(textDraw.get()) : nullptr;
}

void CWidgetObjet::RebuildText() {
    if (!hasText) {
        return;
    }
    if (style.multiLine) {
        textDraw = CreateTextSprite(text);
    } else {
        textDraw = CreateTextDraw(text);
    }
    textDraw->textColor = style.colour;
    textDraw->transparent = textTransparent;
    textDraw->backColor = textBackground;
    textDraw->shadow = style.flags.shadow;
    textDraw->outline = style.flags.outline && !style.flags.shadow;
    textDraw->Measure(textSize);
    PlaceText();
    Invalidate();
}

CRect CWidgetObjet::TextBox() const {
    return GetAdjustedRect(style.margin, -textScroll, 0, 0);
}

void CWidgetObjet::PlaceText() {
    if (!textDraw) {
        return;
    }
    if (CWidgetTextSprite* sprite = GetTextSprite()) {
        const CRect box = TextBox();
        sprite->dirty |= box.right - box.left != sprite->box.right - sprite->box.left;
        sprite->box = box;
        sprite->clip = hasTextClip ? textClip : GetAdjustedRect(style.margin, 0, 0, 0);
        return;
    }
    // The halves are rounded toward zero: a text too large for its widget overflows it evenly.
    const int32_t lefts[] = {style.margin, (GetWidth() - textSize.cx) / 2, GetWidth() - style.margin - textSize.cx};
    const bool known = style.alignment >= kAlignLeft && style.alignment <= kAlignRight;
    textDraw->x = rect.left + (known ? lefts[style.alignment] : 0);
    textDraw->y = rect.top + (known ? (GetHeight() - textSize.cy) / 2 : 0);
    textDraw->clip = rect;
}

void CWidgetObjet::MoveText(int32_t dx, int32_t dy) {
    if (!textDraw) {
        return;
    }
    textDraw->x += dx;
    textDraw->y += dy;
    textDraw->clip = textDraw->clip.Moved(dx, dy);
    if (CWidgetTextSprite* sprite = GetTextSprite()) {
        sprite->box = sprite->box.Moved(dx, dy);
    }
    if (hasTextClip) {
        textClip = textDraw->clip;
    }
}
