#include "game/quest/scenes/opening.h"

#include <utility>

#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "adventure/talk/dial_event.h"
#include "world/eng.h"

using namespace opening;

namespace {

constexpr int32_t kLineAfterFight = 40;

// Milliseconds.
constexpr int32_t kBeforeFarewell = 2000;
constexpr int32_t kAfterFarewell = 1500;

const Way& OtherWay(const Way& way) {
    return kWays[&way == kWays ? 1 : 0];
}

}  // namespace

COpening::COpening(CAEngine& engine) : engine(engine), timer(engine.World()), walk(engine, timer) {}

void COpening::StepOpeningScene(bool clicked) {
    if (part == Part::kWalk && walk.Step(clicked)) {
        Switch({kDialogue}, true);
        Enter(Part::kExplore);
    } else if (part == Part::kExplore) {
        Explore();
    } else if (part == Part::kFight && engine.IsCombatDone(kFight)) {
        Switch({kStrikeDummy}, true);
        engine.QueueComment(kLineAfterFight);
        Enter(Part::kExplore);
    } else if (part == Part::kChosen && timer.HasReached(kBeforeFarewell)) {
        BeginFarewell();
    } else if (part == Part::kFarewell && engine.CurrentLine() == kNone) {
        Enter(Part::kSilence);
    } else if (part == Part::kSilence && timer.HasReached(kAfterFarewell)) {
        engine.CloseChapter();
        Enter(Part::kOver);
    }
}

void COpening::Enter(Part next) {
    part = next;
    timer.Restart();
}

void COpening::Explore() {
    FollowDialogue();
    FollowWindows();
    if (chosen) {
        Switch({kDialogue}, false);
        Enter(Part::kChosen);
    } else {
        FollowDummy();
    }
}

void COpening::FollowDialogue() {
    const bool hasJustTalked = IsOptionDone(OptionKind::kStand, kFirstTalk) && !std::exchange(talked, true);
    for (const Way& way : kWays) {
        const auto& window = way.window;
        if (hasJustTalked) {
            Switch({way.token.lookEvent, window.firstLook, window.secondLook}, false);
            Switch({way.token.pickEvent, window.lookAfterTalk}, true);
        }
        if (IsOptionDone(OptionKind::kGive, way.token.item)) {
            chosen = &way;
        }
        if (IsOptionDone(OptionKind::kSubject, window.clue) && askedClues.insert(window.clue).second) {
            Switch({window.firstLook, window.secondLook, window.lookAfterTalk}, false);
            Switch({window.lookAfterAsking}, true);
        }
    }
}

void COpening::FollowWindows() {
    for (const Way& way : kWays) {
        if (TakeFired(way.window.firstLook)) {
            Switch({OtherWay(way).window.firstLook}, false);
            Switch({OtherWay(way).window.secondLook}, true);
        }
    }
}

// A strike while a line is spoken is lost.
void COpening::FollowDummy() {
    if (TakeFired(kLookAtDummy)) {
        Switch({kLookAtDummy}, false);
        Switch({kStrikeDummy}, true);
    }
    const uint32_t count = Completions(kStrikeDummy);
    if (count != 0 && std::exchange(strikes, count) != count && engine.CurrentLine() == kNone &&
        engine.StartFight(kFight, kFight)) {
        Switch({kStrikeDummy}, false);
        Enter(Part::kFight);
    }
}

void COpening::BeginFarewell() {
    CEng& world = engine.World();
    world.LockCamera();
    world.SetTrackerTarget(chosen->window.marker);
    world.RetargetCamera(true);
    engine.QueueComment(chosen->farewellLine);
    Enter(Part::kFarewell);
}

void COpening::Switch(std::initializer_list<int32_t> events, bool on) {
    for (const int32_t id : events) {
        engine.Events().FindEvent(id)->SetActive(on);
    }
}

bool COpening::IsOptionDone(OptionKind kind, int32_t option) const {
    return engine.Events().FindDialogue(kDialogue)->FindOption(kind, option)->IsDone();
}

// None while its comment is still being spoken.
uint32_t COpening::Completions(int32_t id) const {
    const CEvent& event = *engine.Events().FindEvent(id);
    return event.IsCommentRunning() ? 0 : event.Count();
}

bool COpening::TakeFired(int32_t event) {
    return Completions(event) != 0 && firedEvents.insert(event).second;
}
