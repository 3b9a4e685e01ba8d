#include "adventure/events/take_events.h"

#include <algorithm>
#include <utility>

#include "adventure/objects/perso.h"
#include "adventure/vain_wait.h"
#include "objects/event_names.h"
#include "objects/objman.h"

using enum EventStatus;

namespace {

constexpr EventStatus kMoveOrder[] = {kRunning, kSecondMove, kThirdMove};

}  // namespace

CEvtTake::CEvtTake(const EventServices& services, const EventDesc& desc)
    : CEvent(services, desc),
      entity(desc.entity),
      items(desc.items),
      height(static_cast<int32_t>(desc.height)),
      effect(objects, desc.effect),
      sound(services.soundBank, desc.sound, id) {}

bool CEvtTake::ReplayStep(const EventFrame& frame, int32_t /*sub*/) {
    if (status == kArmed) {
        objects.SetEntityActive(entity, true);
    }
    return StepCompletes(frame);
}

void CEvtTake::Break() {
    waiters.Cancel();
    effect.End();
}

bool CEvtTake::CanBegin(const EventFrame& frame) {
    const auto isHeld = [&](const InventoryItem& item) { return frame.player->Holds(item); };
    return IsPlayerAtRest(frame) && (replaying || std::ranges::none_of(items, isHeld)) && TryTrigger(frame);
}

bool CEvtTake::IsThingThere() const {
    return replaying || entity == kNone || objects.IsEntityActive(entity);
}

void CEvtTake::BeginMoves(const EventFrame& frame, int32_t autoEvent, std::vector<std::string> states) {
    LockPlayer();
    waiters.Cancel();
    mover = frame.player->id;
    NoteMoment(mover, entity);
    moves = std::move(states);
    for (size_t i = 0; i < moves.size(); ++i) {
        // He is not kept waiting for a state that his automaton lacks or passes by.
        auto waiter = waiters.MakeWaiter(moves[i].c_str(), [this, i] { std::fill_n(moves.begin(), i + 1, ""); });
        if (!objects.AddStateWaiter(std::move(waiter), mover)) {
            moves[i].clear();
        }
    }
    objects.SendEntityEvent(autoEvent, mover);
    status = kRunning;
}

bool CEvtTake::HasPlayed(EventStatus move) const {
    if (status != move) {
        return false;
    }
    const std::string& awaited = moves[std::ranges::find(kMoveOrder, move) - kMoveOrder];
    return awaited.empty() || IsWaitInVain(objects, mover, awaited);
}

void CEvtTake::Take() {
    sound.Play();
    effect.Start();
    GiveItems(items);
}

void CEvtTake::RemoveThing() {
    if (!persist && entity != kNone) {
        services.requests.push_back(request::DisablePerso{entity});
    }
}

bool CEvtPick::Step(const EventFrame& frame) {
    if (status == kArmed && IsThingThere() && CanBegin(frame)) {
        const std::string pick = "pick " + std::to_string(height);
        effect.Link(frame.player->id, CEventEffect::kRightHandFrame);
        BeginMoves(frame, AutoEvent::pick + height, {"pause - " + pick, pick + " - pause"});
        BeginComment();
    }
    const bool inProgress = IsInProgress();
    if (HasPlayed(kRunning)) {
        RemoveThing();
        Take();
        status = kSecondMove;
    }
    if (HasPlayed(kSecondMove)) {
        effect.End();
        Complete(frame, entity);
    }
    return inProgress;
}

bool CEvtPickCad::TouchesCorpse(const EventFrame& frame) const {
    const int32_t corpse = trigger.entity;
    return objects.IsEntityDead(corpse) && objects.IsEntityActive(corpse) &&
           objects.EntityListHas(frame.player->id, corpse);
}

bool CEvtPickCad::Step(const EventFrame& frame) {
    if (status == kArmed && (replaying || TouchesCorpse(frame)) && CanBegin(frame)) {
        effect.Link(frame.player->id, CEventEffect::kRightHandFrame);
        BeginMoves(frame, AutoEvent::searchCorpse, {"fouille cad", "fouille cad - pick", "pick cad - releve"});
    }
    const bool inProgress = IsInProgress();
    if (HasPlayed(kRunning)) {
        BeginComment();
        status = kSecondMove;
    }
    if (HasPlayed(kSecondMove)) {
        Take();
        status = kThirdMove;
    }
    if (HasPlayed(kThirdMove)) {
        effect.End();
        Complete(frame, entity);
    }
    return inProgress;
}

void CEvtExplore::Begin(const EventFrame& frame) {
    if (entity == kNone) {
        BeginMoves(frame, AutoEvent::found, {"trouve"});
        return;
    }
    const std::string look = "obs pick " + std::to_string(height);
    effect.Link(frame.player->id, CEventEffect::kRightHandFrame);
    BeginMoves(frame, AutoEvent::explore + height, {"pause - " + look, look, look + " - pause"});
}

bool CEvtExplore::Step(const EventFrame& frame) {
    if (status == kArmed && IsThingThere() && CanBegin(frame)) {
        Begin(frame);
    }
    if (HasPlayed(kRunning)) {
        BeginComment();
        if (entity == kNone) {
            GiveItems(items);
            Complete(frame);
            return false;
        }
        status = kSecondMove;
    }
    if (HasPlayed(kSecondMove)) {
        RemoveThing();
        Take();
        status = kThirdMove;
    }
    if (HasPlayed(kThirdMove)) {
        effect.End();
        Complete(frame);
    }
    return IsInProgress();
}
