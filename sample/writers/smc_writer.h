// Writes the shade masks of modules (.smc).
#pragma once

#include <cstdint>
#include <functional>
#include <string>

// The whole file; 8 must divide width x height. The mask has the size of the floor's bounds and is centred on the
// origin of its mesh, in whose z-up space columns run along +x and rows along -y.
std::string WriteSmc(uint32_t width, uint32_t height,
                     const std::function<bool(uint32_t column, uint32_t row)>& isInShade);
