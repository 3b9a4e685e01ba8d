// Paths as the files of the platform see them.
#pragma once

#include <string>

namespace plat {

// What HostPath (crt.h) gives for a path that stays in the game's folder.
std::string FindPath(const char* path);

}  // namespace plat
