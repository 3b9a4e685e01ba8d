// Switches of which exactly one is selected, that is in state 2. They are the group's children.
#pragma once

#include "widgets/widget_commutateur.h"

class CWidgetGroupeCommutateurs : public CWidgetObjet {
public:
    explicit CWidgetGroupeCommutateurs(CSndBank* soundBank) : CWidgetObjet(soundBank) {}

    enum Arrangement : int32_t { kAsPlaced, kVertical, kHorizontal };

    void Select(CWidgetCommutateur* wanted);   // null selects nothing
    CWidgetCommutateur* GetSwitch(int32_t n);  // from 0; null when there is none
    CWidgetCommutateur* GetSelected() const { return selected; }
    bool Contains(const CWidgetObjet* widget) const { return widget && widget->GetParent() == this; }
    int32_t GetArrangement() const { return arrangement; }

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;
    void SetEnabled(bool on) override;
    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;
    void Layout() override;

private:
    void SpreadSwitches();

    CStr backgroundNames[2];  // while enabled, while disabled
    CSprite* backgrounds[2] = {};
    int32_t switchCount = 0;  // names in the template, also those that nobody has
    CWidgetCommutateur* selected = nullptr;
    int32_t arrangement = kAsPlaced;
};
