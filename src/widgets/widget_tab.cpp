#include "widgets/widget_tab.h"

#include <algorithm>
#include <utility>

#include "widgets/widget_interface.h"

CWidgetTab::CWidgetTab(CSndBank* soundBank) : CWidgetObjet(soundBank) {}

CWidgetTab::~CWidgetTab() = default;

bool CWidgetTab::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("BITMAPS")) {
            bitmapName = line.Text();
        } else if (line.Is("COMMUTATEURS")) {
            group = Adopt<CWidgetGroupeCommutateurs>(line.Text());
        } else if (line.Is("PAGE")) {
            const int32_t number = line.Number();
            auto page = std::make_unique<CWidgetInterface>(line.Text(), -1, soundBank);
            page->Init();
            pendingPages.push_back({std::move(page), number - 1});
        } else if (line.Is("PARAMS")) {
            tabsBefore = line.Flag();
        }
    }
    return true;
}

void CWidgetTab::LoadSprites() {
    bitmap = AddSprite(bitmapName.text, 1);
    Layout();
    if (group) {
        for (int32_t i = 0; CWidgetCommutateur* tab = group->GetSwitch(i); ++i) {
            AddTab(tab);
        }
        ShowPage(0);
    }
    AdoptPages();
}

// The pages' coordinates count from the corner of this widget.
void CWidgetTab::AdoptPages() {
    CWidgetObjet* root = GetRoot();
    const POINT corner = GetPosition();
    for (const PendingPage& page : std::exchange(pendingPages, {})) {
        for (CWidgetObjet& widget : page.content->GetRoot()->Children()) {
            root->AddChild(&widget);
            widget.MoveTreeBy(corner.x, corner.y);
            AddPageWidget(page.tab, &widget);
        }
    }
}

void CWidgetTab::Layout() {
    CWidgetObjet::Layout();
    ShowOnly({bitmap});
    if (!group) {
        return;
    }
    POINT corner = GetPosition();
    if (group->GetArrangement() == CWidgetGroupeCommutateurs::kVertical) {
        corner.x += tabsBefore ? -group->GetWidth() : GetWidth();
    } else {
        corner.y += tabsBefore ? -group->GetHeight() : GetHeight();
    }
    group->MoveTo(corner, false);
}

// ---- Tabs and pages ----

int32_t CWidgetTab::AddTab(CWidgetCommutateur* tab) {
    const int32_t index = static_cast<int32_t>(tabs.size());
    tabs.push_back(tab);
    tab->groupIndex = index;
    Layout();
    return index;
}

void CWidgetTab::SelectTab(int32_t index) {
    ShowPage(index);
    if (group && index >= 0 && index < static_cast<int32_t>(tabs.size())) {
        group->Select(tabs[static_cast<size_t>(index)]);
    }
}

void CWidgetTab::AddPageWidget(int32_t tab, CWidgetObjet* widget) {
    if (tab != currentTab) {
        widget->Hide();
    }
    pageWidgets.push_back({widget, tab});
}

void CWidgetTab::RemovePageWidget(int32_t, CWidgetObjet* widget) {
    const auto found = std::find_if(pageWidgets.begin(), pageWidgets.end(),
                                    [=](const PageWidget& page) { return page.widget == widget; });
    if (found != pageWidgets.end()) {
        pageWidgets.erase(found);
    }
}

void CWidgetTab::SetVisible(bool on) {
    if (group) {
        group->SetVisible(on);
    }
}

void CWidgetTab::ReportFirstPage() {
    if (currentTab != -1) {
        OnEvent(this, kEventTabRequested, -1, currentTab);
    }
}

// A screen that refuses looks after the pages itself.
void CWidgetTab::ShowPage(int32_t index) {
    if (OnEvent(this, kEventTabRequested, currentTab, index)) {
        for (const int32_t tab : {currentTab, index}) {
            for (const PageWidget& page : pageWidgets) {
                if (page.tab == tab) {
                    page.widget->SetVisible(tab == index);
                }
            }
        }
    }
    currentTab = index;
}

bool CWidgetTab::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventSwitched && group && group->Contains(source)) {
        ShowPage(static_cast<CWidgetCommutateur*>(source)->groupIndex);
    }
    return CWidgetObjet::OnEvent(source, type, param, extra);
}
