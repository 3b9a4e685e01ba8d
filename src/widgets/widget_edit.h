// A line of text that the player writes.
#pragma once

#include <string>

#include "widgets/widget_slider.h"
#include "widgets/widget_statique.h"

class CWidgetEdit : public CWidgetStatique {
public:
    using CWidgetStatique::CWidgetStatique;

    bool IsFreeText() const { return freeText; }  // else digits only
    void CaretHome() { caret = 0; }
    void CaretEnd() { caret = GetText().length; }

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;
    bool OnKeyDown(uint32_t key, char character, uint32_t modifiers) override;
    void DrawExtra(CImageBase* image, HDC dc, DrawPass pass) override;
    bool Parse(CTemplateLine& line) override;
    void Tick() override;
    void Layout() override;
    void SetFocus() override;
    void KillFocus() override;

private:
    void EditText(std::u16string& edited, uint32_t key, char character);
    bool Accepts(char16_t character, size_t length) const;
    int32_t CaretX() const;

    bool freeText = true;
    int32_t maxLength = 10;
    bool hasCaret = false;
    uint32_t caretColour = 0;
    int32_t caretHeight = 10;
    int32_t caret = 0;  // characters before it
    CWidgetSlider* spin = nullptr;
    double blinkStart = 0;  // seconds
};
