// The chapel's bell with its yoke and its rope, and how it swings with what hangs in it.
#include <cmath>

#include "sample/generator/cast/things/things.h"
#include "sample/generator/cast/workshop/stuffs.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"

namespace {

constexpr float kYoke = 1.08f;   // over the bell's mouth
constexpr float kMouth = 0.27f;  // over the foot of what hangs in it
constexpr int kHook = 2;         // the second joint of what hangs
constexpr int kRope = 2;         // that of the bell
constexpr CVector3 kLever{1.3f, -0.9f, kYoke + 0.16f};

// How far the bell is turned, in degrees: above 0 the rope is down, and the mouth away from who pulls it.
constexpr float kSwing = 22;
constexpr float kHighest = -0.5f * kSwing;  // between two tugs

// In time with Wennet's tugs: her hands are up in that frame, and then for each tug down and up again in `half` frames.
constexpr int kHandsUp = 14;
float Pulled(float frame, int half) {
    const float tug = (frame - kHandsUp) / static_cast<float>(half);
    return kSwing * Smooth(0, 1, tug) * (0.25f - 0.75f * std::cos(kPi * tug));
}

constexpr int kSwayFrames = 150;
float Swaying(float frame) {
    const float rest = 1 - frame / kSwayFrames;
    return kHighest * rest * rest * std::cos(kPi * frame / 15);
}

// The bell turns by the swing, and its second joint by `share` of that.
Moves Swings(const std::string& name, float share) {
    const auto swing = [=](const char* move, int frames, std::function<float(float frame)> degrees) {
        return Move{name + move, frames, [=](float frame) {
                        Pose pose(3);
                        pose[kBody].orientation = Turned({degrees(frame), 0, 0});
                        pose[kHook].orientation = Turned({share * degrees(frame), 0, 0});
                        return pose;
                    }};
    };
    const auto tugs = [&](const char* move, int count, int half) {
        return swing(move, kHandsUp + 2 * count * half, [half](float frame) { return Pulled(frame, half); });
    };
    return {swing("_still", 10, [](float) { return 0.0f; }), tugs("_pull", 2, 11), tugs("_ring", 3, 15),
            swing("_sway", kSwayFrames, Swaying)};
}

}  // namespace

CModel Bell() {
    constexpr CVector3 kVerdigris{0.33f, 0.45f, 0.32f};
    constexpr CVector3 kRedOak{0.53f, 0.29f, 0.14f};  // the belfry's light is yellow
    constexpr CVector3 kRed{0.72f, 0.20f, 0.16f};
    const Paint bronze = [](const Spot& spot) {
        const float inside = Smooth(0.52f, 0.68f, spot.v);  // from the lip on
        const float mottle = Fractal(spot.at * 16, 3);
        const float green = Lerp(0.49f, 0.56f, Smooth(-0.2f, 0.2f, spot.at.x));  // the lantern is yellower on the left
        return CVector3(0.74f, green, 0.2f) * (0.82f + 0.32f * mottle) * (1 - 0.95f * inside);
    };
    const auto ring = [](float z, float radius) { return Ring{{0, 0, z}, radius}; };
    CModel model(CModel::Kind::Rigid, {RootJoint(), {"body", kRoot, {0, 0, kYoke}}, {"rope", kBody, kLever}});
    model.On(kBody).AddStack(
        {ring(1.0f, 0.07f), ring(0.9f, 0.07f), ring(0.88f, 0.15f), ring(0.8f, 0.27f), ring(0.66f, 0.32f),
         ring(0.42f, 0.35f), ring(0.2f, 0.44f), ring(0.07f, 0.56f), ring(0.01f, 0.58f), ring(0, 0.57f),
         ring(0.02f, 0.5f), ring(0.2f, 0.38f), ring(0.42f, 0.3f), ring(0.55f, 0)},
        Banded(bronze, 0.6f, 0.66f, kVerdigris), 20);
    model.AddBlock({{-1.05f, -0.11f, kYoke - 0.11f}, {1.4f, 0.11f, kYoke + 0.11f}}, Wood(kRedOak, {1, 0, 0}));
    model.AddTube({{{kLever.x, 0, kYoke}, 0.05f}, {kLever + CVector3(0, -0.05f, 0), 0.045f}}, Wood(kRedOak, {0, 1, 0}),
                  4);
    model.On(kRope).AddTube({{kLever, 0.018f}, {{kLever.x, kLever.y, -0.75f}, 0.018f}}, Strands(kStraw), 5);
    model.AddBall({kLever.x, kLever.y, -0.1f}, {0.042f, 0.042f, 0.25f}, Fleece(kRed));
    return model;
}

Moves BellMoves() {
    return Swings("bell", -1);  // the rope hangs straight down
}

CModel HungThing() {
    CModel model(CModel::Kind::Rigid,
                 {RootJoint(), {"body", kRoot, {0, 0, kMouth + kYoke}}, {"hook", kBody, {0, 0, 0.4f}}});
    model.On(kHook);
    return model;
}

Moves HungMoves() {
    return Swings("hung", -1.6f);  // it strikes the side that comes towards it
}
