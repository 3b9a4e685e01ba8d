// The combats. Both fighters begin in the same frame; the rug's and the goose's moves and the combats' sounds keep to
// the frames of the blows.
#include <cmath>

#include "sample/generator/cast/people/moves.h"
#include "sample/generator/paint/shapes.h"

namespace {

// A blow of the right arm: from over the shoulder...
Posture Raised() {
    Posture posture;
    posture.hips = {0, 0.04f, -0.03f};
    posture.hipTurn.z = -10;
    posture.chest = {-8, 0, -24};
    posture.head.z = 28;
    posture.arms[kRight] = {{0.24f, -0.04f, 0.24f}, {-40, -25, 0}, {}};
    posture.arms[kLeft].wrist = {0.06f, -0.28f, -0.20f};
    return posture;
}

// ...to an arm's length ahead.
Posture Struck() {
    Posture posture;
    posture.hips = {0, -0.10f, -0.06f};
    posture.hipTurn = {12, 0, 10};
    posture.chest = {10, 0, 22};
    posture.head = {-12, 0, -26};
    posture.arms[kRight] = {{-0.05f, -0.43f, -0.02f}, {68, 0, 8}, {}};
    posture.arms[kLeft].wrist = {0.12f, 0.14f, -0.34f};
    posture.feet[kRight].pitch = 20;
    return posture;
}

// Hit in the face.
Posture Reeling(float side) {
    Posture posture;
    posture.hips = {0.02f * side, 0.05f, -0.07f};
    posture.hipTurn.x = -10;
    posture.chest = {-16, 6 * side, 0};
    posture.head = {-18, 10 * side, 0};
    posture.arms[kLeft].wrist = {0.32f, -0.16f, 0.12f * side};
    posture.arms[kRight].wrist = {0.32f, -0.16f, -0.12f * side};
    posture.feet[kLeft].pitch = posture.feet[kRight].pitch = -16;
    return posture;
}

Posture Dazed(float side) {
    Posture posture;
    posture.hips.z = -0.02f;
    posture.chest.x = 7;
    posture.head = {10, 0, 22 * side};
    posture.arms[kRight].wrist = {-0.01f, -0.17f, 0.14f};
    return posture;
}

// From the frame in which something hits her until she stands again.
std::vector<PostureKey> ThenHit(std::vector<PostureKey> keys) {
    const int hit = keys.back().frame;
    keys.insert(keys.end(), {{hit + 4, Reeling(1)},
                             {hit + 12, Reeling(-1)},
                             {hit + 20, Reeling(0.6f)},
                             {hit + 32, Dazed(1)},
                             {hit + 39, Dazed(-1)},
                             {hit + 46, Dazed(0.6f)},
                             {hit + 60, {}}});
    return keys;
}

Posture Proud() {
    Posture posture;
    posture.chest.x = -5;
    posture.head.x = -8;
    return posture.BothWrists({0.03f, -0.03f, -0.31f});
}

// Two leaps backward, away from the beak.
Move Routed() {
    constexpr float kLeaps[] = {18, 38};
    constexpr float kInAir = 9;
    return BodyMove("routed", 78, [=](float frame) {
        const float fright = Smooth(10, 18, frame) * Smooth(78, 58, frame);
        Posture posture = Blend({}, Reeling(std::sin(frame * 0.6f)), fright * 0.8f);
        posture.head.x += 36 * fright;
        posture.feet[kLeft].pitch = posture.feet[kRight].pitch = 0;
        for (const float leap : kLeaps) {
            const float flown = Clamp01((frame - leap) / kInAir);
            const float height = 4 * flown * (1 - flown);
            posture.ahead -= 0.32f * Smooth(0, 1, flown);
            posture.hips.z += 0.16f * height;
            posture.feet[kLeft].lift += 0.26f * height;
            posture.feet[kRight].lift += 0.19f * height;
        }
        return posture;
    });
}

// Tavi's throw. The pillow never leaves his hand's joint: the joint flies, hits in frame 34, and drops.
Move Throw() {
    const Move body = BodyMove("", {{0, {}},
                                    {14, Raised()},
                                    {19, Raised()},
                                    {24, Struck()},
                                    {38, Struck()},
                                    {54, Proud()},
                                    {80, Proud()},
                                    {94, {}}});
    return {"throw", body.frames, [body, rig = BodyRig()](float frame) {
                constexpr float kLetGo = 23;
                constexpr CVector3 kFace{0, -1.95f, 1.85f};  // in Tavi's own, smaller, metres
                constexpr CVector3 kFloor{0.1f, -1.6f, 0.09f};
                Pose pose = body.pose(frame);
                if (frame > kLetGo && frame < static_cast<float>(body.frames)) {
                    const int grip = kGrip + kRight;
                    const float flown = Clamp01((frame - kLetGo) / 11);
                    const float fallen = Clamp01((frame - 34) / 16);
                    CVector3 at = Lerp(PlaceOf(rig, body.pose(kLetGo), grip).position, kFace, flown);
                    at.z += 0.9f * flown * (1 - flown);
                    at = Lerp(at, kFloor, fallen * fallen);
                    pose[grip].position = PlaceOf(rig, pose, rig[grip].parent).ToInner(at) -
                                          (rig[grip].pivot - rig[rig[grip].parent].pivot);
                    TurnInModel(rig, pose, grip, Turned({68 + 292 * flown + 90 * fallen, 0, 0}));
                }
                return pose;
            }};
}

// ---- The scarecrow ----

Posture Hung(float sway = 0, float rock = 0) {
    Posture posture;
    posture.hips = {0, 0.01f * rock, 0.10f};
    posture.hipTurn = {-0.6f * rock, 0, 3 * sway};
    posture.chest = {-rock, 2 * sway, 0};
    posture.head = {6 - rock, 12 + 4 * sway, 0};
    posture.feet[kLeft] = {0.02f * sway, 0.07f, 30};
    posture.feet[kRight] = {0.05f, 0.09f, 20};
    return posture.BothWrists({0.45f, 0.02f, 0.01f});
}

// It sits against its pole: high enough to be bumped into.
Posture Slumped(float bounce = 0) {
    Posture posture;
    posture.hips = {0, -0.05f, -0.72f + 0.05f * bounce};
    posture.hipTurn.x = -12;
    posture.chest = {24 - 14 * bounce, 8, 0};
    posture.head = {22 - 20 * bounce, 22, 0};
    posture.feet[kLeft] = {0.72f, 0, -65};
    posture.feet[kRight] = {0.58f, 0, -40};
    return posture.BothWrists({0.20f, -0.05f, -0.40f});
}

}  // namespace

Moves CombatMoves() {
    return {
        // Blows in the frames 16 and 40; the rug comes back in frame 72.
        BodyMove("beat_rug", ThenHit({{0, {}},
                                      {11, Raised()},
                                      {16, Struck()},
                                      {20, Struck()},
                                      {35, Raised()},
                                      {40, Struck()},
                                      {44, Struck()},
                                      {60, Proud()},
                                      {72, Proud()}})),
        // Blows in the frames 20 and 48.
        BodyMove("beat_scarecrow", {{0, {}},
                                    {14, Raised()},
                                    {20, Struck()},
                                    {25, Struck()},
                                    {42, Raised()},
                                    {48, Struck()},
                                    {56, Struck()},
                                    {76, {}},
                                    {90, {}}}),
        BodyMove("pillowed", ThenHit({{0, {}}, {22, {}}, {34, Posture().BothWrists({0.04f, -0.26f, -0.08f})}})),
        Routed(),
        Throw(),
        BodyMove("scarecrow_hang", 120, [](float frame) { return Hung(std::sin(2 * kPi * frame / 120)); }),
        BodyMove("scarecrow_fall", {{0, Hung()},
                                    {20, Hung()},
                                    {23, Hung(4, 12)},
                                    {31, Hung(-3, -7)},
                                    {40, Hung(1, 3)},
                                    {48, Hung()},
                                    {51, Hung(-4, 16)},
                                    {58, Hung(2, -8)},
                                    {68, Slumped()},
                                    {73, Slumped(1)},
                                    {79, Slumped()},
                                    {90, Slumped()}}),
        BodyMove("scarecrow_lie", {{0, Slumped()}, {30, Slumped()}}),
    };
}
