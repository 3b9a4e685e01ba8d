#include "sample/generator/building/furniture.h"

namespace scenery {
namespace {

constexpr float kBothSides[] = {-1, 1};

std::vector<Point2> Scaled(std::vector<Point2> profile, float scale) {
    for (Point2& point : profile) {
        point = point * scale;
    }
    return profile;
}

void Flame(const CBuilder& at, float height, const Material& material) {
    at.Trimming().Lathe({}, Scaled({{0, 0}, {0.17f, 0.12f}, {0.2f, 0.3f}, {0.1f, 0.65f}, {0, 1}}, height), material);
}

void Fire(const CBuilder& at) {
    at.Trimming().Lump({}, {0.42f, 0.07f, 0.26f}, 0.3f, kEmbers);
    for (const float side : kBothSides) {
        at.Trimming().Rod({0.42f * side, 0.05f, 0.2f}, {-0.1f * side, 0.2f, -0.05f}, 0.06f, 0.05f, kDarkOak);
    }
    const auto tongue = [](const Spot& spot, const CVector3& colour) {
        return Lerp(colour, CVector3(1.6f, 0.25f, 0.03f), Smooth(0.0f, 0.3f, spot.place.y));
    };
    for (int i = 0; i < 14; ++i) {
        const float x = 0.6f * (at.Chance(0) - 0.5f);
        const CBuilder root = at.At({x, 0.06f, 0.2f * (at.Chance(1) - 0.5f)}, kEast).Tilted(30 * (at.Chance(3) - 0.5f));
        Flame(root, (0.42f - 0.7f * std::abs(x)) * (0.5f + 0.6f * at.Chance(2)),
              {kFlame.colour, tongue, Finish::Glowing});
    }
}

}  // namespace

void Table(const CBuilder& at, float length, float depth) {
    const float x = length / 2;
    const float z = depth / 2;
    at.Solid().Box({-x, kTableHeight - 0.07f, -z}, {x, kTableHeight, z}, kBoards.Dyed(kPine.colour * 0.8f));
    for (const float end : {0.3f - x, x - 0.3f}) {
        for (const float side : kBothSides) {
            at.Beam({end, 0, side * (z - 0.08f)}, {end, kTableHeight - 0.08f, side * (z - 0.22f)}, 0.09f, kOak);
        }
    }
    at.Beam({0.2f - x, 0.35f, 0}, {x - 0.2f, 0.35f, 0}, 0.07f, kOak);
}

void Bench(const CBuilder& at, float length) {
    const float x = length / 2;
    at.Solid().Box({-x, 0.40f, -0.16f}, {x, 0.46f, 0.16f}, kOak);
    for (const float end : {0.2f - x, x - 0.26f}) {
        at.Box({end, -0.1f, -0.13f}, {end + 0.06f, 0.40f, 0.13f}, kDarkOak);
    }
}

void Stool(const CBuilder& at) {
    at.Solid().Lathe({}, {{0, 0.4f}, {0.19f, 0.4f}, {0.2f, 0.45f}, {0.18f, 0.46f}, {0, 0.46f}}, kPine);
    for (const float heading : {0.0f, 120.0f, 240.0f}) {
        at.At({}, heading).Rod({0, 0, 0.2f}, {0, 0.4f, 0.1f}, 0.022f, 0.025f, kOak);
    }
}

void Armchair(const CBuilder& at) {
    at.Solid().Box({-0.36f, 0.30f, -0.34f}, {0.36f, 0.40f, 0.34f}, kOak);
    at.Lump({0, 0.46f, 0.02f}, {0.34f, 0.11f, 0.33f}, 0.1f, kWool.Dyed(kMadder));
    const CBuilder back = at.At({0, 0.4f, -0.3f}).Tilted(8);
    back.Prism({{-0.33f, 0}, {0.33f, 0}, {0.33f, 0.85f}, {0.16f, 1.0f}, {-0.16f, 1.0f}, {-0.33f, 0.85f}}, -0.05f, 0,
               kOak);
    back.Lump({0, 0.48f, 0.03f}, {0.29f, 0.42f, 0.09f}, 0.25f, kWool, 8);
    for (const float x : {-0.36f, 0.36f}) {
        at.Beam({x, 0, 0.3f}, {x, 0.7f, 0.3f}, 0.07f, kDarkOak);
        at.Beam({x, 0, -0.3f}, {x, 1.35f, -0.44f}, 0.07f, kDarkOak);
        at.Beam({x, 0.72f, -0.36f}, {x, 0.72f, 0.4f}, 0.08f, kOak);
    }
}

void Chest(const CBuilder& at) {
    const CBuilder end = at.At({}, kEast);
    const std::vector<Point2> outline{{-0.28f, 0},    {0.28f, 0},      {0.28f, 0.45f},
                                      {0.14f, 0.58f}, {-0.14f, 0.58f}, {-0.28f, 0.45f}};
    end.Prism(outline, -0.5f, 0.5f, kBoards);
    for (const float z : {-0.36f, 0.30f}) {
        end.Prism(Scaled(outline, 1.03f), z, z + 0.06f, kIron);
    }
    at.Box({-0.05f, 0.32f, 0.28f}, {0.05f, 0.46f, 0.3f}, kBronze);
    at.Block({{-0.5f, -0.28f}, {0.5f, 0.28f}});
}

void Barrel(const CBuilder& at, float height) {
    at.Solid().Lathe({},
                     Scaled({{0.3f, 0},
                             {0.36f, 0.25f},
                             {0.38f, 0.5f},
                             {0.36f, 0.75f},
                             {0.3f, 1},
                             {0.27f, 1},
                             {0.27f, 0.96f},
                             {0, 0.96f}},
                            height),
                     kBoards);
    for (const float y : {0.2f, 0.75f}) {
        at.Lathe({}, Scaled({{0.366f, y}, {0.366f, y + 0.05f}}, height), kIron);
    }
}

void Crate(const CBuilder& at, float side) {
    const float half = side / 2;
    at.Solid().Box({-half, 0, -half}, {half, side, half}, kBoards.Dyed(kPine.colour * 0.8f));
    for (const float heading : {kNorth, kEast, kSouth, kWest}) {
        const CBuilder face = at.At({}, heading);
        face.Beam({half - 0.02f, 0, half - 0.02f}, {half - 0.02f, side + 0.01f, half - 0.02f}, 0.07f, kOak);
        face.Beam({-half, side - 0.03f, half - 0.02f}, {half, side - 0.03f, half - 0.02f}, 0.065f, kOak);
    }
}

void Sack(const CBuilder& at) {
    at.Lump({0, 0.26f, 0}, {0.27f, 0.34f, 0.24f}, 0.22f, kSacking, 8);
    at.Lathe({0, 0.54f, 0}, {{0.1f, 0}, {0.05f, 0.07f}, {0.1f, 0.16f}, {0, 0.13f}}, kSacking);
    at.Block({{-0.22f, -0.2f}, {0.22f, 0.2f}});
}

void Basket(const CBuilder& at, const Material& contents) {
    const auto wicker = [](const Spot& spot, const CVector3& colour) {
        return colour * (0.85f + 0.4f * std::sin(spot.place.y * 110) * std::sin(spot.place.x * 45));
    };
    at.Solid().Lathe({}, {{0.19f, 0}, {0.25f, 0.15f}, {0.28f, 0.3f}, {0.25f, 0.3f}, {0, 0.22f}},
                     {kSacking.colour, wicker});
    for (int i = 0; i < 9; ++i) {
        const Point2 p = Rotated({0.06f * std::sqrt(static_cast<float>(i)), 0}, 2.4f * static_cast<float>(i));
        at.Lump({p.x, 0.36f - 0.4f * Length(p), p.y}, {0.07f, 0.07f, 0.07f}, 0.1f, contents, 4);
    }
}

void Bucket(const CBuilder& at) {
    at.Lathe({}, {{0.12f, 0}, {0.16f, 0.28f}, {0.14f, 0.28f}, {0.11f, 0.05f}, {0, 0.05f}}, kBoards);
    at.Lathe({}, {{0.152f, 0.19f}, {0.158f, 0.23f}}, kIron);
}

void Logs(const CBuilder& at, int across, int rows) {
    constexpr float kThick = 0.19f;
    const float half = kThick * static_cast<float>(across) / 2;
    for (int row = 0; row < rows; ++row) {
        for (int i = 0; i < across - row % 2; ++i) {
            const float x = kThick * (static_cast<float>(i) + 0.5f + 0.5f * static_cast<float>(row % 2)) - half;
            const float y = 0.09f + 0.16f * static_cast<float>(row);
            const float radius = 0.075f + 0.025f * at.Chance(0);
            at.Rod({x, y, -0.25f}, {x, y, 0.2f + 0.1f * at.Chance(1)}, radius, radius, kOak);
        }
    }
    at.Block({{-half, -0.25f}, {half, 0.28f}});
}

void Ladder(const CBuilder& at, float height, float lean) {
    for (const float x : {-0.27f, 0.27f}) {
        at.Beam({x, 0, 0}, {x, height, -lean}, 0.07f, kPine);
    }
    for (float y = 0.3f; y < height; y += 0.3f) {
        at.Rod({-0.27f, y, -lean * y / height}, {0.27f, y, -lean * y / height}, 0.025f, 0.025f, kPine);
    }
}

void Carpet(const CBuilder& at, Point2 half, const CVector3& colour) {
    const auto layer = [&](float inset, float top, const Material& material) {
        at.Box({inset - half.x, 0, inset - half.y}, {half.x - inset, top, half.y - inset}, material);
    };
    layer(0, 0.004f, kWool.Dyed(colour * 0.5f));
    layer(0.08f, 0.005f, kWool.Dyed({0.50f, 0.31f, 0.09f}));
    layer(0.14f, 0.006f, kWeave.Dyed(colour));
}

void Crock(const CBuilder& at) {
    static const std::vector<Point2> kShapes[] = {
        {{0.05f, 0}, {0.09f, 0.07f}, {0.09f, 0.14f}, {0.04f, 0.22f}, {0.055f, 0.28f}, {0, 0.25f}},
        {{0.05f, 0}, {0.11f, 0.04f}, {0.13f, 0.09f}, {0.115f, 0.09f}, {0, 0.03f}},
        {{0.07f, 0}, {0.1f, 0.08f}, {0.075f, 0.17f}, {0.08f, 0.19f}, {0, 0.21f}},
        {{0.045f, 0}, {0.05f, 0.12f}, {0.04f, 0.12f}, {0, 0.04f}},
    };
    const CVector3 glazes[] = {kClay.colour, kClay.colour * 0.6f, kWoad * 1.5f, kMoss * 1.4f, kWool.colour};
    at.Lathe({}, kShapes[static_cast<size_t>(at.Chance(0) * std::size(kShapes))],
             kClay.Dyed(glazes[static_cast<size_t>(at.Chance(1) * std::size(glazes))]));
}

void Loaf(const CBuilder& at) {
    at.Box({-0.22f, 0, -0.13f}, {0.22f, 0.02f, 0.13f}, kDarkOak);
    at.Lump({0, 0.05f, 0}, {0.16f, 0.075f, 0.09f}, 0.1f, kClay.Dyed({0.48f, 0.25f, 0.07f}));
}

void Shelf(const CBuilder& at, float length) {
    const float half = length / 2;
    at.Box({-half, -0.04f, 0}, {half, 0, 0.28f}, kOak);
    for (const float side : kBothSides) {
        at.Beam({side * (half - 0.15f), -0.26f, 0}, {side * (half - 0.15f), -0.04f, 0.22f}, 0.04f, kDarkOak);
    }
    for (float x = 0.15f - half; x < half - 0.1f; x += 0.23f + 0.12f * at.Chance(2)) {
        Crock(at.At({x, 0, 0.15f}));
    }
}

void Hanging(const CBuilder& at, float width, float drop, const CVector3& colour) {
    constexpr int kFolds = 30;
    const auto knot = [&](int column, int row) {
        const float x = width * (static_cast<float>(column) / kFolds - 0.5f);
        const float y = row == 0 ? 0 : 0.35f * std::abs(x) - drop;
        return CBuilder::Knot{{x, y, 0.06f + (row == 0 ? 0.01f : 0.035f) * std::sin(x * 19)}, {x + 0.2f, y}};
    };
    at.Sheet(kFolds, 1, knot, kWeave.Dyed(colour));
    at.Rod({-width / 2 - 0.1f, 0, 0.07f}, {width / 2 + 0.1f, 0, 0.07f}, 0.03f, 0.03f, kDarkOak);
}

void Herbs(const CBuilder& at) {
    const CVector3 knot(0, -0.15f - 0.15f * at.Chance(0), 0);
    at.Rod({}, knot, 0.006f, 0.006f, kSacking);
    std::vector<Corners> sprigs;
    for (uint32_t i = 0; i < 40; ++i) {
        const Point2 out = Rotated({0.13f * at.Chance(i + 1), 0}, 2.4f * static_cast<float>(i));
        const CVector3 tip = knot + CVector3(out.x, -0.22f - 0.2f * at.Chance(i + 50), out.y);
        sprigs.push_back({tip, tip + CVector3(0.03f, 0.03f, 0.03f), knot});
    }
    at.Shreds(sprigs, kLeaves.Dyed(Lerp(CVector3(0.14f, 0.18f, 0.06f), CVector3(0.26f, 0.16f, 0.2f), at.Chance(99))));
}

void Casing(const CBuilder& at, const Opening& opening, float depth) {
    const CBuilder middle = at.At({opening.x, 0, 0});
    const float half = opening.width / 2 - 0.01f;
    const float back = -depth - 0.04f;
    middle.Box({-half - 0.13f, opening.sill, back}, {-half, opening.top, 0.04f}, kDarkOak);
    middle.Box({half, opening.sill, back}, {half + 0.13f, opening.top, 0.04f}, kDarkOak);
    middle.Box({-half - 0.24f, opening.top - 0.01f, back - 0.02f}, {half + 0.24f, opening.top + 0.18f, 0.06f},
               kDarkOak);
    if (opening.sill > 0) {
        middle.Box({-half - 0.18f, opening.sill - 0.07f, back}, {half + 0.18f, opening.sill + 0.01f, 0.13f}, kOak);
    }
}

void Candle(const CBuilder& at, float height) {
    at.Trimming().Lathe({}, {{0.022f, 0}, {0.02f, height}, {0, height}}, kWax);
    Flame(at.At({0, height, 0}), 0.085f, kFlame);
}

void Lantern(const CBuilder& at, float strength, int lamp) {
    const CBuilder fine = at.Trimming();
    const Material frame{{0.02f, 0.012f, 0.008f}, nullptr, Finish::Glowing};  // black against the glass
    fine.Box({-0.075f, -0.12f, -0.075f}, {0.075f, 0.1f, 0.075f}, kLitPane.Dyed({4.0f, 1.8f, 0.45f}));
    fine.Lathe({}, {{0.14f, 0.1f}, {0.03f, 0.2f}, {0.008f, 0.21f}, {0.008f, 0.36f}}, frame);
    fine.Box({-0.09f, -0.15f, -0.09f}, {0.09f, -0.12f, 0.09f}, frame);
    for (const float heading : {kNorth, kEast, kSouth, kWest}) {
        fine.At({}, heading).Beam({0.075f, -0.12f, 0.075f}, {0.075f, 0.1f, 0.075f}, 0.02f, frame);
    }
    at.Light({{}, kCandlelight * strength, 9, 0.08f, 1.6f / strength}, lamp);
}

void Chandelier(const CBuilder& at, float drop, float strength, int lamp) {
    const CBuilder fine = at.Trimming();
    fine.Lathe({}, {{0.42f, -0.04f}, {0.47f, -0.04f}, {0.47f, 0.02f}, {0.42f, 0.02f}, {0.42f, -0.04f}}, kIron);
    for (int i = 0; i < 6; ++i) {
        const CBuilder spoke = fine.At({}, 60 * static_cast<float>(i) + 10);
        Candle(spoke.At({0, 0.02f, 0.445f}), 0.13f);
        if (i % 2 == 0) {
            spoke.At({}, 30).Rod({0, 0, 0.44f}, {0, drop, 0}, 0.008f, 0.008f, kIron);
        }
    }
    at.Light({{0, 0.1f, 0}, kCandlelight * strength, 11, 0.35f, 0.6f / strength}, lamp);
}

void Hearth(const CBuilder& at, float halfWidth, float ceiling, int lamp) {
    const float x = halfWidth;
    at.Solid().Box({-x - 0.05f, 0, 0}, {x + 0.05f, 0.1f, 0.95f}, kFlags);
    at.Wall({-x, 0, 0}, {x, 1.45f, 0.6f}, kRubble, {{0, 2 * x - 0.7f, 0, 1.25f}});
    at.Box({0.35f - x, 0.1f, 0}, {x - 0.35f, 1.25f, 0.05f}, kSoot);
    at.Box({-x - 0.12f, 1.42f, 0}, {x + 0.12f, 1.62f, 0.76f}, kOak);
    at.Prism({{0.1f - x, 1.62f}, {x - 0.1f, 1.62f}, {0.55f * x, ceiling}, {-0.55f * x, ceiling}}, 0, 0.45f, kPlaster);
    for (const float along : {-0.85f, -0.55f, 0.45f, 0.8f}) {
        Crock(at.At({along * x, 1.62f, 0.6f}));
    }
    Fire(at.At({0, 0.12f, 0.45f}));
    at.Trimming().Lathe({0, 0.62f, 0.35f},
                        {{0, 0}, {0.14f, 0.03f}, {0.2f, 0.14f}, {0.16f, 0.27f}, {0.01f, 0.29f}, {0.01f, 0.65f}},
                        kIron.Dyed({0.012f, 0.012f, 0.014f}));
    at.Light({{0, 0.5f, 0.68f}, kFirelight * 5.5f, 10, 0.18f, 0.5f}, lamp);
}

}  // namespace scenery
