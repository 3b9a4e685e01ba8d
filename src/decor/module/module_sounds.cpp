#include "decor/module/module_sounds.h"

#include <algorithm>

#include "base/errors.h"
#include "decor/decor_script.h"

namespace {

constexpr float kEmulatedRolloff = 1.0f;

// A device without 3D of its own has its own lines in the script.
std::string ForDevice(const std::string& keyword) {
    return g_SoundEmulated3D ? keyword + "_E" : keyword;
}

SndDistances DistancesAt(const CValues& line, size_t first) {
    return {static_cast<float>(line.UInt(first)) * 0.01f, static_cast<float>(line.UInt(first + 1)) * 0.01f};
}

}  // namespace

CModuleSounds::CModuleSounds(const CDecorEntry& entry, const ModuleFolders& folders)
    : entry(entry), bank((folders.first + "Sound\\").c_str(), (folders.second + "Sound\\").c_str()) {}

void CModuleSounds::SetupSounds(const std::string& moduleName, const OwnedList<CDecorBox>& positionBoxes) {
    if (!g_SoundEnabled) {
        return;
    }
    const auto place = [&](const CValues& line, const SndDistances& distances) {
        if (const CDecorBox* box = FindById(positionBoxes, line.Int(1))) {
            AddPlacedSound(line, *box, distances);
        } else {
            RaiseWarning("Module %s:\nboite pos #%u son #%u inexistante...\n", moduleName.c_str(), line.UInt(1),
                         line.UInt(0));
        }
    };
    for (const CValues& line : entry.Lines(ForDevice("BSND"))) {
        place(line, GetSoundDistances().value_or(g_DefaultSndDistances));
    }
    for (const CValues& line : entry.Lines(ForDevice("BSNDD"))) {
        place(line, DistancesAt(line, 7));
    }
    for (const CValues& line : entry.Lines("ASND")) {
        if (CSndInstance* instance = bank.AddSound(line.Text(5), line.Int(0))) {
            Keep(*instance, line, 1);
        }
    }
}

void CModuleSounds::AddPlacedSound(const CValues& line, const CDecorBox& box, const SndDistances& distances) {
    if (CSndInstance3D* instance = bank.AddSound3D(line.Text(6), line.Int(0))) {
        instance->SetPosition(box.GetFrame().World().position, false);
        instance->SetMinDistance(distances.min, distances.max, false);
        Keep(*instance, line, 2);
    }
}

void CModuleSounds::Keep(CSndInstance& instance, const CValues& line, size_t ruleStart) {
    const CSndRule rule{.probability = line.Int(ruleStart + 1),
                        .interval = line.Int(ruleStart + 2),
                        .volume = line.Int(ruleStart),
                        .enabled = line.Int(ruleStart + 3) == 1};
    sounds.push_back({instance.id, &instance, rule});
}

void CModuleSounds::UpdateSounds(double now) {
    const double seconds = std::max(0.0, now - lastUpdate);
    lastUpdate = now;
    for (Sound& sound : sounds) {
        sound.rule.Step(*sound.instance, seconds);
    }
}

void CModuleSounds::SetAudible(bool on) {
    audible = on;
    if (!on) {
        bank.StopAll();
    }
}

bool CModuleSounds::EnableSound(int32_t id, bool on) {
    const auto sound = std::ranges::find(sounds, id, &Sound::id);
    if (sound == sounds.end()) {
        return false;
    }
    sound->rule.enabled = on;
    if (!on) {
        sound->instance->Stop();
    } else if (audible && sound->rule.IsPermanent()) {
        sound->rule.Step(*sound->instance, 0.0);
    }
    return true;
}

std::optional<bool> CModuleSounds::IsSoundEnabled(int32_t id) const {
    const auto sound = std::ranges::find(sounds, id, &Sound::id);
    return sound == sounds.end() ? std::nullopt : std::optional(sound->rule.enabled);
}

std::optional<SndDistances> CModuleSounds::GetSoundDistances() const {
    const CValues* line = entry.FirstLine(ForDevice("SNDDIST"));
    return line ? std::optional(DistancesAt(*line, 0)) : std::nullopt;
}

std::optional<float> CModuleSounds::GetRolloff() const {
    if (g_SoundEmulated3D) {
        return kEmulatedRolloff;
    }
    const CValues* line = entry.FirstLine("ROLLOFF");
    return line ? std::optional(static_cast<float>(line->UInt(0)) * 0.1f) : std::nullopt;
}
