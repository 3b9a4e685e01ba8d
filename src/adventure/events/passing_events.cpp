#include "adventure/events/passing_events.h"

using enum EventStatus;

CEvtComment::CEvtComment(const EventServices& services, const EventDesc& desc)
    : CEvent(services, desc), items(desc.items), sound(services.soundBank, desc.sound, id) {}

bool CEvtComment::Step(const EventFrame& frame) {
    if (status == kArmed && TryTrigger(frame)) {
        BeginComment();
        sound.Play();
        GiveItems(items);
        status = kRunning;
    }
    if (status == kRunning && !IsCommentRunning()) {
        Complete(frame);
    }
    return IsInProgress();
}

CEvtSound::CEvtSound(const EventServices& services, const EventDesc& desc)
    : CEvent(services, desc), sound(services.soundBank, desc.sound, id) {}

bool CEvtSound::Step(const EventFrame& frame) {
    if (status == kRunning && !sound.IsPlaying()) {
        Complete(frame);
    }
    if (status == kArmed && TryTrigger(frame)) {
        BeginComment();
        sound.Play();
        status = kRunning;
    }
    return IsInProgress();
}

bool CEvtSave::Step(const EventFrame& frame) {
    if (status == kArmed && TryTrigger(frame)) {
        services.requests.push_back(request::AutoSave{});
        status = kRunning;
    }
    if (status == kRunning && (!persist || !TryTrigger(frame))) {
        Complete(frame);
    }
    return IsInProgress();
}
