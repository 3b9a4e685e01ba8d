#include "fx/fx_player.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "entities/entite.h"
#include "fx/script/fx_definition.h"
#include "sound/snd_bank.h"

CFXPlayer::~CFXPlayer() {
    if (sound) {
        soundBank->RemoveSound(sound);
    }
}

void CFXPlayer::AttachPrograms(std::vector<CFXProgram> list) {
    freshPrograms = std::move(list);
}

void CFXPlayer::SetSound(CSndBank& bank, const CDecMan& decMan, const FXSoundDef& definition) {
    soundBank = &bank;
    sound = definition.name.empty() ? nullptr : bank.AddSound3D(definition.name.c_str(), Entity()->id);
    if (!sound) {
        return;
    }
    sound->SetVolume(definition.volume);
    soundLoops = definition.loops;
    if (float minimum, maximum; decMan.GetSoundDistances(minimum, maximum, Entity()->module)) {
        sound->SetMinDistance(minimum, maximum, false);
    }
}

void CFXPlayer::Start() {
    End(State::kStopped);
    if (!Entity()) {
        state = State::kFinished;
        return;
    }
    state = State::kRunning;
    wasStarted = true;
    isRewound = false;
    elapsed = 0.0;
    programs = freshPrograms;
    Entity()->effect = EffectTables(Entity()->Model());
    Entity()->effect.driven = true;
    OnStart();
    OnMoving(true);
    if (sound) {
        PlaceSound();
        sound->Play(soundLoops);
    }
    Update(0.0);
}

void CFXPlayer::Rewind() {
    programs = freshPrograms;
    isRewound = true;
}

bool CFXPlayer::StartOnce() {
    if (!isRewound && (IsRunning() || IsFinished())) {
        return false;
    }
    Start();
    return true;
}

void CFXPlayer::AllowStart() {
    if (IsFinished()) {
        state = State::kWaiting;
    }
}

// A sound that does not loop is heard to its end.
void CFXPlayer::End(State how) {
    if (IsRunning() && Entity()) {
        Entity()->effect.driven = false;
    }
    state = how;
    paused = false;
    OnMoving(false);
    if (sound && soundLoops) {
        sound->Stop();
    }
}

void CFXPlayer::SetPaused(bool on) {
    paused = on;
    OnMoving(IsRunning() && !on);
    if (sound) {
        on ? sound->Pause() : sound->Resume();
    }
}

void CFXPlayer::PlaceSound() {
    if (sound) {
        sound->SetPosition(Entity()->GetFrame().World().position, true);
    }
}

void CFXPlayer::RunPrograms(int64_t time, FXStep step) {
    PlaceSound();
    elapsed += step.seconds;
    EffectTables& tables = Entity()->effect;
    for (size_t part = 0; part < programs.size(); ++part) {
        CFXProgram& program = programs[part];
        step.material = part < tables.materials.size() ? &tables.materials[part] : nullptr;
        if (program.Run(time, step)) {
            Finish();
            return;
        }
        if (step.material) {
            step.material->colour = program.Colour().value_or(step.material->colour);
            tables.textureOffsets[part] = program.TextureOffset().value_or(tables.textureOffsets[part]);
        }
    }
}

bool CFXPlayer::IsEndless() const {
    return std::ranges::any_of(freshPrograms, [](const CFXProgram& program) { return program.root.IsEndless(); });
}

bool CFXPlayer::SaveAs(const char* classKey, const char* className, const char* idKey, int32_t effectId) const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString(classKey, className);
    CSaveArchive::WriteInt(idKey, effectId);
    CSaveArchive::WriteBool("WasStarted", wasStarted);
    return CSaveArchive::EndBlock();
}

void CFXPlayer::Load() {
    if (CSaveArchive::ReadBool("WasStarted", wasStarted) && wasStarted) {
        Finish();
        if (sound) {
            sound->Stop();  // it has been heard
        }
        elapsed = std::numeric_limits<double>::infinity();  // whoever waits for a time of it need not
    }
}
