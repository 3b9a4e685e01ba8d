#include "widgets/widget_groupe.h"

bool CWidgetGroupeCommutateurs::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("BITMAPS")) {
            backgroundNames[0] = line.Text();
            backgroundNames[1] = line.Text();
        } else if (line.Is("COMMUTATEURS")) {
            const int32_t names = line.Number();
            const int32_t wanted = line.Number();
            if (wanted <= kHorizontal) {
                arrangement = wanted;
            }
            for (switchCount = 0; switchCount < names && !line.AtEnd(); ++switchCount) {
                Adopt<CWidgetCommutateur>(line.Text());
            }
        }
    }
    return true;
}

void CWidgetGroupeCommutateurs::LoadSprites() {
    backgrounds[0] = AddSprite(backgroundNames[0].text, 1);
    backgrounds[1] = AddSprite(backgroundNames[1].text, 2);
    Layout();
}

void CWidgetGroupeCommutateurs::Layout() {
    CWidgetObjet::Layout();
    ShowOnly({backgrounds[0]});
    if (arrangement != kAsPlaced) {
        SpreadSwitches();
    }
    int32_t index = 0;
    while (CWidgetCommutateur* button = GetSwitch(index)) {
        button->groupIndex = index++;
    }
    Select(GetSwitch(0));
}

void CWidgetGroupeCommutateurs::SpreadSwitches() {
    const bool vertical = arrangement == kVertical;
    const auto length = [vertical](const CWidgetObjet* widget) {
        return vertical ? widget->GetHeight() : widget->GetWidth();
    };
    int32_t room = length(this);
    for (const CWidgetObjet& child : Children()) {
        room -= length(&child);
    }
    const int32_t gap = room / (switchCount + 1);
    const CRect& area = GetRect();
    const POINT middle = {area.left + GetWidth() / 2, area.top + GetHeight() / 2};
    int32_t along = (vertical ? area.top : area.left) + gap;
    for (CWidgetObjet& child : Children()) {
        const int32_t centre = along + length(&child) / 2;
        child.MoveTo(vertical ? POINT{middle.x, centre} : POINT{centre, middle.y}, true);
        along += length(&child) + gap;
    }
}

void CWidgetGroupeCommutateurs::SetEnabled(bool on) {
    CWidgetObjet::SetEnabled(on);
    SwapSprites(backgrounds[on ? 0 : 1], backgrounds[on ? 1 : 0]);
}

// ---- The selection ----

CWidgetCommutateur* CWidgetGroupeCommutateurs::GetSwitch(int32_t n) {
    for (CWidgetObjet& child : Children()) {
        auto* button = dynamic_cast<CWidgetCommutateur*>(&child);
        if (button && n-- == 0) {
            return button;
        }
    }
    return nullptr;
}

void CWidgetGroupeCommutateurs::Select(CWidgetCommutateur* wanted) {
    if (selected && selected != wanted) {
        selected->SetState(1);
    }
    selected = wanted;
    if (selected) {
        selected->SetState(2);
    }
}

// A click on the selected switch has turned it off: it is turned on again before anybody else hears of it.
bool CWidgetGroupeCommutateurs::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventSwitched && Contains(source)) {
        Select(static_cast<CWidgetCommutateur*>(source));
    }
    return CWidgetObjet::OnEvent(source, type, param, extra);
}
