#include "scene/mesh_weld.h"

#include <algorithm>
#include <numeric>
#include <tuple>

namespace {

constexpr float kSameNormal = 0.001f;  // squared distance
constexpr size_t kMaxRenderVertices = 0xFFFF;

// The corners of one position whose normals match.
struct NormalGroup {
    uint16_t position;
    CVector3 normal;  // of its first corner
    int normalIndex = -1;
};

// Fills the group of each corner. The groups come out position after position.
std::vector<NormalGroup> GroupByNormal(const std::vector<uint16_t>& cornerPositions,
                                       const std::vector<CVector3>& cornerNormals,
                                       std::vector<uint32_t>& groupOfCorner) {
    std::vector<uint32_t> corners(cornerPositions.size());
    std::iota(corners.begin(), corners.end(), 0u);
    std::stable_sort(corners.begin(), corners.end(),
                     [&cornerPositions](uint32_t a, uint32_t b) { return cornerPositions[a] < cornerPositions[b]; });

    std::vector<NormalGroup> groups;
    size_t firstOfPosition = 0;
    for (const uint32_t corner : corners) {
        const uint16_t position = cornerPositions[corner];
        const CVector3& normal = cornerNormals[corner];
        if (!groups.empty() && groups.back().position != position) {
            firstOfPosition = groups.size();
        }
        size_t group = firstOfPosition;
        while (group < groups.size() && !((normal - groups[group].normal).LengthSquared() <= kSameNormal)) {
            ++group;
        }
        if (group == groups.size()) {
            groups.push_back({position, normal});
        }
        groupOfCorner[corner] = static_cast<uint32_t>(group);
    }
    return groups;
}

}  // namespace

RenderBinding WeldCorners(const std::vector<uint16_t>& cornerPositions, const std::vector<CVector3>& cornerNormals,
                          const std::vector<uint16_t>& faceMaterials, uint32_t materialGroups) {
    std::vector<uint32_t> groupOfCorner(cornerPositions.size());
    std::vector<NormalGroup> groups = GroupByNormal(cornerPositions, cornerNormals, groupOfCorner);

    // Each run of corners with one material and one group becomes a render vertex.
    const auto key = [&](uint32_t corner) { return std::tuple(faceMaterials[corner / 3], groupOfCorner[corner]); };
    std::vector<uint32_t> corners(cornerPositions.size());
    std::iota(corners.begin(), corners.end(), 0u);
    std::sort(corners.begin(), corners.end(), [&key](uint32_t a, uint32_t b) { return key(a) < key(b); });

    RenderBinding binding;
    binding.cornerRenderVertex.resize(cornerPositions.size());
    binding.groupVertexCounts.resize(materialGroups);
    for (size_t i = 0; i < corners.size(); ++i) {
        const auto [material, groupIndex] = key(corners[i]);
        if (material >= materialGroups) {
            break;
        }
        if (i == 0 || key(corners[i]) != key(corners[i - 1])) {
            if (binding.renderVertexPosition.size() == kMaxRenderVertices) {
                return {};
            }
            NormalGroup& group = groups[groupIndex];
            if (group.normalIndex < 0) {
                group.normalIndex = static_cast<int>(binding.normals.size());
                binding.normals.push_back(group.normal);
            }
            binding.renderVertexPosition.push_back(group.position);
            binding.renderVertexNormal.push_back(static_cast<uint16_t>(group.normalIndex));
            ++binding.groupVertexCounts[material];
        }
        binding.cornerRenderVertex[corners[i]] = static_cast<uint16_t>(binding.renderVertexPosition.size() - 1);
    }
    return binding;
}
