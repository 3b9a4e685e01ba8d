// What is found and what is held. All of it is larger than in life, or nobody would see it from across a room.
#include <cmath>

#include "sample/generator/cast/things/things.h"
#include "sample/generator/cast/workshop/stuffs.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"

namespace {

constexpr float kWickHeight = 0.085f;  // over a lantern's foot
constexpr CVector3 kRed{0.72f, 0.20f, 0.16f};

// A tally on its loop of cord.
CModel Tally(const CVector3& radii, Paint paint, const CVector3& cord) {
    CModel model = PlainThing();
    model.AddBall({0, 0, radii.z}, radii, std::move(paint), 12).detail = 2;
    model.AddTube({{{0.05f, 0, 0.03f}, 0.007f},
                   {{0.13f, -0.05f, 0.007f}, 0.007f},
                   {{0.21f, -0.02f, 0.007f}, 0.007f},
                   {{0.20f, 0.05f, 0.007f}, 0.007f},
                   {{0.12f, 0.05f, 0.007f}, 0.007f},
                   {{0.05f, 0.01f, 0.03f}, 0.007f}},
                  Plain(cord), 4);
    return model;
}

CModel Woolly(float size, uint32_t locks) {
    CModel model = PlainThing();
    for (uint32_t i = 0; i < locks; ++i) {
        const float radius = size * (0.45f + 0.2f * Random(i, 1));
        const CVector3 out = Turned({0, 0, 137.0f * static_cast<float>(i)}).Rotate({size * 0.6f, 0, 0});
        model.AddBall(out + CVector3(0, 0, radius * 0.8f + size * 0.5f * Random(i, 2)), {radius, radius, radius * 0.8f},
                      Fleece(kBlueWool * 1.1f), 7);
    }
    return model;
}

void AddReed(CModel& model, const CVector3& foot, const CVector3& tip, float thickness) {
    const Paint stalk = [](const Spot& spot) {
        return CVector3(0.66f, 0.72f, 0.32f) * (Fraction(spot.v * 5) < 0.08f ? 0.55f : 1.0f);
    };
    model.AddTube({{foot, 0.014f * thickness}, {Lerp(foot, tip, 0.8f), 0.011f * thickness}}, stalk, 5);
    model.AddTube({{Lerp(foot, tip, 0.78f), 0.016f * thickness},
                   {Lerp(foot, tip, 0.86f), 0.024f * thickness},
                   {tip, 0.012f * thickness}},
                  Cloth(kHide * 1.3f), 5);
}

}  // namespace

CModel Bead() {
    const Paint crossed = [](const Spot& spot) {
        const bool isCut = std::abs(spot.at.x) < 0.007f || std::abs(spot.at.z - 0.075f) < 0.007f;
        return Metal(kBrass * (isCut ? 0.55f : 1.1f))(spot);
    };
    return Tally({0.068f, 0.068f, 0.068f}, crossed, kRed);
}

CModel Pebble() {
    const Paint carved = [](const Spot& spot) {
        const bool isCut = Triskele({spot.at.x, spot.at.z - 0.07f}, 0.062f) > 0.35f;
        return isCut ? CVector3(0.25f, 0.90f, 0.80f) : Cloth({0.52f, 0.55f, 0.62f})(spot);
    };
    return Tally({0.085f, 0.05f, 0.072f}, carved, {0.22f, 0.56f, 0.28f});
}

CModel Tuft() {
    return Woolly(0.09f, 4);
}

CModel Wool() {
    return Woolly(0.17f, 7);
}

CModel Reeds() {
    CModel model = PlainThing();
    AddReed(model, {-0.07f, 0, 0}, {-0.22f, 0.04f, 1.15f}, 1.5f);
    AddReed(model, {0, -0.04f, 0}, {0.02f, -0.08f, 1.32f}, 1.1f);
    AddReed(model, {0.07f, 0.02f, 0}, {0.24f, 0.06f, 1.22f}, 0.75f);
    for (const float turn : {20.0f, 110.0f, 200.0f, 290.0f}) {
        const CQuaternion round = Turned({0, 0, turn});
        model.AddTube(
            {{{}, 0.012f}, {round.Rotate({0, 0.14f, 0.5f}), 0.02f, 0.006f}, {round.Rotate({0, 0.38f, 0.72f}), 0}},
            Cloth({0.42f, 0.58f, 0.24f}), 4);
    }
    return model;
}

// It stands on edge, stuck in the ground.
CModel Key() {
    CModel model = PlainThing();
    model.AddLoop({0, 0, 0.25f}, 0.05f, 0.013f, Metal(kBrass));
    model.AddTube({{{0, 0, 0.205f}, 0.013f}, {{}, 0.012f}}, Metal(kBrass), 6);
    for (const float z : {0.02f, 0.065f}) {
        model.AddBlock({{0, -0.008f, z}, {0.058f, 0.008f, z + 0.026f}}, Plain(kBrass));
    }
    return model;
}

CModel Clapper() {
    CModel model = HungThing();
    model.AddLoop({0, 0, 0.38f}, 0.032f, 0.011f, Metal(kIron * 1.5f));
    model.AddStack({{{0, 0, 0.35f}, 0.014f},
                    {{0, 0, 0.16f}, 0.02f},
                    {{0, 0, 0.125f}, 0.05f},
                    {{0, 0, 0.085f}, 0.06f},
                    {{0, 0, 0.045f}, 0.045f},
                    {{0, 0, 0.03f}, 0.018f},
                    {{}, 0.02f}},
                   Metal(kIron * 1.5f), 8);
    return model;
}

CModel Mitten() {
    CModel model = PlainThing();
    model.AddStack({{{0, 0, 0.19f}, 0.02f, 0.01f},
                    {{0, 0, 0.16f}, 0.048f, 0.024f},
                    {{0, 0, 0.09f}, 0.054f, 0.028f},
                    {{0, 0, 0.045f}, 0.04f, 0.024f},
                    {{}, 0.046f, 0.028f}},
                   Banded(Fleece(kRed), -1, 0.04f, kLinen), 8);
    model.AddTube({{{0.03f, 0, 0.07f}, 0.022f}, {{0.075f, 0, 0.115f}, 0.019f}, {{0.085f, 0, 0.135f}, 0}}, Fleece(kRed),
                  6);
    return model;
}

CModel Oatcake() {
    const Paint baked = [](const Spot& spot) {
        const bool isScored = std::min(std::abs(spot.at.x), std::abs(spot.at.y)) < 0.004f;
        return Fleece(CVector3(0.88f, 0.66f, 0.36f) * (isScored ? 0.6f : 1.0f))(spot);
    };
    CModel model = PlainThing();
    model.AddBall({0, 0, 0.022f}, {0.10f, 0.10f, 0.022f}, baked, 12);
    return model;
}

// Rolled up, with a string round it.
CModel Felt() {
    const Paint rolled = [](const Spot& spot) {
        const float fromCore = Length({spot.at.y, spot.at.z - 0.055f});
        const bool isGap = fromCore < 0.046f && Fraction(fromCore * 60 + spot.u) < 0.3f;
        return Cloth(std::abs(spot.at.x) < 0.008f ? kLinen
                                                  : CVector3(0.44f, 0.56f, 0.42f) * (isGap ? 0.5f : 1.0f))(spot);
    };
    CModel model = HungThing();
    model.AddTube({{{-0.13f, 0, 0.055f}, 0.055f}, {{0, 0, 0.055f}, 0.048f}, {{0.13f, 0, 0.055f}, 0.055f}}, rolled, 10);
    return model;
}

CModel Straw() {
    CModel model = PlainThing();
    for (uint32_t i = 0; i < 12; ++i) {
        const CVector3 middle(0.24f * Random(i, 1) - 0.12f, 0.24f * Random(i, 2) - 0.12f, 0.035f);
        const CVector3 half = Turned({0, 10, 360 * Random(i, 3)}).Rotate({0.17f, 0, 0});
        model.AddTube({{middle - half, 0.007f}, {middle + half, 0.007f}}, Plain(kStraw * (0.85f + 0.3f * Random(i, 4))),
                      4);
    }
    return model;
}

CModel Mug() {
    constexpr CVector3 kClay{0.74f, 0.46f, 0.26f};
    const auto ring = [](float z, float radius) { return Ring{{0.06f, -0.05f, z}, radius}; };
    CModel model = PlainThing();
    model.AddStack(
        {ring(0.055f, 0.044f), ring(0.075f, 0.050f), ring(0.04f, 0.052f), ring(-0.02f, 0.058f), ring(-0.055f, 0.048f)},
        [=](const Spot& spot) {
            return spot.v < 0.2f ? kHide * 0.6f : Banded(Cloth(kClay), 0.02f, 0.04f, kLinen)(spot);
        });
    model.AddLoop({0, -0.05f, 0.01f}, 0.032f, 0.009f, Cloth(kClay));
    return model;
}

CModel Crook() {
    std::vector<Ring> rings = {{{0, 0, -0.78f}, 0.022f}};
    for (const float turn : {0.0f, 45.0f, 90.0f, 135.0f, 180.0f, 225.0f}) {
        rings.push_back({CVector3(0, -0.12f, 0.92f) + Turned({turn, 0, 0}).Rotate({0, 0.12f, 0}), 0.028f});
    }
    rings.push_back({{0, -0.24f, 0.71f}, 0.02f});
    CModel model = PlainThing();
    model.AddTube(rings, Wood(kAshWood * 1.3f), 6);
    return model;
}

CModel Reed(float thickness) {
    CModel model = PlainThing();
    AddReed(model, {0, 0, -0.1f}, {0, -0.12f, 0.45f}, thickness);
    return model;
}

// Held by the end of its stick, the twigs up.
CModel Broom() {
    CModel model = PlainThing();
    model.AddTube({{{0, 0, 0.62f}, 0.016f}, {{0, 0, -0.3f}, 0.016f}}, Wood(kAshWood), 6);
    model.AddStack({{{0, 0, 0.98f}, 0.12f, 0.07f},
                    {{0, 0, 0.74f}, 0.075f, 0.055f},
                    {{0, 0, 0.62f}, 0.036f},
                    {{0, 0, 0.55f}, 0.042f}},
                   Banded(Strands(kStraw), 0.60f, 0.645f, kRed));
    return model;
}

CModel Pillow() {
    const Paint ticking = [](const Spot& spot) {
        return Cloth(Fraction(spot.at.x * 13) < 0.3f ? kBlueWool * 1.2f : kLinen)(spot);
    };
    CModel model = PlainThing();
    model.AddStack({{{0, 0, 0.36f}, 0.24f, 0.005f},
                    {{0, 0, 0.29f}, 0.225f, 0.06f},
                    {{0, 0, 0.16f}, 0.215f, 0.085f},
                    {{0, 0, 0.03f}, 0.225f, 0.06f},
                    {{0, 0, -0.04f}, 0.24f, 0.005f}},
                   ticking, 12);
    return model;
}

CModel OilCan() {
    constexpr CVector3 kCopper{0.82f, 0.48f, 0.28f};
    constexpr CVector3 kSpout{0, -0.28f, 0.09f};
    CModel model = PlainThing();
    model.AddStack({{{0, -0.08f, 0.07f}, 0.018f},
                    {{0, -0.08f, 0.05f}, 0.022f},
                    {{0, -0.08f, 0.01f}, 0.055f},
                    {{0, -0.08f, -0.07f}, 0.065f}},
                   Metal(kCopper));
    model.AddTube({{{0, -0.12f, -0.03f}, 0.016f}, {kSpout, 0.005f}}, Metal(kBrass), 5);
    model.AddTube({{{0, -0.05f, 0.03f}, 0.008f},
                   {{0, 0.015f, 0.025f}, 0.008f},
                   {{0, 0.02f, -0.03f}, 0.008f},
                   {{0, -0.03f, -0.055f}, 0.008f}},
                  Metal(kBrass), 4);
    model.rig.push_back({"spout", kBody, kSpout});
    return model;
}

// On the box of the clapper it holds the clapper's ball.
CModel Saucepan() {
    const auto ring = [](float z, float radius) { return Ring{{0, 0, z}, radius}; };
    CModel model = HungThing();
    model.AddStack(
        {ring(0, 0.098f), ring(0.1f, 0.106f), ring(0.102f, 0.118f), ring(0.085f, 0.114f), ring(-0.015f, 0.106f)},
        Metal({0.84f, 0.50f, 0.30f}), 12);
    model.AddTube({{{0.29f, 0, 0.07f}, 0.016f, 0.01f}, {{0.105f, 0, 0.08f}, 0.011f, 0.008f}}, Metal(kIron), 6);
    return model;
}

CModel HandLantern() {
    CModel model = PlainThing();
    AddLantern(model, {0, 0, kHandLanternWick - kWickHeight});
    return model;
}

// An open cage, so that the flame shows.
void AddLantern(CModel& model, const CVector3& foot) {
    const auto at = [&](float z) { return foot + CVector3(0, 0, z); };
    model.AddLoop(at(0.325f), 0.035f, 0.006f, Metal(kBrass));
    model.AddStack({{at(0.295f), 0.018f}, {at(0.23f), 0.088f}, {at(0.215f), 0.088f}}, Metal(kBrass), 6);
    model.AddStack({{at(0.028f), 0.082f}, {at(0), 0.09f}}, Metal(kBrass), 6);
    model.AddStack({{at(0.09f), 0.022f}, {at(0.028f), 0.024f}}, Plain({1.0f, 0.95f, 0.75f}), 6);
    for (int bar = 0; bar < 6; ++bar) {
        const CVector3 out = Turned({0, 0, 60.0f * static_cast<float>(bar)}).Rotate({0, 0.076f, 0});
        model.AddTube({{at(0.22f) + out, 0.005f}, {at(0.02f) + out, 0.005f}}, Plain(kBrass * 0.7f), 3);
    }
    model.rig.push_back({"flame", kBody, at(kWickHeight)});
}
