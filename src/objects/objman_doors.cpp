// Doors by id, and the player's way of opening them.
#include <algorithm>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "objects/objman.h"
#include "objects/porte.h"
#include "objects/sight.h"

namespace {

// At the end of this state the player's hand is at the handle.
constexpr const char* kReachState = "pause - give 2";

}  // namespace

CPorte* CObjMan::FindDoor(int32_t door) const {
    return FindById(doors, door);
}

bool CObjMan::OpenCloseDoor(int32_t door, bool open, bool immediate) {
    CPorte* found = FindDoor(door);
    return found && (open ? found->Open(immediate) : found->Close(immediate));
}

bool CObjMan::SetDoorFlag(int32_t door, bool locked) {
    CPorte* found = FindDoor(door);
    if (found) {
        found->locked = locked;
    }
    return found != nullptr;
}

bool CObjMan::ResetDoor(int32_t door, const DoorState& state) {
    CPorte* found = FindDoor(door);
    if (found) {
        found->Reset(state);
    }
    return found != nullptr;
}

bool CObjMan::GetDoorFlag(int32_t door) const {
    const CPorte* found = FindDoor(door);
    return found && found->IsOpen();
}

CPorte* CObjMan::FindDoorInReach(const CEntite& player) const {
    const auto reached = std::ranges::find_if(doors, [&](const auto& door) {
        return !door->IsOpen() && !door->locked && !door->IsMoving() && IsEntityInBox(player.id, door->trigger) &&
               IsInView(player, door->leaf, door->approachAngle);
    });
    return reached != doors.end() ? reached->get() : nullptr;
}

void CObjMan::CheckDoorApproach(CEntite& player) {
    CPorte* reached = FindDoorInReach(player);
    if (!reached) {
        return;
    }
    // His automaton may drop the event. The waiter then stays, until he reaches out somewhere else. While he walks it
    // always does, so the door opens without the gesture.
    const auto open = [this, &player, area = player.area, id = reached->id, trigger = reached->trigger] {
        if (player.area == area && IsEntityInBox(player.id, trigger)) {
            OpenCloseDoor(id, true, false);
        }
    };
    for (const auto& door : doors) {
        door->reach.Cancel();
    }
    player.PostEvent(AutoEvent::reachForDoor);
    if (!player.GetStandbyFlag() || !player.AddStateWaiter(reached->reach.MakeWaiter(kReachState, open))) {
        open();
    }
}
