#pragma once

#include <string>

// Each ends with its separator.
struct FXFolders {
    std::string base;  // of definitions and scripts
    std::string meshes, textures, animations;
};
