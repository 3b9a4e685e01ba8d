#include "sample/generator/cast/things/birds.h"

#include <cmath>

#include "sample/generator/cast/workshop/stuffs.h"
#include "sample/generator/paint/shapes.h"

namespace {

// Wings and legs come in pairs, the left one first.
enum BirdJoint { kAnchor = 1, kTrunk, kNeck, kSkull, kWing, kLeg = kWing + 2, kShank = kLeg + 2, kFoot = kShank + 2 };

// A bird's measures.
struct Build {
    CVector3 trunk, neck, skull, wing, hip;
    float stride;  // of two steps
};
constexpr Build kGoose{{0, 0, 0.32f},          {0, -0.17f, 0.40f},    {0, -0.22f, 0.74f},
                       {0.12f, -0.11f, 0.42f}, {0.07f, 0.02f, 0.27f}, 0.40f};
constexpr Build kHeron{{0, 0, 0.74f},           {0, -0.14f, 0.84f},     {0, -0.17f, 1.24f},
                       {0.075f, -0.10f, 0.86f}, {0.045f, 0.03f, 0.72f}, 0.80f};
constexpr float kAnkleHeight = 0.015f;

Rig BirdRig(const Build& build) {
    Rig rig = {RootJoint(),
               {"BASSIN", kRoot, build.trunk},
               {"trunk", kAnchor, build.trunk, true},
               {"neck", kTrunk, build.neck},
               {"skull", kNeck, build.skull}};
    AddPairs(rig, {{"wing", kTrunk, build.wing},
                   {"leg", kTrunk, build.hip},
                   {"shank", kLeg, {build.hip.x, build.hip.y, build.hip.z * 0.52f}},
                   {"foot", kShank, {build.hip.x, build.hip.y, kAnkleHeight}}});
    return rig;
}

struct Bearing {
    float stoop = 0;  // degrees by which the neck goes forward
    float peck = 0;   // and the head down
    float glance = 0;
    float wings = 0;   // 1 = spread
    float lunge = 0;   // metres
    float walked = 0;  // of a stride, 0 to 1
};

Pose PoseOf(const Build& build, const Bearing& bearing) {
    const Rig rig = BirdRig(build);
    const float ahead = bearing.walked * build.stride;
    const float gait = std::sin(2 * kPi * bearing.walked);
    Pose pose(rig.size());
    pose[kTrunk] = {Turned({bearing.stoop * 0.2f, -7 * gait, 0}),
                    {0, -bearing.lunge, -build.hip.z * 0.09f - bearing.lunge * 0.3f}};
    pose[kNeck].orientation = Turned({bearing.stoop * 0.8f + 9 * gait * gait, 6 * gait, 0});
    TurnInModel(rig, pose, kSkull, Turned({bearing.peck, 0, bearing.glance}));
    for (const Side side : kBothSides) {
        const float outward = side == kLeft ? -1.0f : 1.0f;
        pose[kWing + side].orientation = Turned({0, 45 * outward * bearing.wings, 0})
                                             .Multiply(Turned(CVector3(20, 0, 78 * outward) * bearing.wings));
        // The feet take turns; each is set down a whole stride further on.
        const float swung = Clamp01(bearing.walked * 2 - static_cast<float>(side) * 0.9f - 0.05f);
        const CVector3 step(0, ahead - build.stride * Smooth(0, 1, swung), build.hip.z * 0.22f * std::sin(kPi * swung));
        Reach(rig, pose, kFoot + side, rig[kFoot + side].pivot + step, {0, 1, 0});
        TurnInModel(rig, pose, kFoot + side, {});
    }
    pose[kRoot].position.y = -ahead;
    return pose;
}

// `bearing` gets the frame, and a swell that rises from 0 at the start and is back there at the end.
Move BirdMove(const char* name, const Build& build, int frames, Bearing (*bearing)(float frame, float swell)) {
    return {name, frames, [=](float frame) {
                const auto last = static_cast<float>(frames);
                return PoseOf(build, bearing(frame, Smooth(0, 9, frame) * Smooth(last, last - 11, frame)));
            }};
}

Move Stride(const char* name, const Build& build, int frames) {
    return {name, frames, [=](float frame) { return PoseOf(build, {.walked = frame / static_cast<float>(frames)}); }};
}

Bearing Watching(float frame, float) {
    return {.glance = 14 * std::sin(2 * kPi * frame / 90)};
}

void AddLegs(CModel& model, float thickness, float toes, const CVector3& colour) {
    for (const Side side : kBothSides) {
        const CVector3 hip = model.rig[kLeg + side].pivot;
        const CVector3 knee = model.rig[kShank + side].pivot;
        const CVector3 foot = model.rig[kFoot + side].pivot;
        model.On(kLeg + side).AddTube({{hip, thickness * 1.7f}, {knee, thickness}}, Plain(colour), 5);
        model.On(kShank + side).AddTube({{knee, thickness * 1.2f}, {foot, thickness * 0.9f}}, Plain(colour), 5);
        model.On(kFoot + side)
            .AddTube({{foot + CVector3(0, 0.02f, 0), thickness, 0.014f},
                      {foot + CVector3(0, -0.11f, -0.008f), toes, 0.006f}},
                     Plain(colour), 6);
    }
}

// `folded` runs from the shoulder to the tip.
void AddWings(CModel& model, const CVector3& folded, float breadth, const CVector3& colour, const CVector3& tips) {
    const Paint feathers = [=](const Spot& spot) {
        return Strands(Lerp(colour, tips, Smooth(0.55f, 0.85f, spot.v)))(spot);
    };
    for (const Side side : kBothSides) {
        const auto at = [&](float way, float out) {
            return model.rig[kWing + side].pivot + OnSide(side, folded * way + CVector3(out, 0, 0));
        };
        model.On(kWing + side)
            .AddTube({{at(-0.08f, 0), 0.01f, breadth * 0.3f},
                      {at(0.25f, 0.035f), 0.028f, breadth},
                      {at(0.65f, 0.03f), 0.02f, breadth * 0.8f},
                      {at(1, 0), 0}},
                     feathers, 6);
    }
}

void AddSkull(CModel& model, const CVector3& radii, const Paint& paint) {
    const CVector3 middle = model.rig[kSkull].pivot + CVector3(0, -0.015f, 0.01f);
    model.On(kSkull).AddBall(middle, radii, paint);
    for (const Side side : kBothSides) {
        model.AddBall(middle + OnSide(side, {radii.x * 0.8f, -radii.y * 0.4f, 0.012f}), {0.01f, 0.01f, 0.011f},
                      Plain(kSoot), 5);
    }
}

}  // namespace

CModel Goose() {
    constexpr CVector3 kWhite{0.97f, 0.96f, 0.93f};
    constexpr CVector3 kOrange{0.98f, 0.55f, 0.12f};
    CModel model(CModel::Kind::Skinned, BirdRig(kGoose));
    model.On(kTrunk).AddTube({{{0, 0.38f, 0.47f}, 0},
                              {{0, 0.27f, 0.38f}, 0.07f, 0.055f},
                              {{0, 0.13f, 0.32f}, 0.14f, 0.135f},
                              {{0, -0.05f, 0.32f}, 0.15f, 0.15f},
                              {{0, -0.19f, 0.35f}, 0.105f, 0.11f},
                              {{0, -0.26f, 0.37f}, 0}},
                             Cloth(kWhite), 10);
    model.AddTube({{{0, -0.15f, 0.37f}, 0.08f, 0, kTrunk},
                   {{0, -0.20f, 0.49f}, 0.05f, 0, kNeck},
                   {{0, -0.195f, 0.62f}, 0.038f},
                   {kGoose.skull, 0.038f}},
                  Cloth(kWhite));
    AddSkull(model, {0.048f, 0.066f, 0.05f}, Plain(kWhite));
    model.AddTube({{{0, -0.28f, 0.748f}, 0.03f, 0.028f},
                   {{0, -0.34f, 0.732f}, 0.024f, 0.013f},
                   {{0, -0.385f, 0.724f}, 0.013f, 0.006f}},
                  Plain(kOrange), 6);
    AddWings(model, {-0.04f, 0.44f, 0}, 0.10f, kWhite, {0.66f, 0.66f, 0.68f});
    AddLegs(model, 0.013f, 0.052f, kOrange);
    return model;
}

Moves GooseMoves() {
    return {
        BirdMove("goose_stand", kGoose, 90, Watching),
        Stride("goose_waddle", kGoose, 14),
        BirdMove("goose_hiss", kGoose, 44,
                 [](float frame, float swell) {
                     return Bearing{.stoop = 62 * swell, .glance = 10 * swell * std::sin(frame), .wings = 0.7f * swell};
                 }),
        BirdMove("goose_eat", kGoose, 70,
                 [](float frame, float swell) {
                     return Bearing{.stoop = (122 + 10 * std::sin(frame * 0.7f)) * swell, .peck = 70 * swell};
                 }),
        // It snaps in the frames 18 and 38.
        BirdMove("goose_attack", kGoose, 78,
                 [](float frame, float swell) {
                     const float snap = Smooth(9, 0, std::abs(frame - 18)) + Smooth(9, 0, std::abs(frame - 38));
                     return Bearing{.stoop = 20 * swell + 58 * snap,
                                    .wings = (0.8f + 0.3f * std::sin(frame * 0.9f)) * swell,
                                    .lunge = 0.10f * snap};
                 }),
    };
}

CModel Heron() {
    constexpr CVector3 kSlate{0.56f, 0.61f, 0.70f};
    constexpr CVector3 kPale{0.90f, 0.90f, 0.92f};
    constexpr CVector3 kHorn{0.90f, 0.72f, 0.28f};
    CModel model(CModel::Kind::Rigid, BirdRig(kHeron));
    model.On(kTrunk).AddTube({{{0, 0.33f, 0.60f}, 0},
                              {{0, 0.17f, 0.70f}, 0.065f, 0.07f},
                              {{0, 0, 0.78f}, 0.095f, 0.11f},
                              {{0, -0.13f, 0.84f}, 0.068f, 0.078f},
                              {{0, -0.19f, 0.87f}, 0}},
                             Strands(kSlate), 8);
    model.On(kNeck).AddTube({{kHeron.neck, 0.052f},
                             {{0, -0.215f, 0.95f}, 0.036f},
                             {{0, -0.19f, 1.05f}, 0.027f},
                             {{0, -0.135f, 1.14f}, 0.024f},
                             {kHeron.skull, 0.026f}},
                            Strands(kPale));
    AddSkull(model, {0.034f, 0.06f, 0.036f}, Banded(Plain(kPale), 1.268f, 2, kSoot));
    model.AddTube({{{0, -0.225f, 1.248f}, 0.017f}, {{0, -0.41f, 1.225f}, 0}}, Plain(kHorn), 5);
    model.AddTube({{{0, -0.15f, 1.275f}, 0.011f}, {{0, -0.07f, 1.27f}, 0.007f}, {{0, 0.01f, 1.22f}, 0}}, Plain(kSoot),
                  4);
    AddWings(model, {-0.035f, 0.46f, -0.24f}, 0.09f, kSlate, kSlate * 0.4f);
    AddLegs(model, 0.009f, 0.03f, kHorn * 0.7f);
    return model;
}

Moves HeronMoves() {
    return {
        BirdMove("heron_stand", kHeron, 90, Watching),
        Stride("heron_stride", kHeron, 30),
        BirdMove("heron_startle", kHeron, 42,
                 [](float frame, float swell) {
                     return Bearing{.stoop = -16 * swell,
                                    .peck = -18 * swell,
                                    .wings = (0.85f + 0.3f * std::sin(frame * 0.55f)) * swell};
                 }),
    };
}
