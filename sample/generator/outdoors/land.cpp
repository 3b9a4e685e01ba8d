#include "sample/generator/outdoors/land.h"

#include <memory>

#include "sample/generator/building/materials.h"
#include "sample/generator/paint/canvas.h"
#include "sample/generator/paint/noise.h"

namespace scenery {
namespace {

constexpr int kEvenMetres = 50;  // the grid has one line a metre this far out, and ever fewer beyond
constexpr int kOuterLines = 22;
constexpr int kLines = kEvenMetres + kOuterLines;

float GridLine(int number) {
    const float metres = static_cast<float>(number - kLines);
    const float beyond = std::max(0.0f, std::abs(metres) - kEvenMetres);
    return metres + std::copysign(0.5f * beyond * beyond, metres);
}

CVector3 GrassColour(Point2 p) {
    const float dry = Smooth(0.35f, 0.7f, Fractal(p.x * 0.35f, p.y * 0.35f, 2));
    return Lerp(CVector3(0.085f, 0.135f, 0.040f), CVector3(0.20f, 0.18f, 0.065f), dry);
}

// The paths are looked up in a map, which is drawn once.
Material Ground(const Land& land) {
    constexpr float kDots = 6;  // for each metre
    constexpr int kSide = static_cast<int>(2 * kEvenMetres * kDots);
    const auto map = std::make_shared<CField>(MakeField(kSide, kSide, [&](float x, float y) {
        return land.Bareness({x / kDots - kEvenMetres, y / kDots - kEvenMetres});
    }));
    const auto pattern = [map, wet = land.waterLevel, height = land.height](const Spot& spot, const CVector3&) {
        const Point2 p = spot.place;
        const float grain = Fractal(p.x * 7, p.y * 7, 2);
        const float bare =
            Smooth(0.3f, 0.7f, map->Between((p.x + kEvenMetres) * kDots, (p.y + kEvenMetres) * kDots) + grain - 0.5f);
        const CVector3 grass = GrassColour(p) * (0.45f + 0.9f * grain);
        if (bare <= 0) {
            return grass;
        }
        const float grit =
            0.55f + 0.4f * grain + 0.3f * Noise(p.x * 1.3f, p.y * 1.3f) + 0.3f * Noise(p.x * 23, p.y * 23);
        const float damp = Lerp(0.4f, 1.0f, Smooth(0.0f, 0.14f, height(p) - wet));
        return Lerp(grass, CVector3(0.27f, 0.205f, 0.14f) * (grit * damp), bare);
    };
    return {{0.14f, 0.15f, 0.06f}, pattern};
}

}  // namespace

float Land::Bareness(Point2 p) const {
    float bare = Smooth(0.3f, 0.17f, height(p) - waterLevel);
    for (const Path& path : paths) {
        for (size_t i = 1; i < path.line.size(); ++i) {
            bare =
                std::max(bare, Smooth(0.45f, -0.35f, LineDistance(p, path.line[i - 1], path.line[i]) - path.width / 2));
        }
    }
    return bare * (0.6f + 0.7f * Noise(p.x * 1.4f, p.y * 1.4f));
}

void LayLand(const CBuilder& at, const Land& land) {
    const auto knot = [&](int column, int row) {
        const Point2 p{GridLine(column), GridLine(row)};
        return CBuilder::Knot{land.On(p), p};
    };
    at.Sheet(2 * kLines, 2 * kLines, knot, Ground(land));
    for (int row = kOuterLines; row < kLines + kEvenMetres; ++row) {
        for (int column = kOuterLines; column < kLines + kEvenMetres; ++column) {
            at.WalkOn({knot(column, row).point, knot(column + 1, row).point, knot(column + 1, row + 1).point});
            at.WalkOn({knot(column, row).point, knot(column + 1, row + 1).point, knot(column, row + 1).point});
        }
    }
    const auto water = [&](int column, int row) {
        constexpr float kReach[] = {-2000, -200, -30, 30, 200, 2000};  // small where it must be exact
        return CBuilder::Knot{{kReach[column], land.waterLevel, kReach[row]}, {}};
    };
    at.Sheet(5, 5, water, kWater);
}

void SowGrass(const CBuilder& at, const Land& land, const Patch& patch, float bladesPerSquareMetre) {
    const Point2 size = patch.high - patch.low;
    std::vector<Corners> green, dry, flowers;
    for (uint32_t i = 0; static_cast<float>(i) < size.x * size.y * bladesPerSquareMetre; ++i) {
        const Point2 p = patch.low + Point2{size.x * Random(i, 1), size.y * Random(i, 2)};
        const float tuft = Noise(p.x * 1.3f + 40, p.y * 1.3f);
        if (Random(i, 3) > 2 * tuft - 0.1f || land.Bareness(p) > 0.55f * Random(i, 4)) {
            continue;
        }
        const CVector3 foot = land.On(p);
        const Point2 side = Rotated({0.013f, 0}, 2 * kPi * Random(i, 5));
        const float tall = 0.06f + 0.26f * tuft * Random(i, 6);
        const CVector3 tip = foot + CVector3(Random(i, 7) - 0.4f, 1, Random(i, 8) - 0.5f) * tall;
        const CVector3 across(side.x, 0, side.y);
        (GrassColour(p).x > 0.07f + 0.16f * Random(i, 9) ? dry : green).push_back({foot - across, foot + across, tip});
        if (Random(i, 10) < 0.06f && Noise(p.x * 0.6f, p.y * 0.6f + 9) > 0.62f) {
            flowers.push_back({tip - across * 2, tip + across * 2, tip + CVector3(0, 0.035f, 0.025f)});
        }
    }
    at.Trimming().Shreds(green, kLeaves.Dyed({0.085f, 0.14f, 0.045f}));
    at.Trimming().Shreds(dry, kLeaves.Dyed({0.21f, 0.19f, 0.075f}));
    at.Trimming().Shreds(flowers, kLeaves.Dyed({0.75f, 0.65f, 0.55f}));
}

}  // namespace scenery
