// Convex hulls of points, and what is made from them: fitted boxes and volumes bounded by planes.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "base/matrix3.h"
#include "base/vector.h"
#include "scene/bounds.h"

// Indices of the points at its corners, in no certain turn.
using HullTriangle = std::array<uint32_t, 3>;

// The triangles of the hull's surface. The same points always give the same hull. On a flat
// set they lie on both sides; on points in one line they have no area.
std::vector<HullTriangle> ConvexHull3D(std::span<const CVector3> points);

// A box along the principal axes of the hull's surface. Points without a surface get a box along the world's axes.
OrientedBox FitOrientedBox(std::span<const CVector3> points);

struct Eigenvectors {
    float values[3];
    CVector3 vectors[3];  // unit length, in the order of the matrix's diagonal
};
Eigenvectors SymmetricEigenvectors(const CMatrix3& matrix);

class CConvexVolume {
public:
    // The planes of the points' hull.
    void Build(std::span<const CVector3> points);

    std::vector<Plane> Planes;  // the normals point into the volume
};

// Without planes every point is inside.
bool PointInPlaneSet(const CVector3& point, std::span<const Plane> planes);
