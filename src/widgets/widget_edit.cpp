#include "widgets/widget_edit.h"

#include <algorithm>

#include "base/clock.h"
#include "framework/keys.h"
#include "imaging/pixels16.h"

namespace {

constexpr double kBlinkHalf = 0.5;  // seconds that the caret shows, and then does not

// The digits of the numeric pad, whatever the layout gives for it.
char CharacterOf(uint32_t key, char typed) {
    const struct {
        uint32_t key;
        char digit;
    } pad[] = {{Key::numpadSeven, '7'}, {Key::numpadEight, '8'}, {Key::numpadNine, '9'}, {Key::numpadFour, '4'},
               {Key::numpadFive, '5'},  {Key::numpadSix, '6'},   {Key::numpadOne, '1'},  {Key::numpadTwo, '2'},
               {Key::numpadThree, '3'}, {Key::numpadZero, '0'}};
    for (const auto& entry : pad) {
        if (entry.key == key) {
            return entry.digit;
        }
    }
    return typed;
}

}  // namespace

bool CWidgetEdit::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("TEXTE")) {
            SetTextStyle(ReadTextValues(line, TextValueList::kEdit));
        } else if (line.Is("BITMAPS")) {
            bitmapName = line.Text();
        } else if (line.Is("ICONES")) {
            iconName = line.Text();
        } else if (line.Is("PARAMS")) {
            freeText = line.Flag();
            maxLength = line.Number();
        } else if (line.Is("CURSOR")) {
            hasCaret = true;
            caretColour = line.Colour();
            caretHeight = line.Number();
        } else if (line.Is("SPIN")) {
            if (auto* found = Adopt<CWidgetSlider>(line.Text())) {
                spin = found;
                freeText = false;
            }
        }
    }
    return true;
}

void CWidgetEdit::Layout() {
    CWidgetStatique::Layout();
    if (spin) {
        PlaceAtRightEdge(spin);
        maxLength = static_cast<int32_t>(std::to_string(spin->GetMax()).size());
    }
}

// ---- Focus and caret ----

void CWidgetEdit::SetFocus() {
    CWidgetStatique::SetFocus();
    Invalidate();
    CaretEnd();
}

void CWidgetEdit::KillFocus() {
    CWidgetStatique::KillFocus();
    Invalidate();
}

void CWidgetEdit::Tick() {
    CWidgetStatique::Tick();
    if (HasFocus()) {
        Invalidate();  // the caret blinks
    }
}

int32_t CWidgetEdit::CaretX() const {
    SIZE before{0, 0};
    if (caret > 0) {
        CreateTextDraw(GetText().Left(caret))->Measure(before);
    }
    return GetTextDraw()->x + before.cx;
}

void CWidgetEdit::DrawExtra(CImageBase* image, HDC, DrawPass pass) {
    if (pass != kImagePass || !HasFocus() || !hasCaret || !GetTextDraw()) {
        return;
    }
    const double now = CClock::Seconds();
    const double elapsed = now - blinkStart;
    if (elapsed <= kBlinkHalf) {
        const int32_t top = GetCenter().y - caretHeight / 2;
        DrawVLine16(*image, caretColour, top, top + caretHeight - 1, CaretX());
    } else if (elapsed > 2 * kBlinkHalf) {
        blinkStart = now;
    }
}

// ---- Keys ----

bool CWidgetEdit::OnKeyDown(uint32_t key, char character, uint32_t modifiers) {
    const bool taken = CWidgetStatique::OnKeyDown(key, character, modifiers);
    if (!HasFocus()) {
        return taken;
    }
    if (key == Key::escape || key == Key::enter || key == Key::numpadEnter) {
        OnEvent(this, key == Key::escape ? kEventEditCancelled : kEventEditValidated, 0, 0);
        KillFocus();
        return taken;
    }
    const std::u16string before(GetText().text);
    caret = std::clamp(caret, 0, GetText().length);  // a screen may have set a shorter text
    std::u16string edited = before;
    EditText(edited, key, character);
    if (edited != before) {
        SetText(edited.c_str());
        if (!freeText && spin) {
            spin->SetValue(GetNumber());
        }
        OnEvent(this, kEventTextChanged, 0, 0);
    }
    return taken;
}

void CWidgetEdit::EditText(std::u16string& edited, uint32_t key, char character) {
    const int32_t length = static_cast<int32_t>(edited.size());
    switch (key) {
        case Key::backspace:
            if (caret > 0) {
                edited.erase(static_cast<size_t>(--caret), 1);
            }
            return;
        case Key::erase:
            if (caret < length) {
                edited.erase(static_cast<size_t>(caret), 1);
            }
            return;
        case Key::left:
            caret = std::max(caret - 1, 0);
            return;
        case Key::right:
            caret = std::min(caret + 1, length);
            return;
        case Key::home:
            caret = 0;
            return;
        case Key::end:
            caret = length;
            return;
        default:
            break;
    }
    const char typed[] = {CharacterOf(key, character), 0};
    const CWStr added(typed);
    if (added.length == 1 && Accepts(added.text[0], edited.size())) {
        edited.insert(static_cast<size_t>(caret++), 1, added.text[0]);
    }
}

bool CWidgetEdit::Accepts(char16_t character, size_t length) const {
    if (static_cast<int32_t>(length) + 1 > maxLength || character < u' ') {
        return false;
    }
    const bool isDigit = character >= u'0' && character <= u'9';
    return freeText || (isDigit && !(character == u'0' && caret == 0));  // no leading zero
}

// ---- The spin control ----

bool CWidgetEdit::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventValue && source == spin) {
        SetNumber(param);
    }
    return CWidgetStatique::OnEvent(source, type, param, extra);
}
