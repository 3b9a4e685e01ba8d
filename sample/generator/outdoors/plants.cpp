#include "sample/generator/outdoors/plants.h"

#include "sample/generator/building/materials.h"
#include "sample/generator/paint/noise.h"

namespace scenery {
namespace {

// A point in the cube from -1 to 1.
CVector3 Scatter(uint32_t seed, uint32_t which) {
    return CVector3(Random(seed, which, 1), Random(seed, which, 2), Random(seed, which, 3)) * 2 - CVector3(1, 1, 1);
}

uint32_t SeedOf(const CBuilder& at) {
    const CVector3 root = at.ToPlace({});
    return static_cast<uint32_t>(1e6f * CellNoise(root.x * 10, root.z * 10));
}

// Leaves of that size around a dark heart.
void Foliage(const CBuilder& at, const CVector3& middle, float radius, float size, const CVector3& colour) {
    const uint32_t seed = SeedOf(at.At(middle));
    at.Lump(middle, CVector3(0.72f, 0.55f, 0.72f) * radius, 0.3f, kWool.Dyed(colour * 0.55f), 4);
    std::vector<Corners> leaves;
    for (uint32_t i = 0; static_cast<float>(i) < 7 * radius * radius / (size * size); ++i) {
        const CVector3 out = Scatter(seed, 3 * i).Normalized() * (radius * (0.7f + 0.4f * Random(seed, i)));
        const CVector3 p = middle + Times(out, {1, 0.78f, 1});
        leaves.push_back({p, p + Scatter(seed, 3 * i + 1) * size, p + Scatter(seed, 3 * i + 2) * size});
    }
    at.Shreds(leaves, kLeaves.Dyed(colour * (0.8f + 0.5f * Random(seed))));
}

struct Limb {
    CVector3 from, direction;
    float length, radius;
    uint32_t seed;
};

// It forks `forks` times more; `tip` gets the end of each twig.
void Grow(const CBuilder& at, Limb limb, int forks, const std::function<void(const CVector3&)>& tip) {
    constexpr uint32_t kParts = 3;
    for (uint32_t i = 0; i < kParts; ++i) {
        limb.direction = (limb.direction + Scatter(limb.seed, i) * 0.2f + CVector3(0, 0.1f, 0)).Normalized();
        const CVector3 to = limb.from + limb.direction * (limb.length / kParts);
        at.Rod(limb.from - limb.direction * (0.3f * limb.radius), to, limb.radius, limb.radius * 0.8f, kDarkOak);
        limb.from = to;
        limb.radius *= 0.8f;
        for (uint32_t twin = 0; forks > 0 && twin < i; ++twin) {
            const uint32_t seed = limb.seed * 7 + i * 2 + twin;
            const CVector3 aside = Cross(limb.direction, Scatter(seed, 9)).Normalized();
            Grow(at,
                 {to, (limb.direction + aside * 0.95f).Normalized(), limb.length * 0.62f, limb.radius * 0.75f, seed},
                 forks - 1, tip);
        }
    }
    tip(limb.from);
}

}  // namespace

void Tree(const CBuilder& at, float height, const CVector3& leaves) {
    Grow(at, {{0, -0.3f, 0}, {0, 1, 0}, 0.58f * height, 0.045f * height, SeedOf(at)}, 2,
         [&](const CVector3& tip) { Foliage(at, tip, 0.17f * height, 0.034f * height, leaves); });
}

void BareTree(const CBuilder& at, float height) {
    Grow(at, {{0, -0.3f, 0}, {0, 1, 0}, 0.52f * height, 0.04f * height, SeedOf(at)}, 5, [](const CVector3&) {});
}

void Bush(const CBuilder& at, float radius, const CVector3& leaves) {
    for (uint32_t i = 0; i < 3; ++i) {
        const CVector3 off = Scatter(SeedOf(at), i) * (0.55f * radius);
        Foliage(at, {off.x, 0.45f * radius + 0.3f * off.y, off.z}, 0.7f * radius, 0.05f + 0.05f * radius, leaves);
    }
}

void Reeds(const CBuilder& at, float radius) {
    const uint32_t seed = SeedOf(at);
    std::vector<Corners> stalks, plumes;
    for (uint32_t i = 0; static_cast<float>(i) < 260 * radius * radius; ++i) {
        const CVector3 foot = Times(Scatter(seed, 3 * i), {radius, 0, radius});
        const CVector3 tip = foot + Times(Scatter(seed, 3 * i + 1), {0.22f, 0.35f, 0.22f}) + CVector3(0.1f, 1.25f, 0);
        const CVector3 side = Times(Scatter(seed, 3 * i + 2), {1, 0, 1}).Normalized() * 0.019f;
        stalks.push_back({foot - side, foot + side, tip});
        if (i % 3 == 0) {
            const CVector3 neck = Lerp(foot, tip, 0.88f);
            plumes.push_back({neck - side * 1.5f, neck + side * 1.5f, tip + CVector3(0.06f, 0.08f, 0)});
        }
    }
    at.Shreds(stalks, kLeaves.Dyed({0.27f, 0.25f, 0.09f}));
    at.Shreds(plumes, kLeaves.Dyed({0.34f, 0.22f, 0.14f}));
}

void Cabbage(const CBuilder& at) {
    at.Lump({0, 0.13f, 0}, {0.12f, 0.12f, 0.12f}, 0.1f, kWool.Dyed({0.22f, 0.34f, 0.17f}), 4);
    for (float heading = 60 * at.Chance(0); heading < 360; heading += 65) {
        at.At({}, heading)
            .Tilted(35)
            .Lump({0, 0, 0.17f}, {0.1f, 0.025f, 0.12f}, 0.2f, kWool.Dyed({0.09f, 0.19f, 0.11f}), 3);
    }
}

}  // namespace scenery
