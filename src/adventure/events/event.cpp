#include "adventure/events/event.h"

#include <utility>

#include "adventure/actor.h"
#include "adventure/objects/perso.h"
#include "base/save_archive.h"
#include "objects/objman.h"
#include "platform/crt.h"
#include "world/eng.h"

namespace {

// 0 to 100.
int32_t RollPercent() {
    constexpr float kPerStep = 1.0f / 32767.0f;
    return static_cast<int32_t>(static_cast<float>(plat::Rand()) * kPerStep * 100.0f);
}

}  // namespace

CEvent::CEvent(const EventServices& services, const EventDesc& desc)
    : CAdvObject(desc.scope, desc.id, desc.area, desc.active),
      services(services),
      objects(services.objects),
      trigger(desc.trigger),
      persist(desc.persist),
      needsActionKey(desc.needsActionKey),
      chance(desc.chance),
      delay(desc.delay),
      comment(desc.comment),
      gameEntry(desc.gameEntry),
      docEntry(desc.docEntry),
      sinceTry(static_cast<float>(needsActionKey ? delay : 0)),
      camera(services.world, desc.camera),
      commentPhase(services.requests) {}

void CEvent::SetActive(bool on) {
    disablePending = !on && camera.IsHeld();
    if (!disablePending) {
        CAdvObject::SetActive(on);
    }
}

EventResult CEvent::Test(const EventFrame& frame) {
    if (ApplyPendingDisable()) {
        return EventResult::kIdle;
    }
    const float elapsed = std::exchange(wasTested, true) ? frame.elapsed : 0.0f;
    commentPhase.Advance(elapsed);

    bool inProgress = false;
    if (IsActive() && (status != EventStatus::kFinished || IsCommentRunning())) {
        sinceTry += elapsed;
        FollowTriggerWithCamera(frame);
        inProgress = Step(frame);
    }
    commentPhase.EndWhenOver();
    if (camera.IsHeld() && IsCameraSpent(frame)) {
        camera.Dismiss();
    }
    return inProgress || IsCommentRunning() ? EventResult::kInProgress : EventResult::kIdle;
}

EventResult CEvent::ReplayTest(const EventFrame& frame, int32_t sub) {
    if (status == EventStatus::kFinished) {
        return EventResult::kReplayDone;
    }
    camera.Hold();
    replaying = true;
    const EventFrame withoutKeys = {.player = frame.player, .dialInfos = frame.dialInfos, .elapsed = frame.elapsed};
    return ReplayStep(withoutKeys, sub) ? EventResult::kReplayDone : EventResult::kInProgress;
}

void CEvent::Abandon() {
    if (!IsInProgress() || GoesOnByItself()) {
        return;
    }
    if (HasHandedOver()) {
        RecordEntries();
        ++count;
    }
    Break();
    lock.Release();
    status = EventStatus::kArmed;
}

void CEvent::Silence() {
    Abandon();
    commentPhase.End();
}

void CEvent::LeaveArea() {
    camera.Forget();
    Silence();
    ApplyPendingDisable();
}

bool CEvent::Save(bool withPlace) const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class ", "Event");
    CSaveArchive::WriteUInt("ID    ", id);
    CSaveArchive::WriteUInt("Status", static_cast<uint32_t>(status));
    CSaveArchive::WriteUInt("Count ", count);
    CSaveArchive::WriteBool("Active", IsActive() && !IsSwitchingOff());
    if (IsCommentRunning()) {
        CSaveArchive::WriteBool("Speaks", true);
    }
    if (withPlace) {
        CSaveArchive::WriteUInt("Area  ", area);
        CSaveArchive::WriteUInt("Scope ", static_cast<uint32_t>(scope));
    }
    camera.Save();
    return SaveExtra() && CSaveArchive::EndBlock();
}

bool CEvent::Restore() {
    Silence();
    RestoreState();
    if (!RestoreExtra()) {
        status = EventStatus::kArmed;
        return false;
    }
    if (IsInProgress()) {
        Resume();
    }
    RestoreComment();
    return true;
}

void CEvent::RestoreState() {
    uint32_t savedStatus = static_cast<uint32_t>(status);
    bool active = IsActive();
    CSaveArchive::ReadUInt("Status", savedStatus);
    CSaveArchive::ReadUInt("Count", count);
    CSaveArchive::ReadBool("Active", active);
    status = static_cast<EventStatus>(savedStatus);
    camera.Restore();
    CEvent::SetActive(active);
}

void CEvent::RestoreComment() {
    if (bool speaks = false; CSaveArchive::ReadBool("Speaks", speaks) && speaks) {
        BeginComment();
    }
}

void CEvent::Resume() {
    if (GoesOnByItself()) {
        status = EventStatus::kRunning;
    } else {
        NoteMoment(services.world.GetPlayerId());
        Abandon();
    }
}

bool CEvent::TryTrigger(const EventFrame& frame) {
    if (replaying) {
        return true;
    }
    if (needsActionKey && (!frame.actionKey || !IsPlayerInPlace(frame))) {
        return false;
    }
    if (static_cast<float>(delay) > sinceTry) {
        return false;
    }
    sinceTry = 0.0f;
    if (chance < 100 && RollPercent() > chance) {
        return false;
    }
    return needsActionKey || IsPlayerInPlace(frame);
}

bool CEvent::IsPlayerInPlace(const EventFrame& frame) const {
    return !trigger.NamesAPlace() || trigger.Test(objects, frame.player->id);
}

bool CEvent::IsPlayerAtRest(const EventFrame& frame) const {
    return objects.TestEntityState(frame.player->id);
}

void CEvent::LockPlayer() {
    if (!replaying) {
        lock.Take(objects);
    }
}

void CEvent::GiveItems(const std::vector<InventoryItem>& items) {
    for (const InventoryItem& item : items) {
        services.requests.push_back(request::AddItem{item});
    }
}

void CEvent::NoteMoment(int32_t player, int32_t shown) {
    const bool isSub = parent != kNone;
    const CBJInfo info = {.event = isSub ? parent : id,
                          .sub = isSub ? id : kNone,
                          .player = ActorOf(objects, player),
                          .npc = ActorOf(objects, shown)};
    moment = WithContext(info, services.world, services.position);
}

void CEvent::Complete(const EventFrame& frame, int32_t shown) {
    NoteMoment(frame.player->id, shown);
    RecordEntries();
    lock.Release();
    status = persist ? EventStatus::kArmed : EventStatus::kFinished;
    ++count;
}

bool CEvent::StepCompletes(const EventFrame& frame) {
    const uint32_t before = count;
    Step(frame);
    return count != before;
}

bool CEvent::ApplyPendingDisable() {
    if (!disablePending) {
        return false;
    }
    camera.Dismiss();
    CEvent::SetActive(false);
    Abandon();
    return true;
}

void CEvent::FollowTriggerWithCamera(const EventFrame& frame) {
    if (!camera.Exists()) {
        return;
    }
    // This must not pass for a try.
    if (IsPlayerInPlace(frame)) {
        camera.Hold();
    } else {
        camera.Release();
    }
}

bool CEvent::IsCameraSpent(const EventFrame& frame) const {
    if (IsCommentRunning()) {
        return false;
    }
    return status == EventStatus::kFinished || (status == EventStatus::kArmed && count > 0 && !IsPlayerInPlace(frame));
}

void CEvent::RecordEntries() {
    if (replaying) {
        return;
    }
    if (docEntry != kNone) {
        services.requests.push_back(request::UnlockDocEntry{docEntry});
    }
    if (gameEntry != kNone) {
        services.requests.push_back(request::RecordGameEntry{gameEntry, moment});
    }
}
