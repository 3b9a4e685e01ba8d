// Wennet's thoughts: a cloud in the night, as a picture book would draw them. What each box is for stands in the decor
// scripts.
#include "sample/generator/building/builder.h"
#include "sample/generator/building/materials.h"
#include "sample/generator/building/module_files.h"
#include "sample/generator/install/job.h"
#include "sample/generator/paint/noise.h"

using namespace scenery;

namespace {

constexpr CVector3 kEye{0, 2.5f, -5.6f};
constexpr Point2 kFloor{2.9f, 1.7f};  // the radii of what can be walked on
constexpr CVector3 kPerch{0, 1.75f, 2.9f};
constexpr CVector3 kMask{-2.1f, 0, 0.4f};
constexpr CVector3 kLantern{2.1f, 0, 0.4f};
const Material kCloud{{0.72f, 0.72f, 0.80f}};

// From the middle of an oval to its edge; the turn is 0 to 1, counter-clockwise.
Point2 OnOval(Point2 radii, float turn) {
    return {radii.x * std::cos(2 * kPi * turn), radii.y * std::sin(2 * kPi * turn)};
}

// The distance from a question mark that stands on the origin and is 1 high.
float QuestionMark(Point2 p) {
    constexpr Point2 kBow{0, 0.76f};
    const bool isInGap = p.x < 0 && p.y < kBow.y;
    const float bow = isInGap ? Length(p - kBow + Point2{0.24f, 0}) : std::abs(CircleDistance(p, kBow, 0.24f));
    return std::min(
        {bow, LineDistance(p, {0, 0.52f}, {0, 0.3f}), std::max(0.0f, CircleDistance(p, {0, 0.04f}, 0.02f))});
}

// Stars and a slow whirl, with a question over the mask and one over the lantern.
CVector3 Night(const Spot& spot, const CVector3& colour) {
    const CVector3 way = (spot.point - kEye).Normalized();
    const Point2 p{std::atan2(way.x, way.z), std::asin(way.y)};
    const float far = Length(p);
    const float whirl = std::sin(3 * std::atan2(p.y, p.x) + 14 * far + 4 * Fractal(way * 4, 3));
    CVector3 light = colour * (0.25f + Smooth(1.0f, 0, far) * (1.5f + 0.6f * whirl * Smooth(0, 0.2f, far)));

    const Point2 cell = p * 22;
    const Point2 star{0.2f + 0.6f * CellNoise(cell.x, cell.y, 1), 0.2f + 0.6f * CellNoise(cell.x, cell.y, 2)};
    const float twinkle = Smooth(0.13f, 0.02f, Length(Point2{Fraction(cell.x), Fraction(cell.y)} - star));
    light = light + CVector3(0.8f, 0.85f, 1) * (twinkle * Smooth(0.6f, 1, CellNoise(cell.x, cell.y, 3)));

    for (const float side : {-1.0f, 1.0f}) {
        const float mark = QuestionMark(Rotated(p - Point2{0.36f * side, -0.05f}, 0.2f * side) * 5.5f);
        const CVector3 hue = side < 0 ? CVector3(1, 0.16f, 0.12f) : kCandlelight;
        light = light + hue * (0.9f * Smooth(0.07f, 0.03f, mark) + 0.12f * Smooth(0.3f, 0, mark));
    }
    return light;
}

void Puff(const CBuilder& at, const CVector3& middle, float radius) {
    at.Lump(middle, CVector3(1, 0.85f, 1) * radius, 0, kCloud, 14);
}

// Level on top, with puffs about that large all round. Nobody steps off it.
void Cloud(Place& place, const CVector3& middle, Point2 radii, int puffs, float size) {
    const CBuilder at = CBuilder(place).At(middle);
    at.Lump({0, -0.02f, 0}, {radii.x + 1.3f * size, 0.02f, radii.y + 1.3f * size}, 0, kCloud, 14);
    Barrier edge{{}, middle.y};
    for (int i = 0; i < puffs; ++i) {
        const auto round = [&](int puff, float beyond) {
            const Point2 p =
                OnOval(radii + Point2{beyond, beyond}, static_cast<float>(puff) / static_cast<float>(puffs));
            return CVector3(p.x, 0, p.y);
        };
        const float radius = size * (0.75f + 0.7f * at.Chance(0));
        Puff(at, round(i, size) - CVector3(0, 0.85f * radius - 0.35f * size, 0), radius);
        at.WalkOn({CVector3(), round(i, size), round(i + 1, size)});
        edge.line.push_back({middle.x + round(i, 0).x, middle.z + round(i, 0).z});
    }
    place.barriers.push_back(edge);
}

}  // namespace

void RunJob(const CInstallation& installation) {
    Place thoughts{.name = "THOUGHTS"};
    const CBuilder at(thoughts);
    at.Lump(kEye, {13, 13, 13}, 0, {{0.022f, 0.02f, 0.085f}, Night, Finish::Glowing}, 16);
    Cloud(thoughts, {}, kFloor, 26, 0.5f);
    Cloud(thoughts, kPerch, {0.5f, 0.4f}, 9, 0.26f);
    // The bubbles that lead down to whoever is thinking.
    Puff(at, {-3.1f, -0.45f, -2.1f}, 0.24f);
    Puff(at, {-3.15f, -0.6f, -2.55f}, 0.13f);

    at.Light({{0.5f, 5, -3.5f}, CVector3(0.62f, 0.70f, 1) * 15, 22, 1.2f}, 2);
    at.Light({kMask + CVector3(0, 1.1f, -0.7f), {2.2f, 0.2f, 0.12f}, 3.5f, 0.3f}, 3);
    at.Light({kLantern + CVector3(0, 1.1f, -0.4f), kCandlelight * 2.2f, 3.5f, 0.3f}, 4);
    thoughts.scenery.fill = {0.10f, 0.09f, 0.22f};
    thoughts.ambient = {0.44f, 0.44f, 0.56f};

    thoughts.cameras = {{1, kEye, {0, 1, 0}}};
    thoughts.zones = {{1, {{-4, -3}, {4, 4}}}};
    thoughts.boxes = {{1, kMask, 160}, {2, kLantern, 200}, {3, kPerch, kSouth}, {4, {0, 0, -0.6f}, kNorth}};
    thoughts.waypoints = {{1, {-1, 0, 0}, {2}}, {2, {1, 0, 0}}};
    InstallPlace(installation, thoughts);
}
