// A long text in several lines, with a scroll bar if the template names one.
#pragma once

#include "widgets/widget_slider.h"

class CWidgetStatiqueMulti : public CWidgetObjet {
public:
    explicit CWidgetStatiqueMulti(CSndBank* soundBank) : CWidgetObjet(soundBank) { style.multiLine = true; }

    // In place of a template line. `newText` null: no text; it counts when the values name no text of the catalog.
    void Init(const char16_t* newText, const TextValues& values, const char* bitmap = "");

    void SetScrollValue(int32_t value);  // from 1: the first line shown
    int32_t GetLineCount() const;
    SIZE GetLineSize() const;  // of one line in the text's font

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;
    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;
    void Tick() override;
    void Layout() override;
    void RebuildText() override;

protected:
    virtual void ScrollToValue();

private:
    CStr bitmapName;
    CSprite* bitmap = nullptr;
    CWidgetSlider* scrollBar = nullptr;
    bool scrollBarRanged = false;  // for the current text
    int32_t visibleLines = 0;
    bool hideWhenFits = true;
};
