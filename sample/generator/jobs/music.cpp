// The tune of the home screen and the small sounds of the interface.
#include "sample/generator/install/job.h"
#include "sample/generator/music/pieces.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/wav_writer.h"

void RunJob(const CInstallation& installation) {
    installation.Write("Interface/Sounds/ACCUEIL1.APC", WriteApc(PlayHomeTune().Stereo(0.85f), kSampleRate, true));
    for (const Sound& sound : PlayInterfaceSounds()) {
        installation.Write("Interface/Sounds/" + sound.name + ".wav",
                           WriteWav(sound.mix.Mono(sound.peak), kSampleRate, 1));
    }
}
