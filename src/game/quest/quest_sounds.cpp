#include "game/quest/quest_sounds.h"

#include "shell/settings.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"

void CQuestSounds::Load() {
    constexpr const char* kNames[kCount] = {"JPick", "SBoule", "SBJeu"};
    if (!g_SoundEnabled) {
        return;
    }
    bank = std::make_unique<CSndBank>((MakeDataPath(kFolderInterface, true) + "Sounds\\").text,
                                      (MakeDataPath(kFolderInterface, false) + "Sounds\\").text);
    for (int32_t id = 0; id < kCount; ++id) {
        sounds[id] = bank->AddSound(kNames[id], id);
    }
}

CQuestSounds::CQuestSounds() = default;
CQuestSounds::~CQuestSounds() = default;

void CQuestSounds::Play(Sound sound) {
    if (sounds[sound]) {
        sounds[sound]->Play(0);
    }
}
