// A list of lines with cells in columns. Screens fill it; the player selects a line.
#pragma once

#include <vector>

#include "widgets/widget_slider.h"

class CWidgetListBox : public CWidgetObjet {
public:
    explicit CWidgetListBox(CSndBank* soundBank) : CWidgetObjet(soundBank) {}

    int32_t AddLine();  // returns its index
    // Any widget can be a cell. It becomes the line's child. The line must exist.
    void SetCell(int32_t line, int32_t column, CWidgetObjet* cell);
    bool Select(int32_t line, bool scroll);
    bool HasSelection() const { return selected >= 0; }
    int32_t GetSelection() const { return selected; }  // -1: none
    int32_t GetLineCount() const { return static_cast<int32_t>(lines.size()); }
    int32_t LineAt(int32_t x, int32_t y) const;  // -1: none
    void UpdateLines();                          // after Show, which shows also what is scrolled away

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;
    void UpdatePosition() override;
    bool OnKeyUp(uint32_t key, char character, uint32_t modifiers) override;
    bool OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) override;
    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;
    void Layout() override;

private:
    void Scroll();
    void ReportSelection();

    CStr bitmapName;
    CSprite* bitmap = nullptr;
    CWidgetSlider* scrollBar = nullptr;
    bool hideWhenFits = true;
    int32_t lineHeight = 0;
    POINT lineOffset{0, 0};  // of the first visible line
    std::vector<int32_t> columns;
    std::vector<CWidgetObjet*> lines;
    int32_t firstVisible = 0;
    int32_t lastVisible = 0;
    int32_t visibleLines = 0;  // that fit
    int32_t selected = -1;
    uint32_t selectionColour = 0;
};
