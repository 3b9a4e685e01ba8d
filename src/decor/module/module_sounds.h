// The sounds of a place: some go on for ever, others come now and then. They are heard while their module is current.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "decor/module/module_folders.h"
#include "decor/owned_list.h"
#include "decor/snd_rule.h"
#include "decor/volumes.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"

class CDecorEntry;
class CValues;

class CModuleSounds {
public:
    CModuleSounds(const CDecorEntry& entry, const ModuleFolders& folders);

    // Loads the entry's sounds, unless the game is silent. Those with a place stand on the position boxes.
    void SetupSounds(const std::string& moduleName, const OwnedList<CDecorBox>& positionBoxes);

    // Starts what is due. `now` is the area's time in seconds, which starts again with each visit.
    void UpdateSounds(double now);
    // Nothing is heard between a false and the next true.
    void SetAudible(bool on);

    bool EnableSound(int32_t id, bool on);  // false when there is no such sound
    std::optional<bool> IsSoundEnabled(int32_t id) const;

    std::optional<SndDistances> GetSoundDistances() const;
    std::optional<float> GetRolloff() const;

private:
    struct Sound {
        int32_t id;
        CSndInstance* instance;  // the bank's
        CSndRule rule;
    };

    void AddPlacedSound(const CValues& line, const CDecorBox& box, const SndDistances& distances);
    // The line has volume, chance, interval and switch from `ruleStart` on.
    void Keep(CSndInstance& instance, const CValues& line, size_t ruleStart);

    const CDecorEntry& entry;
    CSndBank bank;
    std::vector<Sound> sounds;  // those with a place first
    double lastUpdate = 0.0;
    bool audible = false;
};
