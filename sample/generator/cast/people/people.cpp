#include "sample/generator/cast/people/people.h"

#include <cmath>

#include "sample/generator/cast/people/looks.h"
#include "sample/generator/cast/workshop/stuffs.h"
#include "sample/generator/paint/shapes.h"

namespace {

constexpr CVector3 kGold{0.90f, 0.72f, 0.30f};
constexpr CVector3 kMadder{0.72f, 0.20f, 0.16f};

CModel Person(const Face& face, const Clothes& clothes) {
    CModel model = DressedBody(clothes, face.skin);
    AddHead(model, face);
    return model;
}

CVector3 OnHead(float x, float y, float z) {
    return kHeadMiddle + CVector3(x, y, z);
}

// Another paint down the front, between two heights.
Paint Fronted(Paint paint, Paint front, float halfWidth, float low, float high) {
    return [=](const Spot& spot) {
        const bool isFront = std::abs(spot.u - 0.5f) < halfWidth && spot.at.z > low && spot.at.z < high;
        return isFront ? front(spot) : paint(spot);
    };
}

// Another paint along a part of the way down a patch.
Paint Edged(Paint paint, float from, float to, const CVector3& colour) {
    return [=](const Spot& spot) { return spot.v > from && spot.v < to ? Cloth(colour)(spot) : paint(spot); };
}

Paint Striped(const CVector3& one, const CVector3& other, float perMetre) {
    return [=](const Spot& spot) { return Cloth(Fraction(spot.at.z * perMetre) < 0.5f ? one : other)(spot); };
}

Paint Plaid(const CVector3& ground, const CVector3& stripe) {
    return [=](const Spot& spot) {
        const float crossed =
            (Fraction(spot.u * 12) < 0.35f ? 0.5f : 0.0f) + (Fraction(spot.at.z * 11) < 0.35f ? 0.5f : 0.0f);
        return Cloth(Lerp(ground, stripe, crossed))(spot);
    };
}

Paint Belt() {
    return Fronted(Cloth(kHide), Plain(kBrass), 0.03f, 0, 2);
}

void AddHat(CModel& model, float brim, float crown, const Paint& paint) {
    model.On(kHead).AddStack({{OnHead(0, 0.02f, 0.085f + crown), 0.035f},
                              {OnHead(0, 0.008f, 0.075f + crown * 0.75f), 0.085f},
                              {OnHead(0, 0.004f, 0.092f), 0.118f},
                              {OnHead(0, 0, 0.066f), brim},
                              {OnHead(0, 0, 0.060f), 0.09f}},
                             paint, 12);
}

// Up, with a point that hangs down the back.
void AddHood(CModel& model, const CVector3& colour) {
    model.On(kHead).AddTube({{OnHead(0, 0.235f, -0.09f), 0},
                             {OnHead(0, 0.205f, 0.005f), 0.034f, 0.040f},
                             {OnHead(0, 0.125f, 0.015f), 0.098f, 0.112f},
                             {OnHead(0, 0.045f, 0.004f), 0.138f, 0.156f},
                             {OnHead(0, -0.030f, 0.002f), 0.144f, 0.160f},
                             {OnHead(0, -0.062f, 0.002f), 0.134f, 0.152f},
                             {OnHead(0, -0.064f, 0.002f), 0.06f, 0.07f}},
                            Edged(Edged(Cloth(colour), 0.70f, 0.77f, kGold), 0.77f, 2, colour * 0.5f), 12);
}

void AddPlait(CModel& model, const CVector3& colour) {
    const CVector3 path[] = {
        OnHead(0.112f, -0.060f, -0.02f), {0.100f, -0.112f, 1.34f}, {0.092f, -0.150f, 1.25f}, {0.086f, -0.152f, 1.14f}};
    std::vector<Ring> rings;
    for (int knot = 0; knot < 9; ++knot) {
        const CVector3 at = Lerp(path[knot / 3], path[knot / 3 + 1], static_cast<float>(knot % 3) / 3);
        rings.push_back({at, knot % 2 == 0 ? 0.018f : 0.028f, 0, knot < 2 ? kHead : kChest});
    }
    rings.insert(rings.end(), {{path[3], 0.024f}, {path[3] - CVector3(0, 0, 0.05f), 0}});
    model.AddTube(rings, Banded(Strands(colour), 1.16f, 1.19f, kMadder), 5);
}

// From ear to ear; the mouth stays free.
void AddBeard(CModel& model, const CVector3& colour) {
    model.On(kHead).AddStack({{OnHead(0, 0.004f, -0.030f), 0.108f, 0.050f},
                              {OnHead(0, -0.020f, -0.082f), 0.106f, 0.082f},
                              {OnHead(0, -0.052f, -0.120f), 0.086f, 0.074f},
                              {OnHead(0, -0.082f, -0.175f), 0.056f, 0.048f},
                              {OnHead(0, -0.100f, -0.225f), 0}},
                             Strands(colour));
    for (const Side side : kBothSides) {
        model.AddTube({{kHeadMiddle + OnSide(side, {0, -0.110f, -0.050f}), 0.009f},
                       {kHeadMiddle + OnSide(side, {0.030f, -0.106f, -0.055f}), 0.013f},
                       {kHeadMiddle + OnSide(side, {0.062f, -0.092f, -0.070f}), 0}},
                      Strands(colour), 5);
    }
}

void AddHobbyHorse(CModel& model) {
    constexpr CVector3 kDapple{0.90f, 0.88f, 0.84f};
    model.On(kHips).AddTube({{{0, 0.55f, 0.16f}, 0.020f}, {{0, -0.34f, 1.02f}, 0.020f}}, Wood(kAshWood), 5);
    const Paint hide = [=](const Spot& spot) {
        const bool isEye = Length({spot.at.y + 0.50f, spot.at.z - 1.255f}) < 0.02f;
        const bool isBridle = std::abs(spot.at.y + 0.60f) < 0.014f;
        return isEye ? kSoot : isBridle ? kMadder : Cloth(spot.at.y < -0.655f ? kDapple * 0.6f : kDapple)(spot);
    };
    model
        .AddTube({{{0, -0.33f, 1.00f}, 0.050f, 0.070f},
                  {{0, -0.38f, 1.16f}, 0.058f, 0.085f},
                  {{0, -0.46f, 1.245f}, 0.066f, 0.085f},
                  {{0, -0.58f, 1.20f}, 0.052f, 0.062f},
                  {{0, -0.69f, 1.135f}, 0.044f, 0.048f}},
                 hide, 8)
        .detail = 1.5f;
    model.AddTube({{{0, -0.25f, 1.02f}, 0.014f, 0.03f},
                   {{0, -0.30f, 1.21f}, 0.024f, 0.05f},
                   {{0, -0.40f, 1.32f}, 0.024f, 0.045f},
                   {{0, -0.50f, 1.33f}, 0}},
                  Strands(kMadder), 5);
    for (const Side side : kBothSides) {
        model.AddTube({{OnSide(side, {0.045f, -0.43f, 1.29f}), 0.022f}, {OnSide(side, {0.06f, -0.42f, 1.40f}), 0}},
                      Cloth(kDapple), 4);
    }
}

// The pole stays where it is when the scarecrow comes down, and so does the jackdaw.
void AddPole(CModel& model) {
    model.On(kRoot).AddTube({{{0, 0.17f, 1.50f}, 0.030f}, {{0, 0.17f, 0}, 0.036f}}, Wood(kOak), 6);
    model.AddTube({{{-0.74f, 0.10f, 1.39f}, 0.022f}, {{0.74f, 0.10f, 1.41f}, 0.022f}}, Wood(kOak, {1, 0, 0}), 5);
    const CVector3 perch{0.47f, 0.10f, 1.43f};
    const Paint feathers = Cloth({0.16f, 0.17f, 0.22f});
    model.AddTube({{perch + CVector3(0, 0.20f, 0.02f), 0.025f, 0.006f},
                   {perch + CVector3(0, 0.07f, 0.06f), 0.036f},
                   {perch + CVector3(0, -0.01f, 0.09f), 0.052f},
                   {perch + CVector3(0, -0.05f, 0.15f), 0.026f}},
                  feathers, 6);
    model.AddBall(perch + CVector3(0, -0.055f, 0.175f), {0.036f, 0.04f, 0.036f}, Cloth({0.36f, 0.38f, 0.44f}), 6);
    model.AddTube({{perch + CVector3(0, -0.085f, 0.175f), 0.013f}, {perch + CVector3(0, -0.135f, 0.168f), 0}},
                  Plain(kSoot), 4);
}

}  // namespace

CModel Wennet() {
    constexpr CVector3 kGreen{0.22f, 0.56f, 0.28f};
    constexpr CVector3 kRusset{0.76f, 0.42f, 0.20f};
    const Face face{.eyes = {0.20f, 0.50f, 0.32f},
                    .hair = {0.80f, 0.38f, 0.14f},
                    .nose = 0.85f,
                    .hasLashes = true,
                    .hasFreckles = true};
    CModel model = Person(face, {.top = Cloth(kRusset),
                                 .sleeves = Cloth(kLinen),
                                 .skirt = Banded(Draped(kRusset), 0.535f, 0.57f, kGold),
                                 .legs = Cloth({0.36f, 0.33f, 0.42f}),
                                 .boots = Cloth(kHide * 1.15f),
                                 .belt = Belt(),
                                 .hem = 0.51f});
    AddHair(model, face.hair, {.front = 62, .side = 108, .back = 108, .ragged = 5});
    AddHood(model, kGreen);
    AddPlait(model, face.hair);
    AddMantle(model, 1, 1.19f, 0.13f, Edged(Cloth(kGreen), 0.61f, 0.70f, kGold));
    model.On(kHips).AddBall({-0.135f, 0.085f, 0.91f}, {0.055f, 0.045f, 0.062f}, Cloth(kHide * 1.3f), 6);  // a pouch
    GrowHead(model, 1.15f);
    return model;
}

CModel Osk() {
    constexpr CVector3 kPlum{0.50f, 0.22f, 0.38f};
    const Face face{.skin = {0.93f, 0.71f, 0.60f},
                    .eyes = {0.30f, 0.42f, 0.55f},
                    .hair = {0.86f, 0.85f, 0.86f},
                    .nose = 1.45f,
                    .eyeHeight = 0.72f,
                    .smile = 0.7f,
                    .worry = -0.5f,
                    .hasLashes = true,
                    .hasWrinkles = true};
    CModel model =
        Person(face, {.girth = 1.7f,
                      .top = Fronted(Cloth(kPlum), Cloth(kLinen), 0.085f, 0, 1.25f),
                      .sleeves = Banded(Cloth(kPlum), 0, 0.91f, kLinen),
                      .skirt = Fronted(Draped(kPlum), Banded(Draped(kLinen), 0.38f, 0.41f, kMadder), 0.13f, 0.33f, 2),
                      .legs = Cloth(kLinen * 0.7f),
                      .boots = Cloth(kHide * 0.7f),
                      .belt = Cloth(kLinen),
                      .hem = 0.20f});
    AddHair(model, face.hair, {.front = 50, .side = 92, .back = 128});
    model.AddBall(OnHead(0, 0.065f, 0.150f), {0.066f, 0.066f, 0.058f}, Strands(face.hair));
    model.AddTube({{OnHead(-0.115f, 0.065f, 0.145f), 0.006f}, {OnHead(0.115f, 0.065f, 0.185f), 0.006f}}, Plain(kOak),
                  4);
    GrowHead(model, 1.26f);
    return model;
}

CModel Ebbrit() {
    constexpr CVector3 kHeather{0.22f, 0.40f, 0.46f};
    const Face face{.skin = {0.80f, 0.56f, 0.40f},
                    .hair = {0.20f, 0.14f, 0.12f},
                    .nose = 1.1f,
                    .eyeHeight = 0.85f,
                    .smile = 0.6f,
                    .hasLashes = true};
    CModel model = Person(face, {.girth = 1.05f,
                                 .top = Fronted(Fleece(kLinen), Cloth(kHeather), 0.04f, 0, 2),
                                 .sleeves = Cloth(kHeather),
                                 .skirt = Plaid(kHeather, {0.62f, 0.62f, 0.40f}),
                                 .legs = Cloth(kLinen * 0.75f),
                                 .boots = Cloth(kHide),
                                 .belt = Belt(),
                                 .hem = 0.33f});
    AddMantle(model, 1.15f, 1.20f, 0.22f, Fleece(kLinen));
    AddHair(model, face.hair, {.front = 58, .side = 112, .back = 140, .ragged = 3});
    model.AddTube({{OnHead(0, 0.09f, -0.03f), 0.06f, 0.04f},
                   {OnHead(0, 0.15f, -0.16f), 0.05f, 0.03f},
                   {OnHead(0, 0.17f, -0.32f), 0}},
                  Strands(face.hair), 6);
    AddHat(model, 0.235f, 0.085f, Banded(Strands(kStraw), 1.582f, 1.61f, kMadder));
    GrowHead(model, 1.1f);
    return model;
}

CModel Corm() {
    constexpr CVector3 kGrey{0.56f, 0.55f, 0.56f};
    const Face face{.skin = {0.96f, 0.72f, 0.60f},
                    .hair = {0.50f, 0.34f, 0.22f},
                    .nose = 1.6f,
                    .eyeHeight = 0.8f,
                    .smile = 1.35f,
                    .worry = 0.6f};
    CModel model = Person(face, {.girth = 1.95f,
                                 .top = Cloth(kGrey),
                                 .sleeves = Draped(kGrey),
                                 .skirt = Fronted(Draped(kGrey), Striped(kStraw, kStraw * 0.7f, 22), 0.011f, 0.5f, 2),
                                 .legs = Plain(face.skin),
                                 .boots = Cloth(kHide),
                                 .belt = Strands(kStraw),
                                 .hem = 0.15f});
    AddMantle(model, 1.95f, 1.19f, 0.10f, Cloth(kGrey * 0.72f));
    model.AddBall({0, 0.15f, 1.33f}, {0.13f, 0.085f, 0.075f}, Draped(kGrey * 0.66f));  // the cowl
    model.AddLoop({0, -0.315f, 1.11f}, 0.030f, 0.008f, Plain(kBrass));
    model.AddBlock({{-0.008f, -0.325f, 1.05f}, {0.008f, -0.31f, 1.16f}}, Plain(kBrass));
    model.AddBlock({{-0.046f, -0.325f, 1.102f}, {0.046f, -0.31f, 1.118f}}, Plain(kBrass));
    AddHair(model, face.hair, {.front = 0, .side = 96, .back = 122, .ragged = 3, .bald = 70});
    GrowHead(model, 1.26f);
    return model;
}

CModel Marrel() {
    constexpr CVector3 kWoad{0.36f, 0.50f, 0.76f};
    const Face face{.skin = {0.96f, 0.78f, 0.66f},
                    .eyes = {0.28f, 0.42f, 0.66f},
                    .hair = {0.90f, 0.72f, 0.36f},
                    .eyeHeight = 0.78f,
                    .smile = 0.7f,
                    .worry = 1.0f,
                    .hasLashes = true};
    CModel model = Person(face, {.girth = 1.18f,
                                 .top = Cloth(kWoad),
                                 .sleeves = Banded(Cloth(kWoad), 0, 0.89f, kLinen),
                                 .skirt = Banded(Draped(kWoad), 0.20f, 0.25f, kLinen),
                                 .legs = Cloth(kLinen),
                                 .boots = Cloth(kHide),
                                 .belt = Cloth(kWoad * 0.6f),
                                 .hem = 0.17f});
    AddMantle(model, 1.18f, 1.15f, 0.26f, Edged(Plaid(kMadder, {0.92f, 0.62f, 0.42f}), 0.64f, 0.72f, kLinen));
    AddHair(model, face.hair, {.front = 54, .side = 116, .back = 140});
    for (const Side side : kBothSides) {
        model.AddBall(kHeadMiddle + OnSide(side, {0.116f, 0.022f, -0.035f}), {0.036f, 0.055f, 0.058f},
                      Strands(face.hair));
    }
    GrowHead(model, 1.17f);
    return model;
}

CModel Tavi(float blush) {
    constexpr CVector3 kWeld{0.88f, 0.68f, 0.22f};
    const Face face{.eyes = {0.28f, 0.42f, 0.66f},
                    .hair = {0.42f, 0.25f, 0.13f},
                    .nose = 0.9f,
                    .eyeHeight = 1.08f,
                    .smile = 0.15f,
                    .worry = 1.2f,
                    .blush = blush,
                    .hasFreckles = true};
    CModel model = Person(face, {.girth = 1.15f,
                                 .top = Cloth(kWeld),
                                 .sleeves = Cloth(kWeld),
                                 .skirt = Banded(Cloth(kWeld), 0, 0.73f, kHide),
                                 .legs = Cloth({0.34f, 0.40f, 0.28f}),
                                 .boots = Cloth(kHide),
                                 .belt = Belt(),
                                 .hem = 0.70f});
    AddHair(model, face.hair, {.front = 60, .side = 88, .back = 126, .ragged = 7});
    model.AddTube(
        {{OnHead(0, 0.04f, 0.12f), 0.03f}, {OnHead(0.01f, 0.06f, 0.165f), 0.016f}, {OnHead(0.03f, 0.03f, 0.195f), 0}},
        Strands(face.hair), 5);
    // A scarf of the blue wool, and the one mitten that he still has.
    model.On(kChest).AddStack({{{0, 0, 1.385f}, 0.075f}, {{0, -0.005f, 1.35f}, 0.108f}, {{0, -0.005f, 1.31f}, 0.10f}},
                              Fleece(kBlueWool));
    model.AddTube({{{0.05f, -0.105f, 1.33f}, 0.035f, 0.014f},
                   {{0.06f, -0.142f, 1.22f}, 0.038f, 0.014f},
                   {{0.06f, -0.142f, 1.10f}, 0.038f, 0.012f}},
                  Fleece(kBlueWool), 6);
    model.On(kWrist).AddBall(model.rig[kGrip].pivot, {0.038f, 0.056f, 0.078f}, Fleece(kMadder));
    GrowHead(model, 1.45f);
    return model;
}

CModel Nib() {
    constexpr CVector3 kSmock{0.30f, 0.66f, 0.68f};
    const Face face{
        .skin = {0.72f, 0.48f, 0.34f}, .hair = {0.16f, 0.11f, 0.10f}, .nose = 0.8f, .eyeHeight = 1.15f, .smile = 1.5f};
    CModel model = Person(face, {.girth = 1.3f,
                                 .top = Cloth(kSmock),
                                 .sleeves = Cloth(kSmock),
                                 .skirt = Cloth(kSmock),
                                 .legs = Cloth({0.52f, 0.30f, 0.22f}),
                                 .boots = Cloth(kHide),
                                 .belt = Cloth(kHide),
                                 .hem = 0.74f});
    AddHair(model, face.hair, {.front = 64, .side = 90, .back = 124, .ragged = 5});
    model.AddStack({{OnHead(0, 0.10f, 0.25f), 0},
                    {OnHead(0, 0.04f, 0.18f), 0.055f},
                    {OnHead(0, 0.008f, 0.12f), 0.098f},
                    {OnHead(0, 0.004f, 0.068f), 0.122f}},
                   Striped(kSmock, kGold, 22));
    model.AddBall(OnHead(0, 0.105f, 0.255f), {0.03f, 0.03f, 0.03f}, Fleece(kLinen), 6);
    GrowHead(model, 1.62f);
    AddHobbyHorse(model);
    return model;
}

CModel Dunnic() {
    constexpr CVector3 kNavy{0.20f, 0.30f, 0.48f};
    const Face face{.skin = {0.88f, 0.62f, 0.48f},
                    .eyes = {0.28f, 0.42f, 0.50f},
                    .hair = {0.56f, 0.28f, 0.13f},
                    .nose = 1.5f,
                    .eyeHeight = 0.72f,
                    .hasWrinkles = true};
    CModel model = Person(face, {.girth = 1.45f,
                                 .top = Banded(Banded(Cloth(kNavy), 1.16f, 1.19f, kLinen), 1.21f, 1.24f, kLinen),
                                 .sleeves = Banded(Cloth(kNavy), 0, 0.95f, face.skin),
                                 .skirt = Cloth(kNavy),
                                 .legs = Cloth({0.52f, 0.44f, 0.32f}),
                                 .boots = Cloth(kHide * 0.7f),
                                 .belt = Belt(),
                                 .hem = 0.70f});
    AddHair(model, face.hair, {.front = 52, .side = 90, .back = 126, .ragged = 3});
    AddBeard(model, face.hair);
    AddHat(model, 0.142f, 0.065f, Cloth({0.78f, 0.62f, 0.22f}));
    GrowHead(model, 1.18f);
    return model;
}

CModel Scarecrow() {
    constexpr CVector3 kCoat{0.40f, 0.34f, 0.44f};
    const Face face{.skin = {0.80f, 0.68f, 0.46f}, .hair = kStraw, .isSack = true};
    CModel model = Person(face, {.girth = 1.1f,
                                 .top = Fronted(Cloth(kCoat), Strands(kStraw), 0.022f, 0, 2),
                                 .sleeves = Banded(Cloth(kCoat), 1.0f, 1.1f, kMadder),
                                 .skirt = Fronted(Draped(kCoat), Plaid(kMadder, kLinen), 0.06f, 0.70f, 0.84f),
                                 .legs = Striped({0.45f, 0.40f, 0.28f}, {0.30f, 0.28f, 0.20f}, 9),
                                 .boots = Strands(kStraw),
                                 .belt = Strands(kStraw),
                                 .hem = 0.62f});
    for (const Side side : kBothSides) {
        const CVector3 wrist = model.rig[kWrist + side].pivot;
        model.On(kWrist + side)
            .AddStack({{wrist + CVector3(0, 0, 0.03f), 0.035f}, {wrist - CVector3(0, 0, 0.13f), 0.07f}},
                      Strands(kStraw), 6);
    }
    AddHair(model, face.hair, {.front = 62, .side = 108, .back = 130, .ragged = 12});
    model.AddTube({{OnHead(0, -0.10f, -0.03f), 0.018f}, {OnHead(0, -0.20f, -0.04f), 0}}, Cloth({0.92f, 0.48f, 0.14f}),
                  5);
    AddHat(model, 0.21f, 0.17f, Banded(Cloth({0.28f, 0.24f, 0.20f}), 1.582f, 1.62f, kMadder));
    GrowHead(model, 1.26f);
    AddPole(model);
    return model;
}
