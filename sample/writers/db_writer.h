// Writes scene files (.db) from the same records that the engine reads them into.
#pragma once

#include <string>

#include "scene/scene_database.h"

// The whole file, in the newest version. Of the objects' and meshes' lists only those that the engine uses are written.
std::string WriteSceneFile(const CSceneDatabase& scene);

// A mesh record for a list of faces: the counts and an axis-aligned box about the positions. Normals, texture
// coordinates and colours are one for each corner; materials name the slots that `faceMaterials` counts.
void FinishMesh(CMeshDef& mesh);
