#include "game/quest/scenes/finale_flash.h"

#include "game/quest/transitions.h"

namespace {

// Milliseconds.
constexpr int32_t kLingerTime = 3000;
constexpr int32_t kWhiteTime = 1000;

}  // namespace

CFinaleFlash::CFinaleFlash(CEng& world, CTransitions& transitions) : transitions(transitions), timer(world) {
    timer.Restart();
}

bool CFinaleFlash::Step() {
    if (transitions.IsFadingToColor()) {
        return false;
    }
    if (part == Part::kLingering && timer.HasReached(kLingerTime)) {
        transitions.FadeToColor(CTransitions::kWhite);
        part = Part::kToWhite;
    } else if (part == Part::kToWhite) {
        timer.Restart();
        part = Part::kWhite;
    } else if (part == Part::kWhite && timer.HasReached(kWhiteTime)) {
        transitions.FadeToColor(CTransitions::kBlack);
        part = Part::kToBlack;
    } else if (part == Part::kToBlack) {
        return true;
    }
    return false;
}
