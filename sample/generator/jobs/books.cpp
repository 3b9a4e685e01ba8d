// The two databases without their illustrations.
#include "sample/generator/books/books.h"

#include "sample/generator/install/job.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/wav_writer.h"

void RunJob(const CInstallation& installation) {
    WriteBothSizes(installation, "Interface", PaintBooks());
    for (const bool paladin : {false, true}) {
        installation.Write(paladin ? "BaseDoc/Sounds/BDChreti.apc" : "BaseDoc/Sounds/BDCeltiq.apc",
                           WriteApc(PlayReadingTune(paladin).Stereo(0.5f), kSampleRate, true));
    }
    for (const Sound& sound : PlayHandlingSounds()) {
        installation.Write("Interface/Sounds/" + sound.name + ".wav",
                           WriteWav(sound.mix.Mono(sound.peak), kSampleRate, 1));
    }
}
