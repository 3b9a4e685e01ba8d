#include "entities/animation/animator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "entities/animation/automate.h"
#include "entities/animation/state_anim.h"
#include "entities/figure/body.h"

void CEntityAnimator::Run(const CAutomate& newAutomaton) {
    automaton = &newAutomaton;
    randomTransitions = true;
    Enter(automaton->Pause());
    TakeRestPose();
}

void CEntityAnimator::Run(const CStateAnim& plainAnimation) {
    animation = &plainAnimation;
    plainRuns = true;
    TakeRestPose();
}

void CEntityAnimator::TakeRestPose() {
    body.Pose(*animation, 0.0);
    body.KeepAsRestPose();
}

std::string_view CEntityAnimator::StateName() const {
    if (state) {
        return state->name;
    }
    return animation ? kPauseState : std::string_view();
}

bool CEntityAnimator::IsStandby() const {
    return !state || state->standby;
}

bool CEntityAnimator::IsInStride() const {
    return state && animation->LeadsAway();
}

bool CEntityAnimator::MayReach(std::string_view name) const {
    return state && (deferred != AutoEvent::none || automaton->DefaultsLead(*state, name) ||
                     (remembered != AutoEvent::none && automaton->DefaultsLead(*state, kPauseState)));
}

int32_t CEntityAnimator::LastFrame() const {
    return animation ? animation->LastFrame() : 0;
}

int64_t CEntityAnimator::FramesPlayed() const {
    return roundsPlayed * LastFrame() + static_cast<int64_t>(std::max(0.0, time));
}

bool CEntityAnimator::SetState(std::string_view name) {
    const AutoState* next = automaton ? automaton->FindState(name) : nullptr;
    if (!next) {
        return false;
    }
    Enter(*next);
    Restart();
    deferred = remembered = AutoEvent::none;
    return true;
}

void CEntityAnimator::Rest() {
    SetState(kPauseState);
    body.Pose(*animation, 0.0);
}

bool CEntityAnimator::SetTime(double newTime) {
    if (!animation || newTime >= LastFrame()) {
        return false;
    }
    time = newTime;
    return true;
}

AnimationStep CEntityAnimator::Step(double seconds, int32_t event) {
    AnimationStep step;
    step.previous = StateName();
    if (state || plainRuns) {
        step.restarted = time < 0.0;
        time = step.restarted ? 0.0 : time + kFramesPerSecond * seconds;
        step.ended = step.changed = time >= LastFrame();
    }
    if (step.ended) {
        WrapTime();
    }
    if (state && step.ended) {
        FinishState(event);
    } else if (state && state->breaks) {
        step.changed = BreakState(event);
    } else if (state) {
        Defer(event);
    }
    if (time >= 0.0) {
        body.Pose(*animation, time);
    }
    step.current = StateName();
    return step;
}

// What is left over goes to the next animation, so that the pace does not depend on the frame rate.
void CEntityAnimator::WrapTime() {
    const double length = LastFrame();
    body.Pose(*animation, length);
    roundsPlayed += length > 0.0 ? static_cast<int64_t>(time / length) : 0;
    time = length > 0.0 ? std::fmod(time, length) : 0.0;
}

void CEntityAnimator::Enter(const AutoState& next) {
    state = &next;
    animation = next.animation;
}

// Without a default a state begins again.
const AutoState& CEntityAnimator::DefaultState() const {
    const AutoState* next = automaton->FindTransition(*state, AutoEvent::none, false);
    return next ? *next : *state;
}

bool CEntityAnimator::GoesThroughPause() const {
    return !state->direct && state != &automaton->Pause();
}

int32_t CEntityAnimator::OrRemembered(int32_t event) {
    const bool isItsTurn = event == AutoEvent::none && state == &automaton->Pause();
    return isItsTurn ? std::exchange(remembered, AutoEvent::none) : event;
}

// An event that has been taken need not be remembered any longer.
void CEntityAnimator::Forget(int32_t event) {
    if (event == remembered) {
        remembered = AutoEvent::none;
    }
}

void CEntityAnimator::FinishState(int32_t event) {
    if (event == AutoEvent::none && deferred != AutoEvent::none) {
        event = deferred;
        remembered = AutoEvent::none;
    }
    deferred = AutoEvent::none;
    event = OrRemembered(event);
    const AutoState* next = automaton->FindTransition(*state, event, randomTransitions);
    if (next) {
        Forget(event);
    } else if (event != AutoEvent::none && GoesThroughPause()) {
        const AutoState* afterPause = automaton->FindTransition(automaton->Pause(), event, false);
        if (afterPause && afterPause != state) {
            remembered = event;
        }
    }
    Enter(next ? *next : DefaultState());
    body.CommitStride();
}

// True when the state was left.
bool CEntityAnimator::BreakState(int32_t event) {
    event = OrRemembered(event);
    if (event == AutoEvent::none) {
        return false;
    }
    const AutoState* next = automaton->FindTransition(*state, event, randomTransitions);
    if (next && next != state) {
        Forget(event);
    } else if (!next && GoesThroughPause()) {
        remembered = event;
        next = &DefaultState();
    } else {
        return false;
    }
    Enter(*next);
    time = 0.0;
    body.BreakStride();
    return true;
}

void CEntityAnimator::Defer(int32_t event) {
    if (event != AutoEvent::none && !state->isVolatile && automaton->FindTransition(*state, event, randomTransitions)) {
        deferred = event;
    }
}
