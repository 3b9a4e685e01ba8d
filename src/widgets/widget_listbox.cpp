#include "widgets/widget_listbox.h"

#include <algorithm>

#include "framework/keys.h"

namespace {

constexpr int32_t kMaxColumns = 10;

}  // namespace

// ---- The template ----

bool CWidgetListBox::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("FORMATLIGNE")) {
            lineOffset.x = line.Number();
            lineOffset.y = line.Number();
            line.Number();  // without a meaning
            lineHeight = line.Number();
            columns.assign(static_cast<size_t>(std::min(line.Number(), kMaxColumns)), 0);
        } else if (line.Is("COLONNES")) {
            for (int32_t& column : columns) {
                column = line.Number();
            }
        } else if (line.Is("BITMAPS")) {
            bitmapName = line.Text();
        } else if (line.Is("ASCENSEUR")) {
            scrollBar = Adopt<CWidgetSlider>(line.Text());
        } else if (line.Is("SELECTION")) {
            selectionColour = line.Colour();
        } else if (line.Is("PARAMS")) {
            hideWhenFits = line.Flag();
        }
    }
    return true;
}

void CWidgetListBox::LoadSprites() {
    bitmap = AddSprite(bitmapName.text, 1);
    Layout();
}

// ---- Lines and cells ----

int32_t CWidgetListBox::AddLine() {
    const int32_t index = GetLineCount();
    auto* line = new CWidgetObjet(soundBank);
    AddChild(line);
    CStr lineName;
    lineName.Format("Ligne %d", index);
    line->Create(lineName.text, 0, lineOffset.x, lineOffset.y, 0, 0);
    lines.push_back(line);
    Layout();
    return index;
}

void CWidgetListBox::SetCell(int32_t line, int32_t column, CWidgetObjet* cell) {
    CWidgetObjet* owner = lines[static_cast<size_t>(line)];
    owner->AddChild(cell);
    const POINT corner = owner->GetPosition();
    const auto index = static_cast<size_t>(column);
    cell->MoveTo({corner.x + (index < columns.size() ? columns[index] : 0), corner.y}, false);
    UpdateLines();
}

void CWidgetListBox::Layout() {
    CWidgetObjet::Layout();
    ShowOnly({bitmap});
    visibleLines = lineHeight > 0 ? std::max(GetHeight() - lineOffset.y, 0) / lineHeight : 0;
    if (!scrollBar) {
        firstVisible = 0;
        lastVisible = visibleLines - 1;
        UpdateLines();
        return;
    }
    const int32_t hiddenLines = GetLineCount() - visibleLines;
    if (hiddenLines > 0) {
        scrollBar->SetRange(hiddenLines + 1, visibleLines - 1, firstVisible);
    } else {
        scrollBar->SetRange(1, 1, firstVisible);
    }
    PlaceAtRightEdge(scrollBar);
    Scroll();
    scrollBar->Layout();
}

void CWidgetListBox::UpdatePosition() {
    CWidgetObjet::UpdatePosition();
    Layout();
}

void CWidgetListBox::Scroll() {
    firstVisible = scrollBar->GetValue() - 1;
    lastVisible = firstVisible + visibleLines - 1;
    UpdateLines();
}

void CWidgetListBox::UpdateLines() {
    const POINT corner = ToAbsolute(lineOffset, this);
    for (int32_t i = 0; i < GetLineCount(); ++i) {
        CWidgetObjet* line = lines[static_cast<size_t>(i)];
        if (i < firstVisible || i > lastVisible) {
            line->Hide();
        } else {
            line->MoveTo({corner.x, corner.y + (i - firstVisible) * lineHeight}, false);
            line->Show();
        }
    }
    if (scrollBar) {
        scrollBar->SetVisible(!hideWhenFits || visibleLines < GetLineCount());
    }
}

bool CWidgetListBox::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventValue && source == scrollBar) {
        Scroll();
    }
    return CWidgetObjet::OnEvent(source, type, param, extra);
}

// ---- The selection ----

bool CWidgetListBox::Select(int32_t line, bool scroll) {
    if (lines.empty()) {
        return true;
    }
    line = std::clamp(line, 0, GetLineCount() - 1);
    CWidgetObjet* wanted = lines[static_cast<size_t>(line)];
    if (scroll && scrollBar && !wanted->IsVisible()) {
        scrollBar->SetValue(line + 1);
    }
    if (HasSelection()) {
        for (CWidgetObjet& cell : lines[static_cast<size_t>(selected)]->Children()) {
            cell.RestoreTextColor();
        }
    }
    selected = line;
    for (CWidgetObjet& cell : wanted->Children()) {
        cell.SaveTextColor();
        cell.SetTextColor(selectionColour);
    }
    return true;
}

void CWidgetListBox::ReportSelection() {
    OnEvent(this, kEventLineSelected, selected, 0);
}

int32_t CWidgetListBox::LineAt(int32_t, int32_t y) const {
    const int32_t below = y - GetRect().top - lineOffset.y;
    if (lineHeight <= 0 || below < 0) {
        return -1;
    }
    const int32_t line = firstVisible + below / lineHeight;
    return line <= lastVisible && line < GetLineCount() ? line : -1;
}

bool CWidgetListBox::OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    const bool taken = CWidgetObjet::OnLButtonDown(x, y, modifiers);
    if (!IsMouseInside()) {
        return taken;
    }
    const int32_t line = LineAt(x, y);
    if (line >= 0) {
        Select(line, false);
        ReportSelection();
    }
    return true;
}

// The list listens whether or not it has the focus. Any other key confirms the selection.
bool CWidgetListBox::OnKeyUp(uint32_t key, char character, uint32_t modifiers) {
    const bool taken = CWidgetObjet::OnKeyUp(key, character, modifiers);
    if (lines.empty()) {
        return taken;
    }
    const struct {
        uint32_t key;
        int32_t line;
    } steps[] = {{Key::home, 0},
                 {Key::up, selected - 1},
                 {Key::pageUp, selected + 1 - visibleLines},
                 {Key::end, GetLineCount() - 1},
                 {Key::down, selected + 1},
                 {Key::pageDown, selected - 1 + visibleLines}};
    int32_t wanted = selected;
    for (const auto& step : steps) {
        if (step.key == key) {
            wanted = step.line;
        }
    }
    Select(wanted, true);
    ReportSelection();
    return taken;
}
