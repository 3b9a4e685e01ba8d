// Tests of spheres, segments and boxes against planes, boxes and the faces of collision meshes.
//
// They run for every candidate face of everything that moves. A test that finds nothing says so in its result.
#pragma once

#include <cstdint>
#include <span>

#include "base/vector.h"
#include "scene/bounds.h"
#include "scene/skeleton.h"

class CFrame;
class CMeshInstance;

// What a contact was. The tests against faces and boxes take the same bits for what they shall report.
enum ContactBit : uint32_t {
    kContactFront = 1,    // from the front side of the face; always set for boxes
    kContactBack = 2,     // from its back side
    kContactEdge = 4,     // the point is the nearest one of an edge
    kContactFace = 8,     // the point lies in the plane of the face
    kContactInside = 32,  // the centre lies in the box, and is the point. Stands alone
};

struct CollisionContact {
    CVector3 point;     // without a contact the centre, or the segment's start
    uint32_t kind = 0;  // ContactBit; 0: no contact

    constexpr bool operator==(const CollisionContact&) const = default;
};

struct PlaneHit {
    CVector3 point;  // without a hit the segment's start
    bool hit = false;

    constexpr bool operator==(const PlaneHit&) const = default;
};

// Spheres that only touch do not overlap.
constexpr bool SpheresOverlap(const CVector3& centre1, float radius1, const CVector3& centre2, float radius2) {
    const float reach = radius1 + radius2;
    return reach * reach > (centre2 - centre1).LengthSquared();
}

CVector3 ClosestPointOnLine(const CVector3& p, const CVector3& a, const CVector3& b);  // a and b differ
CVector3 ClosestPointOnSegment(const CVector3& p, const CVector3& a, const CVector3& b);
// The normal may have any length; without one the result is p.
CVector3 ClosestPointOnPlane(const CVector3& p, const Plane& plane);

// Where the whole line through a and b meets the plane. A line almost parallel to it does not.
PlaneHit SegmentPlaneHit(const CVector3& a, const CVector3& b, const Plane& plane);
// The same for the segment alone. An end on the plane is no hit.
PlaneHit SegmentPlaneCross(const CVector3& a, const CVector3& b, const Plane& plane);

// The mesh is built with kMeshCollision. `wanted` names the sides that the centre may be on, and whether edges or the
// inside of the face count. A centre less than `edgeTolerance` inside an edge belongs to that edge.
CollisionContact SphereVsMeshFace(const CVector3& centre, float radius, const CMeshInstance& mesh, uint16_t face,
                                  uint32_t wanted, float edgeTolerance);
// `sides` names the sides that the segment may start from.
CollisionContact SegmentVsMeshFace(const CVector3& a, const CVector3& b, const CMeshInstance& mesh, uint16_t face,
                                   uint32_t sides);

// `wanted` says whether edges or faces count.
CollisionContact SphereVsOrientedBox(const CVector3& centre, float radius, const OrientedBox& box, uint32_t wanted);
bool SegmentOverlapsBox(const CVector3& a, const CVector3& b, const BoundingBox& box);

BoundingBox ComputeBoundingBox(std::span<const CVector3> points);
// The box along the axes of `target` that holds every position of a mesh bound to the skeleton.
OrientedBox ComputeSkinnedBounds(const CFrame& target, const Skeleton& skeleton, const CMeshInstance& mesh);
// The box in the space of `target` that holds a box in the space of `source`.
BoundingBox TransformBoundingBox(const CFrame& target, const CFrame& source, const BoundingBox& box);
