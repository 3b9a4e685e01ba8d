// Everybody and everything that the scripts have put into the world.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "adventure/linker.h"
#include "adventure/objects/perso.h"

class CFreeEffects;

// The characters, and the accessories: objects without a place, for somebody's hand.
class CCast {
public:
    // `position` is the engine's, and moves on with the story.
    CCast(CEng& world, const StoryPosition& position, CReservations& reservations)
        : world(world), position(position), reservations(reservations) {}

    // Placed at once in the current area. False when its scope has that id in its area already.
    bool Load(const PersoDesc& desc);
    // Only where he is found, but there for every script that has loaded him.
    bool Unload(int32_t id);
    // Somebody may stand in several areas: the one in the current area is meant, and last of all the one who waits in
    // the fight zone. Null when nobody has that id.
    CPerso* Find(int32_t id) const;
    // He and whoever else has that id there: several scripts may have loaded him, and what is asked of him is asked of
    // all, or it would be forgotten when he is met again.
    std::vector<CPerso*> FindAll(int32_t id) const;
    // Only the engine's own note of it; its entity stays where it is.
    bool MoveToArea(CPerso& perso, int32_t area) { return persos.Move(perso, area, position); }
    const CLinkerList<CPerso>& Persos() const { return persos; }

    // Whoever has it in his hand loses it.
    bool PutInLeftHand(int32_t id, int32_t object) { return PutInHand(id, object, &CPerso::PutInLeftHand); }
    bool PutInRightHand(int32_t id, int32_t object) { return PutInHand(id, object, &CPerso::PutInRightHand); }

    // A chapter may unload what a header has loaded. Hands and fights keep what they need.
    bool LoadAccessory(Scope scope, int32_t id, bool active);
    void UnloadAccessory(Scope scope, int32_t id);

    // Whoever the world has carried into the new area belongs to it. The others leave, and its own people appear.
    void ChangeArea(int32_t from, int32_t to);
    void Close(Scope scope);

    // The block "PLinker". Characters that the scripts have not made again are passed over.
    void Save() const;
    bool Restore();
    // When the world has been restored too: gives the characters of the area their state and their effects.
    void RebuildAfterRestore(int32_t area, CFreeEffects& freeEffects);

private:
    bool PutInHand(int32_t id, int32_t object, bool (CPerso::*put)(int32_t));
    void TakeFromHolder(int32_t object, int32_t taker);
    CPerso* FindSaved(int32_t id, int32_t scope, int32_t area) const;
    bool RestorePerso(int32_t id);

    CEng& world;
    const StoryPosition& position;
    CReservations& reservations;
    CLinkerList<CPerso> persos;
    PerScope<std::map<int32_t, Reservation>> accessories;
};
