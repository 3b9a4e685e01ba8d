// The sounds and the voices of the story.
#include "sample/generator/sounds/sounds.h"

#include "sample/generator/install/job.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/wav_writer.h"

void RunJob(const CInstallation& installation) {
    for (const auto& [folder, sounds] : {std::pair{"Sound/", PlayStorySounds()},
                                         {"Decor/Modules/Sound/", PlayPlaceSounds()},
                                         {"Objets/Sound/", PlayCastSounds()},
                                         {"Objets/Effets/Sound/", {PlayFire()}}}) {
        for (const Sound& sound : sounds) {
            installation.Write(folder + sound.name + ".wav", WriteWav(sound.mix.Mono(sound.peak), kSampleRate, 1));
        }
    }
    for (const Sound& voice : PlayVoices()) {
        const std::string file = WriteApc(voice.mix.Mono(voice.peak), kSampleRate, false);
        for (const std::string language : {"english", "french"}) {
            installation.Write("Locale/" + language + "/Voices/" + voice.name + ".apc", file);
        }
    }
}
