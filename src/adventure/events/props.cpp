#include "adventure/events/props.h"

#include <algorithm>

#include "base/save_archive.h"
#include "objects/objman.h"
#include "sound/snd_bank.h"
#include "world/eng.h"

namespace {

constexpr int32_t kCurrentModule = -1;

}  // namespace

void CEventCamera::Hold() {
    if (Exists() && !held) {
        world.EnableCamera(id, kCurrentModule);
        world.ForceCamera(id, kCurrentModule, /*aim=*/false);
        held = true;
    }
}

void CEventCamera::Release() {
    if (held) {
        world.UnlockCamera();
        held = false;
    }
}

void CEventCamera::Dismiss() {
    if (held) {
        Release();
        world.DisableCamera(id, kCurrentModule);
    }
}

void CEventCamera::Save() const {
    if (held) {
        CSaveArchive::WriteBool("Camera", true);
    }
}

void CEventCamera::Restore() {
    CSaveArchive::ReadBool("Camera", held);
}

CEventSound::CEventSound(CSndBank* bank, const SoundDesc& desc, int32_t id)
    : bank(bank), volume(std::clamp(desc.volume, 0, 100)) {
    if (bank && !desc.name.empty()) {
        instance = bank->AddSound(desc.name.c_str(), id);
    }
}

CEventSound::~CEventSound() {
    if (instance) {
        bank->RemoveSound(instance);
    }
}

void CEventSound::Play() {
    if (instance) {
        instance->SetVolume(volume);
        instance->Play(0);
    }
}

bool CEventSound::IsPlaying() const {
    return instance && instance->IsPlaying();
}

CEventEffect::CEventEffect(CObjMan& objects, int32_t effect)
    : objects(objects), id(effect != kNone && objects.LoadFXFloat(effect) ? effect : kNone) {}

CEventEffect::~CEventEffect() {
    if (id != kNone) {
        objects.UnloadFX(id);
    }
}

void CEventEffect::Link(int32_t entity, const char* frame) {
    if (id != kNone) {
        objects.LinkFX(id, entity, frame, true);
        linked = true;
    }
}

void CEventEffect::Start() {
    if (linked) {
        objects.StartFX(id);
    }
}

void CEventEffect::End() {
    if (linked) {
        objects.StopFX(id);
        objects.UnlinkFX(id);
        linked = false;
    }
}
