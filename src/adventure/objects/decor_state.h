// All that the scripts have changed in the decor: its doors and its switches.
#pragma once

#include <cstdint>
#include <map>

#include "adventure/linker.h"
#include "adventure/objects/adv_door.h"
#include "adventure/objects/link_object.h"

class CDecorState {
public:
    // `position` is the engine's, and moves on with the story.
    CDecorState(CEng& world, const StoryPosition& position) : world(world), position(position) {}

    // Each scope has a door of its own, made when it is first asked for.
    CAdvDoor& Door(Scope scope, int32_t id, int32_t area);
    // The widest scope that has the door answers.
    bool IsDoorLocked(int32_t id, int32_t area) const;
    // A thing has one link, in the scope that switched it first.
    void SetLinkActive(LinkKind kind, Scope scope, int32_t id, int32_t area, bool on);

    // The world has just built the area.
    void Reapply(int32_t area);
    // What the scope has shut, locked or put in the way is given back at once. The rest stays as it is until the area
    // is built anew: somebody may be on his way through.
    void Close(Scope scope);

    // The block of the doors, then one for each kind of link.
    void Save() const;
    bool Restore();

private:
    CLinkerList<CLinkObject>& Links(LinkKind kind) { return links[static_cast<int>(kind)]; }
    void CloseDoors(Scope scope);
    // Of the current area by id, as the innermost script has them, or else the decor.
    std::map<int32_t, DoorState> DoorsHere() const;
    bool RestoreDoor(int32_t id);
    bool RestoreLink(LinkKind kind, int32_t id);

    CEng& world;
    const StoryPosition& position;
    CLinkerList<CAdvDoor> doors;
    CLinkerList<CLinkObject> links[kLinkKindCount];
};
