// The adventure engine with the least that events and talks need: the hero in the village, the partner three metres to
// one side of him and a cup three metres to the other. It notes what a player would see.
#pragma once

#include <string>
#include <vector>

#include "adventure/talk/dial_event.h"
#include "entities/auto_events.h"
#include "support/test_adventure.h"

namespace stage {

using figure::kCup;
using figure::kHero;
using figure::kPartner;

constexpr int32_t kEvent = 1;  // the id of the event or dialogue, where a test has only one
constexpr InventoryItem kKey = {31, 0};
constexpr InventoryItem kBread = {32, 0};
inline const AnimationDesc kReachOut = {AutoEvent::give + 1, "give 1 - pause"};

EventDesc Anywhere(int32_t id = kEvent);  // in the village
EventDesc NearCup();
// An option of one exchange, whose reply is the text after its line.
OptionDesc Says(OptionKind kind, int32_t id, int32_t line);

}  // namespace stage

class EventStage : public AdventureTest {
protected:
    enum class Sound { kOff, kOn };

    explicit EventStage(Sound sound = Sound::kOff);

    // Runs what a chapter's script would do, now and whenever the stage is set up anew.
    void Load(const std::function<void()>& chapter);
    void SetUpStage();
    bool RestoreFrom(const std::string& save);
    bool SaveAndRestore() { return RestoreFrom(Save()); }
    void AddDialogue(const std::vector<OptionDesc>& options) const;
    CEvent& Event(int32_t id = stage::kEvent) const { return *Server().FindEvent(id); }

    void Hand(InventoryItem item) const { Engine().PutInPlayerInventory(item); }
    bool Holds(InventoryItem item) const { return Engine().InventoryHasObject(stage::kHero, item); }
    // Out of all triggers.
    void StandAside() const { Objects().PutEntityOnBox(stage::kHero, 1, true); }

    bool RunUntilIdle();    // no event has the focus
    bool RunUntilAtRest();  // the hero is
    // Presses the return key now and then, until the player is free.
    bool ReadOn();
    // Appends the hero's state, unless he rests or is still in the last one.
    void NoteState(std::vector<std::string>& states) const;

    std::vector<std::string> statesSeen;
    std::vector<int32_t> linesSeen;
    bool isTalkOpen = false;
    bool isExchangeOn = false;

private:
    void StepGame() override;

    std::function<void()> script = [] {};
    int32_t shownLine = kNone;
};
