#include "sample/generator/building/builder.h"

#include "sample/generator/paint/noise.h"

namespace scenery {
namespace {

constexpr float kDegree = kPi / 180;

float Share(int part, int whole) {
    return static_cast<float>(part) / static_cast<float>(whole);
}

// Clockwise on the map.
Point2 OnCircle(int step, int steps) {
    const float angle = 2 * kPi * Share(step, steps);
    return {std::sin(angle), std::cos(angle)};
}

// Two directions across a line; the first is level.
std::array<CVector3, 2> Across(const CVector3& line) {
    const CVector3 along = line.Normalized();
    const CVector3 side = std::abs(along.y) > 0.999f ? CVector3(1, 0, 0) : Cross({0, 1, 0}, along).Normalized();
    return {side, Cross(along, side)};
}

}  // namespace

CBuilder CBuilder::At(const CVector3& position, float heading) const {
    const float c = std::cos(heading * kDegree);
    const float s = std::sin(heading * kDegree);
    CBuilder moved = *this;
    moved.origin = ToPlace(position);
    moved.axes = {Turned({c, 0, -s}), axes[1], Turned({s, 0, c})};
    return moved;
}

CBuilder CBuilder::Tilted(float degrees) const {
    const float c = std::cos(degrees * kDegree);
    const float s = std::sin(degrees * kDegree);
    CBuilder tilted = *this;
    tilted.axes = {axes[0], Turned({0, c, -s}), Turned({0, s, c})};
    return tilted;
}

CBuilder CBuilder::Solid() const {
    CBuilder other = *this;
    other.solid = true;
    return other;
}

CBuilder CBuilder::Trimming() const {
    CBuilder other = *this;
    other.part = &Scenery::trimmings;
    return other;
}

CBuilder CBuilder::Unseen() const {
    CBuilder other = *this;
    other.part = &Scenery::unseen;
    return other;
}

float CBuilder::Chance(uint32_t which) const {
    return Random(static_cast<uint32_t>(place->scenery.materials.size()), which, 77);
}

size_t CBuilder::Use(const Material& material) const {
    place->scenery.materials.push_back(material);
    return place->scenery.materials.size() - 1;
}

void CBuilder::Add(const Corners& corners, Triangles::Skin skin) const {
    if (Cross(corners[1] - corners[0], corners[2] - corners[0]).LengthSquared() < 1e-14f) {
        return;
    }
    for (CVector3& normal : skin.normals) {
        normal = Turned(normal);
    }
    Triangles& triangles = place->scenery.*part;
    triangles.corners.push_back({ToPlace(corners[0]), ToPlace(corners[1]), ToPlace(corners[2])});
    triangles.skins.push_back(skin);
}

// Flat and convex. Its pattern is laid from the builder's origin, so that it runs on over the pieces of a wall.
void CBuilder::Polygon(const std::vector<CVector3>& corners, size_t material) const {
    const CVector3 first = corners[1] - corners[0];
    const CVector3 second = corners[2] - corners[1];
    const CVector3 normal = Cross(first, second);
    if (normal.LengthSquared() < 1e-14f) {
        return;
    }
    auto [right, up] = Across(normal);
    if (place->scenery.materials[material].finish == Finish::Grained) {
        right = (first.LengthSquared() > second.LengthSquared() ? first : second).Normalized();
        up = Cross(normal.Normalized(), right);
    }
    const auto placeOf = [&](const CVector3& p) { return Point2{Dot(p, right), Dot(p, up)}; };
    for (size_t i = 2; i < corners.size(); ++i) {
        Add({corners[0], corners[i - 1], corners[i]},
            {{}, {placeOf(corners[0]), placeOf(corners[i - 1]), placeOf(corners[i])}, material});
    }
}

void CBuilder::Prism(const std::vector<Point2>& outline, float from, float to, const Material& material) const {
    const size_t used = Use(material);
    std::vector<CVector3> front, back;
    Point2 a = outline.back();
    for (const Point2& b : outline) {
        Polygon({{a.x, a.y, from}, {b.x, b.y, from}, {b.x, b.y, to}, {a.x, a.y, to}}, used);
        front.push_back({b.x, b.y, from});
        back.push_back({b.x, b.y, to});
        a = b;
    }
    Polygon(front, used);
    Polygon(back, used);
}

void CBuilder::Box(const CVector3& low, const CVector3& high, const Material& material) const {
    Prism({{low.x, low.y}, {high.x, low.y}, {high.x, high.y}, {low.x, high.y}}, low.z, high.z, material);
    if (solid) {
        Block({{low.x, low.z}, {high.x, high.z}});
    }
}

void CBuilder::Floor(const CVector3& low, const CVector3& high, const Material& material) const {
    Box(low, high, material);
    WalkOn({{{low.x, high.y, low.z}, {high.x, high.y, low.z}, high}});
    WalkOn({{{low.x, high.y, low.z}, high, {low.x, high.y, high.z}}});
}

// Fills the upper corners of an opening.
void CBuilder::Arch(const Opening& opening, float from, float to, const Material& material) const {
    constexpr int kSteps = 10;
    const float radius = opening.width / 2;
    const auto onArch = [&](int step) {
        return Point2{opening.x, opening.top - radius - 0.002f} +
               Rotated({radius, 0}, kPi * Share(kSteps - step, kSteps));
    };
    for (int step = 0; step < kSteps; ++step) {
        const Point2 a = onArch(step);
        const Point2 b = onArch(step + 1);
        Prism({a, b, {b.x, opening.top}, {a.x, opening.top}}, from, to, material);
    }
}

void CBuilder::Wall(const CVector3& low, const CVector3& high, const Material& material,
                    std::initializer_list<Opening> openings) const {
    CBuilder lintels = *this;
    lintels.solid = false;
    float x = low.x;
    for (const Opening& opening : openings) {
        const float left = opening.x - opening.width / 2;
        Box({x, low.y, low.z}, {left, high.y, high.z}, material);
        x = left + opening.width;
        if (opening.sill > 0) {
            Box({left, low.y, low.z}, {x, opening.sill, high.z}, material);
        }
        lintels.Box({left, opening.top, low.z}, {x, high.y, high.z}, material);
        if (opening.arched) {
            Arch(opening, low.z, high.z, material);
        }
    }
    Box({x, low.y, low.z}, high, material);
}

void CBuilder::Beam(const CVector3& from, const CVector3& to, float width, const Material& material) const {
    const auto [side, up] = Across(to - from);
    CBuilder along = *this;
    along.origin = ToPlace(from);
    along.axes = {Turned(side), Turned(up), Turned((to - from).Normalized())};
    along.solid = false;
    along.Box({-width / 2, -width / 2, 0}, {width / 2, width / 2, std::sqrt((to - from).LengthSquared())}, material);
}

void CBuilder::Sheet(int columns, int rows, const std::function<Knot(int, int)>& knot, const Material& material) const {
    const auto index = [columns](int column, int row) { return static_cast<size_t>(row * (columns + 1) + column); };
    std::vector<Knot> knots;
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= columns; ++column) {
            knots.push_back(knot(column, row));
        }
    }
    std::vector<std::array<size_t, 3>> faces;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            faces.push_back({index(column, row), index(column + 1, row), index(column + 1, row + 1)});
            faces.push_back({index(column, row), index(column + 1, row + 1), index(column, row + 1)});
        }
    }
    std::vector<CVector3> normals(knots.size());
    for (const auto& face : faces) {
        const CVector3 normal =
            Cross(knots[face[1]].point - knots[face[0]].point, knots[face[2]].point - knots[face[0]].point);
        for (const size_t corner : face) {
            normals[corner] = normals[corner] + normal / (std::sqrt(normal.LengthSquared()) + 1e-9f);
        }
    }
    const size_t used = Use(material);
    for (const auto& [a, b, c] : faces) {
        Add({knots[a].point, knots[b].point, knots[c].point},
            {{normals[a], normals[b], normals[c]}, {knots[a].place, knots[b].place, knots[c].place}, used});
    }
}

void CBuilder::Rod(const CVector3& from, const CVector3& to, float fromRadius, float toRadius,
                   const Material& material) const {
    const int sides = fromRadius < 0.03f ? 4 : 8;
    const auto [side, up] = Across(to - from);
    const float length = std::sqrt((to - from).LengthSquared());
    const auto knot = [&](int step, int row) {
        const Point2 round = OnCircle(step, sides) * (row == 0 ? fromRadius : toRadius);
        return Knot{(row == 0 ? from : to) + side * round.x + up * round.y,
                    {row == 0 ? 0 : length, 2 * kPi * fromRadius * Share(step, sides)}};
    };
    Sheet(sides, 1, knot, material);
    for (int row = 0; row < 2 && sides > 4; ++row) {
        std::vector<CVector3> end;
        for (int step = 0; step < sides; ++step) {
            end.push_back(knot(step, row).point);
        }
        Polygon(end, Use(material.Dyed(material.colour * 1.7f)));  // fresh from the saw
    }
}

void CBuilder::Lathe(const CVector3& foot, const std::vector<Point2>& profile, const Material& material) const {
    const float widest = std::ranges::max(profile, {}, &Point2::x).x;
    const int sides = widest < 0.15f ? 10 : 20;
    // A point beside each end of a long stretch keeps the shading of a corner to the corner.
    std::vector<Point2> points{profile.front()};
    for (size_t i = 1; i < profile.size(); ++i) {
        const Point2 a = profile[i - 1];
        const Point2 b = profile[i];
        if (Length(b - a) > 0.2f) {
            points.insert(points.end(), {Lerp(a, b, 0.12f), Lerp(a, b, 0.88f)});
        }
        points.push_back(b);
    }
    const auto knot = [&](int step, int row) {
        const Point2 p = points[static_cast<size_t>(row)];
        const Point2 round = OnCircle(step, sides) * p.x;
        const Point2 place{2 * kPi * widest * Share(step, sides), p.y};
        return Knot{foot + CVector3(round.x, p.y, round.y),
                    material.finish == Finish::Grained ? Point2{place.y, place.x} : place};
    };
    Sheet(sides, static_cast<int>(points.size()) - 1, knot, material);
    if (solid) {
        std::vector<Point2> outline;
        for (int step = 0; step < 8; ++step) {
            outline.push_back(Point2{foot.x, foot.z} + OnCircle(step, 8) * widest);
        }
        Enclose(outline);
    }
}

void CBuilder::Lump(const CVector3& middle, const CVector3& radii, float rough, const Material& material,
                    int detail) const {
    const CVector3 own(90 * Chance(0), 90 * Chance(1), 0);
    const auto knot = [&](int step, int ring) {
        const Point2 tilt = OnCircle(ring, 2 * detail);
        const Point2 round = OnCircle(step, 2 * detail) * tilt.x;
        const CVector3 out(round.x, -tilt.y, round.y);
        const CVector3 p = Times(out, radii) * (1 + 2 * rough * (Fractal(out * 1.4f + own, 3) - 0.5f));
        return Knot{middle + p, {p.x + p.z, p.y}};
    };
    Sheet(2 * detail, detail, knot, material);
}

void CBuilder::Shreds(const std::vector<Corners>& shreds, const Material& material) const {
    const size_t used = Use(material);
    uint32_t number = 0;
    for (const Corners& shred : shreds) {
        const float own = Random(++number, 5);
        Add(shred, {{}, {{{own, 0}, {own, 0}, {own, 1}}}, used});
    }
}

void CBuilder::Light(const Lamp& lamp, int number) const {
    Lamp& placed = place->scenery.lamps.emplace_back(lamp);
    placed.position = ToPlace(lamp.position);
    if (number != 0) {
        place->stageLamps.push_back({number, placed});
    }
}

void CBuilder::Smoke(const CVector3& from) const {
    place->scenery.smokes.push_back(ToPlace(from));
}

void CBuilder::Enclose(const std::vector<Point2>& clockwise) const {
    Barrier& barrier = place->barriers.emplace_back(Barrier{{}, origin.y});
    for (const Point2& p : clockwise) {
        const CVector3 corner = ToPlace({p.x, 0, p.y});
        barrier.line.push_back({corner.x, corner.z});
    }
}

void CBuilder::Block(const Patch& patch) const {
    Enclose({patch.low, {patch.low.x, patch.high.y}, patch.high, {patch.high.x, patch.low.y}});
}

void CBuilder::WalkOn(const Corners& corners) const {
    place->floors.push_back({ToPlace(corners[0]), ToPlace(corners[1]), ToPlace(corners[2])});
}

}  // namespace scenery
