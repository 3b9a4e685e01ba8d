#include "sample/generator/cast/workshop/model.h"

#include <cmath>

#include "sample/generator/paint/shapes.h"

namespace {

// Normals run smoothly over a patch, also across its seam and through its poles.
void SmoothNormals(Patch& patch) {
    std::vector<CVector3> sums(patch.knots.size());
    for (int row = 0; row + 1 < patch.Rows(); ++row) {
        for (int column = 0; column + 1 < patch.columns; ++column) {
            const CVector3 normal = Cross(patch.At(column + 1, row).at - patch.At(column, row + 1).at,
                                          patch.At(column + 1, row + 1).at - patch.At(column, row).at);
            for (const int corner : {0, 1, patch.columns, patch.columns + 1}) {
                CVector3& sum = sums[static_cast<size_t>(row * patch.columns + column + corner)];
                sum = sum + normal;
            }
        }
    }
    for (Knot& knot : patch.knots) {
        CVector3 sum(0, 0, 1e-12f);
        for (size_t other = 0; other < sums.size(); ++other) {
            if ((patch.knots[other].at - knot.at).LengthSquared() < 1e-10f) {
                sum = sum + sums[other];
            }
        }
        knot.normal = sum.Normalized();
    }
}

// The last side ends exactly where the first begins.
float AngleOf(int side, int sides) {
    return static_cast<float>(side % sides) / static_cast<float>(sides) * 2 * kPi;
}

}  // namespace

CModel& CModel::On(int newJoint) {
    joint = newJoint;
    return *this;
}

Patch& CModel::Add(Patch patch) {
    SmoothNormals(patch);
    return patches.emplace_back(std::move(patch));
}

Patch& CModel::AddSurface(int columns, int rows, const std::function<CVector3(float, float)>& surface, Paint paint) {
    Patch patch{columns + 1, {}, std::move(paint)};
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= columns; ++column) {
            const float u = static_cast<float>(column) / static_cast<float>(columns);
            patch.knots.push_back({surface(u, static_cast<float>(row) / static_cast<float>(rows)), joint, {}});
        }
    }
    return Add(std::move(patch));
}

Patch& CModel::AddRings(std::vector<Ring> rings, std::vector<Axes> axes, Paint paint, int sides) {
    if (rings.front().width > 0) {
        rings.insert(rings.begin(), {rings.front().centre, 0, 0, rings.front().joint});
        axes.insert(axes.begin(), Axes{});
    }
    if (rings.back().width > 0) {
        rings.push_back({rings.back().centre, 0});
        axes.emplace_back();
    }
    Patch patch{sides + 1, {}, std::move(paint)};
    int ringJoint = joint;
    for (size_t i = 0; i < rings.size(); ++i) {
        const Ring& ring = rings[i];
        ringJoint = ring.joint < 0 ? ringJoint : ring.joint;
        const float depth = ring.depth > 0 ? ring.depth : ring.width;
        for (int side = 0; side <= sides; ++side) {
            const float angle = AngleOf(side, sides);
            const CVector3 out =
                axes[i].across * (std::sin(angle) * ring.width) + axes[i].behind * (std::cos(angle) * depth);
            patch.knots.push_back({ring.centre + out, ringJoint, {}});
        }
    }
    return Add(std::move(patch));
}

Patch& CModel::AddStack(const std::vector<Ring>& rings, Paint paint, int sides) {
    return AddRings(rings, std::vector(rings.size(), Axes{{1, 0, 0}, {0, 1, 0}}), std::move(paint), sides);
}

Patch& CModel::AddTube(const std::vector<Ring>& rings, Paint paint, int sides) {
    std::vector<Axes> axes;
    const bool runsAlongX = std::abs((rings[1].centre - rings[0].centre).Normalized().x) > 0.8f;
    CVector3 across = runsAlongX ? CVector3(0, 1, 0) : CVector3(1, 0, 0);
    for (size_t i = 0; i < rings.size(); ++i) {
        const CVector3 along =
            (rings[std::min(i + 1, rings.size() - 1)].centre - rings[i > 0 ? i - 1 : 0].centre).Normalized();
        across = (across - along * Dot(across, along)).Normalized();
        axes.push_back({across, Cross(across, along)});
    }
    return AddRings(rings, std::move(axes), std::move(paint), sides);
}

Patch& CModel::AddBall(const CVector3& centre, const CVector3& radii, Paint paint, int sides) {
    const int rows = sides * 2 / 3;
    std::vector<Ring> rings;
    for (int row = 0; row <= rows; ++row) {
        const float angle = static_cast<float>(row) / static_cast<float>(rows) * kPi;
        const float size = row == rows ? 0.0f : std::sin(angle);
        rings.push_back({centre + CVector3(0, 0, std::cos(angle) * radii.z), size * radii.x, size * radii.y});
    }
    return AddStack(rings, std::move(paint), sides);
}

Patch& CModel::AddLoop(const CVector3& centre, float radius, float thickness, Paint paint) {
    const auto surface = [&](float u, float v) {
        const CVector3 out(std::cos(v * 2 * kPi), 0, -std::sin(v * 2 * kPi));
        const CVector3 round = out * std::sin(u * 2 * kPi) + CVector3(0, std::cos(u * 2 * kPi), 0);
        return centre + out * radius + round * thickness;
    };
    return AddSurface(4, 10, surface, std::move(paint));
}

void CModel::AddBlock(const Block& block, const Paint& paint) {
    const CVector3 middle = Lerp(block.low, block.high, 0.5f);
    const CVector3 size = block.high - block.low;
    constexpr struct {
        CVector3 right, down;
    } kSides[] = {{{1, 0, 0}, {0, 0, -1}},  {{-1, 0, 0}, {0, 0, -1}}, {{0, 1, 0}, {0, 0, -1}},
                  {{0, -1, 0}, {0, 0, -1}}, {{1, 0, 0}, {0, 1, 0}},   {{1, 0, 0}, {0, -1, 0}}};
    for (const auto& [right, down] : kSides) {
        const auto side = [&](float u, float v) {
            return middle + Times(Cross(right, down) * 0.5f + right * (u - 0.5f) + down * (v - 0.5f), size);
        };
        AddSurface(1, 1, side, paint);
    }
}

CModel PlainThing() {
    CModel model(CModel::Kind::Rigid, {RootJoint(), {"body", kRoot, {}}});
    model.On(kBody);
    return model;
}
