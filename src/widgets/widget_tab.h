// Pages of which one shows, chosen by a row of tabs. Each page is a template of its own; its widgets become widgets of
// the tab's interface.
#pragma once

#include <memory>
#include <vector>

#include "widgets/widget_groupe.h"

class CWidgetInterface;

class CWidgetTab : public CWidgetObjet {
public:
    explicit CWidgetTab(CSndBank* soundBank);
    ~CWidgetTab() override;

    // All indexes count from 0.
    void SelectTab(int32_t index);
    int32_t GetCurrentTab() const { return currentTab; }  // -1: none
    void AddPageWidget(int32_t tab, CWidgetObjet* widget);
    void RemovePageWidget(int32_t tab, CWidgetObjet* widget);  // the widget itself stays
    int32_t AddTab(CWidgetCommutateur* tab);                   // returns its index
    // Of the row of tabs alone, unlike the base's: the background and the page stay.
    void SetVisible(bool on);
    // Nobody listens while the template is read: the interface calls this once its screen is ready.
    void ReportFirstPage();

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;
    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;
    void Layout() override;

private:
    struct PageWidget {
        CWidgetObjet* widget;
        int32_t tab;
    };
    struct PendingPage {
        std::unique_ptr<CWidgetInterface> content;
        int32_t tab;
    };

    void ShowPage(int32_t index);
    void AdoptPages();

    CStr bitmapName;
    CSprite* bitmap = nullptr;
    CWidgetGroupeCommutateurs* group = nullptr;
    std::vector<CWidgetCommutateur*> tabs;
    int32_t currentTab = -1;
    std::vector<PendingPage> pendingPages;  // read, but not taken in yet
    bool tabsBefore = true;                 // left of the page or above it; else on the other side
    std::vector<PageWidget> pageWidgets;
};
