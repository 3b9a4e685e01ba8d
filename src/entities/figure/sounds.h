// The sounds that go along with an entity, played by chance or by the states of its automaton.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "entities/sound_def.h"

class CDecMan;
class CSndBank;
struct AnimationStep;
struct CVector3;

// "step_P" for "step" in ambience 2: the sound as it is on that module's ground. Empty for an ambience without a
// letter.
std::string BuildSoundVariantName(const std::string& name, int32_t ambience);

class CEntitySounds {
public:
    // Without a bank it is silent. The bank must outlive it.
    explicit CEntitySounds(CSndBank* bank);
    ~CEntitySounds();

    // They are heard from the next EnterModule on.
    void Define(std::vector<EntitySoundDef> newDefinitions);
    // Takes the module's distances and, for another ambience, loads other variants. Missing files are left out.
    void EnterModule(const CDecMan& decMan, int32_t module);

    void Update(double seconds, const AnimationStep& step, const CVector3& position);
    void Stop();

private:
    class Voices;

    CSndBank* bank;
    std::vector<EntitySoundDef> definitions;
    int32_t ambience = 0;
    std::unique_ptr<Voices> voices;  // for that ambience
};
