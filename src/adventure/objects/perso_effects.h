// The visual effects that a character wears.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "adventure/adventure_types.h"

class CObjMan;

// An effect on one frame of a model.
struct FXLink {
    int32_t effect;
    Scope scope;        // the one that it floats in once it is taken off
    std::string frame;  // empty: the entity itself
    bool started = false;
};

// One effect may cover the whole entity, the "FXP"; any number hang on its frames. While the world lacks the entity
// they are only remembered.
class CPersoEffects {
public:
    CPersoEffects(CObjMan& objects, int32_t entity, Scope scope) : objects(objects), entity(entity), scope(scope) {}

    int32_t Fxp() const { return fxp; }
    const std::vector<FXLink>& Links() const { return links; }
    bool HasLink(int32_t effect) const;

    // Each is false, and changes nothing, when the world refuses or the link is missing.
    bool SetFXP(int32_t effect);
    bool AttachFX(int32_t effect, const std::string& frame, bool linkFlag);
    // For an effect that floats in the world already.
    bool RelinkFX(Scope linkScope, int32_t effect, const std::string& frame);
    // The effect stays in the world. Gives its link's scope.
    std::optional<Scope> DetachFX(int32_t effect);
    bool StartFX(int32_t effect);
    bool StopFX(int32_t effect);
    void StopLinks();

    // Puts all of them on a newly placed entity, and starts those that were running.
    void Load();
    // The same for those that a restored world lacks; starts none.
    void LoadMissing();
    // Takes all of them out of the world. One that has finished does not start again.
    void Unload();

    // The blocks "FX" and "FXP" of the character's record.
    void Save() const;
    // From an "FX" block that the reader is in. The link waits for TakeSavedLinks.
    void RestoreLink(int32_t effect);
    std::vector<FXLink> TakeSavedLinks() { return std::exchange(savedLinks, {}); }

private:
    bool EntityExists() const;
    FXLink* FindLink(int32_t effect);
    bool IsRunning(const FXLink& link) const;

    CObjMan& objects;
    int32_t entity;
    Scope scope;
    int32_t fxp = kNone;
    std::vector<FXLink> links;
    std::vector<FXLink> savedLinks;
};
