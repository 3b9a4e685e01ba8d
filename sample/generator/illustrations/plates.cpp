// The plates of "Village lore": a sight, perhaps somebody before it, and a painted border.
#include "sample/generator/cast/cast.h"
#include "sample/generator/cast/people/body.h"
#include "sample/generator/cast/workshop/studio.h"
#include "sample/generator/illustrations/illustrations.h"
#include "sample/generator/paint/ornaments.h"

namespace {

constexpr int kWidth = 290;
constexpr int kHeight = 390;

struct Figure {
    const char* model;
    CVector3 place = {};
    float turn = 0;  // degrees
    float scale = 1;
    float lean = 0;  // degrees to its left
};

struct Plate {
    const char* name;
    Sight sight;
    std::vector<Figure> figures = {};
    float middle = 0;  // the height in the figures' space that shows in the plate's middle
    float metres = 0;  // from its top to its foot
    bool afloat = false;
};

std::vector<Plate> Plates() {
    using namespace sight;
    return {
        {"village", kVillage},
        {"shore", kFromTheWater},
        {"stone", kStone},
        {"chapel", kChapel},
        {"mist", kShore},
        {"ferry", kLoch, {{"boat", {}, 55}, {"dunnic", {0, 0, 0.1f}, 15}}, 1.0f, 4.9f, true},
        {"goose", kVillage, {{"goose", {}, 55}}, 0.66f, 1.15f},
        {"heron", kReeds, {{"heron", {}, 65}}, 0.9f, 1.4f},
        {"scarecrow", kCabbages, {{"scarecrow", {}, 12}}, 1.3f, 1.6f},
        {"family",
         kCottage,
         {{"dunnic", {-0.3f, 0.3f, 0.08f}, 15}, {"marrel", {0.3f, 0.3f, 0}, -15}, {"tavi", {0, -0.3f, 0}, 0, 0.72f}},
         1.25f,
         1.75f},
        {"cradle", kCottage, {{"marrel", {0.1f, 0.6f, 0}, -15}, {"cradle", {0, -0.2f, 0.25f}, 20}}, 1.15f, 1.7f},
        {"tallies", kHall, {{"pebble", {-0.02f, 0, 0}, 0, 1, -90}, {"bead", {0.13f, 0, 0}, 0, 1, -90}}, 0.04f, 0.46f},
        {"nib", kVillage, {{"nib", {}, 35}}, 1.33f, 1.65f},
        {"osk", kHall, {{"osk", {}, 18}}, 1.3f, 1.3f},
        {"ebbrit", kPasture, {{"ebbrit", {}, 18}}, 1.3f, 1.3f},
        {"corm", kChapel, {{"corm", {}, 18}}, 1.4f, 1.3f},
        {"wennet", kStone, {{"wennet", {0.12f, 0, 0}, -15}}, 1.35f, 1.3f},
    };
}

// In rippling water whose surface is at that row.
CCanvas Mirrored(const CCanvas& picture, float surface) {
    CCanvas mirrored(picture.width, picture.height);
    mirrored.Paint([&](float x, float y, Texel& texel) {
        const int column = std::clamp(static_cast<int>(x + 4 * std::sin(y * 0.4f)), 0, picture.width - 1);
        texel = picture.At(column, std::clamp(static_cast<int>(2 * surface - y), 0, picture.height - 1));
        texel = texel * Smooth(-10, 0, y - surface);
    });
    return mirrored.Blurred(2);
}

CCanvas Scene(const CViews& views, const Plate& plate) {
    const CCanvas sight = views.Paint(plate.sight, kWidth * kMasterDots, kHeight * kMasterDots);
    if (plate.figures.empty()) {
        return sight;
    }
    CStudio studio(sight.width, sight.height, {.target = {0, 0, plate.middle}, .height = plate.metres, .turn = 0});
    for (const Figure& figure : plate.figures) {
        const Sitter sitter(CastModel(figure.model), 512);
        studio.Draw(sitter, sitter.rig.size() == BodyRig().size() ? PoseOf({}) : Pose(),
                    {Turned({0, figure.lean, figure.turn}), figure.place, figure.scale});
    }
    CCanvas scene = sight.Blurred(3);
    const CCanvas figures = studio.Picture();
    if (plate.afloat) {
        scene.Lay(Mirrored(figures, (0.5f + plate.middle / plate.metres) * static_cast<float>(scene.height)), 0, 0,
                  0.4f);
    }
    scene.Lay(figures, 0, 0);
    return scene;
}

// A golden rope on red, between two lines of ink.
CCanvas Bordered(CCanvas picture) {
    constexpr float kBorder = 12;
    constexpr Point2 kHalf{0.5f * kWidth, 0.5f * kHeight};
    picture.Paint([=](float x, float y, Texel& texel) {
        const Point2 q{std::abs(x / kMasterDots - kHalf.x), std::abs(y / kMasterDots - kHalf.y)};
        const Point2 inside = kHalf - q;
        const float depth = std::min(inside.x, inside.y);
        if (depth > kBorder) {
            return;
        }
        const float band = std::max(inside.x, inside.y) < kBorder
                               ? Smooth(3.6f, 2, Length(inside - Point2{6, 6}))
                               : Rope({depth - 6, std::max(inside.x, inside.y)}, 8, 14);
        texel.Lay({0.42f, 0.12f, 0.09f}, 1);
        texel.Lay(CVector3(0.92f, 0.70f, 0.30f) * (0.55f + 0.45f * band), Smooth(0, 0.4f, band));
        texel.Lay({0.18f, 0.10f, 0.06f}, Smooth(4.4f, 5, std::abs(depth - 6)));
    });
    return picture;
}

}  // namespace

Masters PaintPlates(const CViews& views) {
    Masters masters;
    for (const Plate& plate : Plates()) {
        masters.push_back({plate.name, {Bordered(Scene(views, plate))}});
    }
    return masters;
}
