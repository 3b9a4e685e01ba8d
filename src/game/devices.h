// The screen and the sound device that the settings and the player name.
#pragma once

#include <cstdint>

#include "base/str.h"

// Opens the screen with the program's icon, or ends the program with a message.
void OpenScreen(const char* driver, int32_t width, int32_t height, uint32_t mode);

// At the program's start. A game without sound is still a game: no failure here ends anything.
void OpenSound();
// During it. An empty name is silence.
void ChangeSoundDevice(const CStr& device, bool reverseStereo);
// The name as the options keep it.
void StoreSoundDevice(const CStr& device);
