// Standing about and talking.
#include <cmath>

#include "sample/generator/cast/people/moves.h"
#include "sample/generator/paint/shapes.h"

namespace {

// A posture that is held and may be left at any frame: it only breathes, and its gaze wanders by `gaze` degrees.
Move Holding(const char* name, const Posture& held, int breaths, float gaze) {
    constexpr int kBreath = 96;
    return BodyMove(name, breaths * kBreath, [=](float frame) {
        const float phase = 2 * kPi * frame / kBreath;
        const float breath = 0.5f - 0.5f * std::cos(phase);
        const float wander = std::sin(phase / static_cast<float>(breaths));
        Posture posture = held;
        posture.hips = posture.hips + CVector3(0.006f * wander, 0, -0.003f * breath);
        posture.chest.x -= 2.0f * breath;
        posture.head = posture.head + CVector3(1.5f * breath, 0, gaze * wander);
        for (Posture::Arm& arm : posture.arms) {
            arm.wrist.z += 0.006f * breath;
        }
        return posture;
    });
}

Posture Looking(const CVector3& head, Posture posture = {}) {
    posture.head = head;
    return posture;
}

// An open hand toward the listener, twice.
Move Talk() {
    Posture offer = Looking({5, 3, 0});
    offer.chest = {3, 0, 5};
    offer.arms[kLeft].wrist = {0.11f, -0.27f, -0.27f};
    Posture beat = Looking({-4, -3, 3}, offer);
    beat.arms[kLeft].wrist = {0.06f, -0.25f, -0.17f};
    return BodyMove("talk", {{0, {}}, {10, beat}, {18, offer}, {26, beat}, {34, offer}, {46, {}}});
}

Move Exclaim() {
    Posture wide = Looking({-10, 0, 0});
    wide.chest.x = -5;
    wide.BothWrists({0.20f, -0.22f, -0.10f});
    Posture down = Looking({7, 0, 0});
    down.chest.x = 5;
    down.BothWrists({0.17f, -0.26f, -0.26f});
    return BodyMove("exclaim", {{0, {}}, {9, wide}, {14, wide}, {21, down}, {28, down}, {40, {}}});
}

Move Refuse() {
    const Posture shrug = Posture().BothWrists({0.16f, -0.15f, -0.33f});
    return BodyMove("refuse", {{0, {}},
                               {6, Looking({3, 0, 20}, shrug)},
                               {13, Looking({3, 0, -20}, shrug)},
                               {19, Looking({2, 0, 13}, shrug)},
                               {28, {}}});
}

// A hand over the eyes, to look far.
Move Found() {
    Posture peer = Looking({-8, 0, 10});
    peer.hips.y = 0.02f;
    peer.hipTurn.x = 7;
    peer.arms[kRight].wrist = {-0.03f, -0.19f, 0.20f};
    Posture rising = Blend({}, peer, 0.5f);
    rising.arms[kRight].wrist = {0.06f, -0.30f, -0.12f};
    return BodyMove("found",
                    {{0, {}}, {6, rising}, {13, peer}, {30, Looking({-8, 0, -10}, peer)}, {37, rising}, {44, {}}});
}

Move Nod() {
    return BodyMove(
        "nod", {{0, {}}, {7, Looking({18, 0, 0})}, {14, Looking({-3, 0, 0})}, {21, Looking({14, 0, 0})}, {30, {}}});
}

// Rocks as if with a child in the arms.
Move Hum() {
    const auto sway = [](float side) {
        Posture posture = Looking({14, 9 * side, 0});
        posture.hips = {0.03f * side, 0, -0.012f};
        posture.chest = {2, 4 * side, 10 * side};
        return posture.BothWrists({-0.07f, -0.25f, -0.22f});
    };
    return BodyMove("hum", {{0, {}}, {22, sway(1)}, {48, sway(-1)}, {74, sway(1)}, {100, sway(-1)}, {124, {}}});
}

// Head down, hands behind the back, one toe in the dust.
Move Confess() {
    const auto squirm = [](float side) {
        Posture posture = Looking({20, 0, 10 * side});
        posture.chest = {6, 0, 9 * side};
        posture.feet[kRight].pitch = 22 + 10 * side;
        return posture.BothWrists({-0.04f, 0.17f, -0.37f});
    };
    return BodyMove("confess",
                    {{0, {}}, {16, squirm(1)}, {36, squirm(-1)}, {56, squirm(1)}, {76, squirm(-1)}, {92, {}}});
}

Move Point() {
    Posture there = Looking({-4, 0, 35});
    there.chest.z = 18;
    there.arms[kLeft].wrist = {0.36f, -0.25f, 0.06f};
    return BodyMove("point", {{0, {}}, {13, there}, {36, there}, {52, {}}});
}

}  // namespace

Moves GestureMoves() {
    Posture busy = Looking({9, 0, 0});
    busy.chest.x = 2;
    busy.BothWrists({-0.06f, -0.25f, -0.29f});
    return {Holding("stand", {}, 2, 5),
            Holding("busy", busy, 3, 7),
            BodyMove("busy_in", {{0, {}}, {16, busy}}),
            BodyMove("busy_out", {{0, busy}, {10, {}}}),
            Holding("ride", Riding(), 1, 6),
            BodyMove("ride_halt", {{0, Riding()}, {4, Riding()}}),
            Talk(),
            Exclaim(),
            Refuse(),
            Found(),
            Nod(),
            Hum(),
            Confess(),
            Point()};
}
