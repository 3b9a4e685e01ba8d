#include "sample/generator/books/books.h"

#include "sample/generator/carving/sides.h"

namespace {

CVector3 RedInk(Point2) {
    return {0.50f, 0.16f, 0.10f};
}

// A line that thins toward its ends, with a lozenge in its middle.
Shape Flourish(Point2 centre, float reach) {
    return [=](Point2 p) {
        const Point2 q{std::abs(p.x - centre.x), std::abs(p.y - centre.y)};
        const float line = std::max({q.y - 0.9f * (1 - q.x / reach), 18 - q.x, q.x - reach});
        return std::min({line, 0.7f * (q.x + q.y - 5), CircleDistance(q, {11, 0}, 1.8f)});
    };
}

// A table, and on it a cover with the edges of many leaves.
CCarving OpenCover(const CVector3& leather) {
    CCarving carving(800, 600);
    carving.Raise(Slab({-20, -20}, {840, 640}), kOakBoards, {.shadow = 0, .light = 0.55f});
    const Shape cover = Slab({16, 8}, {768, 536}, 10);
    carving.Raise(cover, Leather(leather), {.bevel = 5, .shadow = 8});
    carving.Raise(
        [=](Point2 p) { return std::max(cover(p), (612 - std::abs(p.x - 400) - std::abs(p.y - 276)) * 0.7f); }, kBrass);
    for (const float leaf : {2.0f, 1.0f, 0.0f}) {
        carving.Raise(Slab({38 - 3 * leaf, 20 + leaf}, {724 + 6 * leaf, 508 + leaf}, 4), kParchment,
                      {.bevel = 1, .shadow = 1, .light = 1 - 0.1f * leaf});
    }
    carving.Glow(Rim(Slab({38, 20}, {724, 508}), 2), {-0.07f, -0.10f, -0.14f}, 30);
    return carving;
}

CCanvas LoreBook() {
    CCarving carving = OpenCover({0.42f, 0.12f, 0.09f});
    const Shape gutter = Slab({399.5f, 22}, {1, 504});
    carving.picture.Paint([&](float x, float y, Texel& texel) {
        const Point2 p = Point2{x, y} * (1.0f / kMasterDots);
        const float shade = 0.5f * std::exp(-std::abs(p.x - 400) / 11) * Smooth(258, 254, std::abs(p.y - 275));
        texel.Lay({0.20f, 0.11f, 0.05f}, shade);
    });
    carving.Fill(
        gutter, [](Point2) { return CVector3(0.22f, 0.14f, 0.08f); }, 0.7f);
    carving.Fill(Flourish({585, 98}, 140), RedInk);
    return carving.picture;
}

CCanvas Diary() {
    CCarving carving = OpenCover({0.13f, 0.34f, 0.16f});  // the green of her hood
    carving.Fill(Flourish({475, 92}, 230), RedInk);
    return carving.picture;
}

// The diary's left margin; a round picture covers the hollow at its top.
CCanvas Margin(const SideLook& look) {
    CCarving carving(130, 490);
    carving.Raise(Slab({30, 70}, {70, 412}, 12), look.ground, {.bevel = 4, .shadow = 3, .light = 1.15f});
    look.adorn(carving, {43, 150}, {44, 318});
    carving.Raise(Disc({65, 75}, 62), look.trim, {.bevel = 3});
    return carving.picture;
}

CCanvas Inked(int width, int height, const Shape& shape, float opacity = 1) {
    CCarving carving(width, height);
    carving.Fill(shape, RedInk, opacity);
    return carving.picture;
}

}  // namespace

Masters PaintBooks() {
    Masters masters = {
        {"livre", {LoreBook()}},
        {"journal", {Diary()}},
        {"Cmarge", {Margin(kCelteLook)}},
        {"Pmarge", {Margin(kPaladinLook)}},
        {"filet", {Inked(300, 15, Flourish({150, 7.5f}, 150))}},
        {"maind", {Inked(20, 20, Placed(sign::Onward, {12, 11}, 6))}},  // the bullet of an entry
        {"bdmonte", {Inked(20, 20, Placed(sign::Upward, {10, 10}, 8))}},
        {"bddesc", {Inked(20, 20, Placed(sign::Downward, {10, 10}, 8))}},
        {"bdrail", {Inked(20, 360, Slab({9, 2}, {2, 356}), 0.4f)}},
        {"bdpouce", {Inked(20, 30, Slab({5, 1}, {10, 28}, 5))}},
    };
    const std::pair<const char*, Sign> buttons[] = {
        {"bdretour", sign::Undo}, {"bdavance", sign::Redo}, {"bdprec", sign::Backward}, {"bdsuiv", sign::Onward},
        {"bdhaut", sign::House},  {"bdindex", sign::List},  {"bdferme", sign::Cross}};
    for (const auto& button : buttons) {
        AddButton(masters, button.first,
                  [&](ButtonState state) { return Roundel(kPaladinLook, 45, button.second, state); });
    }
    return masters;
}
