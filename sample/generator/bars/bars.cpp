#include "sample/generator/bars/bars.h"

#include "sample/generator/paint/ornaments.h"

namespace {

constexpr int kBarHeight = 135;
constexpr CVector3 kFightRed{0.42f, 0.07f, 0.05f};

void LayStud(CCarving& carving, const SideLook& look, Point2 centre) {
    carving.Raise(Disc(centre, 3.5f), look.trim, {.bevel = 3.5f, .shadow = 1.5f});
}

// It reaches beyond the picture's foot.
void LayBoard(CCarving& carving, const SideLook& look, const Shape& outline) {
    carving.Raise(outline, look.ground, {.bevel = 4, .shadow = 0});
    carving.Raise(Rim([=](Point2 p) { return outline(p) + 2.5f; }, 3.5f), look.trim, {.bevel = 2, .light = 0.85f});
}

// A round window on a plinth as high as the right bar.
CCanvas PortraitBar(const SideLook& look, bool fight) {
    constexpr Point2 kCentre{110, 90};
    const Shape plinth = Slab({0, 45}, {220, 150}, 3);
    const Shape medallion = Disc(kCentre, 90);
    CCarving carving(220, 180);
    LayBoard(carving, look, plinth);
    for (const float x : {16.0f, 204.0f}) {
        LayStud(carving, look, {x, 164});
    }
    carving.Raise(medallion, look.ground, {.bevel = 4, .shadow = 3});
    look.encircle(carving, kCentre, 72, 86);
    carving.Sink(Disc(kCentre, 70), fight ? kFightRed : look.hollow, 10);
    carving.Raise(Rim(Disc(kCentre, 71), 3), look.trim, {.bevel = 1.5f, .shadow = 1});
    if (fight) {
        carving.Emboss(
            [=](Point2 p) {
                const Point2 q = p - kCentre;
                return Rope({std::abs(q.y) - 45, q.x}, 10, 16) * Smooth(34, 30, std::abs(q.x));
            },
            look.trim, 0.8f);
    }
    return carving.picture;
}

CCanvas GameBar(const SideLook& look, Point2 firstSlot, bool fight) {
    constexpr int kSlots = 5;
    constexpr float kStep = 65;
    CCarving carving(580, kBarHeight);
    carving.Fill(Slab({-9, -9}, {600, 160}), [](Point2) { return CVector3(0.03f, 0.03f, 0.03f); });
    LayBoard(carving, look, Slab({0, 0}, {580, 150}, 3));
    look.adorn(carving, {16, 14}, {32, 112});
    for (int slot = 0; slot < kSlots; ++slot) {
        const Point2 corner = firstSlot + Point2{kStep * static_cast<float>(slot) - 1, -1};
        carving.Sink(Slab(corner, {62, 62}, 3), fight ? kFightRed * 0.7f : look.hollow);
    }
    carving.Sink(Slab({firstSlot.x + 22, 115}, {276, 6}, 3), look.hollow, 2);
    if (fight) {
        carving.Sink(Slab({firstSlot.x, 10}, {320, 25}, 6), kFightRed);
        for (const float x : {100.0f, 160.0f, 220.0f}) {
            carving.Raise(Placed(sign::Swords, {firstSlot.x + x, 22}, 11), look.trim, {.bevel = 1, .light = 1.2f});
        }
    }
    for (const float y : {20.0f, 119.0f}) {
        carving.Emboss(
            [=](Point2 p) {
                return Rope({p.y - y, p.x}, 10, 16) * Smooth(62, 58, std::abs(p.x - 480));
            },
            look.trim, 0.8f);
        LayStud(carving, look, {408, y});
        LayStud(carving, look, {552, y});
    }
    return carving.picture;
}

CCanvas Tab(const SideLook& look, bool open) {
    const Shape plate = Slab({2, 1.5f}, {101, 22}, 6);
    CCarving carving(105, 25);
    carving.Sink(plate, open ? look.hollow + look.shine * 0.5f : look.hollow, 2);
    carving.Raise(Rim(plate, open ? 2 : 1.4f), look.trim, {.bevel = 1, .shadow = 0.8f, .light = open ? 1.2f : 0.55f});
    return carving.picture;
}

CCanvas Arrow(const SideLook& look, Sign sign, ButtonState state) {
    CCarving carving(20, 20);
    carving.Raise(Placed(sign, {9.5f, 9.5f}, 8.5f), state == ButtonState::kDisabled ? kTarnished : look.trim,
                  {.bevel = 2, .shadow = 1, .light = state == ButtonState::kPressed ? 1.4f : 1.1f});
    return carving.picture;
}

CCanvas Thumb(const SideLook& look) {
    CCarving carving(30, 20);
    carving.Raise(Slab({2, 4}, {25, 11}, 5.5f), look.trim, {.bevel = 4, .shadow = 1.5f});
    return carving.picture;
}

std::vector<CCanvas> Blinking(const SideLook& look, int side, Sign sign) {
    constexpr int kPictures = 12;
    std::vector<CCanvas> pictures;
    for (int i = 0; i < kPictures; ++i) {
        const float shine = 0.65f + 0.65f * std::cos(2 * kPi * static_cast<float>(i) / kPictures);
        pictures.push_back(Roundel(look, side, sign, ButtonState::kNormal, shine));
    }
    return pictures;
}

}  // namespace

Masters PaintPortraitBar(const SideLook& look) {
    const std::string side = look.letter;
    return {{side + "viewpor", {PortraitBar(look, false)}}, {side + "fightfd", {PortraitBar(look, true)}}};
}

Masters PaintGameBar(const SideLook& look, Point2 firstSlot) {
    const std::string side = look.letter;
    return {{side + "invent", {GameBar(look, firstSlot, false)}}, {side + "combat", {GameBar(look, firstSlot, true)}}};
}

Masters PaintBarButtons(const SideLook& look) {
    using enum ButtonState;
    constexpr int kLarge = 70;
    constexpr int kSmall = 60;
    const std::string side = look.letter;
    Masters masters = {
        {side + "onglet", {Tab(look, false)}},
        {side + "ongleto", {Tab(look, true)}},
        {side + "pouce", {Thumb(look)}},
        {side + "suite", {Roundel(look, kSmall, sign::Chevrons)}},
        {side + "suitep", {Roundel(look, kSmall, sign::Chevrons, kPressed)}},
        {side + "lutte", {Roundel(look, kSmall, sign::Swords)}},
        {side + "luttep", {Roundel(look, kSmall, sign::Swords, kPressed)}},
        {side + "menun", {Roundel(look, kLarge, sign::Bars)}},
        {side + "menum", {Roundel(look, kLarge, sign::Bars, kNormal, 0.7f)}},
        {side + "menud", {Roundel(look, kLarge, sign::Bars, kDisabled)}},
        {side + "basejn", {Roundel(look, kLarge, sign::Book)}},
        {side + "basejl", {Roundel(look, kLarge, sign::Book, kNormal, 0.7f)}},
        {side + "basejd", {Roundel(look, kLarge, sign::Book, kDisabled)}},
        {side + "basejm", Blinking(look, kLarge, sign::Book)},
    };
    AddButton(masters, side + "gauche", [&](ButtonState state) { return Arrow(look, sign::Backward, state); });
    AddButton(masters, side + "droite", [&](ButtonState state) { return Arrow(look, sign::Onward, state); });
    return masters;
}

Frames WithSeeThrough(Frames sprite) {
    constexpr Texel kKey{{1, 0, 1}, 1};
    for (CCanvas& picture : sprite.pictures) {
        picture.Paint([=](float, float, Texel& texel) { texel = texel.alpha < 0.6f ? kKey : Texel{texel.colour, 1}; });
    }
    return sprite;
}
