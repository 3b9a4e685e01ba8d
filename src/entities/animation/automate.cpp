#include "entities/animation/automate.h"

#include <algorithm>

#include "platform/crt.h"

namespace {

ptrdiff_t PickTransition(ptrdiff_t count) {
    constexpr ptrdiff_t kLargestRand = 32767;
    return std::min(plat::Rand() * count / kLargestRand, count - 1);
}

}  // namespace

CAutomate::CAutomate(States states) : states(std::move(states)), pause(FindState(kPauseState)) {}

const AutoState* CAutomate::FindState(std::string_view name) const {
    const auto found = states.find(name);
    return found == states.end() ? nullptr : &found->second;
}

const AutoState* CAutomate::FindTransition(const AutoState& from, int32_t event, bool random) const {
    const ptrdiff_t count = std::ranges::count(from.transitions, event, &AutoState::Transition::event);
    ptrdiff_t index = random && count > 1 ? PickTransition(count) : 0;
    for (const AutoState::Transition& transition : from.transitions) {
        if (transition.event == event && index-- == 0) {
            return FindState(transition.target);
        }
    }
    return nullptr;
}
