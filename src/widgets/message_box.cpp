#include "widgets/message_box.h"

#include <algorithm>
#include <utility>

#include "base/errors.h"
#include "shell/mouse_task.h"
#include "widgets/widget_statique.h"

namespace {

constexpr int32_t kTextOk = 501;
constexpr int32_t kTextCancel = 502;
constexpr int32_t kTextYes = 503;
constexpr int32_t kTextNo = 504;

CWStr MessageText(int32_t textId) {
    CWStr text;
    if (!g_TextCatalog.GetString(textId, text)) {
        WarnAndRaise("CWidgetMessageBox::CWidgetMessageBox - Id inconnu %d !", textId);
    }
    return text;
}

}  // namespace

CWidgetMessageBox::CWidgetMessageBox(const char* templateName, int32_t textId, uint32_t flags)
    : CWidgetMessageBox(templateName, MessageText(textId).text, flags) {}

CWidgetMessageBox::CWidgetMessageBox(const char* templateName, const char16_t* message, uint32_t flags)
    : CWidgetInterface(templateName),
      boxFlags(flags),
      twoButtons((flags & (kBoxOk | kBoxCancel)) == 0),
      message(message) {}

CWidgetMessageBox::~CWidgetMessageBox() {
    SetMouseCursor(kCursorNormal);
}

void CWidgetMessageBox::OnInit() {
    icon = FindWidget(1);
    text = FindWidget(2);
    firstButton = FindWidget(3);
    secondButton = FindWidget(4);
    if (!icon || !text || !firstButton || !secondButton) {
        return;
    }
    firstButton->ForceFocus();
    firstButton->SetCursor(true, kCursorHand);
    secondButton->SetCursor(true, kCursorHand);
    NameButtons();

    constexpr std::pair<uint32_t, const char*> kIcons[] = {
        {kBoxInformation, "informat"}, {kBoxQuestion, "question"}, {kBoxError, "error"}, {kBoxWarning, "warning"}};
    const auto* wanted =
        std::find_if(std::begin(kIcons), std::end(kIcons), [this](const auto& i) { return boxFlags & i.first; });
    auto* label = dynamic_cast<CWidgetStatique*>(icon);
    if (label && wanted != std::end(kIcons)) {
        label->SetBitmapSprite(wanted->second);
    }
    Layout();
    SetPosition({g_InterfaceWidth / 2, g_InterfaceHeight / 2}, true);
}

void CWidgetMessageBox::NameButtons() {
    if (!twoButtons) {
        secondButton->Hide();
        firstButton->SetBulleText(boxFlags & kBoxOk ? kTextOk : kTextCancel, nullptr);
        return;
    }
    const struct {
        uint32_t flag;
        int32_t first, second;
    } names[] = {
        {kBoxYesNo, kTextYes, kTextNo}, {kBoxOkCancel, kTextOk, kTextCancel}, {kBoxYesCancel, kTextYes, kTextCancel}};
    for (const auto& name : names) {
        if (boxFlags & name.flag) {
            firstButton->SetBulleText(name.first, nullptr);
            secondButton->SetBulleText(name.second, nullptr);
            return;
        }
    }
}

// The box takes the size of its text.
void CWidgetMessageBox::Layout() {
    text->SetText(message.text);
    SIZE textSize{0, 0};
    if (CWidgetTextSprite* sprite = text->GetTextSprite()) {
        const int32_t lineCount = sprite->GetLineCount();
        for (int32_t i = 0; i < lineCount; ++i) {
            SIZE line;
            sprite->GetLineSize(line, i);
            textSize = {std::max(textSize.cx, line.cx), i == 0 ? line.cy * lineCount : textSize.cy};
        }
    }
    text->SetWidth(textSize.cx);
    text->SetHeight(textSize.cy);
    text->RebuildText();

    const SIZE button = {firstButton->GetWidth(), firstButton->GetHeight()};
    const int32_t buttonsWidth = twoButtons ? 2 * button.cx + 30 : button.cx + 20;
    SetSize(std::max(textSize.cx + icon->GetWidth() + 30, buttonsWidth),
            std::max(textSize.cy, icon->GetHeight()) + button.cy + 30);

    const int32_t tile = GetTileSize();
    const CRect inner = GetRoot()->GetAdjustedRect(tile, tile, -tile, -tile);
    const int32_t middle = inner.left + (inner.right - inner.left + 1) / 2;
    const int32_t below = inner.bottom + 1 - 10;
    if (twoButtons) {
        secondButton->MoveTo({middle + button.cx / 2 + 5, below - button.cy / 2}, true);
        firstButton->MoveTo({middle - button.cx / 2 - 5, below - secondButton->GetHeight() / 2}, true);
    } else {
        firstButton->MoveTo({middle, below - button.cy / 2}, true);
    }
    icon->MoveTo({inner.left + 10, inner.top + 10}, false);
    text->MoveTo({inner.left + icon->GetWidth() + 25, inner.top + 15}, false);
}

// Without its widgets the box could never be answered.
int32_t CWidgetMessageBox::OnFrame() {
    if (!firstButton || !secondButton) {
        Finish(kDeclined);
    }
    return kTaskContinue;
}

bool CWidgetMessageBox::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventHover) {
        ShowHoverCursor(param, extra);
    } else if (source == firstButton && (type == kEventCommand || type == kEventValidateKey)) {
        Finish(kConfirmed);
    } else if ((source == secondButton && type == kEventCommand) ||
               (source == firstButton && type == kEventCancelKey)) {
        Finish(kDeclined);
    }
    return true;
}
