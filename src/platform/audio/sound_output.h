// Where the mixed sound goes: the sound card, or nowhere at the same pace.
#pragma once

#include "platform/audio/mixer.h"

namespace plat {

// The one mixer of the program.
Mixer& SoundMixer();

// Starts the output unless it runs. While no sound card takes what is mixed, it goes nowhere: sounds, streams and films
// still come to their ends.
void StartSoundOutput();
// Takes half a second at most, even if the sound server stands still.
void StopSoundOutput();

}  // namespace plat
