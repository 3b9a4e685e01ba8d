// Everybody and everything that the scripts have put into the world.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "adventure/linker.h"
#include "adventure/objects/perso.h"

// The characters, and the accessories: objects without a place, for somebody's hand.
//
// Several scripts may load one person, into one area or several. Each has a record of him there; what he has is his
// everywhere. Of the records of one area, that of the innermost scope is how he is seen.
class CCast {
public:
    // `position` is the engine's, and moves on with the story.
    CCast(CEng& world, const StoryPosition& position, CReservations& reservations)
        : world(world), position(position), reservations(reservations) {}

    // Placed at once in the current area. False when its scope has that id in its area already.
    bool Load(const PersoDesc& desc);
    // Only where he is found, but there for every script that has loaded him.
    bool Unload(int32_t id);
    // All records of him in the area where he is found: in the current one if he is there, and last of all in the fight
    // zone. Whatever is asked of him is asked of all these.
    std::vector<CPerso*> FindAll(int32_t id) const;
    // The first of them, or null.
    CPerso* Find(int32_t id) const;
    // Only the engine's own note of it; its entity stays where it is.
    bool MoveToArea(CPerso& perso, int32_t area) { return persos.Move(perso, area, position); }
    const CLinkerList<CPerso>& Persos() const { return persos; }

    // Whoever has it in his hand loses it.
    bool PutInHand(int32_t id, int32_t hand, int32_t object);
    // A fight has filled the hands of those who are here. Each has again what the scripts gave him.
    void ShowHands() const;

    // A chapter may unload what a header has loaded. Hands and fights keep what they need.
    bool LoadAccessory(Scope scope, int32_t id, bool active);
    void UnloadAccessory(Scope scope, int32_t id);

    // A script has named him as the player.
    void NotePlayed(int32_t id);
    // None has named anybody else since.
    bool IsLastPlayed(int32_t id) const;
    // The last whom one has named: of those who are here, or else of all. When they have gone, the first whom one has
    // loaded. Null when there is nobody: a thing cannot be played by chance.
    CPerso* FindPlayed() const;

    // Whoever the world has carried into the new area belongs to it. The others leave, and its own people appear.
    void ChangeArea(int32_t from, int32_t to);
    void Close(Scope scope);

    // The block "PLinker". After a restore the cast is that of the save, and whoever the scripts have learned of since.
    // An older save does not say enough to make somebody whom the scripts do not: only `player` must come back.
    void Save() const;
    bool Restore(int32_t player);
    // When the world has been restored too.
    void RebuildAfterRestore();

private:
    struct SavedPeople {
        std::set<int32_t> ids;  // also of those who had been unloaded
        std::set<const CPerso*> records;
    };

    CPerso* FindSeen(int32_t id, int32_t area) const;
    CPerso& Add(const PersoDesc& desc);
    void Show(CPerso& perso);
    void Settle(int32_t id);
    void TakeFromHolder(int32_t object, int32_t taker);
    bool RestorePerso(int32_t id, int32_t player, SavedPeople& saved);

    CEng& world;
    const StoryPosition& position;
    CReservations& reservations;
    std::map<int32_t, CPersona> people;  // by id; each has a record at least
    uint32_t timesPlayed = 0;            // that a script has named the player
    int32_t arrivals = 0;
    int32_t quest = kNone;  // whose decor the last area belonged to
    CLinkerList<CPerso> persos;
    PerScope<std::map<int32_t, Reservation>> accessories;
};
