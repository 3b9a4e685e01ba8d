#include "screens/play/sliding_bar.h"

#include <algorithm>

#include "base/clock.h"

namespace {

constexpr double kSlideDuration = 0.2;  // seconds

}  // namespace

bool CSlidingBar::IsSmall() {
    return g_InterfaceWidth != 1024 && IsNarrow();
}

CStr CSlidingBar::SideTemplateName(const char* screen, bool paladin) {
    return CStr(paladin ? "p" : "c") + (IsSmall() ? '6' : '8') + screen;
}

CStr CSlidingBar::SideSprite(const char* sprite) const {
    return CStr(paladin ? "P" : "C") + sprite;
}

void CSlidingBar::PauseIfRunning() {
    wasRunning = !suspended;
    SetActive(false);
}

void CSlidingBar::ResumeIfPaused() {
    if (wasRunning) {
        SetActive(true);
    }
}

void CSlidingBar::Dock() {
    GetRoot()->spritesOptional = true;  // its backgrounds change in the middle of a game
    SetPosition({GetPosition().x, g_InterfaceHeight - GetHeight()}, false);
    SetDepth(GetHeight());
    slide = Slide::kHidden;
}

void CSlidingBar::StartSlide(Slide direction) {
    slide = direction;
    slideStart = CClock::Seconds();
}

void CSlidingBar::SetDepth(int32_t pixels) {
    depth = pixels;
    SetOffset({0, depth});
}

// A slide that turns round stands still until its new course has caught up: it never jumps back.
int32_t CSlidingBar::OnFrame() {
    if (slide != Slide::kIn && slide != Slide::kOut) {
        return kTaskContinue;
    }
    const double done = std::clamp((CClock::Seconds() - slideStart) / kSlideDuration, 0.0, 1.0);
    if (slide == Slide::kIn) {
        SetDepth(std::min(depth, static_cast<int32_t>((1 - done) * GetHeight())));
        if (depth <= 0) {
            slide = Slide::kShown;
            OnSlideEnd();
        }
    } else {
        SetDepth(std::max(depth, static_cast<int32_t>(done * GetHeight())));
        if (depth >= GetHeight()) {
            slide = Slide::kHidden;
            OnSlideEnd();
            SetActive(false);
        }
    }
    return kTaskContinue;
}
