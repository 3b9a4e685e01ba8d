#include "sample/generator/outdoors/landmarks.h"

#include "sample/generator/building/furniture.h"
#include "sample/generator/outdoors/houses.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/village/stonework.h"

namespace scenery {
namespace {

// The stone is that of the home screen, a little smaller, so that a camera takes it in.
constexpr float kStoneScale = 0.82f;
constexpr float kStoneHeight = 4.75f;

// 1 in the middle of the mouth, 0 outside it; the place is on the stone at its full size.
float InMouth(Point2 p) {
    return Smooth(0.24f, 0.13f, Length({p.x, 1.2f * (p.y - kStoneMouth / kStoneScale)}));
}

CVector3 CarvedStone(const Spot& spot, const CVector3& colour) {
    const CVector3 rock = kRock.pattern({spot.point * 0.8f, spot.place, 0.5f}, colour);
    if (std::abs(spot.place.x) > 0.8f) {
        return rock;
    }
    // The old stone still remembers: a breath of green in its cuts.
    const CVector3 cut = Lerp(rock * 0.25f, CVector3(0.02f, 0.42f, 0.30f), Smooth(2.6f, 3.0f, spot.place.y));
    return Lerp(rock, cut, CarvingAt(spot.place.x, spot.place.y)) * (1 - 0.95f * InMouth(spot.place));
}

// Calls piece(from, to) for pieces of the line that are about that long.
void ForPieces(const std::vector<Point2>& line, float length, const std::function<void(Point2, Point2)>& piece) {
    for (size_t i = 1; i < line.size(); ++i) {
        const float count = std::ceil(Length(line[i] - line[i - 1]) / length);
        for (float done = 0; done < count; ++done) {
            piece(Lerp(line[i - 1], line[i], done / count), Lerp(line[i - 1], line[i], (done + 1) / count));
        }
    }
}

float HeadingOf(Point2 direction) {
    return std::atan2(direction.x, direction.y) * 180 / kPi;
}

}  // namespace

void StandingStone(const CBuilder& at, int lamp) {
    constexpr int kRound = 120, kRows = 130;
    const auto knot = [](int column, int row) {
        const float angle = 2 * kPi * (static_cast<float>(column) / kRound - 0.5f);
        const Point2 round{std::sin(angle), std::cos(angle)};
        const float up = static_cast<float>(row) / kRows;
        const float crown = std::pow(std::max(0.0f, 1 - std::pow(up, 40.0f)), 0.4f);
        const float square = crown / std::pow(std::pow(round.x, 6.0f) + std::pow(round.y, 6.0f), 1 / 6.0f);
        CVector3 p(round.x * square * (0.98f - 0.26f * Smooth(0, 1, up)), 0, round.y * square * 0.42f);
        p.y = up * (kStoneHeight + 0.22f * p.x + 0.2f) - 0.2f;
        const Point2 place{round.y > 0 ? p.x : std::copysign(1.0f, round.x), p.y};
        const float cuts = std::abs(place.x) < 0.8f ? 0.035f * CarvingAt(p.x, p.y) + 0.3f * InMouth(place) : 0;
        p = p + CVector3(round.x, 0, round.y) * (0.2f * crown * (Fractal(p * 1.1f, 3) - 0.5f));
        return CBuilder::Knot{(p + CVector3(-0.03f * p.y, 0, -cuts)) * kStoneScale, place};
    };
    at.Sheet(kRound, kRows, knot, {{0.34f, 0.34f, 0.35f}, CarvedStone});
    at.Block({{-0.8f, -0.35f}, {0.8f, 0.35f}});
    for (const float side : {-1.0f, 1.0f}) {
        for (const CVector3& candle : {CVector3(0.62f, 0.28f, 0.5f), {0.78f, 0.17f, 0.58f}, {0.92f, 0.22f, 0.42f}}) {
            Candle(at.At({side * candle.x, 0, candle.z}), candle.y + 0.03f * side);
        }
        at.Light({{side * 0.78f, 0.42f, 0.72f}, kFirelight * 1.5f, 6, 0.1f, 0.7f}, side > 0 ? lamp : 0);
    }
}

void Well(const CBuilder& at) {
    at.Solid().Lathe({}, {{0.78f, -0.1f}, {0.75f, 0.66f}, {0.55f, 0.66f}, {0.55f, 0.1f}, {0, 0.1f}}, kRubble);
    for (float heading = 0; heading < 360; heading += 30) {
        at.At({}, heading).Box({-0.19f, 0.66f, 0.53f}, {0.19f, 0.75f + 0.03f * at.Chance(0), 0.81f}, kRock);
    }
    for (const float x : {-0.68f, 0.68f}) {
        at.Beam({x, 0.7f, 0}, {x, 2.95f, 0}, 0.11f, kOak);
    }
    at.Rod({-0.85f, 1.5f, 0}, {0.7f, 1.5f, 0}, 0.06f, 0.06f, kOak);
    at.Rod({-0.18f, 1.5f, 0}, {0.18f, 1.5f, 0}, 0.085f, 0.085f, kSacking);
    at.Rod({0, 1.5f, 0.08f}, {0, 1.15f, 0.08f}, 0.012f, 0.012f, kSacking);
    at.Beam({-0.85f, 1.5f, 0}, {-0.85f, 1.22f, 0.1f}, 0.04f, kIron);
    Bucket(at.At({0, 0.88f, 0.08f}));
    // High enough to show who stands behind it.
    for (const float side : {-1.0f, 1.0f}) {
        at.At({0, 2.6f, 0}, kEast)
            .Prism({{side * 0.72f, 0}, {0, 0.47f}, {0, 0.55f}, {side * 0.72f, 0.07f}}, -0.92f, 0.92f, kSlates);
    }
}

void Boulder(const CBuilder& at, float size) {
    at.Lump({0, 0.2f * size, 0}, CVector3(1.2f, 0.75f, 1) * size, 0.4f, kRock, size > 0.25f ? 8 : 3);
}

void Headstone(const CBuilder& at) {
    const float top = 0.65f + 0.3f * at.Chance(0);
    at.Tilted(16 * at.Chance(1) - 8)
        .Prism(
            {{-0.26f, -0.2f}, {0.26f, -0.2f}, {0.26f, top}, {0.14f, top + 0.16f}, {-0.14f, top + 0.16f}, {-0.26f, top}},
            -0.06f, 0.06f, kRock);
}

// It lies down for the night.
void Sheep(const CBuilder& at) {
    const Material dark = kWool.Dyed({0.05f, 0.04f, 0.04f});
    at.Lump({0, 0.24f, 0}, {0.33f, 0.3f, 0.52f}, 0.2f, kWool, 10);
    at.Lump({0, 0.45f, 0.4f}, {0.15f, 0.2f, 0.16f}, 0.2f, kWool);
    at.At({0, 0.57f, 0.54f}).Tilted(-25).Lump({}, {0.08f, 0.085f, 0.15f}, 0.05f, dark);
    at.Lump({0, 0.61f, 0.47f}, {0.2f, 0.028f, 0.04f}, 0.05f, dark, 4);
}

void LampPost(const CBuilder& at, int lamp) {
    at.Beam({0, -0.8f, 0}, {0, 2.6f, 0}, 0.11f, kDarkOak);
    at.Beam({0, 2.48f, -0.1f}, {0, 2.48f, 0.6f}, 0.07f, kDarkOak);
    Lantern(at.At({0, 2.1f, 0.5f}), 3.4f, lamp);
}

void Signpost(const CBuilder& at) {
    at.Beam({0, -0.2f, 0}, {0, 1.85f, 0}, 0.09f, kDriftwood);
    at.Prism({{-0.2f, 1.48f}, {0.5f, 1.48f}, {0.68f, 1.6f}, {0.5f, 1.72f}, {-0.2f, 1.72f}}, -0.06f, 0.06f, kPine);
}

void Gate(const CBuilder& at, float width) {
    const float x = width / 2;
    for (const float side : {-x, x}) {
        at.Beam({side, -0.2f, 0}, {side, 1.3f, 0}, 0.16f, kDriftwood);
    }
    for (const float y : {0.25f, 0.52f, 0.79f, 1.06f}) {
        at.Box({-x, y - 0.04f, -0.02f}, {x, y + 0.04f, 0.02f}, kPine);
    }
    at.Beam({-x, 0.22f, 0}, {x, 1.08f, 0}, 0.07f, kPine);
}

void Jetty(const CBuilder& at, float halfWidth, float length) {
    const float x = halfWidth;
    at.Floor({0.1f - x, -0.16f, 0}, {x - 0.1f, -0.03f, length}, kDarkOak);
    for (float z = 0; z < length; z += 0.24f) {
        at.Box({-x - 0.1f * at.Chance(0), -0.05f, z}, {x + 0.1f * at.Chance(1), 0, z + 0.215f}, kDriftwood);
    }
    for (float z = length; z > 0.5f; z -= 1.6f) {
        for (const float side : {-x, x}) {
            at.Rod({side, -1.5f, z}, {side * 1.03f, 0.45f + 0.2f * at.Chance(0), z}, 0.085f, 0.075f, kDriftwood);
        }
    }
}

void NetRack(const CBuilder& at) {
    for (const float x : {-1.1f, 1.1f}) {
        at.Rod({x, -0.4f, 0}, {x, 1.9f, 0}, 0.045f, 0.035f, kDriftwood);
    }
    at.Rod({-1.25f, 1.78f, 0}, {1.25f, 1.8f, 0}, 0.032f, 0.032f, kDriftwood);
    const auto knot = [](int column, int row) {
        const float x = 0.11f * static_cast<float>(column) - 1;
        const float down = 0.085f * static_cast<float>(row);
        return CVector3(x * (1 - 0.1f * down), 1.78f - down * (1.15f - 0.25f * x * x), 0.06f * down * std::sin(x * 7));
    };
    for (int row = 0; row < 15; ++row) {
        for (int column = 0; column < 18; ++column) {
            at.Rod(knot(column + (column + row) % 2, row), knot(column + 1 - (column + row) % 2, row + 1), 0.007f,
                   0.007f, kSacking);
        }
    }
}

void UpturnedBoat(const CBuilder& at) {
    const auto knot = [](int column, int row) {
        const float along = static_cast<float>(column) / 8 - 1;
        const Point2 round = Rotated({1, 0}, kPi * static_cast<float>(row) / 12);
        const float full = std::sqrt(std::max(0.0f, 1 - along * along));
        const float keel = 0.5f * round.y + 0.12f * (1 - std::abs(round.x));
        return CBuilder::Knot{{1.4f * along, keel * std::sqrt(full), 0.55f * round.x * full},
                              {1.4f * along, 0.17f * static_cast<float>(row)}};
    };
    at.Sheet(16, 12, knot, kBoards.Dyed({0.09f, 0.15f, 0.19f}));
    at.Block({{-1.25f, -0.45f}, {1.25f, 0.45f}});
}

void DryWall(const CBuilder& at, const Land& land, const std::vector<Point2>& line) {
    ForPieces(line, 0.42f, [&](Point2 from, Point2 to) {
        const CBuilder piece = at.At(land.On(Lerp(from, to, 0.5f)), HeadingOf(to - from));
        piece.Box({-0.1f, -0.1f, -0.22f}, {0.1f, 0.5f, 0.22f}, kSoot);
        for (int course = 0; course < 4; ++course) {
            const float up = static_cast<float>(course);
            const CBuilder stone = piece.At({0, 0.07f + 0.16f * up, 0.21f * static_cast<float>(course % 2) - 0.1f},
                                            30 * at.Chance(0) - 15);
            stone.Tilted(16 * at.Chance(1) - 8)
                .Lump({}, {0.27f - 0.025f * up, 0.095f + 0.04f * at.Chance(2), 0.2f + 0.08f * at.Chance(3)}, 0.33f,
                      kRock, 5);
        }
    });
    // The end of the core is seen between its stones.
    for (const Point2& end : {line.front(), line.back()}) {
        for (float up = 0.08f; up < 0.5f; up += 0.14f) {
            at.At(land.On(end)).Lump({0, up, 0}, {0.25f, 0.1f, 0.25f}, 0.3f, kRock, 5);
        }
    }
}

void Fence(const CBuilder& at, const Land& land, const std::vector<Point2>& line) {
    const auto post = [&](Point2 p) {
        const CVector3 top(0.1f * at.Chance(0) - 0.05f, 0.95f + 0.12f * at.Chance(1), 0.1f * at.Chance(2) - 0.05f);
        at.Rod(land.On(p) - CVector3(0, 0.1f, 0), land.On(p) + top, 0.055f, 0.045f, kDriftwood);
    };
    post(line.front());
    ForPieces(line, 1.6f, [&](Point2 from, Point2 to) {
        post(to);
        for (const float y : {0.36f, 0.74f}) {
            at.Rod(land.On(from) + CVector3(0, y + 0.08f * at.Chance(0), 0),
                   land.On(to) + CVector3(0, y + 0.08f * at.Chance(1), 0), 0.036f, 0.031f, kDriftwood);
        }
    });
}

}  // namespace scenery
