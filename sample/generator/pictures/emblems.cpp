#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"
#include "sample/generator/pictures/cast.h"
#include "sample/generator/pictures/pictures.h"

namespace {

constexpr Point2 kCentre{32.0f, 32.0f};

constexpr Material Enamel(float red, float green, float blue) {
    return {CVector3(red, green, blue) * 0.28f, {red, green, blue}, {0.25f, 0.25f, 0.28f}, 12};
}

float ShieldDistance(Point2 p) {
    const Point2 q{std::abs(p.x - kCentre.x), p.y};
    const float top = std::max(q.x - 25.0f, 5.0f - q.y);
    // The sides meet in a point below.
    const float side = CircleDistance(q, {-13.5f, 21.0f}, 38.5f);
    return q.y < 21.0f ? top : side;
}

// ---- What the five players bear ----

float SpiralsCharge(Point2 p) {
    return (0.42f - Triskele(p - Point2{32.0f, 29.0f}, 20.5f)) * 3.0f;
}

float WheelCharge(Point2 p) {
    const Point2 q = p - Point2{32.0f, 29.0f};
    const float cross = std::min(std::abs(q.x), std::abs(q.y)) - 2.6f;
    return std::min({std::abs(Length(q) - 13.0f) - 2.6f, std::max(cross, Length(q) - 13.0f), Length(q) - 4.6f});
}

float TreeCharge(Point2 p) {
    const Point2 q{std::abs(p.x - 32.0f), p.y};
    float tree = std::min(LineDistance(q, {0, 24}, {0, 46}) - 2.2f, LineDistance(q, {0, 46}, {5.5f, 49}) - 1.3f);
    tree = std::min({tree, LineDistance(q, {0, 36}, {9, 27}) - 1.4f, LineDistance(q, {0, 30}, {5, 20}) - 1.3f});
    for (const Point2 leaf : {Point2{0, 15}, {6.5f, 17}, {12, 23}, {14.5f, 30}, {7.5f, 25}, {0, 22}}) {
        tree = std::min(tree, CircleDistance(q, leaf, 3.7f));
    }
    return tree;
}

float MoonCharge(Point2 p) {
    const float moon = std::max(CircleDistance(p, {31.0f, 30.0f}, 15.0f), -CircleDistance(p, {36.0f, 26.0f}, 12.0f));
    const Point2 q = p - Point2{38.5f, 23.5f};
    const float turn = std::atan2(q.x, -q.y) / (2.0f * kPi) * 5.0f;
    const float ray = std::abs(turn - std::floor(turn + 0.5f));
    return std::min(moon, Length(q) - Lerp(7.0f, 3.0f, ray * 2.0f));
}

float SwordCharge(Point2 p) {
    const Point2 q{std::abs(p.x - 32.0f), p.y};
    const float blade = std::max({q.x - std::min(2.9f, (50.0f - q.y) * 0.5f), 20.0f - q.y});
    return std::min({blade, BoxDistance(q, {0, 19}, {9.5f, 1.7f}, 1.2f), LineDistance(q, {0, 11}, {0, 19}) - 1.6f,
                     CircleDistance(q, {0, 10}, 2.9f)});
}

CCanvas Blazon(const Material& field, const Shape& charge, const Material& metal) {
    CCanvas picture(64, 64);
    LayPiece(picture, {ShieldDistance, kGold, 2.6f, 1.6f});
    LayPiece(picture, {[](Point2 p) { return ShieldDistance(p) + 3.2f; }, field, 3.0f, 0.7f});
    LayPiece(picture, {charge, metal, 1.9f, 0.9f});
    return picture;
}

// ---- The two sides ----

float CrossCharge(Point2 p) {
    const Point2 q{std::abs(p.x - 32.0f), std::abs(p.y - 32.0f)};
    const float arm = std::max(std::min(q.x, q.y) - 2.6f - 0.16f * std::max(q.x, q.y), std::max(q.x, q.y) - 17.0f);
    return arm;
}

class CSide {
public:
    explicit CSide(bool isCelt)
        : parts{{{[](Point2 p) { return CircleDistance(p, kCentre, 28.0f); }, isCelt ? kGold : kSilver, 3.0f, 1.6f},
                 64,
                 64},
                {{[](Point2 p) { return CircleDistance(p, kCentre, 23.5f); },
                  isCelt ? Enamel(0.10f, 0.42f, 0.40f) : Enamel(0.62f, 0.12f, 0.11f), 2.0f, 0.7f},
                 64,
                 64},
                {{isCelt ? Shape([](Point2 p) { return (0.40f - Triskele(p - kCentre, 22.0f)) * 3.2f; })
                         : Shape(CrossCharge),
                  isCelt ? kGold : kSilver, 1.7f, 0.8f},
                 64,
                 64}},
          glow(isCelt ? CVector3(0.16f, 0.80f, 0.72f) : CVector3(1.0f, 0.66f, 0.26f)) {}

    void LayOn(CCanvas& picture, float light, float glint) const {
        for (const CCasting& part : parts) {
            part.LayOn(picture, glint);
        }
        picture.Paint([&](float, float, Texel& texel) { texel.colour = texel.colour * light; });
    }
    void ShineOn(CCanvas& picture) const {
        picture.Paint([&](float x, float y, Texel& texel) {
            const float halo = 0.75f * Smooth(4.5f, 0.0f, std::abs(CircleDistance({x, y}, kCentre, 28.0f)));
            texel = texel + Texel{glow * halo, halo} * (1.0f - texel.alpha);
        });
    }

private:
    const CCasting parts[3];
    const CVector3 glow;
};

Frames SideAtRest(const char* name, bool isCelt) {
    return {name, PaintLoop(1, 64, 64, [&](CCanvas& picture, float) { CSide(isCelt).LayOn(picture, 0.55f, -1.0f); })};
}

Frames ShiningSide(const char* name, bool isCelt) {
    const CSide side(isCelt);
    return {name, PaintLoop(60, 64, 64, [&](CCanvas& picture, float time) {
                side.LayOn(picture, 1.06f + 0.08f * std::sin(2.0f * kPi * time), time * 2.4f);
                side.ShineOn(picture);
            })};
}

// ---- Lights and signs, 32 by 32 ----

void LayCandle(CCanvas& picture, float time, bool isBright) {
    const float sway = isBright ? 1.1f * std::sin(2.0f * kPi * time) + 0.5f * std::sin(6.0f * kPi * time + 1.0f) : 0.0f;
    const float tall = isBright ? 6.6f + 0.9f * std::sin(4.0f * kPi * time) : 4.2f;
    const Point2 wick{16.0f, 15.5f};
    const float reach = isBright ? 14.5f : 9.0f;
    picture.Paint([&](float x, float y, Texel& texel) {
        const float glow = Clamp01(1.0f - Length(Point2{x, y} - wick + Point2{0.0f, 3.0f}) / reach);
        const float strength = glow * glow * (isBright ? 0.62f : 0.34f);
        texel = {CVector3(1.0f, 0.55f, 0.16f) * strength, strength};
    });
    constexpr Material kWax{{0.36f, 0.25f, 0.16f}, {0.98f, 0.86f, 0.66f}, {0.2f, 0.2f, 0.15f}, 6};
    LayPiece(picture, {[](Point2 p) { return BoxDistance(p, {16.0f, 22.0f}, {3.3f, 6.0f}, 1.2f); }, kWax, 2.6f, 0.9f});
    LayPiece(picture, {[](Point2 p) { return BoxDistance(p, {16.0f, 28.3f}, {7.5f, 1.6f}, 1.5f); }, kGold, 1.5f, 0.9f});
    picture.Paint([&](float x, float y, Texel& texel) {
        const float up = (wick.y - y) / tall;  // 0 at the wick, about 1 at the tip
        const float lean = sway * std::max(0.0f, up) * std::max(0.0f, up);
        const float wide = 2.5f * std::sqrt(Clamp01(up * 2.5f + 0.25f)) * Clamp01(1.12f - up);
        const float flame = up < -0.1f ? 1.0f : std::abs(x - wick.x - lean) - wide;
        texel.Lay(Lerp(CVector3(1.0f, 0.97f, 0.78f), CVector3(1.0f, 0.60f, 0.18f), Clamp01(up)), Coverage(flame));
    });
}

Frames Candle(const char* name, int count, bool isBright) {
    return {name, PaintLoop(count, 32, 32, [&](CCanvas& picture, float time) { LayCandle(picture, time, isBright); })};
}

CCanvas Sign(const Material& ground, const Shape& mark) {
    CCanvas picture(32, 32);
    constexpr Point2 kMiddle{16.0f, 16.0f};
    LayPiece(picture, {[=](Point2 p) { return CircleDistance(p, kMiddle, 14.0f); }, kGold, 2.0f, 1.0f});
    LayPiece(picture, {[=](Point2 p) { return CircleDistance(p, kMiddle, 11.6f); }, ground, 2.0f, 0.5f});
    LayPiece(picture, {mark, kGold, 1.4f, 0.6f});
    return picture;
}

float DotDistance(Point2 p, float y) {
    return CircleDistance(p, {16.0f, y}, 1.9f);
}

}  // namespace

std::vector<Frames> PaintEmblems() {
    const auto question = [](Point2 p) {
        return std::min({ArcDistance(p, {16.0f, 12.6f}, 3.9f, 0.5f, 1.15f) - 1.35f,
                         LineDistance(p, {18.3f, 15.8f}, {16.0f, 18.4f}) - 1.35f, DotDistance(p, 22.6f)});
    };
    const auto information = [](Point2 p) {
        return std::min(LineDistance(p, {16.0f, 14.6f}, {16.0f, 22.6f}) - 1.7f, DotDistance(p, 9.8f));
    };
    const auto alarm = [](Point2 p) {
        return std::min(LineDistance(p, {16.0f, 9.2f}, {16.0f, 17.4f}) - 1.7f, DotDistance(p, 22.4f));
    };
    const auto stop = [](Point2 p) {
        return LineDistance({std::abs(p.x - 16.0f), std::abs(p.y - 16.0f)}, {0, 0}, {4.6f, 4.6f}) - 1.6f;
    };
    return {
        {"MM020", {Blazon(Enamel(0.10f, 0.24f, 0.60f), SpiralsCharge, kGold)}},
        {"MM023", {Blazon(Enamel(0.62f, 0.11f, 0.10f), WheelCharge, kGold)}},
        {"MM022", {Blazon(Enamel(0.09f, 0.38f, 0.17f), TreeCharge, kGold)}},
        {"MM021", {Blazon(Enamel(0.33f, 0.14f, 0.46f), MoonCharge, kSilver)}},
        {"MM024", {Blazon(Enamel(0.12f, 0.13f, 0.16f), SwordCharge, kSilver)}},
        SideAtRest("MM401", false),
        SideAtRest("MM402", true),
        ShiningSide("mp", false),
        ShiningSide("mc", true),
        Candle("Mo001", 1, false),
        Candle("Mo111", 30, true),
        {"question", {Sign(Enamel(0.12f, 0.24f, 0.52f), question)}},
        {"informat", {Sign(Enamel(0.10f, 0.36f, 0.34f), information)}},
        {"warning", {Sign(Enamel(0.56f, 0.33f, 0.07f), alarm)}},
        {"error", {Sign(Enamel(0.56f, 0.10f, 0.09f), stop)}},
    };
}
