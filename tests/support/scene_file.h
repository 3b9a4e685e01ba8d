// Scene files that never were on a disk.
#pragma once

#include <sstream>
#include <string>

#include "scene/scene_database.h"

inline void LoadScene(CSceneDatabase& scene, const std::string& file) {
    std::istringstream stream(file);
    scene.Load(stream);
}
