#include "imaging/text_box.h"

#include <algorithm>
#include <string_view>

#include "base/gdi_text.h"
#include "imaging/text_layout.h"
#include "platform/gdi.h"

namespace {

std::u16string_view ViewOf(const CWStr& text) {
    return {text.text, static_cast<size_t>(text.length)};
}

// The halves are signed: what is larger than its room extends equally past both edges.
int AlignedX(const CRect& rect, int width, uint32_t format) {
    if (format & DT_CENTER) {
        return rect.left + (rect.right - rect.left - width + 1) / 2;
    }
    return format & DT_RIGHT ? rect.right - width : rect.left;
}

int AlignedY(const CRect& rect, int height, uint32_t format) {
    if (format & DT_VCENTER) {
        return rect.top + (rect.bottom - rect.top - height + 1) / 2;
    }
    return format & DT_BOTTOM ? rect.bottom - height : rect.top;
}

}  // namespace

void CWidgetTextSprite::SetBox(int left, int width, HDC dc, int top, int bottom) {
    box.left = left;
    box.right = left + width;
    Layout(dc, true);
    const int height = lineHeight * static_cast<int>(lines.size());
    if (top == -1) {
        top = bottom == -1 ? 0 : bottom - height;
    }
    box.top = top;
    box.bottom = top + height;
}

int CWidgetTextSprite::GetLineCount(HDC dc) {
    if (format & DT_SINGLELINE) {
        return 1;
    }
    if (wide && dirty) {
        Layout(dc);
    }
    return static_cast<int>(lines.size());
}

void CWidgetTextSprite::GetLineSize(SIZE& size, int index, HDC dc) {
    if (format & DT_SINGLELINE) {
        Measure(size, dc);
        return;
    }
    const bool exists = index >= 0 && index < GetLineCount(dc);
    size = exists ? lineSizes[index] : SIZE{0, 0};
}

void CWidgetTextSprite::Draw(HDC dc) {
    SelectInto(dc);
    // The 8-bit text keeps its shadow and outline inside the box, so it has a rectangle of its own each time.
    const auto draw = [&](const CRect& rect, const CRect& rect8) {
        if (wide) {
            DrawLines(dc, rect);
        } else {
            DrawTextInRect(dc, text8.text, rect8, clip, format);
        }
    };
    const auto [left, top, right, bottom] = box;
    if (shadow) {
        SetTextColorARGB(dc, shadowColor);
        draw({left + 1, top, right + 1, bottom + 1}, {left + 1, top, right, bottom});
        draw({left + 1, top + 1, right + 1, bottom + 1}, {left + 1, top + 1, right, bottom});
    } else if (outline) {
        SetTextColorARGB(dc, shadowColor);
        for (int i = -1; i <= 1; ++i) {
            for (int j = -1; j <= 1; ++j) {
                draw({left + i, top + j, right + i, bottom + j}, {left + i, top + j, right - 1, bottom - 1});
            }
        }
    }
    SetTextColorARGB(dc, textColor);
    draw(box, box);
}

bool CWidgetTextSprite::DrawLines(HDC dc, const CRect& rect) {
    SIZE size;
    Measure(size, dc);
    const bool multiLine =
        !(format & DT_SINGLELINE) && (rect.right - rect.left + 1 < size.cx || text.Find(u'\n') != -1);

    CRect visible = rect;
    const bool overlaps = !HasClip() || visible.Intersect(rect, clip);
    if (!multiLine) {
        const int left = AlignedX(rect, size.cx, format);
        const int top = AlignedY(rect, size.cy, format);
        if (!(format & DT_NOCLIP)) {
            if (overlaps) {
                DrawStringClippedW(dc, left, top, visible, text.text);
            }
        } else if (HasClip()) {
            DrawStringClippedW(dc, left, top, clip, text.text);
        } else {
            DrawStringW(dc, left, top, text.text);
        }
        return true;
    }
    if (dirty) {
        Layout(dc);
    }
    if (!overlaps) {
        return true;
    }
    int top = AlignedY(rect, lineHeight * static_cast<int>(lines.size()), format);
    for (size_t i = 0; i < lines.size(); ++i, top += lineHeight) {
        if ((format & DT_EDITCONTROL) && (top < box.top || top + size.cy > box.bottom)) {
            continue;
        }
        DrawStringClippedW(dc, AlignedX(rect, lineSizes[i].cx, format), top, visible, lines[i].text);
    }
    return true;
}

void CWidgetTextSprite::ClearLines() {
    lines.clear();
    lineSizes.clear();
    findCursor = 0;
}

void CWidgetTextSprite::Layout(HDC given, bool replaceNoBreak) {
    const CMeasuringDC measuring(given, font);
    const auto extent = [&](std::u16string_view part) {
        SIZE size;
        GetTextExtentW(measuring.dc, part, size);
        return size;
    };
    ClearLines();
    const SIZE space = extent(u" ");
    lineHeight = space.cy;

    const TextLayoutOptions options = {.width = box.right - box.left + 1,
                                       .spaceWidth = std::max(space.cx, 1),
                                       .wrap = (format & DT_WORDBREAK) && !(format & DT_NOCLIP),
                                       .trim = (format & DT_CENTER) != 0,
                                       .noBreakSpace = replaceNoBreak ? noBreak : u'\0'};
    for (const auto line : LayoutText(ViewOf(text), options, [&](auto part) { return extent(part).cx; })) {
        lines.emplace_back(line);
    }
    if (replaceNoBreak) {
        ReplaceChar(noBreak, u' ');
    }
    for (const CWStr& line : lines) {
        lineSizes.push_back(extent(ViewOf(line)));
    }
    dirty = false;
}

CRect CWidgetTextSprite::RectInLine(HDC dc, size_t index, size_t start, size_t length) {
    const std::u16string_view line = ViewOf(lines[index]);
    const CMeasuringDC measuring(dc, font);
    SIZE before;
    SIZE found;
    GetTextExtentW(measuring.dc, line.substr(0, start), before);
    GetTextExtentW(measuring.dc, line.substr(start, length), found);
    const int left = AlignedX(box, lineSizes[index].cx, format) + before.cx;
    const int top =
        AlignedY(box, lineHeight * static_cast<int>(lines.size()), format) + static_cast<int>(index) * lineHeight;
    return {left, top, left + found.cx - 1, top + found.cy - 1};
}

bool CWidgetTextSprite::LocateText(CRect& rect, size_t start, size_t length) {
    size_t lineEnd = 0;
    for (size_t i = 0; i < lines.size(); ++i) {
        // Only white space is dropped between two lines.
        const size_t lineStart = ViewOf(text).find(ViewOf(lines[i]), lineEnd);
        if (lineStart > start) {
            return false;
        }
        lineEnd = lineStart + ViewOf(lines[i]).size();
        if (start + length <= lineEnd) {
            rect = RectInLine(nullptr, i, start - lineStart, length);
            return true;
        }
    }
    return false;
}

bool CWidgetTextSprite::FindText(CRect& rect, HDC dc, const char16_t* needle, int& end, int start, int occurrence) {
    const std::u16string_view wanted = needle;
    rect = {};
    end = 0;
    if (wanted.empty()) {
        return false;
    }
    if (start <= 0) {
        findCursor = start = 0;
    }
    size_t from = start;
    for (size_t i = findCursor; i < lines.size(); ++i, from = 0) {
        const std::u16string_view line = ViewOf(lines[i]);
        for (size_t at; from < line.size() && (at = line.find(wanted, from)) != line.npos; from = at + wanted.size()) {
            if (occurrence-- > 0) {
                continue;
            }
            rect = RectInLine(dc, i, at, wanted.size());
            end = static_cast<int>(at + wanted.size());
            findCursor = static_cast<int>(i);
            return true;
        }
    }
    return false;
}

int CWidgetTextSprite::ReplaceChar(char16_t character, char16_t replacement) {
    const auto replaceIn = [&](CWStr& string) {
        int replaced = 0;
        for (char16_t* c = string.text; c != string.text + string.length; ++c) {
            if (*c == character) {
                *c = replacement;
                ++replaced;
            }
        }
        return replaced;
    };
    for (CWStr& line : lines) {
        replaceIn(line);
    }
    return replaceIn(text);
}
