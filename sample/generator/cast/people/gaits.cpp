// Steps. A foot that carries the body is held at its place on the ground while the root passes over it.
#include <algorithm>
#include <cmath>

#include "sample/generator/cast/people/moves.h"
#include "sample/generator/paint/shapes.h"

namespace {

// A gait is told by the moment between two of its steps, when one foot has just come down.
struct Gait {
    const char* name;
    int frames;
    float flight;  // the way of a step that is gone with both feet in the air
    Posture::Foot landed, trailing;
    float sink, bounce;  // of the hips: at this moment, and upward in the middle of the step
    float lean;
    CVector3 wristAhead, wristBehind;
    float clearance;  // of the swinging foot

    float StepFrom(const Gait& before) const { return before.landed.ahead - trailing.ahead + flight; }
    float Speed() const { return StepFrom(*this) / static_cast<float>(frames); }
};

constexpr CVector3 kHanging = Posture::Arm{}.wrist;
// clang-format off
constexpr Gait kStand{"stand", 10, 0,     {},               {},                 0.006f, 0.004f,  0,  kHanging,                 kHanging,                0.05f};
constexpr Gait kWalk {"walk",  13, 0,     {0.25f, 0, -16},  {-0.35f, 0, 32},    0.045f, 0.032f,  3,  {0.06f, -0.21f, -0.35f},  {0.09f, 0.12f, -0.42f},  0.06f};
constexpr Gait kRun  {"run",   10, 0.34f, {0.22f, 0, -8},   {-0.50f, 0.16f, 62}, 0.040f, -0.035f, 12, {0.01f, -0.27f, -0.13f},  {0.10f, 0.13f, -0.27f},  0.17f};
constexpr Gait kBack {"back",  13, 0,     {-0.20f, 0, 16},  {0.16f, 0, -8},     0.028f, 0.014f,  -1, {0.09f, 0.02f, -0.43f},   {0.08f, -0.14f, -0.40f}, 0.04f};
// clang-format on

// The body above the legs when the foot of that side has come down.
Posture Carriage(const Gait& gait, Side landed) {
    const float twist = (landed == kLeft ? -1.0f : 1.0f) * gait.landed.ahead * 24;
    Posture posture;
    posture.hips.z = -gait.sink;
    posture.hipTurn = {gait.lean * 0.5f, 0, twist};
    posture.chest = {gait.lean * 0.5f, 0, -2.1f * twist};
    posture.head = {-gait.lean * 0.7f, 0, 1.1f * twist};
    posture.arms[landed].wrist = gait.wristBehind;
    posture.arms[Other(landed)].wrist = gait.wristAhead;
    return posture;
}

// From 0 to 1, with the given slopes at its ends; never backward.
float Glide(float time, float first, float last) {
    const float rest = 1 - time;
    return Smooth(0, 1, time) + time * rest * (std::min(first, 2.5f) * rest - std::min(last, 2.5f) * time);
}

Posture Step(const Gait& from, const Gait& to, Side swinging, int frames, float frame) {
    const float time = frame / static_cast<float>(frames);
    const float arc = std::sin(kPi * time);
    const float way = to.StepFrom(from);
    const float firstPace = from.Speed() * static_cast<float>(frames);
    const float lastPace = to.Speed() * static_cast<float>(frames);

    Posture posture = Blend(Carriage(from, Other(swinging)), Carriage(to, swinging), Smooth(0, 1, time));
    posture.ahead = way * Glide(time, firstPace / way, lastPace / way);
    posture.hips = posture.hips + OnSide(swinging, {-0.016f, 0, (from.bounce + to.bounce) / 2}) * arc * arc;

    const float takeOff = to.flight > 0 ? 0.52f : 1.0f;
    const float flown = to.flight > 0 ? std::max(time - takeOff, 0.0f) / (1 - takeOff) : 0.0f;
    const float roll = Smooth(0.25f + 0.25f * takeOff - to.flight * 0.5f, std::min(takeOff + 0.25f, 1.0f), time);
    posture.feet[Other(swinging)] = {from.landed.ahead + to.flight * flown * flown - posture.ahead,
                                     to.trailing.lift * flown,
                                     from.landed.pitch * Smooth(0.25f, 0, time) + to.trailing.pitch * roll};

    const float swing = way + to.landed.ahead - from.trailing.ahead;
    const float swung = Glide(time, from.flight > 0 ? firstPace / swing : 0.0f, 0);
    posture.feet[swinging] = {from.trailing.ahead + swing * swung - posture.ahead,
                              from.trailing.lift * (1 - time) + (from.clearance + to.clearance) / 2 * arc,
                              Lerp(from.trailing.pitch, to.landed.pitch, Smooth(0.1f, 0.95f, time))};
    return posture;
}

// "walk_run_left" is a step of the left foot out of a walk into a run.
std::string StepName(const Gait& from, const char* to, Side swinging) {
    return std::string(from.name) + '_' + to + (swinging == kLeft ? "_left" : "_right");
}

Move StepMove(const Gait& from, const Gait& to, Side swinging, int frames) {
    return BodyMove(StepName(from, to.name, swinging), frames,
                    [=](float frame) { return Step(from, to, swinging, frames, frame); });
}

// The heroine's last step, quick and in two moves: "walk_brake_left" brings the left foot most of the way, so that
// "walk_settle_left" may be cut short.
void AddHalt(Moves& moves, const Gait& from, Side swinging) {
    constexpr int kBraking = 3, kSettling = 4;
    const auto halt = [=](float frame) { return Step(from, kStand, swinging, kBraking + kSettling, frame); };
    moves.push_back(BodyMove(StepName(from, "brake", swinging), kBraking, halt));
    moves.push_back(BodyMove(StepName(from, "settle", swinging), kSettling, [=](float frame) {
        Posture posture = halt(kBraking + frame);
        posture.ahead -= halt(kBraking).ahead;
        return posture;
    }));
}

// The engine does the turning. An event may cut this short at any frame, so the feet stay low.
Move Shuffle(const char* name, Side toward) {
    constexpr int kFrames = 16;
    return BodyMove(name, kFrames, [toward](float frame) {
        const float beat = std::sin(2 * kPi * frame / kFrames);
        Posture posture;
        posture.hips = posture.hips + OnSide(toward, {-0.012f * beat, 0, 0});
        posture.feet[toward].lift = 0.04f * std::max(beat, 0.0f);
        posture.feet[Other(toward)].lift = 0.04f * std::max(-beat, 0.0f);
        return posture;
    });
}

// Out of standing, six bounds, and to a halt.
Move Trot() {
    constexpr int kSteps = 7;
    constexpr int kFrames = 9;
    return BodyMove("trot", kSteps * kFrames, [](float frame) {
        const int step = std::min(static_cast<int>(frame) / kFrames, kSteps - 1);
        const auto gait = [](int moment) -> const Gait& { return moment % kSteps == 0 ? kStand : kRun; };
        Posture posture = Step(gait(step), gait(step + 1), step % 2 == 0 ? kLeft : kRight, kFrames,
                               frame - static_cast<float>(step * kFrames));
        for (int done = 0; done < step; ++done) {
            posture.ahead += gait(done + 1).StepFrom(gait(done));
        }
        return Riding(posture);
    });
}

}  // namespace

Posture Riding(Posture posture) {
    posture.hipTurn.z = posture.chest.z = posture.head.z = 0;
    return posture.BothWrists({-0.10f, -0.27f, -0.29f});
}

Moves GaitMoves() {
    constexpr struct {
        const Gait &from, &to;
        int frames;
    } kSteps[] = {{kStand, kWalk, 11}, {kWalk, kWalk, kWalk.frames}, {kWalk, kStand, 9},
                  {kWalk, kRun, 12},   {kStand, kRun, 13},           {kRun, kRun, kRun.frames},
                  {kRun, kWalk, 8},    {kStand, kBack, 10},          {kBack, kBack, kBack.frames}};
    Moves moves = {Shuffle("turn_left", kLeft), Shuffle("turn_right", kRight), Trot()};
    for (const auto& step : kSteps) {
        moves.push_back(StepMove(step.from, step.to, kLeft, step.frames));
        if (step.from.Speed() != 0) {  // everybody starts with the left foot
            moves.push_back(StepMove(step.from, step.to, kRight, step.frames));
        }
    }
    for (const Gait& gait : {kWalk, kRun, kBack}) {
        AddHalt(moves, gait, kLeft);
        AddHalt(moves, gait, kRight);
    }
    return moves;
}
