// The run-time form of a stored mesh: what collision tests and drawing need.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/aligned.h"
#include "base/vector.h"
#include "scene/bounds.h"
#include "scene/skeleton.h"

struct CMaterial;
struct CMeshDef;
struct RenderBinding;

struct TexCoord {
    float u = 0.0f, v = 0.0f;

    constexpr TexCoord Add(const TexCoord& other) const { return {u + other.u, v + other.v}; }
    constexpr TexCoord Sub(const TexCoord& other) const { return {u - other.u, v - other.v}; }
    constexpr TexCoord Scale(float s) const { return {u * s, v * s}; }
    bool operator==(const TexCoord&) const = default;
};

// Four positions, or four planes, side by side: what the vector code reads in one step.
struct PositionGroup {
    float x[4], y[4], z[4];
};
struct PlaneGroup {
    float x[4], y[4], z[4], distance[4];
};

enum MeshFlag : uint32_t {
    kMeshCollision = 0x01,  // also asked for on building
    kMeshDrawing = 0x02,    // also asked for on building
    kMeshRenderVertices = 0x20,
    kMeshTexCoords = 0x100,
};

// A render vertex is one distinct (position, normal, material group) among the mesh's corners. They are numbered group
// after group. All indices are 16 bits wide, and 0xFFFF ends the index lists.
class CMeshInstance {
public:
    // `flags` asks for kMeshCollision and kMeshDrawing data. A definition whose counts and indices do not add up
    // gives an empty mesh and one line in the trace.
    void Build(const CMeshDef& definition, uint32_t flags);

    // Carries every position into the space of its bone and groups the positions bone after bone. The mesh frame is
    // the one in whose space they are given. Once for each instance.
    void BindSkin(const Skeleton& skeleton, const CFrame& meshFrame);

    std::string Name;
    OrientedBox Box;
    uint32_t Flags = 0;  // MeshFlag bits of what is there

    uint32_t PositionCount = 0;
    uint32_t FaceCount = 0;
    uint32_t CornerCount = 0;
    uint32_t RenderVertexCount = 0;
    uint32_t NormalCount = 0;
    uint32_t MaterialGroupCount = 0;

    AlignedVector<CVector3> Positions;  // and one more after the last, until the mesh is bound to a skeleton
    AlignedVector<uint8_t> PositionBones;
    AlignedVector<uint16_t> GroupFaceCounts;
    AlignedVector<uint32_t> DefWords;  // the definition's second list of words
    AlignedVector<Plane> FacePlanes;   // and one more after the last
    AlignedVector<uint16_t> FaceMaterials;
    AlignedVector<uint16_t> FaceIndices;  // the positions of the corners, three for each face, then 0xFFFF
    AlignedVector<uint16_t> CornerRenderVertex;
    AlignedVector<uint16_t> CornerNormal;  // then 0xFFFF
    AlignedVector<TexCoord> CornerUVs;
    // Three for each face, in the order of its edges. The normals lie in the face's plane and point into the face.
    AlignedVector<Plane> EdgePlanes;
    AlignedVector<uint16_t> GroupVertexCounts;
    AlignedVector<uint16_t> RenderVertexPosition;
    AlignedVector<uint16_t> RenderVertexNormal;
    AlignedVector<CVector4> Normals;  // one for each render vertex; w is not used
    std::vector<std::string> BoneNames;
    AlignedVector<uint16_t> BoneVertexCounts;     // in the order of the skeleton's bones
    AlignedVector<PositionGroup> PositionGroups;  // an even number of them and one more, whose first word is all ones
    AlignedVector<PlaneGroup> PlaneGroups;        // and one more, whose first word is all ones
    std::vector<CMaterial*> MeshMaterials;        // one for each material group, set by the mesh's users

private:
    void BuildLists(const CMeshDef& definition, uint32_t flags);
    void BuildCollisionLists(const CMeshDef& definition);
    void BuildDrawingLists(const CMeshDef& definition);
    void TakeBinding(RenderBinding& binding);
    void BuildPositionGroups();
    void BuildPlaneGroups();
};

void BuildMeshInstance(const CMeshDef& definition, CMeshInstance& instance, uint32_t flags);
void BindMeshToSkeleton(CMeshInstance& instance, const CFrame& meshFrame, const Skeleton& skeleton);
