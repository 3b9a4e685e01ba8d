// The extent of things in the scene: axis-aligned boxes, oriented boxes and planes.
#pragma once

#include <algorithm>
#include <cfloat>
#include <cmath>

#include "base/vector.h"

// Starts empty: the first point grown into it becomes its minimum and its maximum.
struct BoundingBox {
    CVector3 minimum{FLT_MAX, FLT_MAX, FLT_MAX};
    CVector3 maximum{-FLT_MAX, -FLT_MAX, -FLT_MAX};

    constexpr void Grow(const CVector3& p) {
        minimum = {std::min(minimum.x, p.x), std::min(minimum.y, p.y), std::min(minimum.z, p.z)};
        maximum = {std::max(maximum.x, p.x), std::max(maximum.y, p.y), std::max(maximum.z, p.z)};
    }

    constexpr bool operator==(const BoundingBox&) const = default;
};

struct OrientedBox {
    CVector3 centre;
    float radius = 0.0f;  // of the sphere about the centre that holds the box: the length of the half-extents
    CVector3 axes[3] = {
        {1.0f, 0.0f, 0.0f}, {0.0f, 1.0f, 0.0f}, {0.0f, 0.0f, 1.0f}};  // unit length, square to each other
    float halfExtents[3] = {0.0f, 0.0f, 0.0f};

    // From the centre to the middle of the face on the positive side of axis i.
    constexpr CVector3 HalfAxis(int i) const { return axes[i] * halfExtents[i]; }

    // The same box, with the axes of its space.
    static OrientedBox Of(const BoundingBox& box);

    constexpr bool operator==(const OrientedBox&) const = default;
};

inline OrientedBox OrientedBox::Of(const BoundingBox& box) {
    // Halves first: the empty box would overflow.
    const CVector3 low = box.minimum * 0.5f;
    const CVector3 high = box.maximum * 0.5f;
    const CVector3 half = high - low;
    OrientedBox result;
    result.centre = low + high;
    result.radius = std::sqrt(half.LengthSquared());
    result.halfExtents[0] = half.x;
    result.halfExtents[1] = half.y;
    result.halfExtents[2] = half.z;
    return result;
}

// The points X with normal . X = distance. In front of it the signed distance is positive.
struct Plane {
    CVector3 normal;
    float distance = 0.0f;

    constexpr float SignedDistance(const CVector3& p) const { return Dot(normal, p) - distance; }

    constexpr bool operator==(const Plane&) const = default;
};
