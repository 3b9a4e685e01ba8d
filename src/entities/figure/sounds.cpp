#include "entities/figure/sounds.h"

#include <algorithm>
#include <map>

#include "decor/chance.h"
#include "decor/dec_man.h"
#include "decor/snd_rule.h"
#include "entities/animation/animator.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"

namespace {

constexpr std::string_view kAmbienceLetters = "HTPNCM";

// One definition with its sound.
struct Voice {
    const EntitySoundDef* def;
    CSndInstance3D* sound;  // the bank's

    void Play(bool loops) const {
        sound->SetVolume(def->volume);
        sound->Play(loops ? 1 : 0);
    }
    void PlayByChance(bool loops) const {
        if (HappensByChance(def->probability)) {
            Play(loops);
        }
    }
};

struct AmbientVoice : Voice {
    CSndRule rule;
};

// Sounds of which one plays at a time. Their weights are percent: what they leave of 100 is silence.
class CRandomSet {
public:
    void Add(const Voice& voice) { voices.push_back(voice); }

    void Update(double seconds) {
        if (current && current->sound->IsPlaying()) {
            return;
        }
        if (current) {
            silence = current->def->interval;
            current = nullptr;
        }
        elapsed += seconds;
        if (static_cast<int32_t>(elapsed) > silence) {
            elapsed = 0.0;
            PlayRandomSound();
        }
    }

    void Stop() {
        if (current) {
            current->sound->Stop();
        }
        current = nullptr;
        elapsed = 0.0;
    }

private:
    void PlayRandomSound() {
        int64_t rest = DrawUpTo(99);
        const auto drawn =
            std::ranges::find_if(voices, [&](const Voice& v) { return (rest -= v.def->probability) < 0; });
        if (drawn != voices.end() && drawn->def->enabled) {
            current = &*drawn;
            current->Play(false);
        }
    }

    std::vector<Voice> voices;
    const Voice* current = nullptr;
    int32_t silence = 0;  // whole seconds to let pass
    double elapsed = 0.0;
};

void UpdateEnterSound(const Voice& voice, const AnimationStep& step) {
    const EntitySoundDef& def = *voice.def;
    const bool loops = def.loopMode ? def.interval == 1 : def.probability == 100 && def.interval == 0;
    if (def.state != step.current) {
        // In any frame: a jump to another state is no change that a step tells of.
        if (loops) {
            voice.sound->Stop();
        }
    } else if (step.changed && (step.previous != step.current || !voice.sound->IsPlaying())) {
        voice.PlayByChance(loops);
    }
}

void UpdateTransitionSound(const Voice& voice, const AnimationStep& step) {
    if (!voice.def->enabled) {
        return;
    }
    if (voice.def->onEnter) {
        UpdateEnterSound(voice, step);
    } else if (step.ended && voice.def->state == step.previous) {
        voice.PlayByChance(false);
    }
}

}  // namespace

std::string BuildSoundVariantName(const std::string& name, int32_t ambience) {
    const auto index = static_cast<size_t>(ambience);
    return index < kAmbienceLetters.size() ? name + '_' + kAmbienceLetters[index] : std::string();
}

// The sounds in the bank, by the way they are played.
class CEntitySounds::Voices {
public:
    Voices(CSndBank& bank, const std::vector<EntitySoundDef>& definitions, int32_t ambience) : bank(bank) {
        for (const EntitySoundDef& def : definitions) {
            const std::string variant = BuildSoundVariantName(def.file, ambience);
            CSndInstance3D* sound = variant.empty() ? nullptr : bank.AddSound3D(variant.c_str(), def.id, true);
            if (sound || (sound = bank.AddSound3D(def.file.c_str(), def.id))) {
                Add({&def, sound});
            }
        }
    }
    Voices(const Voices&) = delete;
    Voices& operator=(const Voices&) = delete;
    ~Voices() {
        for (CSndInstance3D* sound : all) {
            bank.RemoveSound(sound);
        }
    }

    void Update(double seconds, const AnimationStep& step) {
        for (AmbientVoice& voice : ambient) {
            if (voice.def->kind == EntitySoundKind::kAmbient || voice.def->state == step.current) {
                voice.rule.Step(*voice.sound, seconds);
            } else {
                voice.sound->Stop();
            }
        }
        randomSet.Update(seconds);
        for (auto& [state, set] : stateSets) {
            if (state == step.current) {
                set.Update(seconds);
            } else {
                set.Stop();
            }
        }
        for (const Voice& voice : transitions) {
            UpdateTransitionSound(voice, step);
        }
    }

    std::vector<CSndInstance3D*> all;

private:
    void Add(const Voice& voice) {
        const EntitySoundDef& def = *voice.def;
        all.push_back(voice.sound);
        switch (def.kind) {
            case EntitySoundKind::kAmbient:
            case EntitySoundKind::kStateAmbient:
                ambient.push_back({voice, {def.probability, def.interval, def.volume, def.enabled}});
                break;
            case EntitySoundKind::kRandomSet:
                randomSet.Add(voice);
                break;
            case EntitySoundKind::kStateRandomSet:
                stateSets[def.state].Add(voice);
                break;
            case EntitySoundKind::kTransition:
                transitions.push_back(voice);
                break;
        }
    }

    CSndBank& bank;
    std::vector<AmbientVoice> ambient;
    CRandomSet randomSet;
    std::map<std::string, CRandomSet> stateSets;
    std::vector<Voice> transitions;
};

CEntitySounds::CEntitySounds(CSndBank* bank) : bank(bank) {}

CEntitySounds::~CEntitySounds() = default;

void CEntitySounds::Define(std::vector<EntitySoundDef> newDefinitions) {
    voices.reset();
    definitions = std::move(newDefinitions);
}

void CEntitySounds::EnterModule(const CDecMan& decMan, int32_t module) {
    if (!bank || definitions.empty()) {
        return;
    }
    const int32_t newAmbience = decMan.GetModuleAmbience(module);
    if (!voices || newAmbience != ambience) {
        ambience = newAmbience;
        // The old ones go last, so that the samples which both use stay loaded.
        voices = std::make_unique<Voices>(*bank, definitions, ambience);
    }
    SndDistances distances;
    if (!decMan.GetSoundDistances(distances.min, distances.max, module)) {
        distances = {};
    }
    for (CSndInstance3D* sound : voices->all) {
        sound->SetMinDistance(distances.min, distances.max, sound->IsPlaying());
    }
}

void CEntitySounds::Update(double seconds, const AnimationStep& step, const CVector3& position) {
    if (!voices) {
        return;
    }
    // First, so that none begins somewhere else.
    for (CSndInstance3D* sound : voices->all) {
        sound->SetPosition(position, sound->IsPlaying());
    }
    voices->Update(seconds, step);
}

void CEntitySounds::Stop() {
    if (!voices) {
        return;
    }
    for (CSndInstance3D* sound : voices->all) {
        sound->Stop();
    }
}
