// Welds the corners of a mesh's faces into render vertices.
#pragma once

#include <cstdint>
#include <vector>

#include "base/vector.h"

struct RenderBinding {
    std::vector<uint16_t> cornerRenderVertex;
    std::vector<uint16_t> groupVertexCounts;  // render vertices are numbered material group after material group
    std::vector<uint16_t> renderVertexPosition;
    std::vector<uint16_t> renderVertexNormal;
    std::vector<CVector3> normals;
};

// Corners of one position share a render vertex when their normals match, up to a small threshold, and their faces
// have the same material. Render vertices that differ only by material share a normal. Nothing comes back when 16 bits
// cannot count them.
RenderBinding WeldCorners(const std::vector<uint16_t>& cornerPositions, const std::vector<CVector3>& cornerNormals,
                          const std::vector<uint16_t>& faceMaterials, uint32_t materialGroups);
