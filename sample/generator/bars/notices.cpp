// A notice reads from left to right: the new item on its support, an arrow, and the sign of the page that has it now.
#include "sample/generator/bars/bars.h"

namespace {

// The game puts the item 8 pixels from its left edge and 7 from its top, whatever the size.
CCanvas Support(const ScreenSize& size) {
    const int item = static_cast<int>(60 * size.scale);
    const Shape plate = Slab({3, 2}, Point2{10, 10} + Point2{1, 1} * static_cast<float>(item), 5);
    CCarving carving(item + 16, item + 14);
    carving.Raise(plate, kBrass, {.bevel = 2.5f, .shadow = 1.5f});
    return carving.picture.Scaled(item + 16, item + 14);
}

// Light runs along three chevrons.
std::vector<CCanvas> Arrow() {
    constexpr int kPictures = 15;
    std::vector<CCanvas> pictures;
    for (int i = 0; i < kPictures; ++i) {
        CCarving carving(60, 30);
        for (const float place : {0.0f, 1.0f, 2.0f}) {
            const float wave = std::cos(2 * kPi * (static_cast<float>(i) / kPictures - place / 4));
            carving.Raise(Placed(sign::Chevron, {12 + 17 * place, 14}, 13), kBrass, {.light = 1 + 0.4f * wave});
        }
        pictures.push_back(carving.picture);
    }
    return pictures;
}

}  // namespace

std::vector<Frames> PaintNotices(const ScreenSize& size) {
    const bool wide = size.scale == kWideScreen.scale;
    std::vector<Frames> sprites = {{"Support", {Support(size)}}};
    // The game's columns stand far apart; a sprite's own place draws them together.
    const auto add = [&](const Frames& master, int x) { sprites.emplace_back(AtSize(master, size)).x = x; };
    add({"Fleche", Arrow()}, wide ? -50 : -52);
    for (const auto& [name, sign] : {std::pair<const char*, Sign>{"ItemsObj", sign::Pouch},
                                     {"ItemsDia", sign::Question},
                                     {"ItemsDst", sign::Signpost}}) {
        add({name, {Roundel(kPaladinLook, 60, sign)}}, wide ? -38 : -62);
    }
    return sprites;
}
