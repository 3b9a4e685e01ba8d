// The round pictures.
#include "sample/generator/cast/cast.h"
#include "sample/generator/cast/people/body.h"
#include "sample/generator/cast/workshop/studio.h"
#include "sample/generator/illustrations/illustrations.h"
#include "sample/generator/paint/noise.h"

namespace {

constexpr int kPortraitDots = 140 * kMasterDots;
constexpr int kVignetteDots = 120 * kMasterDots;

// As if it lay below a rim.
CCanvas Rounded(CCanvas picture) {
    const float half = 0.5f * static_cast<float>(picture.width);
    picture.Paint([=](float x, float y, Texel& texel) {
        const float distance = CircleDistance({x, y}, {half, half}, half - 2);
        texel.colour = texel.colour * Lerp(0.45f, 1.0f, Smooth(0, -14, distance));
        texel = texel * Coverage(distance);
    });
    return picture;
}

CCanvas Before(const CVector3& colour, const CCanvas& bust) {
    const auto side = static_cast<float>(bust.width);
    CCanvas picture(bust.width, bust.height);
    picture.Paint([&](float x, float y, Texel& texel) {
        const float halo = Smooth(0.7f, 0, Length({x / side - 0.42f, y / side - 0.4f}));
        texel.Lay(colour * (0.3f + 0.8f * halo + 0.3f * Fractal(x * 0.02f, y * 0.02f, 4)), 1);
    });
    picture.Lay(bust, 0, 0);
    return Rounded(picture);
}

constexpr CVector3 kDusk{0.42f, 0.40f, 0.58f};
constexpr CVector3 kAnger{0.70f, 0.17f, 0.08f};

struct NamedSight {
    const char* name;
    Sight sight;
};

// Head and shoulders, without a ground.
CCanvas Bust(const char* model, int dots) {
    const Sitter sitter(CastModel(model), 512);
    const bool isPerson = sitter.rig.size() == BodyRig().size();
    const float top = 2 * WholeShot(sitter).target.z;
    CStudio studio(dots, dots,
                   isPerson ? Shot{.target = {0, 0, 1.49f}, .height = 0.68f, .turn = 18, .tilt = 3}
                            : Shot{.target = {0, -0.15f, top - 0.2f}, .height = 0.6f, .turn = 55});
    studio.Draw(sitter, isPerson ? PoseOf({}) : Pose());
    return studio.Picture();
}

}  // namespace

Masters PaintPortraits() {
    Masters masters;
    for (const std::string name :
         {"wennet", "osk", "ebbrit", "corm", "marrel", "tavi", "nib", "dunnic", "scarecrow", "goose"}) {
        const CCanvas bust = Bust(name.c_str(), kPortraitDots);
        masters.push_back({name + "bu", {Before(kDusk, bust)}});
        masters.push_back({name + "co", {Before(kAnger, bust)}});
    }
    return masters;
}

Masters PaintPlaceIcons(const CViews& views) {
    using namespace sight;
    Masters masters;
    for (const auto& [name, sight] : {NamedSight{"village", kVillage},
                                      {"shore", kShore},
                                      {"hall", kHall},
                                      {"chapel", kChapel},
                                      {"cottage", kCottage}}) {
        masters.push_back({name, {Rounded(views.Paint(sight, kPortraitDots, kPortraitDots))}});
    }
    return masters;
}

Masters PaintVignettes(const CViews& views) {
    using namespace sight;
    Masters masters = {{"vuewennet", {Before(kDusk, Bust("wennet", kVignetteDots))}}};
    for (const auto& [name, sight] : {NamedSight{"vuevillage", kVillage},
                                      {"vueshore", kShore},
                                      {"vuestone", kStone},
                                      {"vuechapel", kChapel},
                                      {"vuecottage", kCottage}}) {
        masters.push_back({name, {Rounded(views.Paint(sight, kVignetteDots, kVignetteDots))}});
    }
    return masters;
}
