// The things that stand on the floor, and their moves.
#include <cmath>

#include "sample/generator/cast/things/things.h"
#include "sample/generator/cast/workshop/stuffs.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"

namespace {

// A move that turns the joint "body" and nothing else.
Move Turning(const char* name, const Rig& rig, int frames, std::function<CVector3(float frame)> degrees) {
    return {name, frames, [joints = rig.size(), degrees = std::move(degrees)](float frame) {
                Pose pose(joints);
                pose[kBody].orientation = Turned(degrees(frame));
                return pose;
            }};
}

// The engine takes this joint for where a thing is: what is faced, measured to and looked at.
void AddAnchor(CModel& model, const CVector3& at) {
    model.rig.push_back({"Paction", kRoot, at});
}

constexpr float kDoorWidth = 1.1f;
constexpr float kDoorHeight = 2.1f;

CModel PlankDoor(const CVector3& colour) {
    const Paint planks = [colour](const Spot& spot) {
        const float plank = spot.at.x * 5 / kDoorWidth;
        const float gap = Smooth(0.44f, 0.5f, std::abs(Fraction(plank) - 0.5f));
        const CVector3 wood = Wood(colour)(spot) * ((0.88f + 0.24f * CellNoise(plank, 0)) * (1 - 0.65f * gap));
        // Two hinges that taper from the left, with their nails.
        const float fromHinge = std::abs(std::abs(spot.at.z - 1.05f) - 0.62f);
        if (spot.at.x > 0.86f || fromHinge > 0.05f - 0.03f * spot.at.x) {
            return wood;
        }
        return kIron * (Length({(Fraction(plank) - 0.5f) * 0.22f, fromHinge}) < 0.016f ? 1.3f : 0.55f);
    };
    CModel model = PlainThing();
    const Block leaf{{0, -0.03f, 0}, {kDoorWidth, 0.03f, kDoorHeight}};
    model.AddBlock(leaf, planks);
    for (const float y : {-0.045f, 0.045f}) {
        model.AddLoop({0.94f, y, 1.0f}, 0.06f, 0.011f, Metal(kBrass));
    }
    model.obstacle = leaf;
    AddAnchor(model, {kDoorWidth * 0.6f, 0, 1.0f});
    return model;
}

constexpr float kRackHeight = 1.85f;
constexpr float kRugFold = 1.15f;
enum RugJoint { kLowerHalf = 2, kRack };

CVector3 RugColour(const Spot& spot) {
    constexpr CVector3 kRed{0.66f, 0.17f, 0.15f};
    constexpr CVector3 kBlue{0.17f, 0.24f, 0.45f};
    const Point2 p{spot.at.x, spot.at.z - 1.15f};
    if (p.y < -0.66f) {
        return kLinen * (Fraction(p.x * 22) < 0.6f ? 1.0f : 0.45f);
    }
    const float inside = -BoxDistance(p, {}, {0.6f, 0.66f});
    const float along = std::abs(p.x) - 0.6f > std::abs(p.y) - 0.66f ? p.y : p.x;
    const bool isZigzag = std::abs(inside - 0.055f - 0.12f * std::abs(Fraction(along * 6) - 0.5f)) < 0.018f;
    const bool isGold = inside < 0.16f ? isZigzag : inside < 0.18f || Triskele(p, 0.36f) > 0.35f;
    return Cloth(isGold ? kStraw : inside < 0.16f ? kBlue : kRed)(spot);
}

// Degrees toward the one who beats it: away with each blow, and back into her face in frame 72.
float RugSwing(float frame) {
    const auto pulse = [frame](float from, float to) { return std::sin(kPi * Clamp01((frame - from) / (to - from))); };
    return -16 * pulse(16, 36) - 52 * pulse(40, 66) + 46 * pulse(66, 88) - 20 * pulse(88, 106) + 7 * pulse(106, 122);
}

}  // namespace

CModel Door() {
    return PlankDoor(kOak * 1.1f);
}

CModel ChapelDoor() {
    return PlankDoor({0.52f, 0.23f, 0.16f});
}

Moves DoorMoves() {
    constexpr int kFrames = 33;
    constexpr float kOpen = 140;  // out of the way, and out of sight from outside
    const Rig rig = Door().rig;
    return {Turning("door_shut", rig, 10, [](float) { return CVector3(); }),
            Turning("door_open", rig, kFrames,
                    [](float frame) { return CVector3(0, 0, kOpen * Smooth(0, kFrames, frame)); }),
            Turning("door_opened", rig, 10, [](float) { return CVector3(0, 0, kOpen); }),
            Turning("door_close", rig, kFrames,
                    [](float frame) { return CVector3(0, 0, kOpen * Smooth(kFrames, 0, frame)); })};
}

CModel Rug() {
    CModel model(
        CModel::Kind::Rigid,
        {RootJoint(), {"body", kRoot, {0, 0, kRackHeight}}, {"lower", kBody, {0, 0, kRugFold}}, {"rack", kRoot, {}}});
    model.On(kBody).AddBlock({{-0.6f, -0.012f, kRugFold - 0.01f}, {0.6f, 0.012f, kRackHeight - 0.02f}}, RugColour);
    model.On(kLowerHalf).AddBlock({{-0.6f, -0.011f, 0.42f}, {0.6f, 0.011f, kRugFold}}, RugColour);
    model.On(kRack)
        .AddTube({{{-0.8f, 0, kRackHeight}, 0.032f}, {{0.8f, 0, kRackHeight}, 0.032f}}, Wood(kOak, {1, 0, 0}), 6)
        .detail = 0.5f;
    for (const float x : {-0.72f, 0.72f}) {
        model.AddTube({{{x, 0, kRackHeight + 0.08f}, 0.032f}, {{x, 0, 0.04f}, 0.038f}}, Wood(kOak), 6).detail = 0.5f;
        model.AddBlock({{x - 0.04f, -0.25f, 0}, {x + 0.04f, 0.25f, 0.07f}}, Wood(kOak, {0, 1, 0}));
    }
    model.obstacle = {{-0.76f, -0.08f, 0}, {0.76f, 0.08f, kRackHeight}};
    AddAnchor(model, {0, 0, 1.0f});
    return model;
}

Moves RugMoves() {
    const Rig rig = Rug().rig;
    return {Turning("rug_hang", rig, 120, [](float frame) { return CVector3(std::sin(2 * kPi * frame / 120), 0, 0); }),
            {"rug_swing", 132, [joints = rig.size()](float frame) {
                 Pose pose(joints);
                 pose[kBody].orientation = Turned({-RugSwing(frame), 0, 0});
                 // The lower half comes after, and whips beyond.
                 pose[kLowerHalf].orientation = Turned({-0.9f * RugSwing(frame - 3) + 0.3f * RugSwing(frame), 0, 0});
                 return pose;
             }}};
}

CModel Boat() {
    constexpr float kLength = 3.6f;
    // u runs from one gunwale under the keel to the other, v from the bow to the stern.
    const auto hull = [](float u, float v, float inset) {
        const float fullness = std::pow(std::max(std::sin(kPi * v), 0.0f), 0.6f);
        const float gunwale = 0.42f + 1.1f * (v - 0.5f) * (v - 0.5f);
        const float depth = gunwale + (0.15f - inset * 4) * fullness;
        return CVector3(std::cos(kPi * u) * (0.68f - inset) * fullness, (v - 0.5f) * kLength,
                        gunwale - depth * std::pow(std::max(std::sin(kPi * u), 0.0f), 0.7f));
    };
    const auto strakes = [](const CVector3& colour, const CVector3& topmost) {
        return [=](const Spot& spot) {
            const float strake = std::abs(spot.u - 0.5f) * 14;
            return Wood(strake > 6 ? topmost : colour, {0, 1, 0})(spot) *
                   (0.65f + 0.4f * Smooth(0, 0.4f, 1 - Fraction(strake)));
        };
    };
    CModel model = PlainThing();
    model.AddSurface(
        8, 12, [&](float u, float v) { return hull(u, v, 0); }, strakes(kOak * 0.85f, {0.24f, 0.42f, 0.56f}));
    model.AddSurface(
        8, 12, [&](float u, float v) { return hull(1 - u, v, 0.05f); }, strakes(kAshWood, kAshWood));
    for (const float u : {0.0f, 1.0f}) {
        std::vector<Ring> rail;
        for (int i = 0; i <= 12; ++i) {
            rail.push_back({hull(u, static_cast<float>(i) / 12, 0.025f), 0.04f});
        }
        model.AddTube(rail, Wood(kOak, {0, 1, 0}), 4);
    }
    for (const float y : {-0.65f, 0.55f}) {
        model.AddBlock({{-0.56f, y - 0.12f, 0.30f}, {0.56f, y + 0.12f, 0.34f}}, Wood(kOak, {1, 0, 0}));
    }
    model.AddTube({{{0, -1.72f, 0.3f}, 0.04f}, {{0, -1.84f, 0.75f}, 0.045f}, {{0, -1.80f, 1.0f}, 0.03f}}, Wood(kOak),
                  5);
    for (const Side side : kBothSides) {
        const CVector3 thole = OnSide(side, {0.68f, 0, 0.52f});
        const auto along = [&](float way) { return thole + OnSide(side, {0.8f, 0.5f, -0.5f}) * way; };
        model.rig.push_back({side == kLeft ? "left_oar" : "right_oar", kBody, thole});
        model.On(kOar + side).AddTube({{along(-0.65f), 0.028f}, {along(0.6f), 0.032f}}, Wood(kAshWood * 1.2f), 5);
        model.AddTube({{along(0.55f), 0.03f}, {along(0.7f), 0.08f}, {along(1.2f), 0.09f}}, Wood(kAshWood * 1.2f), 4);
    }
    return model;
}

Moves BoatMoves() {
    return {Turning("boat_sway", Boat().rig, 150, [](float frame) {
        const float phase = 2 * kPi * frame / 150;
        return CVector3(0.8f * std::sin(2 * phase), 2.5f * std::sin(phase), 0);
    })};
}

CModel Cradle() {
    const Paint boards = Wood(kAshWood, {1, 0, 0});
    CModel model = PlainThing();
    for (const float side : {-1.0f, 1.0f}) {
        model.AddBlock({{-0.43f, side * 0.22f - 0.015f, 0.16f}, {0.43f, side * 0.22f + 0.015f, 0.46f}},
                       Banded(boards, 0.38f, 0.42f, {0.66f, 0.20f, 0.16f}));
        model.AddBlock({{side * 0.43f - 0.02f, -0.24f, 0.12f}, {side * 0.43f + 0.02f, 0.24f, 0.60f + side * 0.08f}},
                       boards);
        const float x = side * 0.43f;
        model.AddTube({{{x, -0.40f, 0.17f}, 0.025f},
                       {{x, -0.22f, 0.07f}, 0.03f, 0.04f},
                       {{x, 0, 0.06f}, 0.03f, 0.065f},
                       {{x, 0.22f, 0.07f}, 0.03f, 0.04f},
                       {{x, 0.40f, 0.17f}, 0.025f}},
                      Wood(kOak), 5);
    }
    model.AddBlock({{-0.42f, -0.21f, 0.16f}, {0.42f, 0.21f, 0.40f}}, Cloth(kLinen));
    model.AddBall({-0.08f, 0, 0.41f}, {0.32f, 0.19f, 0.11f}, Fleece(kBlueWool), 10);
    constexpr CVector3 kBaby{0.27f, 0, 0.47f};
    const Paint asleep = [=](const Spot& spot) {
        const Point2 p{spot.at.x - kBaby.x, std::abs(spot.at.y)};
        const bool isLid = std::abs(CircleDistance(p, {0.012f, 0.028f}, 0.015f)) < 0.003f && p.x < 0.008f;
        return p.x > 0.035f || spot.at.z < kBaby.z ? kLinen : isLid ? kHide : CVector3(0.97f, 0.74f, 0.64f);
    };
    model.AddBall(kBaby, {0.08f, 0.075f, 0.075f}, asleep, 10).detail = 2.5f;
    model.obstacle = {{-0.45f, -0.3f, 0}, {0.45f, 0.3f, 0.7f}};
    return model;
}

Moves CradleMoves() {
    return {Turning("cradle_rock", PlainThing().rig, 72,
                    [](float frame) { return CVector3(5 * std::sin(2 * kPi * frame / 72), 0, 0); })};
}

// It shuts the porch of the hall, whose own rails are as high.
CModel Rail() {
    constexpr float kHalf = 1.4f;
    CModel model = PlainThing();
    for (const float z : {0.3f, 0.58f}) {
        model.AddTube({{{-kHalf, 0, z}, 0.035f}, {{kHalf, 0, z}, 0.035f}}, Wood(kOak, {1, 0, 0}), 6);
    }
    model.obstacle = {{-kHalf, -0.06f, 0}, {kHalf, 0.06f, 1}};
    return model;
}

CModel LanternOnStool() {
    CModel model = PlainThing();
    model.AddStack({{{0, 0, 0.70f}, 0.19f}, {{0, 0, 0.695f}, 0.20f}, {{0, 0, 0.65f}, 0.20f}}, Wood(kOak, {1, 0, 0}));
    for (const float turn : {0.0f, 120.0f, 240.0f}) {
        const CVector3 out = Turned({0, 0, turn}).Rotate({0, 1, 0});
        model.AddTube({{out * 0.12f + CVector3(0, 0, 0.66f), 0.024f}, {out * 0.23f, 0.02f}}, Wood(kOak), 5);
    }
    AddLantern(model, {0, 0, 0.70f});
    model.obstacle = {{-0.18f, -0.18f, 0}, {0.18f, 0.18f, 0.9f}};
    AddAnchor(model, {0, 0, 0.88f});
    return model;
}

CModel MaskOnPost() {
    constexpr CVector3 kMiddle{0, -0.04f, 1.25f};
    const Paint grimace = [=](const Spot& spot) {
        const Point2 p{std::abs(spot.at.x), spot.at.z - kMiddle.z};
        const float eye = std::max(CircleDistance(p, {0.075f, 0.05f}, 0.048f), p.y - 0.03f - 0.6f * p.x);
        const float jaw = p.y + 0.115f - 3 * p.x * p.x;
        if (eye < 0) {
            return CircleDistance(p, {0.07f, 0.045f}, 0.016f) < 0 ? kSoot : CVector3(1.0f, 0.86f, 0.25f);
        }
        if (std::abs(jaw) < 0.04f && p.x < 0.115f) {
            return std::abs(jaw) > 0.08f * std::abs(Fraction(p.x * 26) - 0.5f) ? kLinen : kSoot;
        }
        return Wood(eye < 0.016f ? kSoot : CVector3(0.70f, 0.20f, 0.15f))(spot);
    };
    CModel model = PlainThing();
    model.AddTube({{{0, 0.03f, 1.2f}, 0.022f}, {{0, 0.03f, 0.05f}, 0.026f}}, Wood(kOak), 5);
    model.AddStack({{{0, 0.03f, 0.07f}, 0.15f}, {{0, 0.03f, 0}, 0.18f}}, Wood(kOak), 8);
    model.AddBall(kMiddle, {0.17f, 0.07f, 0.23f}, grimace, 12).detail = 2.5f;
    model.AddTube({{kMiddle + CVector3(0, -0.06f, 0.01f), 0.03f}, {kMiddle + CVector3(0, -0.17f, -0.05f), 0}},
                  Wood({0.70f, 0.20f, 0.15f}), 5);
    for (const float side : {-1.0f, 1.0f}) {
        model.AddTube({{kMiddle + CVector3(side * 0.09f, 0, 0.15f), 0.036f},
                       {kMiddle + CVector3(side * 0.19f, 0, 0.26f), 0.025f},
                       {kMiddle + CVector3(side * 0.16f, 0, 0.39f), 0}},
                      Cloth(kLinen), 5);
    }
    model.obstacle = {{-0.15f, -0.12f, 0}, {0.15f, 0.18f, 1.4f}};
    AddAnchor(model, {0, 0, 1.0f});
    return model;
}
