// One frame of the engine, and the requests that it carries out.
#include <utility>

#include "adventure/actor.h"
#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "adventure/talk/dial_event.h"
#include "base/catalog.h"
#include "entities/auto_events.h"
#include "world/eng.h"

class CAEngine::CRequestRunner {
public:
    explicit CRequestRunner(CAEngine& engine) : engine(engine), news(engine.notifications) {}

    // Also those that are queued meanwhile.
    void RunAll() {
        while (!engine.events->requests.empty()) {
            for (const CEngineRequest& next : std::exchange(engine.events->requests, {})) {
                std::visit(*this, next);
            }
        }
    }

    // A replay shows and speaks, but changes nothing that would be kept.
    void RunForReplay() {
        std::erase_if(engine.events->requests, [](const CEngineRequest& next) {
            return !std::holds_alternative<request::SpeakLine>(next) &&
                   !std::holds_alternative<request::DisablePerso>(next) &&
                   !std::holds_alternative<request::SendPartnerBack>(next);
        });
        RunAll();
    }

    void operator()(const request::AddItem& r) { engine.PutInPlayerInventory(r.item); }
    void operator()(const request::RemoveItem& r) { engine.RemoveFromInventory(engine.GetPlayerId(), r.item); }
    void operator()(const request::SetItemState& r) {
        if (engine.InventoryHasObject(engine.GetPlayerId(), r.item)) {
            news.itemStates.push_back(r);
        }
    }

    void operator()(const request::SpeakLine& r) { engine.line.Play(r, engine.dialInfos); }
    void operator()(const request::RecordGameEntry& r) { news.gameEntries.push_back(r); }
    void operator()(const request::UnlockDocEntry& r) { engine.QueueDocEntry(r.entry); }

    void operator()(const request::EnterFightZone& r) {
        engine.fightZone.Enter(r, engine.area);
        news.frame.dialogueClosed = true;
    }
    void operator()(const request::ActionDone& r) {
        if (engine.fightZone.LeaveOn(r.event)) {
            engine.line.Stop();
        }
    }
    void operator()(const request::OfferFight& r) {
        engine.fights.offeredList = r.fightList;
        if (r.fightList != kNone) {
            engine.fights.dialogue = FocusId();
        }
    }
    void operator()(const request::StartFight& r) {
        engine.fights.dialogue = FocusId();
        engine.ChooseFight(r.fightList, kNone);
    }

    void operator()(const request::DisablePerso& r) { engine.DisablePerso(r.id); }

    void operator()(const request::BeginExchange&) { news.frame.exchangeBegun = true; }
    void operator()(const request::EndExchange&) { news.frame.exchangeEnded = true; }
    void operator()(const request::OpenDialogue& r) {
        news.frame.dialogueOpened = true;
        news.frame.dialoguePartner = r.partner;
    }
    void operator()(const request::CloseDialogue&) { news.frame.dialogueClosed = true; }
    // A partner that the scripts do not know has no target, so he is back at once.
    void operator()(const request::SendPartnerBack& r) {
        CPerso* partner = engine.FindPerso(r.partner);
        CEvtDial* talk = engine.events->FindNearestDialogue(r.dialogue);
        if ((!partner || partner->ChaseTarget()) && talk) {
            talk->PartnerIsBack();
        }
    }

    void operator()(const request::ShowInventory& r) { news.shownInventories.push_back(r.inventory); }
    // A save does not hold the way back from the fight zone.
    void operator()(const request::AutoSave&) { news.frame.saveRequested = !engine.fightZone.IsVisiting(); }

private:
    int32_t FocusId() const { return engine.events->Focus() ? engine.events->Focus()->id : kNone; }

    CAEngine& engine;
    Notifications& news;
};

WorldStep CAEngine::Update() {
    world.ObjMan().ForgetSpareUnlocks();
    line.Advance(clock.Elapsed());
    notifications.frame = {};
    if (input.fightButton) {
        OpenFightChoice();
    }
    CloseEmptyFightChoice();
    const EventFrame frame = MakeEventFrame();
    const bool dialogueHadFocus = events->HasDialogueFocus();
    const EventResult result = events->Update(frame);
    line.PlayAsked(dialInfos);
    if (!events->IsReplaying()) {
        RunPlay(frame, result);
        CloseForsakenDialogue(dialogueHadFocus);
    } else if (result == EventResult::kReplayDone) {
        notifications.replayDone = true;
    } else {
        CRequestRunner(*this).RunForReplay();
    }
    input = {};
    clock.Restart();

    const WorldStep step = world.Step();
    if (step == WorldStep::kAreaChanged) {
        ChangeArea();
    }
    return step;
}

EventFrame CAEngine::MakeEventFrame() const {
    const bool fighting = fights.OpenList() || fights.CurrentCombat();
    const bool isPlayerFree = !fighting && !world.ObjMan().IsEntityLocked(kPlayerEntity);
    return {.player = FindPersoInArea(GetPlayerId(), area),
            .dialInfos = &dialInfos,
            .elapsed = static_cast<float>(clock.Elapsed()),
            .isPlayerFree = isPlayerFree,
            .actionKey = input.actionKey && isPlayerFree,
            .returnKey = input.returnKey && !fighting,
            .selection = input.selection};
}

void CAEngine::RunPlay(const EventFrame& frame, EventResult result) {
    eventInProgress = result == EventResult::kInProgress;
    if (frame.actionKey) {
        world.doorCheckPending = true;
        if (!eventInProgress) {
            SendPlayerEvent(AutoEvent::refuse);
        }
    }
    CRequestRunner(*this).RunAll();
    if (frame.selection.inventory == context.destinations) {
        world.ObjMan().RequestExitByRecord(frame.selection.object);
    }
    if (fights.OpenList() && frame.selection != kNoSelection) {
        SelectFightChoice(frame.selection.object);
    }
    fights.Step();
}

// An option that breaks its dialogue off does not close it for the interface, since the partner usually attends again
// in the next frame. He does not when a script has meanwhile switched the dialogue off, or moved the story on.
void CAEngine::CloseForsakenDialogue(bool hadFocus) {
    Notifications::Frame& news = notifications.frame;
    if (dialogueShown && !hadFocus && !events->HasDialogueFocus()) {
        news.dialogueClosed = true;
    }
    dialogueShown = news.dialogueOpened || (dialogueShown && !news.dialogueClosed);
}

// --- Spoken lines

bool CAEngine::GetSubtitle(CWStr& text, uint32_t& colour) const {
    if (line.Line() == kNone || !catalog) {
        return false;
    }
    colour = line.Colour();
    if (!catalog->GetString(line.Line(), text)) {
        text.Format(u"[ subtitle #%u not found ]", static_cast<uint32_t>(line.Line()));
    }
    return true;
}

// --- The game database

void CAEngine::RecordBJInfo(int32_t entry, const ReplayMoment& moment) {
    const CBJInfo info = {.event = moment.event,
                          .sub = moment.sub,
                          .player = ActorOf(world.ObjMan(), GetPlayerId()),
                          .fight = moment.fight,
                          .controller = moment.controller};
    notifications.gameEntries.push_back({entry, WithContext(info, world, position)});
}
