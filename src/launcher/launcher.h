// The small program that a player starts instead of the game: it asks in the player's language, then starts the game
// from where it is installed, or the setup program when the installation is not complete.
#pragma once

#include <cstdint>

#include "base/str.h"

// The language chosen for the current player. False when there is none.
bool ReadLanguageIndex(int32_t& index);
CStr GetLanguageName(int32_t index);

// Starts a program by its full path. Without a folder it begins in the launcher's current one.
bool StartProcess(const char* program, const char* folder);

void RunLauncher();
