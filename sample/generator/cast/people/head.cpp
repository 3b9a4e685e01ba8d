// Heads: their shape, the painted face and the hair.
#include <cmath>

#include "sample/generator/cast/people/looks.h"
#include "sample/generator/cast/workshop/stuffs.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"

namespace {

constexpr CVector3 kRosy{0.93f, 0.42f, 0.38f};
constexpr CVector3 kLash{0.17f, 0.10f, 0.08f};
constexpr Point2 kEye{0.043f, -0.004f};

// Faces are drawn in metres from the head's middle: x outward on both sides, y up.
float Oval(Point2 p, Point2 centre, float width, float height) {
    return (Length({(p.x - centre.x) / width, (p.y - centre.y) / height}) - 1) * std::min(width, height);
}

void Draw(CVector3& colour, const CVector3& ink, float distance, float strength = 1.0f, float softness = 0.0008f) {
    colour = Lerp(colour, ink, strength * Smooth(softness, -softness, distance));
}

// `side` is 1 or -1: both eyes catch the light from the same side.
void DrawEye(CVector3& colour, const Face& face, Point2 p, float side) {
    const float height = 0.0195f * face.eyeHeight;
    const float opening = Oval(p, kEye, 0.021f, height);
    Draw(colour, face.skin * 0.84f, opening - 0.004f, 0.7f, 0.006f);
    Draw(colour, kLash, Oval(p, kEye + Point2{0.001f, 0.003f}, face.hasLashes ? 0.024f : 0.022f, height));
    if (face.hasLashes) {
        Draw(colour, kLash,
             LineDistance(p, kEye + Point2{0.016f, height * 0.6f}, kEye + Point2{0.028f, height * 0.8f}) - 0.002f);
    }
    const Point2 iris = kEye + Point2{-0.002f, 0.001f};
    CVector3 eye{0.98f, 0.96f, 0.92f};
    Draw(eye, face.eyes, Oval(p, iris, 0.0145f, 0.017f));
    Draw(eye, kSoot, Oval(p, iris, 0.0085f, 0.0105f));
    Draw(eye, {1, 1, 1}, CircleDistance(p, iris + Point2{-0.005f * side, 0.005f}, 0.0038f));
    Draw(colour, eye, opening);

    const float along = (p.x - kEye.x) / 0.023f;
    const float brow = 0.034f - 0.004f * along * along - 0.005f * face.worry * along;
    const float thickness = face.hasLashes ? 0.0028f : 0.0045f;
    Draw(colour, face.hair * 0.7f, Oval(p, {kEye.x, brow}, 0.023f, thickness));
}

void DrawSackFace(CVector3& colour, Point2 p) {
    Draw(colour, kSoot, CircleDistance(p, kEye, 0.021f));
    for (const float slant : {-0.007f, 0.007f}) {
        Draw(colour, kLinen, LineDistance(p, kEye + Point2{-0.007f, slant}, kEye + Point2{0.007f, -slant}) - 0.0016f);
    }
    const float grin = std::abs(p.y + 0.070f - 7.0f * p.x * p.x);
    const bool isStitch = Fraction(p.x * 55 + 0.12f) < 0.25f;
    Draw(colour, kLash, std::max(grin - (isStitch ? 0.009f : 0.002f), p.x - 0.062f));
}

CVector3 FaceColour(const Face& face, const Spot& spot) {
    const CVector3 at = spot.at - kHeadMiddle;
    const Point2 p{std::abs(at.x), at.z};
    CVector3 colour = face.isSack ? Cloth(face.skin)(spot) : face.skin;
    colour = Lerp(colour, kRosy, 0.55f * face.blush);
    if (at.y > -0.02f) {
        return colour;
    }
    Draw(colour, Lerp(kRosy, {0.9f, 0.12f, 0.14f}, face.blush), CircleDistance(p, {0.064f, -0.042f}, 0.016f),
         0.42f + 0.5f * face.blush, 0.018f);
    if (face.isSack) {
        DrawSackFace(colour, p);
        return colour;
    }
    for (uint32_t i = 0; face.hasFreckles && i < 7; ++i) {
        const Point2 freckle{0.024f + 0.007f * static_cast<float>(i), -0.030f - 0.014f * Random(i, at.x > 0)};
        Draw(colour, kHide, CircleDistance(p, freckle, 0.0016f), 0.45f);
    }
    if (face.hasWrinkles) {
        Draw(colour, kHide, LineDistance(p, {0.026f, -0.036f}, {0.042f, -0.068f}) - 0.001f, 0.3f);
        Draw(colour, kHide, LineDistance(p, {0.068f, -0.008f}, {0.082f, -0.016f}) - 0.001f, 0.3f);
        Draw(colour, kHide, LineDistance(p, {0, 0.056f}, {0.04f, 0.054f}) - 0.001f, 0.22f);
    }
    DrawEye(colour, face, p, at.x > 0 ? 1.0f : -1.0f);
    const float lips = -0.069f + 11.0f * face.smile * p.x * p.x;
    Draw(colour, kRosy * 0.92f, Oval(p, {0, lips - 0.003f}, 0.020f, 0.0065f), face.hasLashes ? 0.8f : 0.4f);
    Draw(colour, {0.45f, 0.15f, 0.13f}, Oval(p, {0, lips}, 0.030f, 0.0030f));
    return colour;
}

}  // namespace

void AddHead(CModel& model, const Face& face) {
    const auto ring = [](float z, float radius, float ahead = 0) {
        return Ring{kHeadMiddle + CVector3(0, -ahead, z), radius, radius * 1.03f};
    };
    model.On(kHead)
        .AddStack(
            {ring(0.125f, 0), ring(0.110f, 0.054f), ring(0.072f, 0.090f), ring(0.025f, 0.104f), ring(-0.030f, 0.106f),
             ring(-0.072f, 0.092f, 0.005f), ring(-0.104f, 0.064f, 0.014f), ring(-0.124f, 0, 0.026f)},
            [face](const Spot& spot) { return FaceColour(face, spot); }, 14)
        .detail = 3.4f;
    if (face.isSack) {
        return;
    }
    const CVector3 flushed = Lerp(face.skin, kRosy, 0.22f + 0.7f * face.blush);
    model.AddBall(kHeadMiddle + CVector3(0, -0.108f, -0.032f), CVector3(0.014f, 0.015f, 0.014f) * face.nose,
                  Plain(flushed), 6);
    for (const Side side : kBothSides) {
        model.AddBall(kHeadMiddle + OnSide(side, {0.106f, 0.006f, -0.022f}), {0.013f, 0.017f, 0.025f}, Plain(flushed),
                      6);
    }
}

void AddHair(CModel& model, const CVector3& colour, const Hairline& line) {
    constexpr int kColumns = 20;
    constexpr float kRows = 7;
    const auto surface = [&](float u, float v) {
        const float round = u * 2 * kPi;
        const float fromFront = std::abs(u - 0.5f);
        const float edge = Lerp(Lerp(line.front, line.side, Smooth(0.09f, 0.22f, fromFront)), line.back,
                                Smooth(0.24f, 0.40f, fromFront)) +
                           line.ragged * std::cos(u * kColumns * kPi);
        // The last row, and the first one of a tonsure, go back into the head.
        const float way = line.bald > 0 ? (v * kRows - 1) / (kRows - 2) : v * kRows / (kRows - 1);
        const float down = Lerp(line.bald, std::max(edge, line.bald + 1), Clamp01(way)) * kPi / 180;
        const float size = way > 1.01f || way < -0.01f || edge <= line.bald ? 0.8f : 1.0f;
        const CVector3 out(std::sin(round) * std::sin(down), std::cos(round) * std::sin(down), std::cos(down));
        return kHeadMiddle + Times(out, {0.119f, 0.125f, 0.139f}) * size;
    };
    model.On(kHead).AddSurface(kColumns, static_cast<int>(kRows), surface, Strands(colour)).detail = 1.3f;
}

void GrowHead(CModel& model, float size) {
    const CVector3 neck = model.rig[kHead].pivot;
    for (Patch& patch : model.patches) {
        if (patch.knots.front().joint != kHead || patch.knots.back().joint != kHead) {
            continue;
        }
        for (Knot& knot : patch.knots) {
            knot.at = neck + (knot.at - neck) * size;
        }
        patch.paint = [paint = patch.paint, neck, size](const Spot& spot) {
            return paint({spot.u, spot.v, neck + (spot.at - neck) / size});
        };
    }
}
