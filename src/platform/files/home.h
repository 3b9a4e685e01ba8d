// Where the layer keeps what outlives the program.
#pragma once

#include <string>

namespace plat {

// The registry's place; its folder exists afterwards.
std::string RegistryFile();
// A folder for locks that only this user can write; empty when there is none.
std::string LockFolder();

}  // namespace plat
