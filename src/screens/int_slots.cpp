#include "screens/int_slots.h"

#include "imaging/save_picture.h"
#include "widgets/widget_bitmap.h"
#include "widgets/widget_listbox.h"
#include "widgets/widget_statique.h"

namespace {

constexpr int32_t kBlason = 100101;
constexpr int32_t kThumbnail = 100117;
constexpr int32_t kFirstCell = 100;  // plus the slot

enum TextId : int32_t { kTextQuest = 150, kTextChapter, kTextEmpty };

CWStr MakeCaption(const SaveHeader& save) {
    CWStr caption;
    caption.Format(u"%s %u - %s %u", GetCatalogText(kTextQuest).text, save.quest + 1, GetCatalogText(kTextChapter).text,
                   save.chapter);
    return caption;
}

}  // namespace

void CIntSlots::InitSlots() const {
    UseHand({kConfirmButton, kCancelButton});
    if (CWidgetObjet* confirm = FindWidget(kConfirmButton)) {
        confirm->ForceFocus();
    }
    auto* blason = Find<CWidgetStatique>(kBlason);
    if (const char* sprite = FindBlason(player); blason && sprite) {
        blason->SetBitmap(sprite);
    }
}

SlotSaves CIntSlots::AddSlots(CWidgetListBox& list, int32_t side, const SlotFormat& format) const {
    SlotSaves saves;
    for (int32_t slot = 1; slot <= kSlotCount; ++slot) {
        const int32_t line = list.AddLine();
        int32_t column = 0;
        const auto addCell = [&](int32_t width, const CWStr& text, bool italic = false) {
            list.SetCell(line, column++, CreateCell(kFirstCell + slot, width, format.cell, text, italic));
        };
        addCell(format.numberWidth, CWStr(FormatText("%d.", slot).c_str()));
        std::optional<SaveHeader>& save = saves[static_cast<size_t>(slot - 1)];
        save = ReadSave(player, slot, side);
        if (save) {
            addCell(format.captionWidth, MakeCaption(*save));
            addCell(format.timeWidth, save->dateText);
            addCell(format.timeWidth, save->timeText);
        } else {
            addCell(format.captionWidth, GetCatalogText(kTextEmpty), true);
        }
    }
    return saves;
}

void CIntSlots::ShowThumbnail(int32_t slot, int32_t side) const {
    auto* thumbnail = Find<CWidgetBitmap>(kThumbnail);
    if (!thumbnail) {
        return;
    }
    CImage* picture = ReadSave(player, slot, side) ? GetPicture() : nullptr;
    if (picture) {
        thumbnail->SetImage(*picture);
    } else {
        thumbnail->ClearImage();
    }
    g_SavePicture.reset();
}
