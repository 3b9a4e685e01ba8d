#include "adventure/events/gesture.h"

#include <utility>

#include "adventure/events/event_frame.h"
#include "adventure/vain_wait.h"
#include "objects/event_names.h"
#include "objects/objman.h"

namespace {

int32_t UsableEffect(const GestureDesc& desc) {
    return desc.timing.effectOnAccessory && desc.accessory == kNone ? kNone : desc.effect;
}

}  // namespace

GestureDesc GestureDesc::Giving(Height height, const SoundDesc& sound, int32_t effect) {
    const int32_t level = static_cast<int32_t>(height);
    return {.animation = {AutoEvent::give + level, "give " + std::to_string(level) + " - pause"},
            .sound = sound,
            .effect = effect,
            .timing = {.effectFrame = CEventEffect::kRightHandFrame}};
}

CGesture::CGesture(const EventServices& services, const GestureDesc& desc, int32_t ownerId)
    : objects(services.objects),
      desc(desc),
      sound(services.soundBank, desc.sound, ownerId),
      effect(services.objects, UsableEffect(desc)) {}

void CGesture::Begin(int32_t playerId) {
    waiters.Cancel();
    player = playerId;
    over = true;
    if (desc.animation.Exists()) {
        over = !Await(desc.animation.lastState, [this] { over = true; });
        objects.SendEntityEvent(desc.animation.event, player);
    }
    AtOrNow(desc.timing.soundState, [this] { sound.Play(); });
    if (desc.accessory != kNone) {
        BeginAccessory();
    }
    BeginEffect();
}

bool CGesture::Step() {
    if (!over && IsWaitInVain(objects, player, desc.animation.lastState)) {
        Break();
    }
    return over;
}

void CGesture::End() {
    if (std::exchange(releasesAtEnd, false)) {
        Release();
    }
    if (std::exchange(stopsEffectAtEnd, false)) {
        effect.End();
    }
}

void CGesture::Break() {
    waiters.Cancel();
    over = true;
    Release();
    effect.End();
}

bool CGesture::Await(const std::string& state, std::function<void()> then) {
    return !state.empty() && objects.AddStateWaiter(waiters.MakeWaiter(state.c_str(), std::move(then)), player);
}

void CGesture::AtOrNow(const std::string& state, const std::function<void()>& then) {
    if (!Await(state, then)) {
        then();
    }
}

void CGesture::BeginAccessory() {
    AtOrNow(desc.timing.takeState, [this] { Take(); });
    releasesAtEnd = !Await(desc.timing.releaseState, [this] { Release(); });
}

void CGesture::BeginEffect() {
    effect.Link(desc.timing.effectOnAccessory ? desc.accessory : player, desc.timing.effectFrame.c_str());
    AtOrNow(desc.timing.effectStartState, [this] { effect.Start(); });
    stopsEffectAtEnd = !Await(desc.timing.effectStopState, [this] { effect.End(); }) && !desc.effectOutlasts;
}

void CGesture::Take() {
    inHand = objects.PutInHand(player, desc.accessory, kRightHand);
}

void CGesture::Release() {
    if (std::exchange(inHand, false)) {
        objects.RemoveFromHand(player, kRightHand);
    }
}
