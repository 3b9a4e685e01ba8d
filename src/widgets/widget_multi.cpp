#include "widgets/widget_multi.h"

#include <algorithm>

void CWidgetStatiqueMulti::Init(const char16_t* newText, const TextValues& values, const char* newBitmap) {
    TextValues multiLine = values;
    multiLine.multiLine = true;
    SetTextAndStyle(newText, multiLine);
    bitmapName = newBitmap;
    LoadSprites();
}

bool CWidgetStatiqueMulti::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("TEXTE")) {
            SetTextStyle(ReadTextValues(line, TextValueList::kMultiLine));
        } else if (line.Is("BITMAPS")) {
            bitmapName = line.Text();
        } else if (line.Is("PARAMS")) {
            line.Number();  // without a meaning
            hideWhenFits = line.Flag();
        } else if (line.Is("ASCENSEUR")) {
            scrollBar = Adopt<CWidgetSlider>(line.Text());
        }
    }
    return true;
}

void CWidgetStatiqueMulti::LoadSprites() {
    bitmap = AddSprite(bitmapName.text, 1);
    Layout();
    RebuildText();
}

void CWidgetStatiqueMulti::Layout() {
    CWidgetObjet::Layout();
    ShowOnly({bitmap});
    if (scrollBar) {
        PlaceAtRightEdge(scrollBar);
        ScrollToValue();
    }
}

void CWidgetStatiqueMulti::RebuildText() {
    CWidgetObjet::RebuildText();
    scrollBarRanged = false;
    const int32_t lineHeight = GetLineSize().cy;
    visibleLines = lineHeight > 0 ? std::max(GetHeight() - 6, 0) / lineHeight : 0;
    if (scrollBar) {
        // Only whole lines show.
        hasTextClip = true;
        textClip = GetAdjustedRect(style.margin, 0, 0, 0);
        textClip.bottom = textClip.top + lineHeight * visibleLines - 1;
        PlaceText();
    }
}

int32_t CWidgetStatiqueMulti::GetLineCount() const {
    CWidgetTextSprite* sprite = GetTextSprite();
    return sprite ? sprite->GetLineCount() : 0;
}

SIZE CWidgetStatiqueMulti::GetLineSize() const {
    SIZE size{0, 0};
    if (CWidgetTextSprite* sprite = GetTextSprite()) {
        sprite->GetLineSize(size, 0);
        size.cy = sprite->lineHeight;  // without the shadow, as the lines stand
    }
    return size;
}

void CWidgetStatiqueMulti::Tick() {
    CWidgetObjet::Tick();
    if (!scrollBar || !GetTextSprite()) {
        return;
    }
    const int32_t lineCount = GetLineCount();
    const bool fits = lineCount <= visibleLines;
    if (!scrollBarRanged) {
        scrollBarRanged = true;
        const int32_t value = scrollBar->GetValue() - 1;
        if (fits) {
            scrollBar->SetRange(1, 1, value);
        } else {
            scrollBar->SetRange(lineCount - visibleLines + 1, visibleLines - 1, value);
        }
        scrollBar->Layout();
        scrollBar->SetVisible(IsVisible());
    }
    if (fits && hideWhenFits) {
        scrollBar->Hide();  // also after the label was shown with all its children
    }
}

bool CWidgetStatiqueMulti::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventValue && source == scrollBar) {
        ScrollToValue();
    }
    return CWidgetObjet::OnEvent(source, type, param, extra);
}

void CWidgetStatiqueMulti::ScrollToValue() {
    if (scrollBar) {
        SetTextScroll(GetLineSize().cy * (scrollBar->GetValue() - 1));
    }
}

void CWidgetStatiqueMulti::SetScrollValue(int32_t value) {
    if (scrollBar) {
        scrollBar->SetValue(value);
    }
}
