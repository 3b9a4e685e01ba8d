// The visual effects that no character wears.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "adventure/linker.h"
#include "adventure/objects/adv_fx.h"

struct FXLink;

// Those on a box belong to an area. Floating ones stand nowhere: they wait to be linked to somebody.
class CFreeEffects {
public:
    // `position` is the engine's, and moves on with the story.
    CFreeEffects(CEng& world, const StoryPosition& position) : world(world), position(position) {}

    // False when another box there has it.
    bool LoadOnBox(Scope scope, int32_t effect, int32_t box, int32_t area, bool active);
    // In the current area if it is there.
    CAdvFX* FindOnBox(int32_t effect) const;
    bool UnloadFromBox(int32_t effect);
    // The box that has the effect in that area loses it to somebody, who gets it as it is.
    void HandOver(FXLink& next, int32_t area);

    bool LoadFloating(Scope scope, int32_t effect);
    // For an effect that the world has already.
    void AddFloating(Scope scope, int32_t effect) { floating[scope].push_back(effect); }
    bool IsFloating(Scope scope, int32_t effect) const;
    // The widest scope in which the effect floats.
    std::optional<Scope> FindFloating(int32_t effect) const;
    // The effect stays in the world. False when it does not float in that scope.
    bool TakeFloating(Scope scope, int32_t effect);

    // What stands on the area's boxes goes, and comes.
    void LeaveArea(int32_t area);
    void EnterArea(int32_t area);
    void Close(Scope scope);

    // The blocks "FloatFX" and "FXLinker". Between them stands whoever wears the other effects: those that float come
    // into the world with the second.
    void SaveFloating() const;
    void SaveOnBoxes() const;
    bool RestoreFloating();
    bool RestoreOnBoxes();

private:
    const CAdvFX* RestoreOnBox(int32_t effect);
    void CloseFloating(Scope scope);

    CEng& world;
    const StoryPosition& position;
    CLinkerList<CAdvFX> onBoxes;
    PerScope<std::vector<int32_t>> floating;
};
