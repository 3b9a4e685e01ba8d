// Everybody and everything that the scripts have put into the world.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/linker.h"
#include "adventure/objects/perso.h"

class CFreeEffects;

// The characters, and the accessories: objects without a place, for somebody's hand.
class CCast {
public:
    // `position` is the engine's, and moves on with the story.
    CCast(CEng& world, const StoryPosition& position) : world(world), position(position) {}

    // Placed at once in the current area. False when its scope has that id in its area already.
    bool Load(const PersoDesc& desc);
    bool Unload(int32_t id);
    // Only the engine's own note of it; its entity stays where it is.
    bool MoveToArea(CPerso& perso, int32_t area) { return persos.Move(perso, area, position); }
    const CLinkerList<CPerso>& Persos() const { return persos; }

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
    bool RestorePerso(int32_t id);

    CEng& world;
    const StoryPosition& position;
    CLinkerList<CPerso> persos;
    PerScope<std::vector<int32_t>> accessories;
};
