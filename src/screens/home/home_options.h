// What the player chooses on the options screen.
#pragma once

#include <cstdint>

struct HomeOptions {
    int32_t soundDevice = -1;    // in g_SoundDeviceTable; -1: none
    int32_t displayDriver = -1;  // in g_DisplayDrivers; -1: none
    bool displayAccel = true;    // the 3D scene by Direct3D
    bool soundInvert = false;    // left and right swapped
    bool displayShadow = false;
    bool warpCache = true;     // panoramas stay in memory
    bool displaySize = false;  // 800x600 in play, else 640x480
};
