#include "adventure/events/group_event.h"

#include <algorithm>
#include <utility>

#include "adventure/save_records.h"
#include "base/save_archive.h"
#include "world/eng.h"

CEvtMulti::CEvtMulti(const EventServices& services, const EventDesc& desc, Kind kind)
    : CEvent(services, desc), kind(kind), height(desc.height) {}

void CEvtMulti::AddSub(std::unique_ptr<CEvent> sub) {
    sub->parent = id;
    subs.push_back(std::move(sub));
}

bool CEvtMulti::EnableSub(int32_t sub, bool on) {
    CEvent* event = FindSub(sub);
    if (event) {
        event->SetActive(on);
    }
    return event != nullptr;
}

bool CEvtMulti::Step(const EventFrame& frame) {
    if (!current) {
        return status == EventStatus::kArmed && BeginSub(frame);
    }
    current->commentPhase.Advance(frame.elapsed);
    if (current->IsInProgress()) {
        return current->Step(frame);
    }
    lastSub = current->id;
    DropSub();
    Complete(frame);
    return false;
}

bool CEvtMulti::ReplayStep(const EventFrame& frame, int32_t sub) {
    CEvent* event = FindSub(sub);
    return !event || event->ReplayTest(frame, kNone) == EventResult::kReplayDone;
}

bool CEvtMulti::HasHandedOver() const {
    // An old save does not tell which sub-event was playing, but an object that is given goes at once.
    return current ? !current->IsInProgress() || current->HasHandedOver() : kind == Kind::kGive;
}

void CEvtMulti::Break() {
    if (!current) {
        return;
    }
    if (HasHandedOver()) {
        lastSub = current->id;
    }
    current->Abandon();
    DropSub();
}

bool CEvtMulti::SaveExtra() const {
    CSaveArchive::WriteUInt2("Sub   ", lastSub, current ? current->id : kNone);
    return std::ranges::all_of(subs, [](const auto& sub) { return sub->Save(/*withPlace=*/false); });
}

bool CEvtMulti::RestoreExtra() {
    if (const std::optional<CValues> played = CSaveArchive::ReadKey("Sub", "uu")) {
        lastSub = played->Int(0);
        current = IsInProgress() ? FindSub(played->Int(1)) : nullptr;
    }
    if (CEvent* last = FindSub(lastSub)) {  // whose words the group has taken over
        last->RestoreComment();
        commentPhase.TakeOver(last->commentPhase);
    }
    return ForEachRecord("Event", [this](int32_t id) {
        if (CEvent* sub = FindSub(id)) {
            sub->RestoreState();
            sub->RestoreComment();
            sub->NoteMoment(services.world.GetPlayerId());
        }
        return true;
    });
}

CEvent* CEvtMulti::FindSub(int32_t sub) const {
    const auto found = std::ranges::find(subs, sub, &CEvent::id);
    return found != subs.end() ? found->get() : nullptr;
}

bool CEvtMulti::BeginSub(const EventFrame& frame) {
    if (frame.selection == kNoSelection || !TryTrigger(frame)) {
        return false;
    }
    for (const auto& sub : subs) {
        if (sub->IsActive() && sub->Step(frame)) {
            current = sub.get();
            status = EventStatus::kRunning;
            return true;
        }
    }
    return false;
}

void CEvtMulti::DropSub() {
    commentPhase.TakeOver(current->commentPhase);
    current = nullptr;
}
