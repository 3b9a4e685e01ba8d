// The way into the finale: the game goes on for a moment, then the screen turns white, and from white to black.
#pragma once

#include "game/quest/scenes/fixed_scene.h"

class CTransitions;

class CFinaleFlash {
public:
    CFinaleFlash(CEng& world, CTransitions& transitions);

    // Once a frame. True when the screen is black.
    bool Step();

private:
    enum class Part { kLingering, kToWhite, kWhite, kToBlack };

    CTransitions& transitions;
    CSceneTimer timer;
    Part part = Part::kLingering;
};
