// The letters of the title: strokes of a broad pen that is held at one angle, as monks wrote them.
#include <map>

#include "sample/generator/paint/ornaments.h"

namespace {

// A curve from the first to the last point that leans towards the two between them.
struct Stroke {
    Point2 from, leaving, arriving, to;

    Point2 At(float way) const {
        const Point2 a = Lerp(from, leaving, way);
        const Point2 b = Lerp(leaving, arriving, way);
        const Point2 c = Lerp(arriving, to, way);
        return Lerp(Lerp(a, b, way), Lerp(b, c, way), way);
    }
};

// Heights from 0 at the foot to 1 at the top of a small letter without a stem; y up.
struct Letter {
    float width;
    std::vector<Stroke> strokes;
};

constexpr Stroke Line(Point2 from, Point2 to) {
    return {from, Lerp(from, to, 0.33f), Lerp(from, to, 0.67f), to};
}

constexpr float kPenAngle = 0.44f;  // 25 degrees
constexpr float kPenHalfWidth = 0.125f;
constexpr float kPenHalfThickness = 0.026f;
constexpr float kAbove = 0.75f;  // room for stems
constexpr float kBelow = 0.30f;

const std::map<char, Letter>& Letters() {
    static const std::map<char, Letter> letters = {
        {'a',
         {0.88f,
          {{{0.72f, 0.92f}, {0.35f, 1.10f}, {0.02f, 0.75f}, {0.12f, 0.35f}},
           {{0.12f, 0.35f}, {0.20f, -0.08f}, {0.58f, -0.02f}, {0.70f, 0.40f}},
           {{0.70f, 0.98f}, {0.70f, 0.60f}, {0.68f, 0.02f}, {0.90f, 0.04f}}}}},
        {'b',
         {0.90f,
          {{{0.14f, 1.62f}, {0.17f, 1.10f}, {0.12f, 0.60f}, {0.15f, 0.30f}},
           {{0.15f, 0.30f}, {0.22f, -0.10f}, {0.78f, -0.10f}, {0.80f, 0.50f}},
           {{0.80f, 0.50f}, {0.80f, 1.05f}, {0.40f, 1.05f}, {0.18f, 0.72f}}}}},
        {'c',
         {0.78f,
          {{{0.70f, 0.86f}, {0.48f, 1.08f}, {0.10f, 0.95f}, {0.11f, 0.48f}},
           {{0.11f, 0.48f}, {0.12f, -0.02f}, {0.52f, -0.06f}, {0.72f, 0.16f}}}}},
        {'e',
         {0.80f,
          {{{0.70f, 0.84f}, {0.50f, 1.08f}, {0.10f, 0.95f}, {0.11f, 0.48f}},
           {{0.11f, 0.48f}, {0.12f, -0.02f}, {0.52f, -0.06f}, {0.74f, 0.16f}},
           Line({0.14f, 0.50f}, {0.68f, 0.56f})}}},
        {'k',
         {0.92f,
          {{{0.14f, 1.62f}, {0.17f, 1.10f}, {0.13f, 0.60f}, {0.15f, 0.02f}},
           {{0.17f, 0.46f}, {0.36f, 0.66f}, {0.52f, 0.96f}, {0.76f, 0.94f}},
           {{0.32f, 0.56f}, {0.48f, 0.36f}, {0.62f, -0.06f}, {0.94f, 0.04f}}}}},
        {'n',
         {0.96f,
          {{{0.14f, 0.99f}, {0.18f, 0.70f}, {0.13f, 0.30f}, {0.15f, 0.02f}},
           {{0.17f, 0.66f}, {0.36f, 1.02f}, {0.70f, 1.16f}, {0.76f, 0.66f}},
           {{0.76f, 0.66f}, {0.78f, 0.40f}, {0.70f, 0.00f}, {0.92f, 0.05f}}}}},
        {'o',
         {0.94f,
          {{{0.46f, 0.97f}, {-0.02f, 0.97f}, {-0.02f, 0.03f}, {0.46f, 0.03f}},
           {{0.46f, 0.97f}, {0.94f, 0.97f}, {0.94f, 0.03f}, {0.46f, 0.03f}}}}},
        {'r',
         {0.78f,
          {{{0.14f, 0.99f}, {0.18f, 0.70f}, {0.13f, 0.20f}, {0.15f, -0.18f}},
           {{0.17f, 0.62f}, {0.30f, 0.94f}, {0.50f, 1.08f}, {0.72f, 0.86f}}}}},
        {'s',
         {0.72f,
          {{{0.62f, 0.88f}, {0.30f, 1.10f}, {-0.02f, 0.80f}, {0.30f, 0.54f}},
           {{0.30f, 0.54f}, {0.84f, 0.20f}, {0.40f, -0.12f}, {0.08f, 0.12f}}}}},
        {'v',
         {0.86f,
          {{{0.08f, 0.97f}, {0.22f, 0.70f}, {0.32f, 0.30f}, {0.42f, 0.03f}},
           {{0.42f, 0.03f}, {0.66f, 0.22f}, {0.80f, 0.60f}, {0.70f, 0.98f}}}}},
        {'x',
         {0.86f,
          {Line({0.10f, 0.96f}, {0.78f, 0.04f}), {{0.74f, 0.94f}, {0.52f, 0.70f}, {0.34f, 0.26f}, {0.06f, 0.06f}}}}},
    };
    return letters;
}

// Where the middle of the pen goes, seen along its edge: x runs with the edge, y across it.
std::vector<Point2> PenWay(const Letter& letter) {
    constexpr int kSteps = 110;
    std::vector<Point2> way;
    for (const Stroke& stroke : letter.strokes) {
        for (int i = 0; i <= kSteps; ++i) {
            way.push_back(Rotated(stroke.At(static_cast<float>(i) / kSteps), -kPenAngle));
        }
    }
    return way;
}

// The pen touches a short line; it leaves what lies within half its thickness of it.
float PenDistance(Point2 p, const std::vector<Point2>& way) {
    const Point2 place = Rotated(p, -kPenAngle);
    float nearest = 1e9f;
    for (const Point2& pen : way) {
        const float along = std::max(std::abs(place.x - pen.x) - kPenHalfWidth, 0.0f);
        const float across = place.y - pen.y;
        nearest = std::min(nearest, along * along + across * across);
    }
    return std::sqrt(nearest) - kPenHalfThickness;
}

}  // namespace

CField Lettering(std::string_view text, float size) {
    constexpr float kBetween = 0.10f;
    float width = 2.0f * kBetween;
    for (const char c : text) {
        width += Letters().at(c).width + kBetween;
    }
    CField mask(static_cast<int>(width * size), static_cast<int>((1.0f + kAbove + kBelow) * size));
    float left = kBetween;
    for (const char c : text) {
        const Letter& letter = Letters().at(c);
        const std::vector<Point2> way = PenWay(letter);
        const int first = std::max(0, static_cast<int>((left - 0.15f) * size));
        const int last = std::min(mask.width, static_cast<int>((left + letter.width + 0.15f) * size));
        ForEachRow(mask.height, [&](int y) {
            for (int x = first; x < last; ++x) {
                const Point2 p{(static_cast<float>(x) + 0.5f) / size - left,
                               1.0f + kAbove - (static_cast<float>(y) + 0.5f) / size};
                mask.At(x, y) = std::max(mask.At(x, y), Coverage(PenDistance(p, way) * size));
            }
        });
        left += letter.width + kBetween;
    }
    return mask;
}
