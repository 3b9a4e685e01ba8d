#include "adventure/events/gesture_events.h"

#include "adventure/objects/perso.h"

using enum EventStatus;

CEvtGive::CEvtGive(const EventServices& services, const EventDesc& desc)
    : CEvent(services, desc),
      item(desc.items.front()),
      gesture(services, GestureDesc::Giving(desc.height, desc.sound, desc.effect), id) {}

bool CEvtGive::Step(const EventFrame& frame) {
    if (status == kArmed && (replaying || frame.selection == item) && IsPlayerAtRest(frame) && TryTrigger(frame)) {
        LockPlayer();
        gesture.Begin(frame.player->id);
        NoteMoment(frame.player->id);
        if (!persist) {
            services.requests.push_back(request::RemoveItem{item});
        }
        BeginComment();
        status = kPerforming;
    }
    if (status != kPerforming) {
        return false;
    }
    if (gesture.Step()) {
        gesture.End();
        Complete(frame);
    }
    return true;
}

CEvtUse::CEvtUse(const EventServices& services, const EventDesc& desc)
    : CEvent(services, desc),
      item(desc.items.front()),
      commentFirst(desc.commentFirst),
      gesture(services,
              {.animation = desc.animation,
               .sound = desc.sound,
               .effect = desc.effect,
               .accessory = desc.entity,
               .timing = desc.timing},
              id) {}

bool CEvtUse::Step(const EventFrame& frame) {
    const bool isChosen = replaying || (frame.selection == item && frame.player->Holds(item));
    if (status == kArmed && isChosen && IsPlayerAtRest(frame) && TryTrigger(frame)) {
        if (commentFirst) {
            BeginComment();
        }
        LockPlayer();
        gesture.Begin(frame.player->id);
        status = kPerforming;
    }
    if (status != kPerforming) {
        return false;
    }
    if (gesture.Step()) {
        if (!commentFirst) {
            BeginComment();
        }
        gesture.End();
        Complete(frame);
        if (!persist) {
            services.requests.push_back(request::RemoveItem{item});
        }
    }
    return true;
}

CEvtAction::CEvtAction(const EventServices& services, const EventDesc& desc)
    : CEvent(services, desc),
      animated(desc.animation.Exists()),
      needsRest(animated || desc.pause),
      gesture(services, {.animation = desc.animation, .sound = desc.sound}, id) {}

bool CEvtAction::Step(const EventFrame& frame) {
    if (status == kArmed && (!needsRest || IsPlayerAtRest(frame)) && TryTrigger(frame)) {
        LockPlayer();
        gesture.Begin(frame.player->id);
        BeginComment();
        status = kRunning;
    }
    if (status != kRunning) {
        return false;
    }
    if (gesture.Step()) {
        Complete(frame);
        services.requests.push_back(request::ActionDone{id});
    }
    return true;
}
