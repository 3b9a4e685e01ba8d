// Writes `.spr` sprite files.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct SprFrame {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> argb;  // width x height, row after row; alpha 0 = see-through
    int x = 0;                   // added to the sprite's position
    int y = 0;
};

// The whole file. Sides go up to 65535.
std::string WriteSpr(const std::vector<SprFrame>& frames);
