// Moves one body through time: by the states of an automaton, or by one plain animation that goes round and round.
#pragma once

#include <cstdint>
#include <string_view>

#include "entities/auto_events.h"

class CAutomate;
class CEntityBody;
class CStateAnim;
struct AutoState;

// What happened in one step. The names are the automaton's, and live as long.
struct AnimationStep {
    bool ended = false;         // the animation of `previous` has come to its end
    bool changed = false;       // `current` has just begun, perhaps once more
    bool restarted = false;     // the first step after a jump to a state
    std::string_view previous;  // when ended or changed
    std::string_view current;
};

class CEntityAnimator {
public:
    static constexpr double kFramesPerSecond = 30.0;

    explicit CEntityAnimator(CEntityBody& body) : body(body) {}

    // One of the two, once. Both take the first pose of "pause".
    void Run(const CAutomate& newAutomaton);
    void Run(const CStateAnim& plainAnimation);

    bool HasAnimation() const { return animation != nullptr; }
    const CAutomate* Automaton() const { return automaton; }
    const AutoState* State() const { return state; }  // null without an automaton
    std::string_view StateName() const;               // empty without an animation
    bool IsStandby() const;                           // always, without an automaton
    bool IsInStride() const;                          // in a state that leads the body away
    // Whether it can come to that state without being sent another event.
    bool MayReach(std::string_view name) const;
    // In frames. The time is below 0 from a restart to the next step.
    double Time() const { return time; }
    // Whole frames since a restart, through all rounds of a plain animation.
    int64_t FramesPlayed() const;
    int32_t LastFrame() const;

    // These show in the next step. False for a state that the automaton lacks, or a time that the animation does.
    bool SetState(std::string_view name);
    bool SetTime(double newTime);
    // Takes the first pose of "pause" at once. Needs an automaton.
    void Rest();
    void Restart() {
        time = kRestart;
        roundsPlayed = 0;
    }

    // Needs an animation. A plain one ignores the event.
    AnimationStep Step(double seconds, int32_t event);

    bool randomTransitions = false;  // among those of one event; else always the first
    bool plainRuns = false;          // else the plain animation keeps its pose

private:
    static constexpr double kRestart = -1.0;

    void TakeRestPose();
    void WrapTime();
    void Enter(const AutoState& next);
    const AutoState& DefaultState() const;
    bool GoesThroughPause() const;
    int32_t OrRemembered(int32_t event);
    void Forget(int32_t event);
    void FinishState(int32_t event);
    bool BreakState(int32_t event);
    void Defer(int32_t event);

    CEntityBody& body;
    const CAutomate* automaton = nullptr;
    const AutoState* state = nullptr;
    const CStateAnim* animation = nullptr;
    double time = kRestart;
    int64_t roundsPlayed = 0;
    int32_t deferred = AutoEvent::none;    // waits for the end of this state
    int32_t remembered = AutoEvent::none;  // waits until the defaults have led to "pause"
};
