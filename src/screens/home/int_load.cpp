#include "screens/home/int_load.h"

#include <tuple>

#include "widgets/widget_bouton.h"
#include "widgets/widget_listbox.h"

namespace {

// By Side.
constexpr struct {
    int32_t list;
    int32_t button;
    const char* chosenLook;
    const char* otherLook;
} kSides[] = {{100116, 100105, "mc", "MM402"}, {100112, 100106, "mp", "MM401"}};

constexpr float kChosenLookSpeed = 30;  // pictures a second

}  // namespace

bool CIntLoad::IsSaveNewer(const DateTime& a, const DateTime& b) {
    const auto time = [](const DateTime& t) { return std::tie(t.year, t.month, t.day, t.hour, t.minute, t.second); };
    return time(a) >= time(b);
}

void CIntLoad::OnInit() {
    InitSlots();
    UseHand({"IDHAUTCH", "IDHAUTCE", "IDBASCH", "IDBASCE"});
    const DateTime newestCelte = FillList(kCelte);
    const DateTime newestPaladin = FillList(kPaladin);
    SetSide(IsSaveNewer(newestCelte, newestPaladin) ? kCelte : kPaladin);
}

DateTime CIntLoad::FillList(int32_t ofSide) {
    UseHand({kSides[ofSide].list, kSides[ofSide].button});
    DateTime newest;
    auto* list = lists[ofSide].widget = Find<CWidgetListBox>(kSides[ofSide].list);
    if (!list) {
        return newest;
    }
    const SlotSaves saves = AddSlots(*list, ofSide, kWideSlots);
    int32_t newestLine = 0;
    for (int32_t line = 0; line < kSlotCount; ++line) {
        const std::optional<SaveHeader>& save = saves[static_cast<size_t>(line)];
        if (save && IsSaveNewer(*save, newest)) {
            newest = *save;
            newestLine = line;
        }
    }
    list->Select(newestLine, true);
    return newest;
}

void CIntLoad::SetSide(int32_t newSide) {
    side = newSide;
    for (int32_t i = 0; i < 2; ++i) {
        if (auto* button = Find<CWidgetBouton>(kSides[i].button)) {
            button->SetSprites(CWidgetBouton::kNormal, i == side ? kSides[i].chosenLook : kSides[i].otherLook);
            button->SetRollover(i == side);
            button->SetAnimSpeed(kChosenLookSpeed);
        }
    }
    ShowSideList();
}

void CIntLoad::ShowSideList() {
    if (CWidgetListBox* other = lists[1 - side].widget) {
        other->Hide();
    }
    if (CWidgetListBox* list = lists[side].widget) {
        list->Show();
        list->UpdateLines();
        if (list->HasSelection()) {
            ShowSlot(list->GetSelection());
        }
    }
}

void CIntLoad::ShowSlot(int32_t line) {
    lists[side].slot = line + 1;
    ShowThumbnail(line + 1, side);
}

// A damaged save could not be restored: it counts as none.
void CIntLoad::LoadSelected() {
    if (ReadSave(player, GetSlot(side), side)) {
        Finish(kSaveChosen);
    }
}

bool CIntLoad::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    const int32_t button = type == kEventCommand ? source->GetId() : 0;
    if (button == kConfirmButton || type == kEventValidateKey) {
        LoadSelected();
    } else if (button == kCancelButton || type == kEventCancelKey) {
        Finish(kCancelled);
    } else if (button == kSides[kCelte].button || button == kSides[kPaladin].button) {
        SetSide(button == kSides[kPaladin].button ? kPaladin : kCelte);
    } else if (type == kEventLineSelected && source == lists[side].widget) {
        ShowSlot(param);
    }
    return CScreenInterface::OnEvent(source, type, param, extra);
}
