#include "entities/animation/automate.h"

#include <algorithm>

#include "decor/chance.h"
#include "entities/auto_events.h"

CAutomate::CAutomate(States states) : states(std::move(states)), pause(FindState(kPauseState)) {}

const AutoState* CAutomate::FindState(std::string_view name) const {
    const auto found = states.find(name);
    return found == states.end() ? nullptr : &found->second;
}

const AutoState* CAutomate::FindTransition(const AutoState& from, int32_t event, bool random) const {
    const auto count = static_cast<int32_t>(std::ranges::count(from.transitions, event, &AutoState::Transition::event));
    int32_t index = random && count > 1 ? std::min(DrawUpTo(count), count - 1) : 0;
    for (const AutoState::Transition& transition : from.transitions) {
        if (transition.event == event && index-- == 0) {
            return FindState(transition.target);
        }
    }
    return nullptr;
}

bool CAutomate::DefaultsLead(const AutoState& from, std::string_view to) const {
    std::vector<const AutoState*> reached = {&from};
    for (size_t i = 0; i < reached.size(); ++i) {
        if (reached[i]->name == to) {
            return true;
        }
        for (const AutoState::Transition& transition : reached[i]->transitions) {
            const AutoState* next = transition.event == AutoEvent::none ? FindState(transition.target) : nullptr;
            if (next && std::ranges::count(reached, next) == 0) {
                reached.push_back(next);
            }
        }
    }
    return false;
}
