// From the home screen into a game.
#pragma once

#include <cstdint>

#include "screens/player.h"

// What the player wants to play.
struct StartRequest {
    bool restore = false;  // a saved game, else a new one
    int32_t slot = 0;      // of the save; 0 is the automatic one
    int32_t side = kCelte;
    int32_t quest = 0;  // where a new game begins
    int32_t chapter = 1;
    bool warpCache = true;
    bool softBilinear = false;
};

// Shows the home screen and begins what the player chose there. The frame task calls it whenever no game runs.
void StartGame();
