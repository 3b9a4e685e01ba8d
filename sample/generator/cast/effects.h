// The pictures of the effects: light on black, which the engine adds to what lies behind it. The files in
// sample/data/Objets/Effets tell how they are played.
#pragma once

#include <string>
#include <vector>

#include "sample/generator/paint/canvas.h"

struct Effect {
    std::string name;  // of its model and its texture; the mesh is on the node "light"
    std::string model;
    CCanvas texture;
};

std::vector<Effect> Effects();

// The shade under somebody's feet, bright where it darkens the ground. A long one is for a low light.
CCanvas PaintGroundShade(bool isLong);
