// All that the scripts have changed in the decor: its doors and its switches.
#pragma once

#include <cstdint>

#include "adventure/linker.h"
#include "adventure/objects/adv_door.h"
#include "adventure/objects/link_object.h"

class CDecorState {
public:
    // `position` is the engine's, and moves on with the story.
    CDecorState(CEng& world, const StoryPosition& position) : world(world), position(position) {}

    // Each scope has a door of its own. It is made when it is first asked for, as the scopes around it left it.
    CAdvDoor& Door(Scope scope, int32_t id, int32_t area);
    // The widest scope that has the door answers.
    bool IsDoorLocked(int32_t id, int32_t area) const;
    // Each scope has a link of its own, but the last word counts for those within it, too.
    void SetLinkActive(LinkKind kind, Scope scope, int32_t id, int32_t area, bool on);

    // The world has just built the area.
    void Reapply(int32_t area);
    // The world's things get back what the remaining scripts say, or else the decor.
    void Close(Scope scope);

    // The block of the doors, then one for each kind of link.
    void Save() const;
    bool Restore();

private:
    CLinkerList<CLinkObject>& Links(LinkKind kind) { return links[static_cast<int>(kind)]; }
    // What the scripts of this scope and those around it have made of the door, or else the decor.
    DoorState DoorStateIn(Scope scope, int32_t id, int32_t area) const;
    void CloseDoors(Scope scope, int32_t currentArea);
    bool RestoreDoor(int32_t id);
    bool RestoreLink(LinkKind kind, int32_t id);

    CEng& world;
    const StoryPosition& position;
    CLinkerList<CAdvDoor> doors;
    CLinkerList<CLinkObject> links[kLinkKindCount];
};
