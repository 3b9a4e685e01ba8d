#include "screens/home/int_cartes.h"

#include <algorithm>

#include "framework/display.h"
#include "sound/game_sound.h"
#include "widgets/widget_listbox.h"
#include "widgets/widget_statique.h"

namespace {

constexpr int32_t kList = 100104;
constexpr int32_t kOkButton = 100106;
constexpr int32_t kFirstCell = 200;

}  // namespace

const DisplayDriverEntry* GetDisplayDriver(int32_t index) {
    for (const DisplayDriverEntry& driver : Each<DisplayDriverEntry>(g_DisplayDrivers)) {
        if (index-- == 0) {
            return &driver;
        }
    }
    return nullptr;
}

void CIntCartes::OnInit() {
    UseHand({kList, kOkButton});
    if (CWidgetObjet* ok = FindWidget(kOkButton)) {
        ok->ForceFocus();
    }
    list = Find<CWidgetListBox>(kList);
    if (list) {
        AddLines();
        SelectIndex(initialIndex);
    }
}

void CIntCartes::SelectIndex(int32_t index) {
    const int32_t deviceCount = list->GetLineCount() - linesBefore;
    if (index < -linesBefore || index >= deviceCount) {
        index = std::min(0, deviceCount - 1);
    }
    chosenIndex = index;
    list->Select(index + linesBefore, true);
}

bool CIntCartes::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    const bool isOk = type == kEventValidateKey || (type == kEventCommand && source->GetId() == kOkButton);
    const bool isCancel = type == kEventCancelKey;
    if (list && isOk) {
        chosenIndex = list->GetSelection() - linesBefore;
    } else if (list && isCancel) {
        SelectIndex(initialIndex);
    }
    if (isOk || isCancel) {
        Finish(kDone);
    }
    return CScreenInterface::OnEvent(source, type, param, extra);
}

void CIntCarteGraphique::AddLines() {
    for (const DisplayDriverEntry& driver : Each<DisplayDriverEntry>(g_DisplayDrivers)) {
        const int32_t line = list->AddLine();
        list->SetCell(line, 0, CreateCell(kFirstCell + line, 380, kCell, driver.description));
    }
}

void CIntCarteSon::AddLines() {
    list->SetCell(list->AddLine(), 0, CreateCell(kFirstCell - 1, 285, kCell, GetCatalogText(kTextNoSound)));
    for (const SoundDeviceEntry& device : g_SoundDeviceTable) {
        const int32_t line = list->AddLine();
        const int32_t id = kFirstCell + line - 1;
        list->SetCell(line, 0, CreateCell(id, 285, kCell, device.description));
        if (device.hardware3D) {
            list->SetCell(line, 1, CreateCell(id, 35, kCell, u"3D"));
        }
        if (device.certified) {
            list->SetCell(line, 2, CreateCell(id, 70, kCell, u"Certified"));
        }
    }
}
