// Shapes to build mesh records from. FinishMesh (db_writer.h) completes them.
#pragma once

#include "scene/scene_database.h"

// Appends 8 positions and 12 faces that look outward, with the normals of their sides and the whole texture on each.
void AddBox(CMeshDef& mesh, const CVector3& low, const CVector3& high, uint8_t material = 0);
