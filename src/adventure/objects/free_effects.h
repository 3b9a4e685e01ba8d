// The visual effects that no character wears.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "adventure/linker.h"
#include "adventure/objects/adv_fx.h"

// Those on a box belong to an area. Floating ones stand nowhere: they wait to be linked to somebody.
class CFreeEffects {
public:
    // `position` is the engine's, and moves on with the story.
    CFreeEffects(CEng& world, const StoryPosition& position) : world(world), position(position) {}

    bool LoadOnBox(Scope scope, int32_t effect, int32_t box, int32_t area, bool active);
    CAdvFX* FindOnBox(int32_t effect) const { return onBoxes.Find(effect); }
    bool UnloadFromBox(int32_t effect);

    bool LoadFloating(Scope scope, int32_t effect);
    // For an effect that the world has already.
    void AddFloating(Scope scope, int32_t effect) { floating[scope].push_back(effect); }
    bool IsFloating(Scope scope, int32_t effect) const;
    // The widest scope in which the effect floats.
    std::optional<Scope> FindFloating(int32_t effect) const;
    // The effect stays in the world. False when it does not float in that scope.
    bool TakeFloating(Scope scope, int32_t effect);

    // An effect that the world has carried along stays loaded and belongs to the new area.
    void ChangeArea(int32_t from, int32_t to);
    void Close(Scope scope);

    // The blocks "FloatFX" and "FXLinker". Between them stands whoever wears the other effects: those that float come
    // into the world with the second.
    void SaveFloating() const;
    void SaveOnBoxes() const;
    bool RestoreFloating();
    bool RestoreOnBoxes();

private:
    bool RestoreOnBox(int32_t effect);
    void CloseFloating(Scope scope);

    CEng& world;
    const StoryPosition& position;
    CLinkerList<CAdvFX> onBoxes;
    PerScope<std::vector<int32_t>> floating;
};
