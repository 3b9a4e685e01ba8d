#include "sample/generator/building/materials.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/village/stonework.h"

namespace scenery {
namespace {

// About 1, in blots of which `count` go on a metre.
float Blots(const Spot& spot, float count, float strength) {
    return 1 + 2 * strength * (Fractal(spot.place.x * count + 50 * spot.seed, spot.place.y * count, 2) - 0.5f);
}

// From a little colder at 0 to a little warmer at 1.
CVector3 Tinted(const CVector3& colour, float warmth) {
    return Times(colour, Lerp(CVector3(0.9f, 0.98f, 1.08f), CVector3(1.14f, 1.0f, 0.84f), warmth));
}

CVector3 Mottled(const Spot& spot, const CVector3& colour) {
    return colour * (Blots(spot, 14, 0.3f) * (0.85f + 0.3f * spot.seed));
}

CVector3 Rock(const Spot& spot, const CVector3& colour) {
    const float lichen = Smooth(0.55f, 0.7f, Fractal(spot.point * 2.6f, 2));
    const CVector3 bare = Tinted(colour, Fraction(spot.seed * 17)) * (0.7f + 0.6f * spot.seed);
    return Lerp(bare, CVector3(0.17f, 0.21f, 0.08f), 0.6f * lichen) * (0.55f + 0.9f * Fractal(spot.point * 11, 2));
}

// Field stones in mortar: each point belongs to the nearest of some scattered hearts.
CVector3 Rubble(const Spot& spot, const CVector3& colour) {
    const Point2 p{spot.place.x * 2.3f, spot.place.y * 4.2f};
    float nearest = 9, next = 9, own = 0, height = 0;
    for (int i = 0; i < 9; ++i) {
        const Point2 cell{std::floor(p.x) + static_cast<float>(i % 3 - 1),
                          std::floor(p.y) + static_cast<float>(i / 3 - 1)};
        const float chance = CellNoise(cell.x, cell.y);
        const Point2 off = p - cell - Point2{chance, 0.25f + 0.5f * Fraction(chance * 61)};
        const float distance = Length(off);
        next = std::min(next, std::max(distance, nearest));
        if (distance < nearest) {
            nearest = distance;
            own = Fraction(chance * 977);
            height = off.y;
        }
    }
    const float relief = (1 + 0.4f * height) * Lerp(0.42f, 1.0f, Smooth(0.02f, 0.2f, next - nearest));
    return Tinted(colour, Fraction(own * 13)) * ((0.72f + 0.56f * own) * relief * Blots(spot, 11, 0.3f));
}

auto Blocks(float rowHeight) {
    return [rowHeight](const Spot& spot, const CVector3& colour) {
        const float stains = Noise(spot.place.x * 0.9f, spot.place.y * 0.7f);
        return Tinted(colour, stains) * (Masonry(spot.place.x, spot.place.y, rowHeight) * Blots(spot, 6, 0.4f));
    };
}

CVector3 Plaster(const Spot& spot, const CVector3& colour) {
    const float damp = Smooth(0.9f, -0.2f, spot.place.y + 1.2f * Noise(spot.place.x * 1.7f, spot.place.y) - 0.6f);
    const float stains = 0.72f + 0.56f * Fractal(spot.point * 1.6f, 3);
    return Lerp(colour, Times(colour, {0.55f, 0.55f, 0.45f}), damp) * stains;
}

CVector3 Thatch(const Spot& spot, const CVector3& colour) {
    const Point2 p = spot.place;
    const float course = Fraction(p.y * 1.9f + 0.5f * Noise(p.x * 3, p.y));
    const float moss = Smooth(0.55f, 0.8f, Noise(p.x * 0.7f + 40 * spot.seed, p.y * 0.8f));
    const float stalks = 0.45f + 1.1f * Fractal(p.x * 13, p.y * 1.6f, 2);
    return Lerp(colour, CVector3(0.12f, 0.15f, 0.05f), 0.6f * moss) * (stalks * (0.75f + 0.4f * course));
}

CVector3 Timber(const Spot& spot, const CVector3& colour) {
    const float grain = Fractal(spot.place.x * 1.8f + 70 * spot.seed, spot.place.y * 30, 2);
    return colour * ((0.55f + 0.9f * grain) * (0.82f + 0.36f * spot.seed));
}

CVector3 Boards(const Spot& spot, const CVector3& colour) {
    const float across = spot.place.y / 0.21f;
    const float gap = Smooth(0.5f, 0.40f, std::abs(Fraction(across) - 0.5f));
    return Timber({spot.point, spot.place, CellNoise(across, 3)}, colour) * Lerp(0.3f, 1.0f, gap);
}

CVector3 Weave(const Spot& spot, const CVector3& colour) {
    const float diamond =
        std::abs(Fraction(spot.place.x / 0.4f) - 0.5f) + std::abs(Fraction(spot.place.y / 0.4f) - 0.5f);
    const bool isGold = diamond < 0.11f || std::abs(diamond - 0.5f) < 0.04f;
    return (isGold ? CVector3(0.50f, 0.31f, 0.09f) : colour * (diamond < 0.3f ? 0.5f : 1.0f)) * Blots(spot, 25, 0.3f);
}

CVector3 Plaid(const Spot& spot, const CVector3& colour) {
    const auto stripe = [](float x) { return Fraction(x / 0.22f) < 0.4f ? 0.25f : 0.0f; };
    return Lerp(colour, CVector3(0.55f, 0.5f, 0.4f), stripe(spot.place.x) + stripe(spot.place.y)) *
           Blots(spot, 25, 0.2f);
}

CVector3 Leaves(const Spot& spot, const CVector3& colour) {
    return Times(colour, Lerp(CVector3(0.55f, 0.7f, 0.7f), CVector3(1.6f, 1.25f, 0.9f), spot.place.x)) *
           (0.7f + 0.6f * spot.place.y);
}

CVector3 Embers(const Spot& spot, const CVector3& colour) {
    const float heat = Smooth(0.35f, 0.75f, Fractal(spot.point * 16, 2));
    return colour * (0.03f + heat * heat);
}

CVector3 LitPane(const Spot& spot, const CVector3& colour) {
    return colour * (0.45f + 1.0f * Noise(spot.point * 2.5f));
}

CVector3 StainedGlass(const Spot& spot, const CVector3& colour) {
    constexpr CVector3 kPanes[] = {{1, 0.5f, 0.12f},     {1, 0.62f, 0.25f},  {1, 0.42f, 0.1f},
                                   {0.7f, 0.07f, 0.05f}, {0.1f, 0.2f, 0.7f}, {0.9f, 0.7f, 0.4f}};
    const Point2 p = Point2{spot.place.x + 0.7f * spot.place.y, spot.place.x - 0.7f * spot.place.y} * 5.0f;
    const float lead = Smooth(0.5f, 0.38f, std::max(std::abs(Fraction(p.x) - 0.5f), std::abs(Fraction(p.y) - 0.5f)));
    return Times(colour, kPanes[static_cast<size_t>(CellNoise(p.x, p.y) * std::size(kPanes))]) * (0.03f + lead);
}

}  // namespace

const Material kRock{{0.27f, 0.265f, 0.26f}, Rock};
const Material kRubble{{0.33f, 0.31f, 0.28f}, Rubble};
const Material kAshlar{{0.40f, 0.375f, 0.35f}, Blocks(0.36f)};
const Material kFlags{{0.27f, 0.25f, 0.225f}, Blocks(0.52f)};
const Material kPlaster{{0.54f, 0.50f, 0.43f}, Plaster};
const Material kSlates{{0.11f, 0.12f, 0.155f}, Blocks(0.22f)};
const Material kThatch{{0.29f, 0.21f, 0.11f}, Thatch};

const Material kOak{{0.21f, 0.115f, 0.052f}, Timber, Finish::Grained};
const Material kDarkOak{{0.085f, 0.05f, 0.028f}, Timber, Finish::Grained};
const Material kPine{{0.40f, 0.25f, 0.115f}, Timber, Finish::Grained};
const Material kDriftwood{{0.25f, 0.20f, 0.155f}, Timber, Finish::Grained};
const Material kBoards{{0.26f, 0.155f, 0.075f}, Boards, Finish::Grained};

const Material kIron{{0.035f, 0.035f, 0.04f}, Mottled};
const Material kBronze{{0.42f, 0.27f, 0.085f}, Mottled};
const Material kClay{{0.42f, 0.17f, 0.08f}, Mottled};
const Material kWax{{0.85f, 0.50f, 0.22f}, nullptr, Finish::Glowing};
const Material kWool{{0.66f, 0.61f, 0.52f}, Mottled};
const Material kSacking{{0.38f, 0.29f, 0.17f}, Mottled};
const Material kStraw{{0.50f, 0.36f, 0.13f}, Leaves};
const Material kSoot{{0.03f, 0.026f, 0.024f}, Rubble};

const Material kWeave{kMadder, Weave};
const Material kPlaid{kWoad, Plaid};
const Material kLeaves{{0.085f, 0.125f, 0.04f}, Leaves};

const Material kFlame{{6.0f, 2.6f, 0.6f}, nullptr, Finish::Glowing};
const Material kEmbers{{3.5f, 0.7f, 0.08f}, Embers, Finish::Glowing};
const Material kLitPane{{2.0f, 0.80f, 0.19f}, LitPane, Finish::Glowing};
const Material kStainedGlass{{1.7f, 1.7f, 1.7f}, StainedGlass, Finish::Glowing};
const Material kWater{{0.004f, 0.010f, 0.016f}, nullptr, Finish::Water};

}  // namespace scenery
