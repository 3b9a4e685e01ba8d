// Small meshes for tests.
#pragma once

#include "sample/writers/db_writer.h"
#include "sample/writers/mesh_shapes.h"

// A cube of half size `half` about `centre`, in one material.
inline CMeshDef MakeCubeDef(float half, const CVector3& centre = {}) {
    CMeshDef mesh;
    mesh.name = "cube";
    mesh.materials = {"stone"};
    const CVector3 diagonal(half, half, half);
    AddBox(mesh, centre - diagonal, centre + diagonal);
    FinishMesh(mesh);
    return mesh;
}
