// The home screen between two games, and what the player changed there.
#pragma once

#include "game/start_game.h"

// Shows the home screen, unless the settings skip it, and applies the display and sound chosen there. Quitting ends the
// program.
StartRequest RunHomeScreen();
