// The home screen between two games, and what the player changed there.
#pragma once

#include "game/start_game.h"

bool HasHomeScreen();  // the settings may skip it

// Shows the home screen, if there is one, and applies the display and sound chosen there. Quitting ends the program.
StartRequest RunHomeScreen();
// For a program that ends under the home screen: stores what the player has chosen there so far.
void KeepHomeChoices();
