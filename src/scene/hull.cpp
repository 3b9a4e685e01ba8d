#include "scene/hull.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>

#include "scene/collide.h"

namespace {

struct Point {
    double x, y, z;
};

Point operator+(const Point& a, const Point& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
Point operator-(const Point& a, const Point& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
Point operator*(const Point& a, double s) {
    return {a.x * s, a.y * s, a.z * s};
}
double Dot(const Point& a, const Point& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
Point Cross(const Point& a, const Point& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

struct Tetrahedron {
    std::array<uint32_t, 4> corners;  // the enclosing points first, then in the order of the points
    Point centre;                     // of the sphere through the corners
    double squaredRadius;

    // A flat one, whose sphere is no number, holds every point.
    bool SphereHolds(const Point& p) const {
        const Point d = p - centre;
        return !(squaredRadius - Dot(d, d) < 0);
    }
};

// Cuts the space around the points into tetrahedra whose spheres hold no other point. A new point takes the place of
// the tetrahedra whose spheres hold it: it is joined to each face of the cavity that they leave.
class Tetrahedralisation {
public:
    explicit Tetrahedralisation(std::span<const CVector3> input) {
        const BoundingBox box = ComputeBoundingBox(input);
        const Point low{box.minimum.x, box.minimum.y, box.minimum.z};
        Point size = Point{box.maximum.x, box.maximum.y, box.maximum.z} - low;
        const double largest = std::max({size.x, size.y, size.z});

        // Points in regular places, such as the corners of a box, are moved a little, always in the same way.
        std::minstd_rand random(367);
        const auto jitter = [&random, step = 0.00001 * largest] {
            return step * (0.5 - static_cast<double>(random() - random.min()) / (random.max() - random.min()));
        };
        for (const CVector3& p : input) {
            const double x = p.x + jitter();
            const double y = p.y + jitter();
            points.push_back({x, y, p.z + jitter()});
        }

        // The points that enclose the others stand so far away that they see even the flattest triangles of the hull.
        // Flat sets need the room, too.
        const double thinnest = 0.01 * largest;
        size = {std::max(size.x, thinnest), std::max(size.y, thinnest), std::max(size.z, thinnest)};
        firstEnclosing = static_cast<uint32_t>(points.size());
        for (const Point& k : {Point{8e5, -1e5, -1e5}, {-1e5, 8e5, -1e5}, {-1e5, -1e5, 8e5}, {-1e5, -1e5, -1e5}}) {
            points.push_back(low + Point{size.x * k.x, size.y * k.y, size.z * k.z});
        }
        const uint32_t e = firstEnclosing;
        tetrahedra.push_back({{e, e + 1, e + 2, e + 3}, {}, std::numeric_limits<double>::infinity()});
        for (uint32_t i = 0; i < firstEnclosing; ++i) {
            Insert(i);
        }
    }

    // What the enclosing points see of the others.
    std::vector<HullTriangle> Surface() const {
        std::vector<HullTriangle> surface;
        for (const Tetrahedron& t : tetrahedra) {
            if (t.corners[0] >= firstEnclosing && t.corners[1] < firstEnclosing) {
                surface.push_back({t.corners[1], t.corners[2], t.corners[3]});
            }
        }
        return surface;
    }

private:
    void Insert(uint32_t point) {
        cavityFaces.clear();
        std::erase_if(tetrahedra, [&](const Tetrahedron& t) { return TakeIntoCavity(t, points[point]); });
        for (const HullTriangle& face : cavityFaces) {
            AddTetrahedron(face, point);
        }
    }

    bool TakeIntoCavity(const Tetrahedron& t, const Point& p) {
        if (!t.SphereHolds(p)) {
            return false;
        }
        const auto [a, b, c, d] = t.corners;
        for (const HullTriangle& face : {HullTriangle{b, c, d}, {a, c, d}, {a, b, d}, {a, b, c}}) {
            // A face of two tetrahedra lies inside the cavity.
            const auto twin = std::find(cavityFaces.begin(), cavityFaces.end(), face);
            if (twin != cavityFaces.end()) {
                cavityFaces.erase(twin);
            } else {
                cavityFaces.push_back(face);
            }
        }
        return true;
    }

    void AddTetrahedron(const HullTriangle& face, uint32_t apex) {
        const Point& p = points[apex];
        const Point a = points[face[0]] - p;
        const Point b = points[face[1]] - p;
        const Point c = points[face[2]] - p;
        const Point toCentre =
            (Cross(b, c) * Dot(a, a) + Cross(c, a) * Dot(b, b) + Cross(a, b) * Dot(c, c)) * (0.5 / Dot(a, Cross(b, c)));
        tetrahedra.push_back({{face[0], face[1], face[2], apex}, p + toCentre, Dot(toCentre, toCentre)});
    }

    std::vector<Point> points;  // the input, then the four that enclose it
    uint32_t firstEnclosing;
    std::vector<Tetrahedron> tetrahedra;
    std::vector<HullTriangle> cavityFaces;
};

struct Patch {
    CVector3 corners[3];
    CVector3 centroid;
    float area;
};

std::vector<Patch> SurfaceOf(std::span<const CVector3> points) {
    std::vector<Patch> surface;
    for (const auto& [i, j, k] : ConvexHull3D(points)) {
        const CVector3 p = points[i], q = points[j], r = points[k];
        surface.push_back(
            {{p, q, r}, (p + q + r) * 0.33333334f, std::sqrt(Cross(p - r, p - q).LengthSquared()) * 0.5f});
    }
    return surface;
}

// The second moments of the surface about its mean.
CMatrix3 SpreadOf(const std::vector<Patch>& surface, const CVector3& mean) {
    CMatrix3 spread(0, 0, 0, 0, 0, 0, 0, 0, 0);
    const auto add = [&spread](const CVector3& d, float weight) {
        const float v[3] = {d.x, d.y, d.z};
        for (int row = 0; row < 3; ++row) {
            for (int column = 0; column < 3; ++column) {
                spread.m[row][column] += weight * v[row] * v[column];
            }
        }
    };
    for (const Patch& patch : surface) {
        for (const CVector3& corner : patch.corners) {
            add(corner - mean, patch.area / 12);
        }
        add(patch.centroid - mean, patch.area * 9 / 12);
    }
    return spread;
}

bool IsSame(const Plane& a, const Plane& b) {
    constexpr float kSame = 0.001f;
    return (a.normal - b.normal).LengthSquared() < kSame && std::fabs(a.distance - b.distance) < kSame;
}

}  // namespace

std::vector<HullTriangle> ConvexHull3D(std::span<const CVector3> points) {
    return Tetrahedralisation(points).Surface();
}

OrientedBox FitOrientedBox(std::span<const CVector3> points) {
    const std::vector<Patch> surface = SurfaceOf(points);
    float area = 0.0f;
    CVector3 sum;
    for (const Patch& patch : surface) {
        area += patch.area;
        sum = sum + patch.centroid * patch.area;
    }
    if (!(area > 0.0f)) {
        return points.empty() ? OrientedBox() : OrientedBox::Of(ComputeBoundingBox(points));
    }

    OrientedBox box;
    const Eigenvectors principal = SymmetricEigenvectors(SpreadOf(surface, sum / area));
    for (int i = 0; i < 3; ++i) {
        const CVector3 axis = principal.vectors[i].Normalized();
        float low = FLT_MAX;
        float high = -FLT_MAX;
        for (const CVector3& p : points) {
            low = std::min(low, Dot(p, axis));
            high = std::max(high, Dot(p, axis));
        }
        box.axes[i] = axis;
        box.halfExtents[i] = (high - low) * 0.5f;
        box.centre = box.centre + axis * ((low + high) * 0.5f);
    }
    const auto& half = box.halfExtents;
    box.radius = std::sqrt(half[0] * half[0] + half[1] * half[1] + half[2] * half[2]);
    return box;
}

// Turns one pair of axes after the other until only the diagonal is left.
Eigenvectors SymmetricEigenvectors(const CMatrix3& matrix) {
    // What rounding leaves counts as nothing: a square has no principal axes, and noise must not choose them.
    constexpr float kNegligible = 1e-5f;
    constexpr int kMaxSweeps = 50;

    const auto& m = matrix.m;
    Eigenvectors result = {{m[0][0], m[1][1], m[2][2]}, {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    float beside[3] = {m[1][2], m[0][2], m[0][1]};  // the element of the two axes other than i
    for (int sweep = 0; sweep < kMaxSweeps; ++sweep) {
        bool isDiagonal = true;
        for (const auto& [p, q, other] : {std::array{0, 1, 2}, {0, 2, 1}, {1, 2, 0}}) {
            float& atP = result.values[p];
            float& atQ = result.values[q];
            const float element = beside[other];
            if (!(std::fabs(element) > kNegligible * (std::fabs(atP) + std::fabs(atQ)))) {
                continue;
            }
            isDiagonal = false;
            const float theta = 0.5f * (atQ - atP) / element;
            const float t = std::copysign(1.0f / (std::fabs(theta) + std::sqrt(theta * theta + 1.0f)), theta);
            const float c = 1.0f / std::sqrt(t * t + 1.0f);
            const float s = t * c;
            const auto turn = [c, s](auto& a, auto& b) {
                const auto old = a;
                a = a * c - b * s;
                b = old * s + b * c;
            };
            atP -= t * element;
            atQ += t * element;
            beside[other] = 0.0f;
            turn(beside[q], beside[p]);
            turn(result.vectors[p], result.vectors[q]);
        }
        if (isDiagonal) {
            break;
        }
    }
    return result;
}

void CConvexVolume::Build(std::span<const CVector3> points) {
    constexpr float kNoArea = 0.000001f;
    Planes.clear();
    CVector3 sum;
    for (const CVector3& p : points) {
        sum = sum + p;
    }
    const CVector3 centroid = sum / static_cast<float>(points.size());
    for (const auto& [i, j, k] : ConvexHull3D(points)) {
        const CVector3& corner = points[i];
        const CVector3 n = Cross(points[j] - corner, points[k] - corner);
        if (!(n.LengthSquared() > kNoArea * kNoArea)) {
            continue;
        }
        const CVector3 normal = Dot(centroid - corner, n) < 0.0f ? -n.Normalized() : n.Normalized();
        // Three points in one line, or nearly so, give a normal that is mostly rounding. Where the plane holds all
        // points, it cannot cut through the volume.
        Plane plane{normal, Dot(normal, corner)};
        for (const CVector3& p : points) {
            plane.distance = std::min(plane.distance, Dot(normal, p));
        }
        if (std::none_of(Planes.begin(), Planes.end(), [&plane](const Plane& other) { return IsSame(plane, other); })) {
            Planes.push_back(plane);
        }
    }
}

bool PointInPlaneSet(const CVector3& point, std::span<const Plane> planes) {
    return std::none_of(planes.begin(), planes.end(),
                        [&point](const Plane& plane) { return plane.SignedDistance(point) < 0.0f; });
}
