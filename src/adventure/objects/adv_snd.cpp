#include "adventure/objects/adv_snd.h"

#include "objects/objman.h"
#include "sound/snd_bank.h"

bool CAdvSnd::Load(const CObjMan& objects) {
    Unload();
    if (!bank) {
        return false;
    }
    if (area == kEverywhere.area) {
        instance = bank->AddSound(file.c_str(), id);
    } else if (CSndInstance3D* placed = bank->AddSound3D(file.c_str(), id)) {
        objects.PlaySoundAtBox(*placed, box, true);
        instance = placed;
    }
    return instance != nullptr;
}

bool CAdvSnd::Unload() {
    if (!instance) {
        return false;
    }
    bank->RemoveSound(std::exchange(instance, nullptr));
    return true;
}

bool CAdvSnd::Play(int32_t volume, bool loop) {
    if (!instance) {
        return false;
    }
    // A new start lets the last one play out, which a loop never would.
    if (std::exchange(loops, loop)) {
        instance->Stop();
    }
    instance->SetVolume(volume);
    instance->Play(loop ? 1 : 0);
    return true;
}

bool CAdvSnd::Stop() {
    if (!instance) {
        return false;
    }
    instance->Stop();
    return true;
}
