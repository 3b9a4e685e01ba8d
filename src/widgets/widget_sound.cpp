// The sounds of a widget, in the sound bank of its interface.
#include "sound/snd_bank.h"
#include "widgets/widget_objet.h"

CSndInstance* CWidgetObjet::CreateSound(const char* sound, int32_t volume) {
    CSndInstance* created = soundBank ? soundBank->AddSound(sound, -1) : nullptr;
    if (created) {
        created->SetVolume(volume);
    }
    return created;
}

void CWidgetObjet::PlaySound(CSndInstance* sound) {
    if (sound) {
        sound->Play(0);
    }
}

// What is being heard stays in the bank and goes with it.
void CWidgetObjet::DeleteSound(CSndInstance* sound) {
    if (sound && !sound->IsPlaying()) {
        soundBank->RemoveSound(sound);
    }
}
