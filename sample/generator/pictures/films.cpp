// The makers' signs: a light passes over an emblem in the dark, then their name shows.
#include <memory>

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"
#include "sample/generator/pictures/cast.h"
#include "sample/generator/pictures/pictures.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;
constexpr int kPictures = 66;
constexpr int kEmblemSize = 250;
constexpr Point2 kMiddle{kEmblemSize * 0.5f, kEmblemSize * 0.5f};

struct Logo {
    Logo(std::vector<Piece> pieces, std::string_view name, const CVector3& glow)
        : emblem(kEmblemSize, kEmblemSize), letters(GoldenLetters(name, 52.0f)), glow(glow) {
        for (const Piece& piece : pieces) {
            LayPiece(emblem, piece);
        }
    }

    CCanvas At(int number) const;

    CCanvas emblem;
    CCanvas letters;
    CVector3 glow;
};

CCanvas Logo::At(int number) const {
    const float time = static_cast<float>(number) / kPictures;
    const float fade = Smooth(1.0f, 0.86f, time);
    const float spark = Lerp(-0.25f, 1.25f, Clamp01(time / 0.42f));  // from the left to the right
    const int left = (kWidth - kEmblemSize) / 2;
    const int top = 105;
    CCanvas picture(kWidth, kHeight);
    picture.Paint([](float, float, Texel& texel) { texel.alpha = 1.0f; });

    CCanvas lit = emblem;
    lit.Paint([&](float x, float y, Texel& texel) {
        const float across = x / kEmblemSize + 0.10f * (y / kEmblemSize - 0.5f);
        const float shown = Smooth(spark + 0.05f, spark - 0.12f, across);
        const float streak = (across - spark) * 9.0f;
        const float shine = std::exp(-streak * streak);
        texel.colour = texel.colour * (shown * 0.92f + shine * 1.5f) + glow * (shine * 0.35f * texel.alpha);
    });
    picture.Lay(lit, left, top, fade);

    CCanvas name = letters;
    name.Paint([&](float x, float, Texel& texel) {
        const float way = x / static_cast<float>(name.width);
        texel = texel * Smooth(0.0f, 0.22f, (time - 0.36f) - 0.16f * way);
    });
    picture.Lay(name, (kWidth - name.width) / 2, top + kEmblemSize + 14, fade);
    return picture;
}

float Wheel(Point2 p) {
    const Point2 q{std::abs(p.x - kMiddle.x), std::abs(p.y - kMiddle.y)};
    const float far = std::max(q.x, q.y);
    const float arms = std::max(std::min(q.x, q.y) - 9.0f - 0.10f * far, far - 116.0f);
    return std::min(arms, std::abs(Length(q) - 74.0f) - 11.0f);
}

Film FilmOf(const char* name, std::shared_ptr<const Logo> logo) {
    return {name, kPictures, [logo](int number) { return logo->At(number); }};
}

}  // namespace

std::vector<Film> PaintFilms() {
    const Shape ring = [](Point2 p) { return std::abs(CircleDistance(p, kMiddle, 112.0f)) - 6.0f; };
    const Shape spirals = [](Point2 p) { return (0.42f - Triskele(p - kMiddle, 102.0f)) * 11.0f; };
    const Shape boss = [](Point2 p) { return CircleDistance(p, kMiddle, 22.0f); };
    return {
        FilmOf("LogoC",
               std::make_shared<Logo>(std::vector<Piece>{{ring, kGold, 6.0f, 1.5f}, {spirals, kSilver, 4.0f, 1.2f}},
                                      "vask", CVector3(0.15f, 0.75f, 0.70f))),
        FilmOf("LogoD",
               std::make_shared<Logo>(std::vector<Piece>{{Wheel, kGold, 8.0f, 1.5f}, {boss, kSilver, 12.0f, 1.5f}},
                                      "orvex", CVector3(0.95f, 0.55f, 0.20f))),
    };
}
