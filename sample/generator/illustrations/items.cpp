// The items of the bar: square tiles, with a thing on cloth or a sight.
#include "sample/generator/cast/cast.h"
#include "sample/generator/cast/workshop/studio.h"
#include "sample/generator/illustrations/illustrations.h"
#include "sample/generator/paint/noise.h"

namespace {

constexpr int kTileDots = 60 * kMasterDots;
constexpr CVector3 kLinen{0.80f, 0.72f, 0.56f};
constexpr CVector3 kMist{0.66f, 0.64f, 0.80f};

struct Thing {
    const char* sprite;  // iic, the page, the number
    const char* model;
    CVector3 turn = {};  // degrees
    float tilt = 25;     // by which the eye looks down
    float share = 1;     // below 1 only so much of it shows, from its top; above 1 it has more room
};

constexpr Thing kObjects[] = {
    {"iic0144", "pebble", {}, 45},
    {"iic0145", "bead"},
    {"iic0710", "tuft", {}, 25, 1.6f},
    {"iic0711", "wool"},
    {"iic0712", "crook", {0, 0, 65}, 0, 0.3f},
    {"iic0713", "reed_thick", {0, 40, 0}, 0, 0.5f},
    {"iic0714", "reed_middle", {0, 40, 0}, 0, 0.5f},
    {"iic0715", "reed_thin", {0, 40, 0}, 0, 0.5f},
    {"iic0717", "key", {0, 40, 0}, 0},
    {"iic0718", "broom", {0, 40, 0}, 0, 0.55f},
    {"iic0719", "clapper", {0, 40, 0}},
    {"iic0720", "mitten", {}, 60},
    {"iic0722", "oil_can", {0, 0, 55}},
    {"iic0723", "oatcake", {}, 55},
    {"iic0724", "felt", {}, 50},
    {"iic0725", "saucepan", {}, 35},
};
constexpr Thing kClues[] = {{"iic1201", "tuft", {}, 25, 1.3f}, {"iic1202", "straw", {}, 50}, {"iic1203", "cradle"}};

// The smallest square about all that is drawn, or the upper right of it.
CCanvas Trimmed(const CCanvas& picture, float share) {
    int left = picture.width, top = picture.height, right = 0, bottom = 0;
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            if (picture.At(x, y).alpha > 0) {
                left = std::min(left, x);
                right = std::max(right, x + 1);
                top = std::min(top, y);
                bottom = std::max(bottom, y + 1);
            }
        }
    }
    const int side = static_cast<int>(share * static_cast<float>(std::max(right - left, bottom - top)));
    const int margin = side / 10;
    const int x = std::max(right - side, (left + right - side) / 2);
    const int y = std::min(top, (top + bottom - side) / 2);
    return picture.Cut(x - margin, y - margin, side + 2 * margin, side + 2 * margin);
}

CCanvas OnCloth(const Thing& thing, const CVector3& cloth) {
    const Sitter sitter(CastModel(thing.model));
    Shot shot = WholeShot(sitter);
    const Placement turned{Turned(thing.turn), {}};
    shot.target = turned.ToOuter(shot.target);
    shot.height *= 1.3f;
    shot.tilt = thing.tilt;
    shot.light = shot.light * 1.15f;
    const int dots = static_cast<int>(3 * kTileDots / thing.share);
    CStudio studio(dots, dots, shot);
    studio.Draw(sitter, {}, turned);
    const CCanvas picture = Trimmed(studio.Picture(), thing.share).Scaled(kTileDots, kTileDots);

    const CCanvas shadow = picture.Blurred(4);
    CCanvas tile(kTileDots, kTileDots);
    tile.Paint([&](float x, float y, Texel& texel) {
        const float light = Smooth(0.95f, 0.1f, Length({x / kTileDots - 0.45f, y / kTileDots - 0.4f}));
        const float weave = 0.06f * (Noise(x * 0.1f, y) + Noise(x, y * 0.1f));
        const float shade = shadow.At(std::max(static_cast<int>(x) - 3, 0), std::max(static_cast<int>(y) - 4, 0)).alpha;
        texel.Lay(cloth * ((0.5f + 0.5f * light + weave) * (1 - 0.7f * shade)), 1);
    });
    tile.Lay(picture, 0, 0);
    return tile;
}

CCanvas Greyed(CCanvas tile) {
    tile.Paint([](float, float, Texel& texel) {
        const float grey = 0.07f + 0.6f * Dot(texel.colour, {0.30f, 0.55f, 0.15f});
        texel.colour = {grey, grey, grey};
    });
    return tile;
}

}  // namespace

Masters PaintItems(const CViews& views) {
    Masters masters;
    for (const Thing& thing : kObjects) {
        masters.push_back({std::string(thing.sprite) + 'n', {OnCloth(thing, kLinen)}});
    }
    const auto addWithGrey = [&](const std::string& sprite, const CCanvas& tile) {
        masters.push_back({sprite + 'n', {tile}});
        masters.push_back({sprite + 'g', {Greyed(tile)}});
    };
    for (const Thing& thing : kClues) {
        addWithGrey(thing.sprite, OnCloth(thing, kMist));
    }
    for (const auto& [sprite, sight] : {std::pair{"iic1087", sight::kChapel},
                                        {"iic1088", sight::kStone},
                                        {"iic2301", sight::kVillage},
                                        {"iic2302", sight::kShore}}) {
        addWithGrey(sprite, views.Paint(sight, kTileDots, kTileDots));
    }
    return masters;
}
