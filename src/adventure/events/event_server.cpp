#include "adventure/events/event_server.h"

#include <unordered_map>

#include "adventure/objects/perso.h"
#include "adventure/talk/dial_event.h"
#include "base/save_archive.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"
#include "world/eng.h"

CSrvEvt::CSrvEvt(CEng& world)
    : soundBank(g_SoundEnabled ? std::make_unique<CSndBank>(world.SoundFolder().text) : nullptr),
      services{world, world.ObjMan(), soundBank.get(), requests, position} {}

CSrvEvt::~CSrvEvt() = default;

CEvtDial* CSrvEvt::FindNearestDialogue(int32_t id) const {
    CEvtDial* here = FindDialogue(id, area);
    return here ? here : FindDialogue(id);
}

CEvtDial* CSrvEvt::FindDialogue(int32_t id) const {
    return dynamic_cast<CEvtDial*>(FindEvent(id));
}

CEvtDial* CSrvEvt::FindDialogue(int32_t id, int32_t inArea) const {
    return dynamic_cast<CEvtDial*>(FindEventInArea(id, inArea));
}

EventResult CSrvEvt::Update(const EventFrame& frame) {
    if (!frame.player) {
        TakeFocusAway();
        return EventResult::kIdle;
    }
    if (replayed) {
        return replayed->ReplayTest(frame, replayedSub);
    }
    if (focus && !focus->IsActive()) {
        focus->Abandon();
        focus = nullptr;
    }
    earlyPress.Follow(frame, services.objects, /*heeds=*/!focus);
    if (!focus) {
        return Scan(frame);
    }
    const EventResult result = focus->Test(frame);
    if (result != EventResult::kInProgress) {
        focus = nullptr;
    }
    return result;
}

bool CSrvEvt::StartReplay(int32_t event, int32_t sub) {
    replayed = FindEvent(event);
    replayedSub = sub;
    return IsReplaying();
}

void CSrvEvt::SetArea(int32_t newArea) {
    for (CEvent& event : events.In(area)) {
        event.LeaveArea();
    }
    TakeFocusAway();
    earlyPress = {};
    area = newArea;
}

bool CSrvEvt::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "SrvEvt");
    CSaveArchive::WriteUInt("Quest", position.quest);
    CSaveArchive::WriteUInt("Chapt", position.chapter);
    CSaveArchive::WriteUInt("Area", area);

    const std::vector<CEvent*> all = events.All();
    std::unordered_map<int32_t, int> bearers;
    for (const CEvent* event : all) {
        ++bearers[event->id];
    }
    for (const CEvent* event : all) {
        if (!event->Save(/*withPlace=*/bearers[event->id] > 1)) {
            return false;
        }
    }
    return CSaveArchive::EndBlock();
}

bool CSrvEvt::Restore() {
    if (!CSaveArchive::ReadUInt("Area", area)) {
        return false;
    }
    TakeFocusAway();
    return CSaveArchive::ForEachBlock([this](const CStr& kind) { return kind != "Event" || RestoreEvent(); });
}

// Some events need the player at rest, so a press in vain is tried once more when he stands.
EventResult CSrvEvt::Scan(EventFrame frame) {
    if (services.objects.TestEntityState(frame.player->id)) {
        frame.actionKey |= earlyPress.Take();
    }
    for (CEvent& event : events.In(area)) {
        const uint32_t count = event.Count();
        const bool isInProgress = event.Test(frame) == EventResult::kInProgress;
        if (isInProgress || event.Count() != count) {
            earlyPress = {};
        }
        if (isInProgress) {
            focus = &event;
            return EventResult::kInProgress;
        }
    }
    return EventResult::kIdle;
}

void CSrvEvt::TakeFocusAway() {
    if (!focus) {
        return;
    }
    focus->Silence();
    if (focus->NeedsCancelNotice()) {
        requests.push_back(request::CloseDialogue{});
    }
    focus = nullptr;
}

void CSrvEvt::Close(Scope scope) {
    TakeFocusAway();
    if (replayed && replayed->scope >= scope) {
        replayed = nullptr;
    }
    events.Close(scope, position);
}

// An event that the scripts have not made again is passed over.
bool CSrvEvt::RestoreEvent() {
    int32_t id = kNone;
    int32_t eventArea = kNone;
    int32_t scope = 0;
    if (!CSaveArchive::ReadUInt("ID", id)) {
        return false;
    }
    const bool hasPlace = CSaveArchive::ReadUInt("Area", eventArea) && CSaveArchive::ReadUInt("Scope", scope);
    CEvent* event = hasPlace ? events.FindInArea(static_cast<Scope>(scope), id, eventArea) : FindEvent(id);
    return !event || event->Restore();
}
