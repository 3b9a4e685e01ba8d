// Where to save: the slots of the side that is played.
#pragma once

#include "screens/int_slots.h"

class CIntSave : public CIntSlots {
public:
    CIntSave(const char* templateName, int32_t player, int32_t side) : CIntSlots(templateName, player), side(side) {}

    enum Result : uint8_t { kCancelled, kSlotChosen };  // of DoModal

    void OnInit() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

    int32_t slot = -1;

private:
    void ShowSlot(int32_t line);
    bool ConfirmOverwrite() const;
    void ChooseSlot();  // the screen stays open when nothing will be saved

    const int32_t side;
};
