// A text laid out into the lines of a box.
#pragma once

#include <vector>

#include "imaging/text_draw.h"

class CWidgetTextSprite : public CTextDraw {
public:
    using CTextDraw::CTextDraw;

    // Places the box: its right edge is left + width. Its height is that of the lines, from `top` or, when that is -1,
    // up from `bottom`; both -1: from 0.
    void SetBox(int left, int width, HDC dc = nullptr, int top = -1, int bottom = -1);
    int GetLineCount(HDC dc = nullptr);
    void GetLineSize(SIZE& size, int index, HDC dc = nullptr);

    void Draw(HDC dc) override;
    bool DrawLines(HDC dc, const CRect& rect);

    void ClearLines();
    // Rebuilds the lines. With `replaceNoBreak` the no-break character becomes a space once the lines stand.
    void Layout(HDC dc = nullptr, bool replaceNoBreak = false);
    // The screen rectangle of an occurrence of `needle`, counted from 0. `start` 0 searches from the first line,
    // another value goes on at that character of the line where the last search ended; `end` is the value to go on
    // with.
    bool FindText(CRect& rect, HDC dc, const char16_t* needle, int& end, int start, int occurrence);
    // The screen rectangle of that part of the text. False unless it stands on one line.
    bool LocateText(CRect& rect, size_t start, size_t length);
    // Returns how many characters of the text were replaced.
    int ReplaceChar(char16_t character, char16_t replacement);

    CRect box{0, 0, 0, 0};
    uint32_t format = 0;  // DT_ flags of platform/gdi.h
    std::vector<CWStr> lines;
    std::vector<SIZE> lineSizes;
    int lineHeight = 0;
    bool dirty = true;  // set it after a change of text, font or box
    int findCursor = 0;
    char16_t noBreak = u'#';  // joins words, shown as a space

private:
    CRect RectInLine(HDC dc, size_t index, size_t start, size_t length);
};
