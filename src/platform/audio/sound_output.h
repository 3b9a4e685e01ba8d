// Where the mixed sound goes: the sound card, or nowhere at the same pace.
#pragma once

#include "platform/audio/mixer.h"

namespace plat {

// The one mixer of the program.
Mixer& SoundMixer();

// Starts the output unless it runs. Without a usable sound card the mixer runs into nothing: sounds, streams and films
// still come to their ends.
void StartSoundOutput();
void StopSoundOutput();

}  // namespace plat
