#include "screens/play/int_save.h"

#include <algorithm>
#include <memory>

#include "base/errors.h"
#include "shell/settings.h"
#include "widgets/message_box.h"
#include "widgets/toolkit.h"
#include "widgets/widget_listbox.h"

namespace {

constexpr int32_t kList = 100112;
constexpr int32_t kOverwriteQuestion = 505;
constexpr int32_t kTextKeepsNone = 9004;

void ReportVolatileInstallation() {
    const CWStr text = g_TextCatalog.GetString(kTextKeepsNone, u"This installation keeps no saved games.");
    std::make_unique<CWidgetMessageBox>("c8msb", text.text, kBoxWarning | kBoxOk)->DoModal();
}

}  // namespace

void CIntSave::OnInit() {
    InitSlots();
    UseHand({kList});
    UseHand({"IDHAUT", "IDBAS"});
    auto* list = Find<CWidgetListBox>(kList);
    if (!list) {
        return;
    }
    const SlotSaves saves = AddSlots(*list, side, IsNarrow() ? kNarrowSlots : kWideSlots);
    const auto empty = std::find(saves.begin(), saves.end(), std::nullopt);
    list->Select(empty == saves.end() ? 0 : static_cast<int32_t>(empty - saves.begin()), true);
    ShowSlot(list->GetSelection());
}

void CIntSave::ShowSlot(int32_t line) {
    slot = line + 1;
    ShowThumbnail(slot, side);
}

// A damaged save is still a file that the player may want to keep.
bool CIntSave::ConfirmOverwrite() const {
    const CStr folder = MakeDataPath(kFolderArchive, true);
    if (!CSaveArchive::Exists(folder.text, static_cast<uint32_t>(player), static_cast<uint32_t>(slot),
                              kSideLetters[side], false)) {
        return true;
    }
    return Ask(kOverwriteQuestion);
}

void CIntSave::ChooseSlot() {
    if (g_InstallType == kInstallVolatile) {
        ReportVolatileInstallation();
    } else if (ConfirmOverwrite()) {
        Finish(kSlotChosen);
    }
    if (CWidgetObjet* save = FindWidget(kConfirmButton)) {
        save->ForceFocus();
    }
}

bool CIntSave::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    const int32_t button = type == kEventCommand ? source->GetId() : 0;
    if (button == kConfirmButton || type == kEventValidateKey) {
        ChooseSlot();
    } else if (button == kCancelButton || type == kEventCancelKey) {
        Finish(kCancelled);
    } else if (type == kEventLineSelected) {
        ShowSlot(param);
    }
    return CScreenInterface::OnEvent(source, type, param, extra);
}
