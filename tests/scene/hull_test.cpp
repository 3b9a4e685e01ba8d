#include "scene/hull.h"

#include <algorithm>
#include <map>
#include <random>

#include "support/near.h"

namespace {

std::vector<CVector3> BoxCorners(const CVector3& half, const CQuaternion& turn = {}, const CVector3& centre = {}) {
    std::vector<CVector3> corners;
    for (int i = 0; i < 8; ++i) {
        const CVector3 corner((i & 1) != 0 ? half.x : -half.x, (i & 2) != 0 ? half.y : -half.y,
                              (i & 4) != 0 ? half.z : -half.z);
        corners.push_back(centre + turn.Rotate(corner));
    }
    return corners;
}

double AreaOf(const std::vector<CVector3>& points) {
    double area = 0;
    for (const auto& [i, j, k] : ConvexHull3D(points)) {
        area += std::sqrt(Cross(points[j] - points[i], points[k] - points[i]).LengthSquared()) / 2;
    }
    return area;
}

}  // namespace

TEST(ConvexHull, OfBoxHasTwoTrianglesForEachSide) {
    std::vector<CVector3> points = BoxCorners({1, 2, 3});
    EXPECT_EQ(ConvexHull3D(points).size(), 12u);
    EXPECT_NEAR(AreaOf(points), 88, 1e-3);
    const std::vector<HullTriangle> hull = ConvexHull3D(points);
    EXPECT_EQ(ConvexHull3D(points), hull) << "the same each time";

    points.push_back({0.5f, 0.5f, 0.5f});
    for (const HullTriangle& triangle : ConvexHull3D(points)) {
        EXPECT_EQ(std::count(triangle.begin(), triangle.end(), 8u), 0) << "a point inside has no triangle";
    }
}

TEST(ConvexHull, HoldsAllPointsAndIsClosed) {
    std::mt19937 random(3);
    std::normal_distribution<float> place;
    for (int round = 0; round < 20; ++round) {
        std::vector<CVector3> points;
        const CVector3 stretch(1, round % 2 == 0 ? 1 : 0.05f, round % 3 == 0 ? 1 : 4);
        for (int i = 0; i < 5 + 10 * round; ++i) {
            points.push_back({stretch.x * place(random), stretch.y * place(random), stretch.z * place(random)});
        }
        std::map<std::pair<uint32_t, uint32_t>, int> edges;
        for (const auto& [i, j, k] : ConvexHull3D(points)) {
            for (const auto& [a, b] : {std::pair{i, j}, {j, k}, {k, i}}) {
                ++edges[std::minmax(a, b)];
            }
            const CVector3 normal = Cross(points[j] - points[i], points[k] - points[i]).Normalized();
            float low = 0, high = 0;
            for (const CVector3& p : points) {
                low = std::min(low, Dot(p - points[i], normal));
                high = std::max(high, Dot(p - points[i], normal));
            }
            EXPECT_LT(std::min(-low, high), 0.01f) << "points on both sides of a triangle, round " << round;
        }
        EXPECT_GE(edges.size(), 6u);
        for (const auto& [edge, uses] : edges) {
            EXPECT_EQ(uses, 2) << "round " << round;
        }
    }
}

TEST(ConvexVolume, KnowsWhatIsInside) {
    CConvexVolume volume;
    const CVector3 centre(20, -3, 7);
    const CQuaternion turn({1, 2, 3}, 0.8f);
    volume.Build(BoxCorners({0.5f, 0.5f, 0.5f}, turn, centre));
    EXPECT_EQ(volume.Planes.size(), 6u);
    EXPECT_TRUE(PointInPlaneSet(centre, volume.Planes));
    for (const CVector3& side : {CVector3(1, 0, 0), {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}) {
        EXPECT_TRUE(PointInPlaneSet(centre + turn.Rotate(side * 0.49f), volume.Planes));
        EXPECT_FALSE(PointInPlaneSet(centre + turn.Rotate(side * 0.51f), volume.Planes));
    }
    volume.Build({});
    EXPECT_TRUE(PointInPlaneSet({1000, 0, 0}, volume.Planes)) << "without planes";
}

// A lane of 12 by 2 metres that climbs, its long sides in three pieces, as it is and with its corners in millimetres.
TEST(ConvexVolume, HasNoHolesWherePointsLieInOneLine) {
    const CQuaternion turn({0, 1, 0}, 1.134f);
    const auto onLane = [&turn](float along, float across, float height) {
        return turn.Rotate({across, height + 0.2f * along, along});
    };
    for (const float grid : {0.0f, 0.001f}) {
        std::vector<CVector3> corners;
        for (const float along : {0, 4, 8, 12}) {
            for (const float across : {-1, 1}) {
                for (const float height : {0, 3}) {
                    CVector3 corner = onLane(along, across, height);
                    for (float* value : {&corner.x, &corner.y, &corner.z}) {
                        *value = grid > 0 ? std::round(*value / grid) * grid : *value;
                    }
                    corners.push_back(corner);
                }
            }
        }
        CConvexVolume volume;
        volume.Build(corners);
        for (float along = -0.75f; along < 13; along += 0.5f) {
            for (const float across : {-1.1f, -0.9f, 0.0f, 0.9f, 1.1f}) {
                const bool inside = along > 0 && along < 12 && std::fabs(across) < 1;
                EXPECT_EQ(PointInPlaneSet(onLane(along, across, 1), volume.Planes), inside)
                    << along << ' ' << across << ", grid " << grid;
            }
        }
    }
}

TEST(FitOrientedBox, FindsTurnedBox) {
    const CQuaternion turn({3, -1, 2}, 1.1f);
    const CVector3 half(0.4f, 1.5f, 0.9f);
    const OrientedBox box = FitOrientedBox(BoxCorners(half, turn, {50, 0, -20}));
    EXPECT_TRUE(IsNear(box.centre, {50, 0, -20}, 1e-3f));
    EXPECT_NEAR(box.radius, std::sqrt(half.LengthSquared()), 1e-3);
    for (const auto& [side, extent] :
         {std::pair{CVector3(1, 0, 0), half.x}, {{0, 1, 0}, half.y}, {{0, 0, 1}, half.z}}) {
        int found = 0;
        for (int i = 0; i < 3; ++i) {
            if (std::fabs(Dot(turn.Rotate(side), box.axes[i])) > 0.9999f) {
                EXPECT_NEAR(box.halfExtents[i], extent, 1e-3);
                ++found;
            }
        }
        EXPECT_EQ(found, 1) << extent;
    }
}

TEST(FitOrientedBox, OfPointsWithoutBody) {
    const struct {
        const char* what;
        std::vector<CVector3> points;
        CVector3 centre;
        CVector3 half;
    } cases[] = {
        {"nothing", {}, {}, {}},
        {"one point", {{1, 2, 3}}, {1, 2, 3}, {}},
        {"one point, often", std::vector<CVector3>(9, {1, 2, 3}), {1, 2, 3}, {}},
        {"two points", {{0, 0, 0}, {2, 4, 0}}, {1, 2, 0}, {1, 2, 0}},
        {"a line", {{0, 0, 0}, {1, 0, 0}, {5, 0, 0}, {2, 0, 0}, {6, 0, 0}}, {3, 0, 0}, {3, 0, 0}},
        {"a footprint", {{-1, 5, 1}, {1, 5, 1}, {1, 5, -1}, {-1, 5, -1}}, {0, 5, 0}, {1, 0, 1}},
        {"a flat shape", {{0, 0, 0}, {4, 0, 0}, {4, 2, 0}, {0, 2, 0}, {1, 1, 0}}, {2, 1, 0}, {2, 1, 0}},
    };
    for (const auto& c : cases) {
        const OrientedBox box = FitOrientedBox(c.points);
        EXPECT_TRUE(IsNear(box.centre, c.centre)) << c.what;
        EXPECT_TRUE(IsNear({box.halfExtents[0], box.halfExtents[1], box.halfExtents[2]}, c.half)) << c.what;
        CConvexVolume volume;
        volume.Build(c.points);
        EXPECT_LE(volume.Planes.size(), 2u) << c.what;
    }
}

TEST(SymmetricEigenvectors, DiagonaliseTheMatrix) {
    const CMatrix3 m(4, 1, -2, 1, 3, 0.5f, -2, 0.5f, 6);
    const Eigenvectors result = SymmetricEigenvectors(m);
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(IsNear(m * result.vectors[i], result.vectors[i] * result.values[i], 1e-4f));
        EXPECT_NEAR(result.vectors[i].LengthSquared(), 1, 1e-5);
        EXPECT_NEAR(Dot(result.vectors[i], result.vectors[(i + 1) % 3]), 0, 1e-5);
    }
}
