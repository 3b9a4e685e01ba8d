// The player gives, uses or does something: one animation, with a thing in his hand, an effect and a sound at its
// states. Events and the options of a talk play it alike.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "adventure/events/descriptions.h"
#include "adventure/events/props.h"
#include "framework/waiter_token.h"

struct EventServices;

struct GestureDesc {
    AnimationDesc animation = {};
    SoundDesc sound = {};
    int32_t effect = kNone;
    int32_t accessory = kNone;
    UseTiming timing = {};
    bool effectOutlasts = false;  // without a state to stop at, the effect goes on for good

    static GestureDesc Giving(Height height, const SoundDesc& sound, int32_t effect);
};

// A state that the player's automaton lacks counts as not named, so a wrong name never keeps him waiting.
class CGesture {
public:
    CGesture(const EventServices& services, const GestureDesc& desc, int32_t ownerId);
    ~CGesture() { Break(); }

    void Begin(int32_t playerId);
    // Once a frame; true when it is over. That is at once without an animation, and early when the player was pulled
    // out of it.
    bool Step();
    // When it is over: lets go of what has no state of its own to end at.
    void End();
    // Ends everything now.
    void Break();

private:
    bool Await(const std::string& state, std::function<void()> then);
    void AtOrNow(const std::string& state, const std::function<void()>& then);
    void BeginAccessory();
    void BeginEffect();
    void Take();
    void Release();

    CObjMan& objects;
    GestureDesc desc;
    CEventSound sound;
    CEventEffect effect;
    CWaiterToken waiters;
    int32_t player = kNone;
    bool over = true;
    bool inHand = false;
    bool releasesAtEnd = false;
    bool stopsEffectAtEnd = false;
};
