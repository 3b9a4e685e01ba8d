#include "sample/generator/outdoors/houses.h"

#include "sample/generator/building/furniture.h"
#include "sample/generator/outdoors/plants.h"
#include "sample/generator/paint/noise.h"

namespace scenery {
namespace {

constexpr float kFooting = -2;  // walls go on into the ground, which may fall away

// The origin is the middle of its sill.
void CottageWindow(const CBuilder& at, const CVector3& shutters) {
    at.Trimming().Box({-0.3f, 0, 0}, {0.3f, 0.72f, 0.015f}, kLitPane);
    Casing(at.At({0, -1, 0.02f}), {0, 0.6f, 1, 1.72f}, 0);
    at.Beam({0, 0, 0.02f}, {0, 0.72f, 0.02f}, 0.05f, kDarkOak);
    at.Beam({-0.3f, 0.38f, 0.02f}, {0.3f, 0.38f, 0.02f}, 0.05f, kDarkOak);
    for (const float left : {-0.72f, 0.44f}) {
        at.Box({left, 0, 0.02f}, {left + 0.28f, 0.72f, 0.06f}, kBoards.Dyed(shutters));
    }
}

// Behind a doorway: the inner walls and a lamp that throws its light out over the threshold.
void Passage(const CBuilder& at, float depth) {
    at.Box({-1.2f, -0.2f, -depth}, {1.2f, 0.02f, 0.25f}, kFlags);
    at.Box({-1.2f, 0, -depth - 0.1f}, {1.2f, 2.4f, -depth}, kPlaster);
    at.Box({-1.2f, 2.3f, -depth}, {1.2f, 2.4f, -0.1f}, kBoards);
    for (const float x : {-1.3f, 1.2f}) {
        at.Box({x, 0, -depth}, {x + 0.1f, 2.4f, -0.1f}, kPlaster);
    }
    at.Light({{0, 1.8f, 0.7f - depth}, kFirelight * 3.4f, 9, 0.2f});
}

void LanternOnArm(const CBuilder& at, float strength, int lamp) {
    at.Beam({0, 0.38f, 0}, {0, 0.38f, 0.75f}, 0.04f, kIron);
    Lantern(at.At({0, 0, 0.68f}), strength, lamp);
}

std::vector<Point2> ArchOutline(float width, float height) {
    std::vector<Point2> outline{{-width / 2, 0}, {width / 2, 0}};
    for (int step = 0; step <= 10; ++step) {
        outline.push_back(Point2{0, height - width / 2} + Rotated({width / 2, 0}, kPi * static_cast<float>(step) / 10));
    }
    return outline;
}

void RoseWindow(const CBuilder& at) {
    const CBuilder flat = at.Tilted(-90);
    flat.Trimming().Lathe({}, {{0.58f, 0.02f}, {0, 0.02f}}, kStainedGlass);
    for (const float radius : {0.2f, 0.58f}) {
        flat.Lathe({}, {{radius * 1.22f, 0}, {radius * 1.2f, 0.08f}, {radius, 0.08f}, {radius, 0}}, kRock);
    }
    for (int i = 0; i < 8; ++i) {
        flat.At({}, 45 * static_cast<float>(i)).Beam({0, 0.03f, 0.22f}, {0, 0.03f, 0.6f}, 0.05f, kRock);
    }
}

void Tower(const CBuilder& at) {
    constexpr float kHalf = 1.6f, kTop = 7.4f, kTip = 11.4f;
    // The portal narrows in three steps to the door.
    for (const float step : {0.0f, 1.0f, 2.0f}) {
        const Opening arch{0, 2.3f - 0.36f * step, 0, 3.05f - 0.14f * step, true};
        at.Wall({-kHalf, kFooting, -0.3f * (step + 1)}, {kHalf, kTop, -0.3f * step}, kAshlar, {arch});
    }
    const CBuilder door = at.At({0, 0, -kPortal});
    door.Wall({-kHalf, kFooting, -0.2f}, {kHalf, kTop, 0}, kAshlar, {kDoorway});
    ArchedWindow(door.At({0, 2.2f, 0}), 1.1f, 0.56f, kStainedGlass);
    const CBuilder middle = at.At({0, 0, -kHalf});
    for (const float heading : {kNorth, kEast, kSouth, kWest}) {
        const CBuilder side = middle.At({}, heading);
        if (heading != kNorth) {
            side.Box({0.01f - kHalf, kFooting, kHalf - 0.25f}, {kHalf - 0.01f, kTop, kHalf}, kAshlar);
        }
        for (const float x : {-0.45f, 0.45f}) {
            ArchedWindow(side.At({x, 5.5f, kHalf}), 0.46f, 1.35f, kLitPane.Dyed(kLitPane.colour * 0.4f));
        }
        side.Box({-kHalf - 0.08f, 4.9f, kHalf}, {kHalf, 5.05f, kHalf + 0.08f}, kRock);
        const auto slope = [](int column, int row) {
            const float half = row == 0 ? kHalf + 0.15f : 0;
            const CVector3 p(column == 0 ? -half : half, row == 0 ? kTop + 0.2f : kTip, half);
            return CBuilder::Knot{p, {p.x, p.y}};
        };
        side.Sheet(1, 1, slope, kSlates);
    }
    middle.Box({-kHalf - 0.2f, kTop, -kHalf - 0.2f}, {kHalf + 0.2f, kTop + 0.22f, kHalf + 0.2f}, kAshlar);
    middle.Beam({0, kTip - 0.3f, 0}, {0, kTip + 1.1f, 0}, 0.11f, kIron);
    middle.Beam({-0.35f, kTip + 0.7f, 0}, {0.35f, kTip + 0.7f, 0}, 0.11f, kIron);
    RoseWindow(at.At({0, 3.85f, 0}));
    for (const float x : {-1.32f, 1.15f}) {
        at.Box({x, 0, 0}, {x + 0.17f, 1.95f, 0.06f}, kRock);
    }
}

}  // namespace

void ArchedWindow(const CBuilder& at, float width, float height, const Material& glass) {
    const std::vector<Point2> outline = ArchOutline(width, height);
    at.Trimming().Prism(outline, 0, 0.02f, glass);
    Point2 a = outline.back();
    for (const Point2& b : outline) {
        if (Length(b - a) > 0.02f) {
            at.Beam({a.x, a.y, 0.02f}, {b.x, b.y, 0.02f}, 0.1f, kRock);
        }
        a = b;
    }
}

void ThatchedRoof(const CBuilder& at, float halfWidth, float depth, float eaves, float ridge) {
    constexpr int kAcross = 20;
    constexpr float kThick = 0.3f;
    const int along = 4 + static_cast<int>(depth * 2);
    const float own = 90 * at.Chance(0);
    // The outermost rows and columns turn under, which shows how thick the straw lies.
    const auto knot = [&](int column, int row) {
        const float side = static_cast<float>(std::clamp(column, 1, kAcross - 1) - kAcross / 2) / (kAcross / 2 - 1);
        const float z = -depth * static_cast<float>(std::clamp(row, 1, along - 1) - 1) / static_cast<float>(along - 2);
        const bool isRim = column % kAcross == 0 || row % along == 0;
        const float y = Lerp(ridge, eaves, std::sqrt(side * side + 0.01f)) + 0.16f * Noise(z * 0.9f + own, side * 3);
        const CVector3 p(side * halfWidth * (isRim ? 0.96f : 1), y + (isRim ? -0.08f : kThick), z);
        return CBuilder::Knot{p, {z + (row % along == 0 ? 0.3f : 0), 1.4f * p.y}};
    };
    at.Sheet(kAcross, along, knot, kThatch);
}

void House(const CBuilder& at, const HouseShape& shape) {
    const float x = shape.halfWidth;
    const float ridge = shape.eaves + 0.95f * x;
    const CVector3 paints[] = {kWoad * 0.8f, kMadder * 0.7f, kMoss * 0.7f};
    const CVector3 paint = paints[static_cast<size_t>(at.Chance(0) * std::size(paints))];
    const Material& walls = shape.isOpen || at.Chance(1) < 0.65f ? kPlaster : kRubble;

    at.Solid().Wall({-x, kFooting, -0.3f}, {x, shape.eaves, 0}, walls, {kDoorway});
    at.Wall({-x - 0.03f, kFooting, -0.29f}, {x + 0.03f, 0.5f, 0.035f}, kRubble, {{0, 1.3f, 0, 0.5f}});
    Casing(at, kDoorway, 0.3f);
    if (shape.isOpen) {
        Passage(at, 2);
    } else {
        at.Box({-0.55f, 0, -0.2f}, {0.55f, 2.1f, -0.12f}, kBoards.Dyed(paint));
        at.Box({-0.7f, kFooting, -0.2f}, {0.7f, 0.05f, 0.4f}, kRock);
    }
    at.Box({-x, kFooting, -shape.depth}, {x, shape.eaves, 0.3f - shape.depth}, walls);
    at.Prism({{-x, shape.eaves}, {x, shape.eaves}, {0, ridge}}, -shape.depth, 0, walls);
    at.Beam({-x, shape.eaves, 0}, {x, shape.eaves, 0}, 0.16f, kDarkOak);
    at.Beam({0, shape.eaves, 0}, {0, ridge - 0.1f, 0}, 0.14f, kDarkOak);
    for (const float side : {-1.0f, 1.0f}) {
        at.Beam({side * x, 0.4f, 0}, {side * x, shape.eaves, 0}, 0.17f, kDarkOak);
        at.Beam({side * 0.55f * x, shape.eaves, 0}, {0, shape.eaves + 0.5f * x, 0}, 0.11f, kDarkOak);
        CottageWindow(at.At({side * (0.64f * x + 0.03f), 1, 0}), paint);
        const CBuilder flank = at.At({side * x, 0, -shape.depth / 2}, side * kEast);
        const float half = shape.depth / 2;
        flank.Box({0.29f - half, kFooting, -0.3f}, {half - 0.29f, shape.eaves, 0}, walls);
        flank.Box({-half, kFooting, 0}, {half, 0.5f, 0.03f}, kRubble);
        for (const float along : {-0.45f * half, 0.45f * half}) {
            CottageWindow(flank.At({along, 0.95f, 0}), paint);
        }
        flank.Light({{0, 1.2f, 1.1f}, kFirelight * 0.9f, 4.5f, 0.3f});
    }
    CottageWindow(at.At({0, 1, -shape.depth}, kSouth), paint);
    ThatchedRoof(at.At({0, 0, 0.45f}), x + 0.5f, shape.depth + 0.9f, shape.eaves - 0.35f, ridge + 0.15f);
    const CBuilder chimney = at.At({0.2f, ridge, -0.7f * shape.depth});
    chimney.Box({-0.35f, -0.8f, -0.35f}, {0.35f, 1.1f, 0.35f}, kRubble);
    chimney.Smoke({0, 1.1f, 0});
    LanternOnArm(at.At({0, 2.85f, 0}), 2.2f, shape.lamp);
}

void HallFront(const CBuilder& at, int doorLamp, int endLamp) {
    constexpr float kHalf = 1.45f, kEaves = 2.75f;
    constexpr float kRoofed = kHallPorch - 1;
    at.Floor({-kHalf, -0.5f, 0}, {kHalf, 0, kHallPorch}, kBoards);
    ThatchedRoof(at.At({0, 0, kRoofed}), kHalf + 0.35f, kRoofed, kEaves, kEaves + 1.3f);
    for (const float x : {-kHalf, kHalf}) {
        at.Beam({x, kEaves, 0}, {x, kEaves, kRoofed}, 0.15f, kDarkOak);
        at.Beam({x, 0.55f, 0}, {x, 0.55f, kRoofed}, 0.06f, kOak);
        for (const float z : {0.08f, kRoofed / 2, kRoofed}) {
            at.Beam({x, -0.4f, z}, {x, x < 0 || z != kRoofed / 2 ? kEaves : 0.6f, z}, 0.14f, kOak);
        }
        at.Block({{x - 0.07f, 0}, {x + 0.07f, kHallPorch}});
    }
    Lantern(at.At({-0.9f, 2.25f, 0.55f}), 2.6f, doorLamp);
    Lantern(at.At({-1.0f, 2.3f, kRoofed - 1.2f}), 2.6f, endLamp);
    Barrel(at.At({-1.15f, 0, 0.27f}), 0.6f);
    Sack(at.At({1.13f, 0, 0.28f}, 45));
    // They lead whoever comes aslant into the doorway.
    at.Enclose({{-kHalf, 0}, {-kHalf, 1.1f}, {-0.55f, 0}});
    at.Enclose({{0.55f, 0}, {kHalf, 1.1f}, {kHalf, 0}});
    Bench(at.At({-1.15f, 0, 2}, kEast), 1.6f);

    ThatchedRoof(at.At({0.3f, 0, 0.5f}), 5.4f, 11.8f, kHallEaves, kHallEaves + 4);
    at.At({0.3f, 0, 0}).Prism({{-4.9f, kHallEaves}, {4.9f, kHallEaves}, {0, kHallEaves + 3.8f}}, -0.3f, 0, kBoards);
}

void Hall(const CBuilder& at, int lamp) {
    constexpr float kLeft = -4.6f, kRight = 5.2f, kDepth = 10.8f;
    const CBuilder door = at.At({0, 0, -kHallPorch});
    door.Wall({kLeft, kFooting, -0.4f}, {kRight, kHallEaves, 0}, kRubble, {kDoorway});
    Casing(door, kDoorway, 0.4f);
    door.Box({-0.55f, 0, -0.35f}, {0.55f, 2.1f, -0.28f}, kBoards);
    door.Box({kLeft, kFooting, -kDepth}, {kRight, kHallEaves, -0.4f}, kRubble);
    HallFront(door, 0, lamp);
}

void Chapel(const CBuilder& at, int lamp) {
    constexpr float kHalf = 2.7f, kEaves = 3.7f, kRidge = 6.7f, kFront = -3, kBack = -13;
    Tower(at);
    Passage(at.At({0, 0, -kPortal - 0.1f}), 1.7f);
    at.Box({-1.15f, -0.2f, -kPortal}, {1.15f, 0.035f, 0.5f}, kRock);
    at.Prism({{-kHalf, kFooting}, {kHalf, kFooting}, {kHalf, kEaves}, {0, kRidge}, {-kHalf, kEaves}}, kBack, kFront,
             kAshlar);
    for (const float side : {-1.0f, 1.0f}) {
        const Point2 foot{side * (kHalf + 0.35f), kEaves - 0.35f};
        at.Prism({foot, {0, kRidge + 0.03f}, {0, kRidge + 0.2f}, foot + Point2{0, 0.17f}}, kBack - 0.2f, kFront + 0.2f,
                 kSlates);
        const CBuilder flank = at.At({side * kHalf, 0, (kFront + kBack) / 2}, side * kEast);
        for (const float x : {-3.2f, 0.0f, 3.2f}) {
            ArchedWindow(flank.At({x, 1.2f, 0}), 0.7f, 1.9f, kStainedGlass);
        }
        for (const float x : {-4.75f, -1.6f, 1.6f, 4.75f}) {
            flank.At({x, 0, 0}, kWest)
                .Prism({{0, kFooting}, {0.55f, kFooting}, {0.55f, 2.2f}, {0, 3}}, -0.22f, 0.22f, kAshlar);
        }
        flank.Light({{0, 1.5f, 1.6f}, kFirelight * 2.2f, 7, 0.3f});
        Bush(at.At({side * 2.4f, 0, -1.6f}), 0.9f, kSummerLeaves);
    }
    LanternOnArm(at.At({1.42f, 2.15f, 0}), 3.2f, lamp);
}

void Woodshed(const CBuilder& at, float halfWidth, float depth) {
    const float x = halfWidth;
    const Material boards = kBoards.Dyed(kDriftwood.colour * 0.7f);
    at.Box({-x, -0.3f, -depth - 0.06f}, {x, 2.2f, -depth}, boards);
    at.Prism({{-x, 2.2f}, {x, 2.2f}, {0, 3.1f}}, -depth, 0, boards);
    for (const float side : {-1.0f, 1.0f}) {
        at.Box({side * x - 0.03f, -0.3f, -depth}, {side * x + 0.03f, 2.2f, 0}, boards);
        at.Beam({side * x, 0, 0}, {side * x, 2.2f, 0}, 0.15f, kDarkOak);
    }
    ThatchedRoof(at.At({0, 0, 0.3f}), x + 0.35f, depth + 0.6f, 1.95f, 3.15f);
    Logs(at.At({0, 0, 0.3f - depth}), static_cast<int>(x * 10), 7);
}

}  // namespace scenery
