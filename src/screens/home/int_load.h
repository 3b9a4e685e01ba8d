// The saved games of both sides; one list shows at a time.
#pragma once

#include "screens/int_slots.h"

class CIntLoad : public CIntSlots {
public:
    CIntLoad(const char* templateName, int32_t player) : CIntSlots(templateName, player) {}

    enum Result : uint8_t { kSaveChosen, kCancelled };  // of DoModal; the save is that of GetSlot(side)

    void OnInit() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

    void SetSide(int32_t newSide);
    int32_t GetSlot(int32_t ofSide) const { return lists[ofSide].slot; }  // -1 when none was selected

    // `a` is at least as recent as `b`. A time of zeros is older than any save.
    static bool IsSaveNewer(const DateTime& a, const DateTime& b);

    int32_t side = kPaladin;

private:
    struct SideList {
        CWidgetListBox* widget = nullptr;
        int32_t slot = -1;
    };

    DateTime FillList(int32_t ofSide);  // returns the time of the newest save, which it selects
    void ShowSideList();
    void ShowSlot(int32_t line);
    void LoadSelected();

    SideList lists[2];
};
