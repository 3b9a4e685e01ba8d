#include "sample/generator/carving/signs.h"

namespace {

float Polygon(Point2 p, std::initializer_list<Point2> corners) {
    return PolygonDistance(p, {corners.begin(), corners.size()});
}

Point2 Folded(Point2 p) {
    return {std::abs(p.x), p.y};
}

// The height above or below the nearest of three rows.
float InRow(float y, float step) {
    return y - step * std::clamp(std::round(y / step), -1.0f, 1.0f);
}

}  // namespace

namespace sign {

float Onward(Point2 p) {
    return Polygon(p, {{-0.5f, -0.75f}, {0.8f, 0}, {-0.5f, 0.75f}}) - 0.08f;
}

float Backward(Point2 p) {
    return Onward({-p.x, p.y});
}

float Upward(Point2 p) {
    return Onward({-p.y, p.x});
}

float Downward(Point2 p) {
    return Onward({p.y, p.x});
}

float Chevron(Point2 p) {
    return LineDistance({p.x, std::abs(p.y)}, {0.3f, 0}, {-0.3f, 0.65f}) - 0.19f;
}

float Chevrons(Point2 p) {
    return std::min(Chevron(p - Point2{0.45f, 0}), Chevron(p + Point2{0.35f, 0}));
}

float Undo(Point2 p) {
    return std::min({ArcDistance(p, {0.2f, 0.2f}, 0.55f, 0.75f, 1.25f) - 0.16f,
                     LineDistance(p, {-0.4f, -0.35f}, {0.2f, -0.35f}) - 0.16f,
                     Polygon(p, {{-1, -0.35f}, {-0.3f, -0.9f}, {-0.3f, 0.2f}})});
}

float Redo(Point2 p) {
    return Undo({-p.x, p.y});
}

float Cross(Point2 p) {
    return LineDistance({std::abs(p.x), std::abs(p.y)}, {}, {0.6f, 0.6f}) - 0.19f;
}

float House(Point2 p) {
    const float whole =
        Polygon(Folded(p), {{-1, 0}, {0, -0.95f}, {1, 0}, {0.66f, 0}, {0.66f, 0.75f}, {-0.66f, 0.75f}, {-0.66f, 0}});
    return std::max(whole, -BoxDistance(p, {0, 0.6f}, {0.19f, 0.45f}, 0.15f));
}

float Bars(Point2 p) {
    return LineDistance({p.x, InRow(p.y, 0.56f)}, {-0.68f, 0}, {0.68f, 0}) - 0.15f;
}

float List(Point2 p) {
    const Point2 q{p.x, InRow(p.y, 0.58f)};
    return std::min(LineDistance(q, {-0.15f, 0}, {0.72f, 0}) - 0.14f, CircleDistance(q, {-0.68f, 0}, 0.19f));
}

float Book(Point2 p) {
    const float across = std::abs(p.x);
    const Point2 leaf{across, p.y + 0.2f * std::sin(across * 2.6f) - 0.12f};
    const float lines = LineDistance({leaf.x, InRow(leaf.y, 0.3f)}, {0.28f, 0}, {0.74f, 0}) - 0.035f;
    return std::max(BoxDistance(leaf, {0.52f, 0}, {0.46f, 0.64f}, 0.05f), -lines);
}

float Swords(Point2 p) {
    const auto sword = [](Point2 q) {
        return std::min({Polygon(q, {{0, -1.3f}, {0.14f, -1}, {0.14f, 0.55f}, {-0.14f, 0.55f}, {-0.14f, -1}}),
                         LineDistance(q, {-0.3f, 0.6f}, {0.3f, 0.6f}) - 0.08f,
                         LineDistance(q, {0, 0.6f}, {0, 1}) - 0.07f, CircleDistance(q, {0, 1.06f}, 0.13f)});
    };
    return std::min(sword(Rotated(p, kPi / 4)), sword(Rotated(p, -kPi / 4)));
}

float Pouch(Point2 p) {
    const float neck = Polygon(p, {{-0.42f, -0.9f}, {0.42f, -0.9f}, {0, -0.2f}}) - 0.04f;
    const float whole = SmoothUnion(BoxDistance(p, {0, 0.3f}, {0.74f, 0.6f}, 0.55f), neck, 0.2f);
    return std::max(whole, 0.05f - std::abs(p.y + 0.42f));
}

float Question(Point2 p) {
    return std::min({ArcDistance(p, {0, -0.42f}, 0.42f, 0.5f, 1.15f) - 0.15f,
                     LineDistance(p, {0.25f, -0.08f}, {0, 0.24f}) - 0.15f, CircleDistance(p, {0, 0.76f}, 0.2f)});
}

float Signpost(Point2 p) {
    const auto arm = [](Point2 q) {
        return Polygon(q, {{-0.45f, -0.22f}, {0.6f, -0.22f}, {0.92f, 0}, {0.6f, 0.22f}, {-0.45f, 0.22f}});
    };
    return std::min(
        {LineDistance(p, {0, -0.85f}, {0, 0.9f}) - 0.11f, arm({p.x, p.y + 0.48f}), arm({-p.x, p.y - 0.1f})});
}

}  // namespace sign

Shape Placed(Sign sign, Point2 centre, float radius) {
    return [=](Point2 p) { return sign((p - centre) * (1 / radius)) * radius; };
}
