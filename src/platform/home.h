// Where the layer keeps what outlives the program, and the markers by which programs see each other.
#pragma once

#include <string>

namespace plat {

// The folder of the player's settings; it exists afterwards.
std::string HomeFolder();
// The registry's place in it.
std::string RegistryFile();

// Opens the marker of that name and says whether another program holds it. Otherwise this one does until the descriptor
// is closed: the system does that when the program dies, however it dies. Below 0 on failure, with errno.
int OpenMarker(std::string name, bool& isHeldElsewhere);

}  // namespace plat
