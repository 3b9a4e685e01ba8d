#include "game/quest/disc_check.h"

#include <optional>

#include "screens/screen_interface.h"
#include "shell/mouse_task.h"
#include "shell/picture_task.h"
#include "shell/screen_picture.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "widgets/message_box.h"

namespace {

constexpr int32_t kTextBeforeNumber = 509;
constexpr int32_t kTextAfterNumber = 510;
constexpr int32_t kCoverLayer = 101;  // above the quest task

bool IsDiscIn(int32_t volume) {
    return CheckDiscLabel(FormatText("BRENNOCK%d", volume).c_str());
}

bool AskForDisc(int32_t volume) {
    const CWStr message = GetCatalogText(kTextBeforeNumber) + CWStr(FormatText("%d\n", volume).c_str()) +
                          GetCatalogText(kTextAfterNumber);
    CWidgetMessageBox box("c8msb", message.text, kBoxQuestion | kBoxOkCancel);
    SetMouseVisible(true);
    const bool confirmed = box.DoModal() != 0;
    SetMouseVisible(false);
    return confirmed;
}

}  // namespace

bool RequireDisc(int32_t volume, DiscBackdrop backdrop) {
    if (IsDiscIn(volume)) {
        return true;
    }
    std::optional<CPictureTask> cover;
    if (backdrop == DiscBackdrop::kCover &&
        LendGameTask(cover.emplace(GetScreensFolder().text, "Couv"), UnderModal::kKeepsRunning)) {
        cover->input.lockCount++;  // the clicks are meant for the question
        SetTaskDisplayLayer(&*cover, kCoverLayer);
    }
    bool isIn = false;
    while (!isIn && AskForDisc(volume)) {
        isIn = IsDiscIn(volume);
    }
    if (cover) {
        cover.reset();
        ShowCoverPicture();
    }
    return isIn;
}
