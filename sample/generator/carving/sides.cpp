#include "sample/generator/carving/sides.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"

namespace {

constexpr CVector3 kStoneHollow{0.075f, 0.125f, 0.125f};
constexpr CVector3 kStoneShine{0.16f, 0.62f, 0.52f};

// A ring cut open and laid straight: x from its middle line outward, y along it from 0 to `length`.
Point2 Unrolled(Point2 fromCentre, float radius, float length) {
    return {Length(fromCentre) - radius, length * Fraction(std::atan2(fromCentre.x, fromCentre.y) / (2 * kPi))};
}

Shape Ring(Point2 centre, float inner, float outer) {
    return Rim(Disc(centre, 0.5f * (inner + outer)), outer - inner);
}

void CarveBraid(CCarving& carving, Point2 corner, Point2 size) {
    const Shape niche = Slab(corner, size, 0.3f * size.x);
    const Point2 middle = corner + size * 0.5f;
    carving.Sink(niche, kStoneHollow + kStoneShine * 0.2f);
    carving.Emboss(
        [=](Point2 p) { return Braid(p - middle, 0.78f * size.x, 1.5f * size.x) * Smooth(-1, -4, niche(p)); },
        kPaleStone, 0.9f);
}

void CarveBraidRing(CCarving& carving, Point2 centre, float inner, float outer) {
    const float width = outer - inner;
    const float radius = inner + 0.5f * width;
    const float turn = 2.2f * width;
    const float length = std::round(2 * kPi * radius / turn) * turn;
    carving.Sink(Ring(centre, inner, outer), kStoneHollow + kStoneShine * 0.2f, 2);
    carving.Emboss([=](Point2 p) { return Braid(Unrolled(p - centre, radius, length), width - 1, turn); }, kPaleStone);
}

// Panes one unit wide, `size` pixels each, with lead between them.
CVector3 Glass(Point2 pane, float size, Point2 p, int colour) {
    constexpr CVector3 kColours[] = {
        {0.13f, 0.30f, 0.80f}, {0.80f, 0.13f, 0.13f}, {0.98f, 0.72f, 0.20f}, {0.16f, 0.58f, 0.34f}};
    const float fromLead =
        size * (0.5f - std::max(std::abs(Fraction(pane.x) - 0.5f), std::abs(Fraction(pane.y) - 0.5f)));
    const float light = 0.36f + 0.5f * Fractal(p.x * 0.2f, p.y * 0.2f, 3) + 0.3f * Smooth(0, 0.4f * size, fromLead);
    return Lerp(CVector3(0.05f, 0.045f, 0.05f), kColours[colour] * light, Smooth(0.5f, 1.1f, fromLead));
}

void GlazeLancet(CCarving& carving, Point2 corner, Point2 size) {
    const float half = 0.5f * size.x;
    const Point2 spring{corner.x + half, corner.y + 1.73f * half};  // where the arch begins
    const Shape window = [=](Point2 p) {
        const Point2 q{std::abs(p.x - spring.x) + half, std::min(p.y - spring.y, 0.0f)};
        return std::max(Length(q) - size.x, p.y - corner.y - size.y);
    };
    carving.Fill(window, [=](Point2 p) {
        const Point2 q{(p.x - spring.x) / half, (p.y - spring.y) / (1.5f * half)};
        const Point2 pane{q.y + q.x, q.y - q.x};
        const int column = std::abs(static_cast<int>(std::floor(pane.x) - std::floor(pane.y)));
        const int row = std::abs(static_cast<int>(std::floor(pane.x)));
        return Glass(pane, 0.8f * half, p, column == 0 ? 1 + row % 2 : column == 1 ? 0 : 3);
    });
    carving.Raise(Rim(window, 3), kBrass, {.bevel = 1.5f});
}

void GlazeRing(CCarving& carving, Point2 centre, float inner, float outer) {
    const float width = outer - inner;
    const float radius = inner + 0.5f * width;
    const float panes = 4 * std::round(2 * kPi * radius / (5.5f * width));
    carving.Fill(Ring(centre, inner, outer), [=](Point2 p) {
        const Point2 q = Unrolled(p - centre, radius, panes);
        const int number = static_cast<int>(q.y);
        return Glass({q.x / width + 0.5f, q.y}, width, p, number % 2 ? 0 : 1 + number / 2 % 2);
    });
    carving.Raise(Rim(Disc(centre, outer), 2.5f), kBrass, {.bevel = 1.3f, .shadow = 1});
}

}  // namespace

const SideLook kCelteLook{"C", kMossyStone, kPaleStone, kStoneHollow, kStoneShine, CarveBraid, CarveBraidRing};
const SideLook kPaladinLook{"P",         kOakBoards, kBrass, {0.15f, 0.085f, 0.05f}, {0.72f, 0.42f, 0.10f},
                            GlazeLancet, GlazeRing};

CCanvas Roundel(const SideLook& look, int side, Sign sign, ButtonState state, float shine) {
    const float half = 0.5f * static_cast<float>(side);
    const Point2 centre{half - 0.5f, half - 0.5f};
    const float radius = 0.93f * half - 2;
    const Stuff& trim = state == ButtonState::kDisabled ? kTarnished : look.trim;
    const bool pressed = state == ButtonState::kPressed;
    shine = pressed ? 0.7f : shine;

    CCarving carving(side, side);
    carving.Sink(Disc(centre, radius), look.hollow * 1.3f);
    carving.Glow(Disc(centre, 0.6f * radius), look.shine * shine, 0.7f * radius);
    carving.Raise(Rim(Disc(centre, radius), 0.15f * half), trim, {.bevel = 0.08f * half, .shadow = 1.5f});
    carving.Raise(Placed(sign, centre + Point2{0, pressed ? 1.0f : 0.0f}, 0.62f * radius), trim,
                  {.bevel = 1.3f, .shadow = 1.5f, .light = 1.15f + 0.3f * shine});
    return carving.picture;
}

void AddButton(Masters& masters, const std::string& name, const std::function<CCanvas(ButtonState)>& paint) {
    masters.push_back({name, {paint(ButtonState::kNormal)}});
    masters.push_back({name + 'p', {paint(ButtonState::kPressed)}});
    masters.push_back({name + 'd', {paint(ButtonState::kDisabled)}});
}
