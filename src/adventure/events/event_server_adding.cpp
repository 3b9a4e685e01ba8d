// How descriptions become events.
#include "adventure/events/event_server.h"
#include "adventure/events/gesture_events.h"
#include "adventure/events/group_event.h"
#include "adventure/events/passing_events.h"
#include "adventure/events/take_events.h"
#include "adventure/talk/dial_event.h"
#include "base/errors.h"

namespace {

// The settings that all events share, but not every kind heeds.
enum Heeds : uint32_t {
    kCamera = 1 << 0,
    kActionKey = 1 << 1,
    kChance = 1 << 2,
    kDelay = 1 << 3,
    kEntries = 1 << 4,  // of the two databases
};

EventDesc Heeding(uint32_t heeds, EventDesc desc) {
    const EventDesc unset;
    const auto keepFor = [&](Heeds setting, auto field) {
        if (!(heeds & setting)) {
            desc.*field = unset.*field;
        }
    };
    keepFor(kCamera, &EventDesc::camera);
    keepFor(kActionKey, &EventDesc::needsActionKey);
    keepFor(kChance, &EventDesc::chance);
    keepFor(kDelay, &EventDesc::delay);
    keepFor(kEntries, &EventDesc::gameEntry);
    keepFor(kEntries, &EventDesc::docEntry);
    return desc;
}

}  // namespace

// Asks first: a refused event would take with it the effect that it shares with its namesake.
template <typename Kind, typename Desc, typename... More>
bool CSrvEvt::Register(const Desc& desc, More... more) {
    return events.Accepts(desc.scope, desc.id, desc.area, position) &&
           events.Add(std::make_unique<Kind>(services, desc, more...), position);
}

template <typename Kind>
bool CSrvEvt::AddSub(int32_t group, const EventDesc& desc) {
    CEvtMulti* parent = FindGroup(desc.scope, group, desc.area);
    if (!parent || desc.items.empty()) {
        return false;
    }
    EventDesc sub = Heeding(kEntries, desc);
    sub.area = parent->area;
    sub.trigger = {};
    sub.active = true;
    sub.height = parent->kind == CEvtMulti::Kind::kGive ? parent->height : Height::kLow;
    parent->AddSub(std::make_unique<Kind>(services, sub));
    return true;
}

bool CSrvEvt::AddPickEvent(const EventDesc& desc) {
    return Register<CEvtPick>(Heeding(kCamera | kActionKey | kEntries, desc));
}

bool CSrvEvt::AddPickCadEvent(const EventDesc& desc) {
    if (desc.trigger.entity == kNone) {
        RaiseWarning("Serveur d'événements:\nimpossible d'enregistrer evt PICK_CAD #%u\n(entité trigger invalide)",
                     desc.id);
        return false;
    }
    EventDesc search = Heeding(kCamera | kActionKey | kEntries, desc);
    search.trigger.box = kNone;
    search.trigger = search.trigger.OrWholeModule();
    return Register<CEvtPickCad>(search);
}

bool CSrvEvt::AddExploreEvent(const EventDesc& desc) {
    return Register<CEvtExplore>(Heeding(kCamera | kActionKey | kDelay | kEntries, desc));
}

bool CSrvEvt::AddCommentEvent(const EventDesc& desc) {
    return Register<CEvtComment>(Heeding(kActionKey | kChance | kDelay | kEntries, desc));
}

bool CSrvEvt::AddSoundEvent(const EventDesc& desc) {
    return Register<CEvtSound>(Heeding(kActionKey | kChance | kDelay | kEntries, desc));
}

bool CSrvEvt::AddSaveEvent(const EventDesc& desc) {
    return Register<CEvtSave>(Heeding(0, desc));
}

bool CSrvEvt::AddActionEvent(const EventDesc& desc) {
    return Register<CEvtAction>(Heeding(kCamera | kActionKey | kEntries, desc));
}

bool CSrvEvt::AddGiveEvent(const EventDesc& desc) {
    return !desc.items.empty() && Register<CEvtGive>(Heeding(kCamera | kEntries, desc));
}

bool CSrvEvt::AddUseEvent(const EventDesc& desc) {
    return !desc.items.empty() && Register<CEvtUse>(Heeding(kCamera | kEntries, desc));
}

bool CSrvEvt::AddGiveMultiEvent(const EventDesc& desc) {
    return Register<CEvtMulti>(Heeding(kCamera, desc), CEvtMulti::Kind::kGive);
}

bool CSrvEvt::AddUseMultiEvent(const EventDesc& desc) {
    return Register<CEvtMulti>(Heeding(kCamera, desc), CEvtMulti::Kind::kUse);
}

bool CSrvEvt::AddSubGiveEvent(int32_t group, const EventDesc& desc) {
    return AddSub<CEvtGive>(group, desc);
}

bool CSrvEvt::AddSubUseEvent(int32_t group, const EventDesc& desc) {
    return AddSub<CEvtUse>(group, desc);
}

bool CSrvEvt::AddDialEvent(const DialogueDesc& desc) {
    return Register<CEvtDial>(desc, context);
}

bool CSrvEvt::AddDialOption(Scope scope, int32_t dialogue, int32_t dialogueArea, const OptionDesc& option) {
    auto* event = dynamic_cast<CEvtDial*>(events.FindInArea(scope, dialogue, dialogueArea));
    if (event) {
        event->AddOption(option);
    }
    return event != nullptr;
}

CEvtMulti* CSrvEvt::FindGroup(Scope scope, int32_t id, int32_t likelyArea) const {
    if (auto* group = dynamic_cast<CEvtMulti*>(events.FindInArea(scope, id, likelyArea))) {
        return group;
    }
    for (CEvent* event : events.All()) {
        auto* group = event->id == id && event->scope == scope ? dynamic_cast<CEvtMulti*>(event) : nullptr;
        if (group) {
            return group;
        }
    }
    return nullptr;
}
