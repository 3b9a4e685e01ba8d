// Small meshes for tests.
#pragma once

#include "sample/writers/db_writer.h"
#include "scene/scene_database.h"

// A cube of half size `half` about `centre`: 8 positions, 12 faces with the normals of their sides, one material.
inline CMeshDef MakeCubeDef(float half, const CVector3& centre = {}) {
    CMeshDef mesh;
    mesh.name = "cube";
    mesh.materials = {"stone"};
    for (int i = 0; i < 8; ++i) {
        const auto side = [i, half](int axis) { return (i >> axis & 1) != 0 ? half : -half; };
        mesh.positions.push_back(centre + CVector3(side(0), side(1), side(2)));
    }
    // The sides -x, +x, -y, +y, -z, +z: their corners counter-clockwise from outside.
    constexpr uint16_t kSides[6][4] = {{0, 4, 6, 2}, {1, 3, 7, 5}, {0, 1, 5, 4},
                                       {2, 6, 7, 3}, {0, 2, 3, 1}, {4, 5, 7, 6}};
    for (int side = 0; side < 6; ++side) {
        const float sign = side % 2 == 0 ? -1.0f : 1.0f;
        const CVector3 normal(side / 2 == 0 ? sign : 0, side / 2 == 1 ? sign : 0, side / 2 == 2 ? sign : 0);
        const uint16_t* q = kSides[side];
        for (const int corner : {0, 1, 2, 0, 2, 3}) {
            mesh.cornerPositions.push_back(q[corner]);
            mesh.cornerNormals.push_back(normal);
            mesh.texCoords[0].push_back({corner == 1 || corner == 2 ? 1.0f : 0.0f, corner >= 2 ? 1.0f : 0.0f});
        }
    }
    mesh.faceMaterials.assign(12, 0);
    FinishMesh(mesh);
    return mesh;
}
