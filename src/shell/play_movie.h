// Films that take the whole screen: company logos, the introduction, duels.
#pragma once

#include <cstdint>

// Plays folder + name + ".vxm" until it ends or the player presses Enter, Escape or Space. Nothing else of the game
// runs meanwhile. False when there is no such film or it cannot be played. The volume is not used: films have their
// own.
bool PlayMovie(const char* folder, const char* name, int32_t volume);
