// What Wennet does with things. Most of it comes in three moves, "x_in", "x" and "x_out": the engine acts between them.
#include "sample/generator/cast/people/moves.h"

namespace {

constexpr int kHeights = 4;

// The right hand on the ground, at the knee's height, on a table, or at the head's.
Posture Reaching(int height) {
    constexpr struct {
        CVector3 hips;
        float bow, heels;
        CVector3 wrist;
    } kReaches[kHeights] = {{{0, 0.10f, -0.44f}, 62, 22, {0, -0.13f, -0.42f}},
                            {{0, 0.10f, -0.14f}, 50, 0, {-0.02f, -0.24f, -0.36f}},
                            {{0, 0.02f, -0.015f}, 16, 0, {-0.06f, -0.38f, -0.21f}},
                            {{0, -0.03f, 0.025f}, 2, 16, {-0.05f, -0.38f, 0.18f}}};
    const auto& reach = kReaches[height];
    Posture posture;
    posture.hips = reach.hips;
    posture.hipTurn.x = reach.bow * 0.6f;
    posture.chest = {reach.bow * 0.4f, 0, 10};
    posture.head = {height == kHeights - 1 ? -10 : 8 - reach.bow * 0.35f, 0, -8};
    posture.arms[kRight].wrist = reach.wrist;
    posture.arms[kLeft].wrist = {0.09f, 0.02f, -0.40f + reach.bow * 0.002f};
    posture.feet[kLeft].pitch = posture.feet[kRight].pitch = reach.heels;
    return posture;
}

// The posture with its right hand moved and what it holds turned.
Posture Moved(Posture posture, const CVector3& shift, const CVector3& grip = {}) {
    posture.arms[kRight].wrist = posture.arms[kRight].wrist + shift;
    posture.arms[kRight].grip = posture.arms[kRight].grip + grip;
    posture.head.z -= shift.x * 90;
    return posture;
}

// `work` are the keys after the one at frame 0, and end in `ready` again.
void AddChore(Moves& moves, const std::string& name, const Posture& ready, int frames, std::vector<PostureKey> work) {
    work.insert(work.begin(), {0, ready});
    moves.push_back(BodyMove(name + "_in", {{0, {}}, {frames, ready}}));
    moves.push_back(BodyMove(name, std::move(work)));
    moves.push_back(BodyMove(name + "_out", {{0, ready}, {frames, {}}}));
}

void AddReaches(Moves& moves) {
    for (int height = 0; height < kHeights; ++height) {
        const Posture at = Reaching(height);
        AddChore(moves, "reach" + std::to_string(height), at, height < 2 ? 20 - 3 * height : 13,
                 {{8, Moved(at, {0.10f, 0.03f, 0.02f})}, {18, Moved(at, {-0.10f, 0.03f, 0.02f})}, {27, at}});
    }
}

// The crook goes in and comes out with a jerk. She holds it aslant, so that it shows from behind her.
void AddHook(Moves& moves) {
    Posture in = Moved(Reaching(2), {0.36f, 0.22f, 0.06f}, {68, 0, 22});
    in.head.z = -8;
    Posture out = Moved(in, {0.10f, 0.24f, -0.10f}, {-14, 0, 0});
    out.hips = {0, 0.07f, -0.05f};
    out.hipTurn.x = -7;
    AddChore(moves, "hook", in, 16,
             {{9, Moved(in, {0, 0.06f, 0}, {6, 0, 0})}, {16, in}, {22, out}, {32, in}, {37, out}, {46, out}, {58, in}});
}

void AddPour(Moves& moves) {
    const Posture over = Moved(Reaching(1), {0, 0, 0.06f});
    const Posture tipped = Moved(over, {}, {55, 0, 0});
    AddChore(moves, "pour", over, 17, {{12, tipped}, {34, Moved(tipped, {0.08f, 0, 0})}, {46, over}});
}

// Both hands overhead, round and round.
void AddTie(Moves& moves) {
    Posture up = Reaching(3);
    up.chest.z = 0;
    up.head = {-20, 0, 0};
    up.BothWrists({-0.06f, -0.31f, 0.24f});
    const auto wound = [&](float side) {
        Posture posture = Moved(up, {0, 0.05f * side, 0.05f * side});
        posture.arms[kLeft].wrist.z -= 0.05f * side;
        return posture;
    };
    AddChore(moves, "tie", up, 15, {{6, wound(1)}, {14, wound(-1)}, {22, wound(1)}, {30, wound(-1)}, {37, up}});
}

// Tugs at the bell's rope: `depth` 1 is with all her weight. The bell swings in time with them.
Move Tugs(const char* name, int count, int frames, float depth) {
    Posture up;
    up.head.x = -22;
    up.BothWrists({-0.12f, -0.32f, 0.22f});
    Posture down;
    down.hips = {0, 0.08f, -0.17f};
    down.hipTurn.x = 14;
    down.BothWrists({-0.12f, -0.28f, -0.14f});
    std::vector<PostureKey> keys = {{0, {}}, {14, up}};
    for (int tug = 0; tug < count; ++tug) {
        keys.push_back({keys.back().frame + frames, Blend(up, down, depth)});
        keys.push_back({keys.back().frame + frames, up});
    }
    keys.push_back({keys.back().frame + 14, {}});
    return BodyMove(name, keys);
}

// The sound "clap" has its beats at the frames 12, 20 and 28.
Move Clap() {
    const Posture apart = Posture().BothWrists({0.05f, -0.29f, -0.10f});
    Posture together = Posture().BothWrists({-0.115f, -0.29f, -0.08f});
    together.chest.x = 4;
    return BodyMove(
        "clap",
        {{0, {}}, {9, apart}, {12, together}, {17, apart}, {20, together}, {25, apart}, {28, together}, {40, {}}});
}

// The left hand lifts the lantern, the right one strikes a light.
Move Light() {
    Posture lifted;
    lifted.head = {14, 0, 8};
    lifted.arms[kLeft].wrist = {-0.06f, -0.33f, -0.03f};
    lifted.arms[kRight].wrist = {-0.08f, -0.27f, -0.20f};
    const Posture struck = Moved(lifted, {0.10f, 0.04f, -0.07f});
    Posture shown;
    shown.head.x = -4;
    shown.arms[kLeft].wrist = {0.06f, -0.36f, 0.10f};
    return BodyMove(
        "light", {{0, {}}, {12, lifted}, {16, struck}, {22, lifted}, {26, struck}, {38, shown}, {46, shown}, {60, {}}});
}

// A yawn, and her head sinks.
Move Doze() {
    Posture stretch;
    stretch.chest.x = -9;
    stretch.head.x = -20;
    stretch.BothWrists({0.22f, -0.06f, 0.34f});
    const Posture rising = Posture().BothWrists({0.14f, -0.26f, -0.05f});
    Posture sunk;
    sunk.hips.z = -0.05f;
    sunk.chest = {12, 4, 0};
    sunk.head = {28, 12, 0};
    return BodyMove(
        "doze", {{0, {}}, {10, rising}, {24, stretch}, {40, stretch}, {52, rising}, {76, sunk}, {96, sunk}, {110, {}}});
}

Move Hail() {
    const auto wave = [](const CVector3& wrist) {
        Posture posture;
        posture.head = {-6, 5, 0};
        posture.chest.y = 4;
        posture.arms[kRight].wrist = wrist;
        return posture;
    };
    const Posture rising = wave({0.14f, -0.28f, -0.08f});
    const Posture in = wave({0.08f, -0.12f, 0.36f});
    const Posture out = wave({0.27f, -0.12f, 0.29f});
    return BodyMove("hail", {{0, {}}, {6, rising}, {12, in}, {18, out}, {24, in}, {30, out}, {37, rising}, {44, {}}});
}

}  // namespace

Moves ChoreMoves() {
    Moves moves = {Tugs("pull", 2, 11, 1.0f), Tugs("ring", 3, 15, 0.7f), Clap(), Light(), Doze(), Hail()};
    AddReaches(moves);
    AddHook(moves);
    AddPour(moves);
    AddTie(moves);
    return moves;
}
