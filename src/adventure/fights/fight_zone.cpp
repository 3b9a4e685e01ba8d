#include "adventure/fights/fight_zone.h"

#include <utility>

#include "adventure/events/event_server.h"
#include "adventure/objects/cast.h"
#include "adventure/talk/dial_event.h"
#include "decor/dec_man.h"
#include "world/eng.h"

namespace {

constexpr int32_t kArrivalEntry = 3;

// A character of the player's side looks on.
constexpr int32_t kPaladinWitness = 108;
constexpr int32_t kCelticWitness = 109;
constexpr int32_t kWitnessBox = 3;

// The action key in front of one of these ends the visit.
struct Outcome {
    int32_t event;
    int32_t character;
    int32_t box;
};
constexpr Outcome kOutcomes[] = {{CFightZone::kLostEvent, 600, 1}, {CFightZone::kWonEvent, 540, 2}};
constexpr int32_t kReach = 150;  // hundredths

EventDesc EventOf(const Outcome& outcome) {
    return {.scope = Scope::kQuest,
            .id = outcome.event,
            .area = CFightZone::kArea,
            .trigger = {.distance = kReach, .entity = outcome.character, .orient = Orient::kTo},
            .needsActionKey = true,
            .persist = true};
}

}  // namespace

bool CFightZone::Prepare(CCast& cast, bool paladin) {
    cast.Load(
        {.scope = Scope::kQuest, .id = paladin ? kPaladinWitness : kCelticWitness, .area = kArea, .box = kWitnessBox});
    for (const Outcome& outcome : kOutcomes) {
        cast.Load({.scope = Scope::kQuest,
                   .id = outcome.character,
                   .area = kArea,
                   .box = outcome.box,
                   .collidesWithDecor = false});
        events.AddActionEvent(EventOf(outcome));
    }
    // Last: they are to appear when the player does, and not now.
    return world.GotoAreaEntry(kArea, true);
}

void CFightZone::Enter(const request::EnterFightZone& test, int32_t fromArea) {
    CObjMan& objects = world.ObjMan();
    visit = test;
    phase = Phase::kEntering;
    returnArea = fromArea;
    returnEntry = kFirstEntryBox;
    if (int32_t module = 0; objects.GetEntityModule(kPlayerEntity, module)) {
        world.GetModuleOfBox(module, returnEntry);
    }
    objects.SaveEntityPosition(kPlayerEntity);
    world.DecMan().SetAreaValue(true);
    objects.RequestExitToZI(kArea, kArrivalEntry, false);
}

bool CFightZone::LeaveOn(int32_t event) {
    if (phase != Phase::kInside || (event != kWonEvent && event != kLostEvent)) {
        return false;
    }
    phase = Phase::kLeaving;
    won = event == kWonEvent;
    world.ObjMan().RequestExitToZI(returnArea, returnEntry, true);
    return true;
}

void CFightZone::Arrive(int32_t area) {
    if (phase == Phase::kEntering && area == kArea) {
        phase = Phase::kInside;
        events.requests.push_back(request::SpeakLine{.line = visit.arrivalLine, .awaited = true});
    } else if (phase == Phase::kInside && area != kArea) {
        GiveUp();
    } else if (phase == Phase::kLeaving) {
        world.DecMan().SetAreaValue(false);
        ReportFightResult(won);
    }
}

void CFightZone::GiveUp() {
    if (IsVisiting()) {
        ReportFightResult(false);
    }
}

void CFightZone::ReportFightResult(bool passed) {
    phase = Phase::kIdle;
    if (CEvtDial* talk = events.FindDialogue(visit.dialogue, returnArea)) {
        talk->Interrupt(passed);
    }
}
