#include "scene/mesh_instance.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cfloat>
#include <cmath>
#include <numeric>

#include "base/debug_trace.h"
#include "scene/frame.h"
#include "scene/mesh_weld.h"
#include "scene/scene_database.h"

namespace {

constexpr size_t kMaxIndices = 0xFFFF;  // what 16-bit indices can count, with 0xFFFF as the end mark
constexpr uint16_t kEndOfIndices = 0xFFFF;
const float kAllOnes = std::bit_cast<float>(0xFFFFFFFFu);

template <class T>
bool IsMissingOr(const std::vector<T>& list, size_t size) {
    return list.empty() || list.size() == size;
}

bool AreBelow(const std::vector<uint16_t>& indices, size_t limit) {
    return std::all_of(indices.begin(), indices.end(), [limit](uint16_t index) { return index < limit; });
}

size_t Sum(const std::vector<uint16_t>& counts) {
    return std::accumulate(counts.begin(), counts.end(), size_t{0});
}

bool HasStoredBinding(const CMeshDef& d) {
    return !d.cornerRenderVertices.empty() && !d.renderNormals.empty();
}

// Normal indices are left out: a bad one costs only its own render vertex.
bool BindingAddsUp(const CMeshDef& d) {
    const size_t groups = d.materialFaceCounts.empty() ? d.materials.size() : d.materialFaceCounts.size();
    const size_t renderVertices = d.renderVertexPositions.size();
    return d.cornerRenderVertices.size() == d.cornerPositions.size() && renderVertices <= kMaxIndices &&
           AreBelow(d.cornerRenderVertices, renderVertices) && AreBelow(d.renderVertexPositions, d.positions.size()) &&
           d.renderVertexNormals.size() == renderVertices && d.materialVertexCounts.size() <= groups &&
           Sum(d.materialVertexCounts) <= renderVertices;
}

// The one place where counts and indices from outside are checked; everything behind it trusts them.
bool AddsUp(const CMeshDef& d) {
    const size_t positions = d.positions.size();
    const size_t corners = d.cornerPositions.size();
    const size_t faces = corners / 3;
    return positions == d.vertexCount && positions <= kMaxIndices && corners == d.cornerCount && faces == d.faceCount &&
           faces <= kMaxIndices && corners == 3 * faces && AreBelow(d.cornerPositions, positions) &&
           IsMissingOr(d.facePlanes, faces) && IsMissingOr(d.edgePlanes, corners) &&
           IsMissingOr(d.faceMaterials, faces) && IsMissingOr(d.cornerNormals, corners) &&
           IsMissingOr(d.cornerColours, corners) && IsMissingOr(d.texCoords[0], corners) &&
           IsMissingOr(d.positionBones, positions) &&
           (d.materialFaceCounts.empty() || Sum(d.materialFaceCounts) == faces) &&
           (!HasStoredBinding(d) || BindingAddsUp(d));
}

// The material slot of each face: as stored, or else from the number of faces of each slot.
std::vector<uint16_t> FaceMaterialsOf(const CMeshDef& d) {
    if (!d.faceMaterials.empty()) {
        return {d.faceMaterials.begin(), d.faceMaterials.end()};
    }
    std::vector<uint16_t> materials;
    for (size_t slot = 0; slot < d.materialFaceCounts.size(); ++slot) {
        materials.insert(materials.end(), d.materialFaceCounts[slot], static_cast<uint16_t>(slot));
    }
    materials.resize(d.faceCount);
    return materials;
}

std::vector<uint16_t> CountFaces(const CMeshDef& d) {
    if (!d.materialFaceCounts.empty()) {
        return d.materialFaceCounts;
    }
    std::vector<uint16_t> counts(d.materials.size());
    for (const uint8_t slot : d.faceMaterials) {
        if (slot < counts.size()) {
            ++counts[slot];
        }
    }
    return counts;
}

using Triangle = std::array<CVector3, 3>;

Triangle CornersOf(const CMeshDef& d, size_t face) {
    const uint16_t* corners = &d.cornerPositions[3 * face];
    return {d.positions[corners[0]], d.positions[corners[1]], d.positions[corners[2]]};
}

Plane FacePlaneOf(const Triangle& p) {
    constexpr float kNoArea = 0x1p-23f;
    CVector3 normal = Cross(p[1] - p[0], p[2] - p[0]);
    normal = normal.LengthSquared() <= kNoArea ? CVector3(0.0f, 0.0f, 1.0f) : normal.Normalized();
    return {normal, Dot(normal, p[0])};
}

Plane EdgePlaneOf(const CVector3& faceNormal, const CVector3& from, const CVector3& to) {
    const CVector3 inward = Cross(faceNormal, to - from);
    const CVector3 normal = inward.Normalized();
    return {normal, Dot(normal, from)};
}

template <class T>
void Assign(AlignedVector<T>& to, const std::vector<T>& from) {
    to.assign(from.begin(), from.end());
}

}  // namespace

void CMeshInstance::Build(const CMeshDef& definition, uint32_t flags) {
    *this = {};
    Name = definition.name;
    if (!AddsUp(definition)) {
        DebugTrace << "CMeshInstance::Build: the mesh \"" << Name << "\" does not add up and stays empty\n";
        BuildLists({}, flags);
        return;
    }
    BuildLists(definition, flags);
}

void CMeshInstance::BuildLists(const CMeshDef& d, uint32_t flags) {
    Box = d.bounds;
    PositionCount = d.vertexCount;
    FaceCount = d.faceCount;
    CornerCount = d.cornerCount;

    Assign(Positions, d.positions);
    Positions.emplace_back(kAllOnes, 0.0f, 0.0f);
    Assign(FaceIndices, d.cornerPositions);
    FaceIndices.push_back(kEndOfIndices);
    Assign(DefWords, d.secondWords);
    Assign(FacePlanes, d.facePlanes);
    for (size_t face = FacePlanes.size(); face < FaceCount; ++face) {
        FacePlanes.push_back(FacePlaneOf(CornersOf(d, face)));
    }
    FacePlanes.push_back({{kAllOnes, 0.0f, 1.0f}, 0.0f});

    if ((flags & kMeshCollision) != 0) {
        BuildCollisionLists(d);
    }
    if ((flags & kMeshDrawing) != 0) {
        BuildDrawingLists(d);
    }
    BuildPositionGroups();
    BuildPlaneGroups();
}

void CMeshInstance::BuildCollisionLists(const CMeshDef& d) {
    Flags |= kMeshCollision;
    const std::vector<uint16_t> materials = FaceMaterialsOf(d);
    Assign(FaceMaterials, materials);
    Assign(EdgePlanes, d.edgePlanes);
    for (size_t face = EdgePlanes.size() / 3; face < FaceCount; ++face) {
        const Triangle p = CornersOf(d, face);
        for (int edge = 0; edge < 3; ++edge) {
            EdgePlanes.push_back(EdgePlaneOf(FacePlanes[face].normal, p[edge], p[(edge + 1) % 3]));
        }
    }
}

void CMeshInstance::BuildDrawingLists(const CMeshDef& d) {
    Flags |= kMeshDrawing;
    Assign(CornerUVs, d.texCoords[0]);
    if (!CornerUVs.empty()) {
        Flags |= kMeshTexCoords;
    }
    BoneNames = d.boneNames;
    Assign(PositionBones, d.positionBones);
    Assign(GroupFaceCounts, CountFaces(d));
    MaterialGroupCount = static_cast<uint32_t>(GroupFaceCounts.size());

    RenderBinding binding;
    if (HasStoredBinding(d)) {
        binding = {d.cornerRenderVertices, d.materialVertexCounts, d.renderVertexPositions, d.renderVertexNormals,
                   d.renderNormals};
    } else if (!d.cornerNormals.empty()) {
        binding = WeldCorners(d.cornerPositions, d.cornerNormals, FaceMaterialsOf(d), MaterialGroupCount);
    }
    if (!binding.renderVertexPosition.empty()) {
        TakeBinding(binding);
    }
}

void CMeshInstance::TakeBinding(RenderBinding& binding) {
    Flags |= kMeshRenderVertices;
    RenderVertexCount = NormalCount = static_cast<uint32_t>(binding.renderVertexPosition.size());

    const size_t normals = std::min<size_t>(binding.normals.size(), RenderVertexCount);
    for (uint16_t& normal : binding.renderVertexNormal) {
        if (normal >= normals) {
            DebugTrace << "Error" << std::endl;
            normal = 0;
        }
        const CVector3& n = binding.normals[normal];
        Normals.emplace_back(n.x, n.y, n.z, 0.0f);
    }
    for (const uint16_t renderVertex : binding.cornerRenderVertex) {
        CornerNormal.push_back(binding.renderVertexNormal[renderVertex]);
    }
    CornerNormal.push_back(kEndOfIndices);
    Assign(CornerRenderVertex, binding.cornerRenderVertex);
    Assign(GroupVertexCounts, binding.groupVertexCounts);
    Assign(RenderVertexPosition, binding.renderVertexPosition);
    Assign(RenderVertexNormal, binding.renderVertexNormal);
}

void CMeshInstance::BuildPositionGroups() {
    const size_t groups = (PositionCount + 3) / 4;
    PositionGroups.resize(groups + groups % 2);
    for (size_t i = 0; i < 4 * PositionGroups.size(); ++i) {
        // The last group repeats its last position; a group that only makes the number even holds the first one.
        const CVector3& p = Positions[i < 4 * groups ? std::min<size_t>(i, PositionCount - 1) : 0];
        PositionGroup& group = PositionGroups[i / 4];
        group.x[i % 4] = p.x;
        group.y[i % 4] = p.y;
        group.z[i % 4] = p.z;
    }
    PositionGroups.push_back({{kAllOnes}, {}, {}});
}

void CMeshInstance::BuildPlaneGroups() {
    PlaneGroups.resize((FaceCount + 3) / 4);
    for (size_t i = 0; i < 4 * PlaneGroups.size(); ++i) {
        const Plane& plane = FacePlanes[std::min<size_t>(i, FaceCount - 1)];
        PlaneGroup& group = PlaneGroups[i / 4];
        group.x[i % 4] = plane.normal.x;
        group.y[i % 4] = plane.normal.y;
        group.z[i % 4] = plane.normal.z;
        // Lanes without a face never face the eye.
        group.distance[i % 4] = i < FaceCount ? plane.distance : FLT_MAX;
    }
    PlaneGroups.push_back({{kAllOnes}, {}, {}, {}});
}

void CMeshInstance::BindSkin(const Skeleton& skeleton, const CFrame& meshFrame) {
    if (skeleton.empty() || PositionBones.empty() || BoneNames.empty()) {
        return;
    }
    // Names that the skeleton lacks, and bytes without a name, go to its first bone.
    std::array<uint8_t, 256> boneOfName{};
    const size_t reachable = std::min<size_t>(skeleton.size(), 256);
    for (size_t i = 0; i < std::min<size_t>(BoneNames.size(), 256); ++i) {
        for (size_t bone = 0; bone < reachable; ++bone) {
            if (skeleton[bone].Name == BoneNames[i]) {
                boneOfName[i] = static_cast<uint8_t>(bone);
                break;
            }
        }
    }
    for (size_t i = 0; i < PositionCount; ++i) {
        PositionBones[i] = boneOfName[PositionBones[i]];
        const Placement& bone = skeleton[PositionBones[i]].Frame->World();
        Positions[i] = bone.ToInner(meshFrame.World().ToOuter(Positions[i]));
    }

    // Bone after bone, each bone's positions in their old order.
    std::vector<uint16_t> oldOfNew(PositionCount);
    std::iota(oldOfNew.begin(), oldOfNew.end(), uint16_t{0});
    std::stable_sort(oldOfNew.begin(), oldOfNew.end(),
                     [this](uint16_t a, uint16_t b) { return PositionBones[a] < PositionBones[b]; });
    BoneVertexCounts.assign(skeleton.size(), 0);
    AlignedVector<CVector3> positions;
    AlignedVector<uint8_t> bones;
    std::vector<uint16_t> newOfOld(PositionCount);
    for (const uint16_t old : oldOfNew) {
        newOfOld[old] = static_cast<uint16_t>(positions.size());
        positions.push_back(Positions[old]);
        bones.push_back(PositionBones[old]);
        ++BoneVertexCounts[PositionBones[old]];
    }
    Positions = std::move(positions);
    PositionBones = std::move(bones);
    for (size_t corner = 0; corner < CornerCount; ++corner) {
        FaceIndices[corner] = newOfOld[FaceIndices[corner]];
    }
    for (uint16_t& position : RenderVertexPosition) {
        position = newOfOld[position];
    }
    BoneNames.clear();
}

void BuildMeshInstance(const CMeshDef& definition, CMeshInstance& instance, uint32_t flags) {
    instance.Build(definition, flags);
}

void BindMeshToSkeleton(CMeshInstance& instance, const CFrame& meshFrame, const Skeleton& skeleton) {
    instance.BindSkin(skeleton, meshFrame);
}
