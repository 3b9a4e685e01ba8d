// Writes pictures for people to look at.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace plat {

// `rgb` holds width x height pixels, 0x00RRGGBB, top row first.
bool WritePng(const std::string& file, int width, int height, const std::vector<uint32_t>& rgb);

}  // namespace plat
