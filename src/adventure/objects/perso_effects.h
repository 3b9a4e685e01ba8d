// The visual effects that a character wears.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "adventure/adventure_types.h"

class CObjMan;
class CStr;

// An effect on one frame of a model, or on the whole character.
struct FXLink {
    int32_t effect;
    Scope scope;        // the one that it floats in once it is taken off, and that it ends with
    std::string frame;  // empty: the entity itself
    bool isWhole = false;
    bool started = false;
    bool paused = false;
};

// One effect may cover the whole entity, the "FXP"; any number hang on its frames. While the world lacks the entity
// they are only remembered.
class CPersoEffects {
public:
    CPersoEffects(CObjMan& objects, int32_t entity) : objects(objects), entity(entity) {}

    bool Has(int32_t effect) const;

    // Each is false, and changes nothing, when the world refuses or the link is missing. Only Add has then taken off
    // the effect that covered him whole.
    bool Add(FXLink link, bool hangs);
    // The effect stays in the world. Gives its link's scope.
    std::optional<Scope> DetachFX(int32_t effect);
    bool StartFX(int32_t effect);
    bool StopFX(int32_t effect);
    bool SetPaused(int32_t effect, bool on);
    void StopLinks();
    // He loses that effect to somebody else, who gets it as it is.
    void HandOver(FXLink& next);
    // Those of a scope that ends.
    void TakeBack(Scope scope);

    // Puts all of them on the entity, and starts those that were running.
    void Load();
    // Somebody else had the same effect, and it has left the world with him.
    void Regain();
    // Takes all of them out of the world. One that has finished does not start again.
    void Unload();

    // The blocks "FX" and "FXP" of the character's record.
    void Save() const;
    // From one that the reader is in. Load brings it into the world.
    void RestoreLink(const CStr& className, Scope scope, int32_t effect);

private:
    bool EntityExists() const;
    bool PutOn(const FXLink& link, bool hangs);
    FXLink* FindLink(int32_t effect);
    bool IsRunning(const FXLink& link) const;
    template <class Ends>
    void UnloadThose(Ends ends);

    CObjMan& objects;
    int32_t entity;
    std::vector<FXLink> links;
};
