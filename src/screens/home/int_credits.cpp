#include "screens/home/int_credits.h"

#include "base/clock.h"
#include "shell/mouse_task.h"
#include "widgets/widget_multi.h"

namespace {

constexpr int32_t kText = 100101;
constexpr int32_t kCloseButton = 100102;

constexpr int32_t kLinesBefore = 30;  // empty ones, so that the text begins below the screen
constexpr double kStepTime = 0.01;    // seconds for each pixel

CWStr MakeRollingText(const CWStr& text) {
    CWStr rolling = CWStr(u'\n', kLinesBefore) + text;
    int32_t length = rolling.length;
    while (length > 0 && rolling.text[length - 1] == u'\n') {
        --length;
    }
    return rolling.Left(length);
}

}  // namespace

void CIntCredits::OnInit() {
    if (CWidgetObjet* close = FindWidget(kCloseButton)) {
        close->ForceFocus();
        close->SetCursor(true, kCursorHand);
    }
    text = Find<CWidgetStatiqueMulti>(kText);
    if (text) {
        text->SetText(MakeRollingText(text->GetText()).text);
    }
    scrolled = 0;
    lastStep = CClock::Seconds();
}

int32_t CIntCredits::OnFrame() {
    const double now = CClock::Seconds();
    if (!text || now - lastStep < kStepTime) {
        return kTaskContinue;
    }
    lastStep = now;
    text->SetTextScroll(++scrolled);
    if (scrolled > text->GetLineCount() * text->GetLineSize().cy) {
        Finish(kDone);
    }
    return kTaskContinue;
}

bool CIntCredits::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventCommand || type == kEventCancelKey) {
        Finish(kDone);
    }
    return CScreenInterface::OnEvent(source, type, param, extra);
}
