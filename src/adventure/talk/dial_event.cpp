#include "adventure/talk/dial_event.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "adventure/objects/perso.h"
#include "base/save_archive.h"
#include "entities/animation/automate.h"
#include "entities/entite.h"
#include "objects/event_names.h"
#include "objects/objman.h"

using enum EventStatus;

namespace {

constexpr int32_t kFacingDegrees = 30;
constexpr std::string_view kOwnBusinessStates = "aauto";  // their names begin so
// How long all other events wait for a partner to attend, or to go back.
constexpr float kPatienceSeconds = 15.0f;

CEvtTrigger AroundPartner(CEvtTrigger trigger, const DialogueDesc& desc) {
    trigger.entity = desc.trigger.entity != kNone ? desc.trigger.entity : desc.entity;
    return trigger.OrWholeModule();
}

}  // namespace

CEvtDial::CEvtDial(const EventServices& services, const DialogueDesc& desc, const EventContext& inventories)
    : CEvent(services, {.scope = desc.scope,
                        .id = desc.id,
                        .area = desc.area,
                        .camera = desc.camera,
                        .trigger = AroundPartner(desc.trigger, desc),
                        .active = desc.active}),
      talkZone(AroundPartner(desc.talkZone, desc)),
      conversation({services, desc.id, desc.entity, inventories}, Partner()) {}

void CEvtDial::SetActive(bool on) {
    switchOffPending = !on && IsActive() && IsInProgress();
    if (!switchOffPending) {
        CEvent::SetActive(on);
    }
}

EventResult CEvtDial::Test(const EventFrame& frame) {
    if (ApplyPendingDisable() || !IsActive() || status == kFinished) {
        return EventResult::kIdle;
    }
    FollowTriggerWithCamera(frame);
    return Step(frame) ? EventResult::kInProgress : EventResult::kIdle;
}

void CEvtDial::Interrupt(bool testPassed) {
    Abandon();
    conversation.EndTest(testPassed);
    RestPartner();
}

void CEvtDial::Stop() {
    if (status == kFinished) {
        return;
    }
    if (status == kRunning || status == kPerforming) {
        services.requests.push_back(request::CloseDialogue{});
    }
    if (status == kPerforming) {
        conversation.CutShort();
        conversation.Leave();
    }
    lock.Release();
    status = kArmed;
    partnerIsBack = false;
    SetActive(false);
}

// One frame may pass through several of them.
bool CEvtDial::Step(const EventFrame& frame) {
    earlyPress.Follow(frame, objects, (status == kNoticing || status == kRunning) && !IsPartnerWalking());
    if (status == kArmed) {
        Watch(frame);
    }
    // A script may need him, in a scene or on an errand.
    const bool isNeeded = !frame.isPlayerFree || HasPartnerErrand();
    // Nobody waits for a partner who cannot move any more, or whom a script has left in a state without a way out.
    waitedSeconds = IsWaitingForPartner() && !isNeeded ? waitedSeconds + frame.elapsed : 0.0f;
    if (IsWaitingForPartner() && (!IsPartnerThere(frame) || waitedSeconds > kPatienceSeconds)) {
        Abandon();
    }
    if (IsWaitingForPartner() && isNeeded && TryTrigger(frame)) {
        status = kNoticing;  // he need not go back first
    }
    if (status == kNoticing) {
        Notice(frame);
    }
    if (IsWaitingForPartner() && isNeeded) {
        return false;  // he is left alone meanwhile, and other events take their turn
    }
    if (status == kTurningBack) {
        TurnBack();
    }
    if (status == kGoingBack) {
        GoBack();
    }
    if (status == kRunning) {
        Listen(frame);
    }
    if (status == kPerforming && switchOffPending) {
        Stop();
    }
    if (status == kPerforming) {
        Perform(frame, frame.returnKey);
    }
    return IsInProgress();
}

bool CEvtDial::ReplayStep(const EventFrame& frame, int32_t sub) {
    if (status == kArmed && conversation.Replay(frame, sub)) {
        status = kPerforming;
    }
    if (status == kPerforming) {
        const size_t queued = services.requests.size();
        replayedLine.Advance(frame.elapsed);
        Perform(frame, replayedLine.IsOver());
        // Whatever it has asked for, a new text is part of it.
        if (services.requests.size() != queued) {
            replayedLine.Restart();
        }
    }
    if (status != kPerforming) {
        status = kFinished;
    }
    return status == kFinished;
}

void CEvtDial::Break() {
    if (status == kPerforming) {
        conversation.TakeBack();
    }
    if (status == kPerforming || status == kRunning) {
        conversation.Leave();
    }
    partnerIsBack = false;
    ApplySwitchOff();
}

// The partner notices the player anew.
void CEvtDial::Resume() {
    if (status == kPerforming) {
        conversation.TakeBack();
    }
    status = IsActive() && status <= kPerforming ? kNoticing : kArmed;
    RestPartner();
}

bool CEvtDial::RestoreExtra() {
    bool found = false;
    const bool read = CSaveArchive::ForEachBlock([&](const CStr& className) {
        found = className == "EvtDial";
        return found && conversation.Restore();
    });
    return read && found;
}

void CEvtDial::Watch(const EventFrame& frame) {
    if (!conversation.AwaitsTest() && TryTrigger(frame) && IsPartnerThere(frame)) {
        objects.SendEntityEvent(AutoEvent::attention, Partner());
        status = kNoticing;
        waitedSeconds = 0.0f;
    }
}

void CEvtDial::Notice(const EventFrame& frame) {
    if (!objects.TestEntityState(Partner()) || IsPartnerWalking()) {
        // The first call may have been lost: to a later event of the same frame, or to a restore.
        if (IsPartnerAtOwnBusiness()) {
            objects.SendEntityEvent(AutoEvent::attention, Partner());
        }
        return;
    }
    if (switchOffPending || !TryTrigger(frame)) {
        status = kTurningBack;
        return;
    }
    services.requests.push_back(request::OpenDialogue{Partner()});
    status = kRunning;
}

void CEvtDial::TurnBack() {
    if (std::exchange(partnerIsBack, false)) {
        status = kGoingBack;
    } else {
        SendPartnerBack();
    }
}

void CEvtDial::GoBack() {
    if (IsPartnerAtOwnBusiness() || !HasPartnerOwnBusiness()) {
        status = kArmed;
        ApplySwitchOff();
    } else {
        objects.SendEntityEvent(AutoEvent::ownBusiness, Partner());
    }
}

void CEvtDial::Listen(const EventFrame& frame) {
    if (switchOffPending || !TryTrigger(frame) || !IsPartnerThere(frame) || IsPartnerWalking()) {
        conversation.Leave();
        ApplySwitchOff();
        services.requests.push_back(request::CloseDialogue{});
        SendPartnerBack();
        status = kTurningBack;
        return;
    }
    if (!HasPartnerErrand()) {
        objects.MoveTowardsEntity(Partner(), frame.player->id, /*immediate=*/false, kFacingDegrees);
    }

    if (!IsPlayerAtRest(frame)) {
        return;
    }
    const bool wasEarly = earlyPress.Take();
    const bool shows = frame.selection != kNoSelection && !frame.actionKey;
    if ((shows || frame.actionKey || wasEarly) && talkZone.Test(objects, frame.player->id) &&
        (shows ? conversation.Show(frame) : conversation.Talk(frame))) {
        LockPlayer();
        status = kPerforming;
    }
}

void CEvtDial::Perform(const EventFrame& frame, bool proceed) {
    const CConversation::Next next = conversation.Step(frame, proceed);
    if (next != CConversation::Next::kPlayOn) {
        lock.Release();
        status = next == CConversation::Next::kListen ? kRunning : kArmed;
    }
}

bool CEvtDial::IsWaitingForPartner() const {
    return status == kNoticing || status == kTurningBack || status == kGoingBack;
}

bool CEvtDial::IsPartnerThere(const EventFrame& frame) const {
    const CEntite* partner = objects.FindEntity(Partner());
    return partner && objects.IsPresent(*partner) && !objects.IsEntityDead(Partner()) && !IsPartnerPlayed(frame);
}

// He does not talk with himself, unless the talk has another place than about him: that is a monologue.
bool CEvtDial::IsPartnerPlayed(const EventFrame& frame) const {
    return Partner() == frame.player->id && trigger.IsAroundEntity();
}

// A script walks or turns him, and would never have done if he were turned back meanwhile.
bool CEvtDial::HasPartnerErrand() const {
    const CEntite* partner = objects.FindEntity(Partner());
    return partner && partner->walk.HasErrand();
}

bool CEvtDial::IsPartnerWalking() const {
    const CEntite* partner = objects.FindEntity(Partner());
    return partner && partner->animator.IsInStride();
}

bool CEvtDial::HasPartnerOwnBusiness() const {
    const CEntite* partner = objects.FindEntity(Partner());
    const CAutomate* automaton = partner ? partner->animator.Automaton() : nullptr;
    return automaton && std::ranges::any_of(automaton->AllStates(), [](const auto& named) {
               return named.first.starts_with(kOwnBusinessStates);
           });
}

bool CEvtDial::IsPartnerAtOwnBusiness() const {
    CStr state;
    objects.GetEntityLabel(Partner(), state);
    return std::string_view(state.text).starts_with(kOwnBusinessStates);
}

void CEvtDial::SendPartnerBack() {
    if (!HasPartnerErrand()) {
        services.requests.push_back(request::SendPartnerBack{Partner(), id});
    }
}

void CEvtDial::RestPartner() {
    objects.ClearEntityEvents(Partner());
    objects.PlayEntityAnim(Partner(), "pause");
}

void CEvtDial::ApplySwitchOff() {
    if (std::exchange(switchOffPending, false)) {
        CEvent::SetActive(false);
    }
}
