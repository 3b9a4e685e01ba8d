#include "scene/collide.h"

#include <algorithm>
#include <cmath>

#include "scene/camera.h"
#include "scene/frame.h"
#include "scene/mesh_instance.h"

namespace {

CVector3 CornerOf(const CMeshInstance& mesh, uint16_t face, int corner) {
    return mesh.Positions[mesh.FaceIndices[3 * face + corner]];
}

const Plane& EdgePlaneOf(const CMeshInstance& mesh, uint16_t face, int edge) {
    return mesh.EdgePlanes[3 * face + edge];
}

// A bit for each side of the box that the point lies beyond.
uint32_t SidesBeyond(const BoundingBox& box, const CVector3& p) {
    const auto beyond = [](float value, float low, float high) { return value < low ? 1u : value > high ? 2u : 0u; };
    return beyond(p.x, box.minimum.x, box.maximum.x) | beyond(p.y, box.minimum.y, box.maximum.y) << 2 |
           beyond(p.z, box.minimum.z, box.maximum.z) << 4;
}

}  // namespace

CVector3 ClosestPointOnLine(const CVector3& p, const CVector3& a, const CVector3& b) {
    const CVector3 d = b - a;
    return a + d * (Dot(p - a, d) / d.LengthSquared());
}

CVector3 ClosestPointOnSegment(const CVector3& p, const CVector3& a, const CVector3& b) {
    const CVector3 d = b - a;
    const float length = std::sqrt(d.LengthSquared());
    if (length == 0.0f) {
        return a;
    }
    const CVector3 direction = d / length;
    return a + direction * std::clamp(Dot(p - a, direction), 0.0f, length);
}

CVector3 ClosestPointOnPlane(const CVector3& p, const Plane& plane) {
    const float squared = plane.normal.LengthSquared();
    return squared == 0.0f ? p : p - plane.normal * (plane.SignedDistance(p) / squared);
}

PlaneHit SegmentPlaneHit(const CVector3& a, const CVector3& b, const Plane& plane) {
    constexpr float kParallel = 0.001f;
    const CVector3 d = b - a;
    const float slope = Dot(d, plane.normal);
    if (!(std::fabs(slope) > kParallel)) {
        return {a, false};
    }
    return {a - d * (plane.SignedDistance(a) / slope), true};
}

PlaneHit SegmentPlaneCross(const CVector3& a, const CVector3& b, const Plane& plane) {
    if (plane.SignedDistance(a) * plane.SignedDistance(b) < 0.0f) {
        return SegmentPlaneHit(a, b, plane);
    }
    return {a, false};
}

CollisionContact SphereVsMeshFace(const CVector3& centre, float radius, const CMeshInstance& mesh, uint16_t face,
                                  uint32_t wanted, float edgeTolerance) {
    const Plane& plane = mesh.FacePlanes[face];
    const float height = plane.SignedDistance(centre);
    const float above = (wanted & kContactFront) != 0 ? radius : 0.0f;
    const float below = (wanted & kContactBack) != 0 ? -radius : 0.0f;
    if (!(below < height && height < above)) {
        return {centre};
    }
    const uint32_t side = height < 0.0f ? kContactBack : kContactFront;

    for (int edge = 0; edge < 3; ++edge) {
        const float inside = EdgePlaneOf(mesh, face, edge).SignedDistance(centre);
        if (!(inside < edgeTolerance)) {
            continue;
        }
        // This edge alone decides, even when another one would be nearer.
        const float reach = radius * radius;
        if ((wanted & kContactEdge) != 0 && inside * inside + height * height < reach) {
            const CVector3 nearest =
                ClosestPointOnSegment(centre, CornerOf(mesh, face, edge), CornerOf(mesh, face, (edge + 1) % 3));
            if ((nearest - centre).LengthSquared() < reach) {
                return {nearest, side | kContactEdge};
            }
        }
        return {centre};
    }
    if ((wanted & kContactFace) == 0) {
        return {centre};
    }
    return {ClosestPointOnPlane(centre, plane), side | kContactFace};
}

CollisionContact SegmentVsMeshFace(const CVector3& a, const CVector3& b, const CMeshInstance& mesh, uint16_t face,
                                   uint32_t sides) {
    constexpr float kEdgeTolerance = -0x1p-23f;
    const Plane& plane = mesh.FacePlanes[face];
    const float fromHeight = plane.SignedDistance(a);
    const uint32_t side = sides & (fromHeight > 0.0f ? kContactFront : kContactBack);
    const float toHeight = plane.SignedDistance(b);
    if (side == 0 || !(fromHeight * toHeight < 0.0f)) {
        return {a};
    }
    const CVector3 crossing = b - (b - a) * (toHeight / (toHeight - fromHeight));
    for (int edge = 0; edge < 3; ++edge) {
        if (EdgePlaneOf(mesh, face, edge).SignedDistance(crossing) < kEdgeTolerance) {
            return {a};
        }
    }
    return {crossing, side | kContactFace};
}

CollisionContact SphereVsOrientedBox(const CVector3& centre, float radius, const OrientedBox& box, uint32_t wanted) {
    if (!SpheresOverlap(centre, radius, box.centre, box.radius)) {
        return {centre};
    }
    const CVector3 offset = centre - box.centre;
    float distances[3];   // along each axis
    CVector3 toSides[3];  // the middle of the nearer side on each axis
    for (int i = 0; i < 3; ++i) {
        const float along = Dot(box.axes[i], offset);
        distances[i] = std::fabs(along);
        toSides[i] = along < 0.0f ? -box.HalfAxis(i) : box.HalfAxis(i);
    }
    const auto isOutside = [&](int i) { return distances[i] > box.halfExtents[i]; };
    const auto isApart = [&](int i) { return distances[i] - radius > box.halfExtents[i]; };

    int first = 0;
    while (first < 3 && !isOutside(first)) {
        ++first;
    }
    if (first == 3) {
        return {centre, kContactInside};
    }
    if (isApart(first)) {
        return {centre};
    }
    int second = first + 1;
    while (second < 3 && !isOutside(second)) {
        ++second;
    }
    if (second == 3) {
        if ((wanted & kContactFace) == 0) {
            return {centre};
        }
        const CVector3& axis = box.axes[first];
        return {centre - axis * Dot(offset - toSides[first], axis), kContactFront | kContactFace};
    }
    if ((wanted & kContactEdge) == 0 || distances[second] >= box.halfExtents[second] + radius) {
        return {centre};
    }
    // The nearest feature is the edge between these two sides.
    const CVector3 middle = box.centre + toSides[first] + toSides[second];
    const CVector3 along = box.HalfAxis(3 - first - second);
    const CVector3 nearest = ClosestPointOnSegment(centre, middle + along, middle - along);
    if (!((centre - nearest).LengthSquared() < radius * radius)) {
        return {centre};
    }
    return {nearest, kContactFront | kContactEdge};
}

bool SegmentOverlapsBox(const CVector3& a, const CVector3& b, const BoundingBox& box) {
    const uint32_t beyondA = SidesBeyond(box, a);
    const uint32_t beyondB = SidesBeyond(box, b);
    if ((beyondA & beyondB) != 0) {
        return false;
    }
    if ((beyondA | beyondB) == 0) {
        return true;  // also on a side of the box, where the sums below may round either way
    }
    // The directions square to the segment and to an axis of the box. All lengths are doubled.
    const CVector3 d = b - a;
    const CVector3 size = box.maximum - box.minimum;
    const CVector3 offset = a + b - (box.minimum + box.maximum);
    const CVector3 across = Cross(offset, d);
    const CVector3 reach(std::fabs(d.x), std::fabs(d.y), std::fabs(d.z));
    return !(std::fabs(across.x) > size.y * reach.z + size.z * reach.y ||
             std::fabs(across.y) > size.z * reach.x + size.x * reach.z ||
             std::fabs(across.z) > size.x * reach.y + size.y * reach.x);
}

BoundingBox ComputeBoundingBox(std::span<const CVector3> points) {
    BoundingBox box;
    for (const CVector3& p : points) {
        box.Grow(p);
    }
    return box;
}

OrientedBox ComputeSkinnedBounds(const CFrame& target, const Skeleton& skeleton, const CMeshInstance& mesh) {
    BoundingBox box;
    const CVector3* position = mesh.Positions.data();
    for (size_t bone = 0; bone < mesh.BoneVertexCounts.size(); ++bone) {
        const CVector3* end = position + mesh.BoneVertexCounts[bone];
        if (position == end) {
            continue;
        }
        const RelativePlacement place = RelativeTransform(target, *skeleton[bone].Frame, RelativeKind::kPlacement);
        for (; position != end; ++position) {
            box.Grow(place.Apply(*position));
        }
    }
    return OrientedBox::Of(box);
}

BoundingBox TransformBoundingBox(const CFrame& target, const CFrame& source, const BoundingBox& box) {
    const Placement& to = target.World();
    const Placement& from = source.World();
    BoundingBox result;
    for (int corner = 0; corner < 8; ++corner) {
        const CVector3 p((corner & 1) != 0 ? box.maximum.x : box.minimum.x,
                         (corner & 2) != 0 ? box.maximum.y : box.minimum.y,
                         (corner & 4) != 0 ? box.maximum.z : box.minimum.z);
        result.Grow(to.ToInner(from.ToOuter(p)));
    }
    return result;
}
