#include "sample/writers/mesh_shapes.h"

void AddBox(CMeshDef& mesh, const CVector3& low, const CVector3& high, uint8_t material) {
    const auto first = static_cast<uint16_t>(mesh.positions.size());
    for (int i = 0; i < 8; ++i) {
        mesh.positions.push_back(
            {(i & 1) != 0 ? high.x : low.x, (i & 2) != 0 ? high.y : low.y, (i & 4) != 0 ? high.z : low.z});
    }
    // Counter-clockwise from outside.
    constexpr struct {
        CVector3 normal;
        uint16_t corners[4];
    } kSides[] = {{{-1, 0, 0}, {0, 4, 6, 2}}, {{1, 0, 0}, {1, 3, 7, 5}},  {{0, -1, 0}, {0, 1, 5, 4}},
                  {{0, 1, 0}, {2, 6, 7, 3}},  {{0, 0, -1}, {0, 2, 3, 1}}, {{0, 0, 1}, {4, 5, 7, 6}}};
    constexpr TexCoord kTexCoords[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    for (const auto& side : kSides) {
        for (const int corner : {0, 1, 2, 0, 2, 3}) {
            mesh.cornerPositions.push_back(static_cast<uint16_t>(first + side.corners[corner]));
            mesh.cornerNormals.push_back(side.normal);
            mesh.texCoords[0].push_back(kTexCoords[corner]);
        }
        mesh.faceMaterials.insert(mesh.faceMaterials.end(), 2, material);
    }
}
