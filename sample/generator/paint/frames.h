// The pictures of one sprite.
#pragma once

#include <string>
#include <vector>

#include "sample/generator/paint/canvas.h"

struct Frames {
    std::string name;
    std::vector<CCanvas> pictures;
    int x = 0;  // the sprite's own place: where a cursor points is its 0, 0
    int y = 0;
};
