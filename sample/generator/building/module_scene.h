// A place as the scene of a module, by the names that the world looks for.
#pragma once

#include "sample/generator/building/place.h"

namespace scenery {

std::string WriteModuleScene(const Place& place);
std::string WriteShadeMask(const Place& place);

// "P007" for ("P", 7, 3).
std::string Numbered(const std::string& name, int number, size_t digits);

}  // namespace scenery
