#include "objects/frame_clock.h"

#include <algorithm>

#include "base/clock.h"

void CFrameClock::Pause() {
    if (pauses++ == 0) {
        banked += CClock::Seconds() - since;
    }
}

void CFrameClock::Resume() {
    if (pauses > 0 && --pauses == 0) {
        since = CClock::Seconds();
    }
}

void CFrameClock::Restart() {
    since = CClock::Seconds();
    banked = 0.0;
}

double CFrameClock::TakeFrame() {
    if (pauses > 0) {
        return 0.0;
    }
    const double now = CClock::Seconds();
    const double seconds = banked + (now - since);
    since = now;
    banked = 0.0;
    return std::clamp(seconds, 0.0, kLongestFrame);
}
