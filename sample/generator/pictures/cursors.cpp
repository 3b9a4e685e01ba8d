#include "sample/generator/paint/noise.h"
#include "sample/generator/pictures/cast.h"
#include "sample/generator/pictures/pictures.h"

namespace {

constexpr int kSize = 32;
constexpr int kFrames = 45;  // one and a half seconds

// A finger or another part that is round at both ends.
float Finger(Point2 p, Point2 from, Point2 to, float thick) {
    return LineDistance(p, from, to) - thick;
}

float ArrowShape(Point2 p) {
    constexpr Point2 kCorners[] = {{1.5f, 1.5f},   {1.5f, 21.5f},  {6.4f, 17.2f}, {10.0f, 25.6f},
                                   {13.8f, 24.0f}, {10.3f, 15.9f}, {16.4f, 15.4f}};
    return PolygonDistance(p, kCorners);
}

float PointingHand(Point2 p) {
    return std::min({Finger(p, {10.5f, 4.0f}, {10.5f, 17.0f}, 2.3f), Finger(p, {15.2f, 12.5f}, {15.2f, 18.0f}, 2.3f),
                     Finger(p, {19.6f, 13.5f}, {19.6f, 18.0f}, 2.2f), Finger(p, {23.6f, 15.0f}, {23.4f, 19.0f}, 2.0f),
                     Finger(p, {5.0f, 16.0f}, {9.6f, 21.5f}, 2.2f),
                     BoxDistance(p, {16.6f, 21.0f}, {8.4f, 4.6f}, 3.5f)});
}

float OpenHand(Point2 p) {
    return std::min({Finger(p, {9.6f, 7.5f}, {11.4f, 18.0f}, 2.1f), Finger(p, {14.6f, 4.6f}, {15.0f, 18.0f}, 2.2f),
                     Finger(p, {19.8f, 5.6f}, {19.0f, 18.0f}, 2.1f), Finger(p, {24.4f, 9.2f}, {22.4f, 18.0f}, 1.9f),
                     Finger(p, {4.6f, 15.6f}, {10.6f, 21.0f}, 2.2f),
                     BoxDistance(p, {16.8f, 21.0f}, {7.6f, 4.8f}, 3.6f)});
}

float Cuff(Point2 p) {
    return BoxDistance(p, {16.8f, 27.6f}, {7.4f, 2.4f}, 1.0f);
}

float SwordBlade(Point2 p) {
    const Point2 q = Rotated(p - Point2{2.0f, 2.0f}, -kPi * 0.25f);  // along x, from the tip
    return std::max(std::abs(q.y) - std::min(2.1f, q.x * 0.55f), q.x - 25.0f);
}

float SwordHilt(Point2 p) {
    const Point2 q = Rotated(p - Point2{2.0f, 2.0f}, -kPi * 0.25f);
    return std::min({BoxDistance(q, {26.0f, 0.0f}, {1.5f, 6.6f}, 1.2f), Finger(q, {27.0f, 0.0f}, {33.0f, 0.0f}, 1.5f),
                     CircleDistance(q, {35.0f, 0.0f}, 2.5f)});
}

float Horseshoe(Point2 p) {
    const float ring = ArcDistance(p, {16.0f, 14.5f}, 9.6f, 0.36f, 1.14f) - 2.9f;
    return std::min(ring, std::min(Finger(p, {9.2f, 21.2f}, {10.6f, 26.6f}, 2.7f),
                                   Finger(p, {22.8f, 21.2f}, {21.4f, 26.6f}, 2.7f)));
}

float Nails(Point2 p) {
    float nearest = 1e9f;
    for (const float turn : {0.42f, 0.56f, 0.69f, 0.81f, 0.94f, 1.08f}) {
        nearest = std::min(
            nearest,
            CircleDistance(p, Point2{16.0f, 14.5f} + Point2{std::cos(turn * 2 * kPi), std::sin(turn * 2 * kPi)} * 9.6f,
                           0.95f));
    }
    return nearest;
}

float Balloon(Point2 p) {
    constexpr Point2 kTail[] = {{8.0f, 18.0f}, {5.5f, 28.0f}, {15.0f, 20.0f}};
    const Point2 q{(p.x - 16.0f) * 0.80f, p.y - 13.0f};
    return std::min(Length(q) - 10.6f, PolygonDistance(p, kTail));
}

constexpr Material kLeather{{0.16f, 0.07f, 0.03f}, {0.64f, 0.36f, 0.18f}, {0.16f, 0.14f, 0.10f}, 5};
constexpr Material kHole{{0.02f, 0.02f, 0.03f}, {0.10f, 0.10f, 0.12f}, {0.0f, 0.0f, 0.0f}, 5};

// The same picture again and again with a streak of light that passes over it from time to time.
Frames Shining(const char* name, const std::vector<Piece>& pieces, Point2 point) {
    std::vector<CCasting> castings;
    for (const Piece& piece : pieces) {
        castings.emplace_back(piece, kSize, kSize);
    }
    return {name,
            PaintLoop(kFrames, kSize, kSize,
                      [&](CCanvas& picture, float time) {
                          for (const CCasting& casting : castings) {
                              casting.LayOn(picture, time * 2.6f - 0.3f);
                          }
                      }),
            -static_cast<int>(point.x), -static_cast<int>(point.y)};
}

// Three words come one after the other.
Frames Talk() {
    const CCasting balloon({Balloon, kSilver, 3.0f, 1.2f}, kSize, kSize);
    return {
        "dialogue", PaintLoop(kFrames, kSize, kSize, [&](CCanvas& picture, float time) {
            balloon.LayOn(picture);
            for (int word = 0; word < 3; ++word) {
                const float size = 1.7f * Smooth(0.0f, 0.35f, time * 4.0f - static_cast<float>(word) - 0.3f);
                const Point2 place{10.6f + 5.4f * static_cast<float>(word), 13.0f};
                if (size > 0.1f) {
                    LayPiece(picture, {[=](Point2 p) { return CircleDistance(p, place, size); }, kHole, 1.5f, 0.0f});
                }
            }
        })};
}

// An arrow that sets out again and again.
Frames Onward() {
    constexpr Point2 kCorners[] = {{3.0f, 12.0f},  {15.0f, 12.0f}, {15.0f, 5.5f}, {28.0f, 16.0f},
                                   {15.0f, 26.5f}, {15.0f, 20.0f}, {3.0f, 20.0f}};
    return {"suite",
            PaintLoop(kFrames, kSize, kSize,
                      [&](CCanvas& picture, float time) {
                          const Point2 shift{1.6f * std::sin(2.0f * kPi * time), 0.0f};
                          const Shape arrow = [&](Point2 p) { return PolygonDistance(p - shift, kCorners); };
                          CCasting({arrow, kGold, 3.0f, 1.2f}, kSize, kSize).LayOn(picture, time * 2.0f - 0.3f);
                      }),
            -16, -16};
}

constexpr Material kSand{{0.45f, 0.27f, 0.10f}, {1.0f, 0.80f, 0.42f}, {0.1f, 0.1f, 0.1f}, 4};
constexpr Material kGlass{{0.10f, 0.14f, 0.20f}, {0.42f, 0.52f, 0.62f}, {0.7f, 0.7f, 0.7f}, 16};

// Two bulbs about the middle, open at the ends.
float Bulbs(Point2 p) {
    return std::abs(p.x) - 1.1f - 6.4f * std::sqrt(Clamp01(std::abs(p.y) / 10.0f));
}

// `run` is how much has fallen, 0 to 1.
float Sand(Point2 p, float run) {
    const float upper = std::max(p.y, -9.0f * std::sqrt(1.0f - run) - p.y);
    const float lower = std::max(p.y - 10.0f, 10.0f - 8.0f * std::sqrt(run) + 0.45f * std::abs(p.x) - p.y);
    const float thread = run < 1.0f ? std::max(std::abs(p.x) - 0.5f, std::abs(p.y - 4.0f) - 6.0f) : 1e9f;
    return std::max(Bulbs(p) + 1.3f, std::min({upper, lower, thread}));
}

// The sand runs through, then the glass is turned over.
Frames Hourglass() {
    constexpr float kTurns = 0.8f;  // the part of the loop when it begins to turn
    const auto paint = [](CCanvas& picture, float time) {
        const float run = std::min(1.0f, time / kTurns);
        const float angle = kPi * Smooth(kTurns, 1.0f, time);
        const auto upright = [=](Point2 p) { return Rotated(p - Point2{16.0f, 16.0f}, -angle); };
        const Shape glass = [=](Point2 p) { return std::max(Bulbs(upright(p)), std::abs(upright(p).y) - 10.5f); };
        const Shape lids = [=](Point2 p) {
            return BoxDistance({upright(p).x, std::abs(upright(p).y)}, {0.0f, 12.0f}, {9.4f, 1.9f}, 1.2f);
        };
        LayPiece(picture, {glass, kGlass, 2.0f, 1.2f});
        LayPiece(picture, {[=](Point2 p) { return Sand(upright(p), run); }, kSand, 1.6f, 0.0f});
        LayPiece(picture, {lids, kGold, 1.8f, 1.2f});
    };
    return {"sablier", PaintLoop(60, kSize, kSize, paint), -16, -16};
}

}  // namespace

std::vector<Frames> PaintCursors() {
    return {
        Hourglass(),
        Shining("objet", {{Cuff, kLeather, 1.8f, 1.2f}, {OpenHand, kSilver, 2.2f, 1.2f}}, {15.0f, 3.0f}),
        Talk(),
        Shining("pointoff", {{ArrowShape, kSilver, 2.6f, 1.2f}}, {1.0f, 1.0f}),
        Shining("pointon", {{Cuff, kLeather, 1.8f, 1.2f}, {PointingHand, kGold, 2.3f, 1.2f}}, {10.0f, 2.0f}),
        Onward(),
        Shining("epee", {{SwordBlade, kSilver, 2.0f, 1.2f}, {SwordHilt, kGold, 1.6f, 1.0f}}, {2.0f, 2.0f}),
        Shining("cheval", {{Horseshoe, kIron, 2.6f, 1.2f}, {Nails, kHole, 1.0f, 0.0f}}, {16.0f, 16.0f}),
    };
}
