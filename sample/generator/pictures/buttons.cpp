#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"
#include "sample/generator/pictures/cast.h"
#include "sample/generator/pictures/pictures.h"

namespace {

constexpr Material kTick{{0.10f, 0.16f, 0.06f}, {0.72f, 0.92f, 0.42f}, {0.5f, 0.6f, 0.3f}, 10};
constexpr Material kRefusal{{0.20f, 0.04f, 0.03f}, {0.95f, 0.40f, 0.26f}, {0.6f, 0.4f, 0.3f}, 10};
constexpr Material kFaded{{0.05f, 0.05f, 0.055f}, {0.24f, 0.235f, 0.23f}, {0.04f, 0.04f, 0.04f}, 6};

enum class Look { Normal, Pressed, Disabled };

// A slab of slate with a line of gold let into it and, when there is room, a rope of gold at both ends.
CCanvas Slab(int width, int height, Look look) {
    constexpr int kFine = 2;
    constexpr float kInlay = 4.6f;  // from the edge
    const float corner = 6.0f;
    const Point2 half{static_cast<float>(width) * 0.5f, static_cast<float>(height) * 0.5f};
    const auto depth = [&](Point2 p) { return -BoxDistance(p, half, half - Point2{1.0f, 1.0f}, corner); };
    const auto rope = [&](Point2 p) {
        const float fromEnd = std::min(p.x, 2.0f * half.x - p.x);
        return width < 100 || fromEnd < 12.0f || fromEnd > 36.0f ? 0.0f
                                                                 : Rope({p.y - half.y, fromEnd - 12.0f}, 12.0f, 16.0f);
    };
    const float raise = look == Look::Pressed ? -0.75f : look == Look::Disabled ? 0.45f : 1.0f;
    const CRelief relief(MakeField(width * kFine, height * kFine, [&](float x, float y) {
        const Point2 p{x / kFine, y / kFine};
        const float inside = depth(p);
        const float wire = (inside - kInlay) / 0.8f;
        const float grain = Fractal(p.x * 0.11f + 5.0f, p.y * 0.23f, 4) - 0.5f;
        return kFine * (raise * 2.6f * Smooth(0.0f, 3.2f, inside) + 0.35f * std::exp(-wire * wire) + 1.0f * grain +
                        1.3f * rope(p));
    }));
    const Material gold = look == Look::Disabled ? kFaded : kGold;
    const float light = look == Look::Disabled ? 0.62f : look == Look::Pressed ? 0.66f : 0.80f;
    CCanvas fine(width * kFine, height * kFine);
    fine.Paint([&](float x, float y, Texel& texel) {
        const Point2 p{x / kFine, y / kFine};
        const float inside = depth(p);
        const int column = static_cast<int>(x);
        const int row = static_cast<int>(y);
        CVector3 colour = relief.Lit(column, row, kSlate) * light;
        if (look == Look::Pressed) {
            colour = colour + CVector3(0.13f, 0.065f, 0.02f) * Smooth(0.0f, 14.0f, inside);
        }
        const float inlay =
            std::max(Smooth(0.95f, 0.35f, std::abs(inside - kInlay)) * 0.8f, Smooth(0.10f, 0.35f, rope(p)));
        colour = Lerp(colour, relief.Lit(column, row, gold) * (look == Look::Pressed ? 1.15f : 0.86f), inlay);
        texel.Lay({0.01f, 0.01f, 0.02f}, 0.9f * Coverage(-(inside + 1.0f) * kFine));
        texel.Lay(colour, Coverage(-inside * kFine));
    });
    return fine.Scaled(width, height);
}

float TickDistance(Point2 p, Point2 centre, float size) {
    const Point2 foot = centre + Point2{-0.12f * size, 0.55f * size};
    return std::min(LineDistance(p, centre + Point2{-0.62f * size, 0.02f * size}, foot),
                    LineDistance(p, foot, centre + Point2{0.66f * size, -0.58f * size})) -
           0.17f * size;
}

float CrossDistance(Point2 p, Point2 centre, float size) {
    const Point2 q{std::abs(p.x - centre.x), std::abs(p.y - centre.y)};
    return LineDistance(q, {0, 0}, {0.55f * size, 0.55f * size}) - 0.17f * size;
}

CCanvas SlabWith(int width, int height, Look look, const Shape& shape, const Material& material) {
    CCanvas slab = Slab(width, height, look);
    LayPiece(slab, {shape, look == Look::Disabled ? kFaded : material, 1.8f, 0.9f});
    return slab;
}

// A small well in the slate that a switch fills.
CCanvas Well(Look look, bool isRound, bool isFull) {
    constexpr int kSize = 30;
    constexpr Point2 kCentre{15.0f, 15.0f};
    CCanvas picture(kSize, kSize);
    const Shape outer = [=](Point2 p) {
        return isRound ? CircleDistance(p, kCentre, 11.0f) : BoxDistance(p, kCentre, {11.0f, 11.0f}, 3.0f);
    };
    const Material rim = look == Look::Disabled ? kFaded : kGold;
    LayPiece(picture, {[=](Point2 p) { return std::abs(outer(p) + 1.6f) - 1.6f; }, rim, 1.6f, 1.0f});
    picture.Paint([&](float x, float y, Texel& texel) {
        const CVector3 ground =
            look == Look::Pressed ? CVector3(0.20f, 0.13f, 0.07f) : CVector3(0.055f, 0.065f, 0.095f);
        texel.Lay(ground * (0.7f + 0.02f * y), Coverage(outer({x, y}) + 3.4f));
    });
    if (isFull && isRound) {
        LayPiece(picture, {[=](Point2 p) { return CircleDistance(p, kCentre, 4.6f); }, kGold, 4.0f, 0.6f});
    } else if (isFull) {
        LayPiece(picture, {[=](Point2 p) { return TickDistance(p, kCentre, 8.5f); },
                           look == Look::Disabled ? kFaded : kTick, 1.6f, 0.8f});
    }
    return picture;
}

}  // namespace

std::vector<Frames> PaintButtons() {
    std::vector<Frames> result;
    const struct {
        const char* suffix;
        Look look;
    } looks[] = {{"", Look::Normal}, {"p", Look::Pressed}, {"d", Look::Disabled}};
    for (const auto& [suffix, look] : looks) {
        const auto add = [&](const char* name, CCanvas picture) {
            result.push_back({std::string(name) + suffix, {std::move(picture)}});
        };
        const Point2 middle{32.0f, look == Look::Pressed ? 18.5f : 17.5f};
        add("grand", Slab(240, 36, look));
        add("petit", Slab(120, 36, look));
        add("oui", SlabWith(
                       64, 36, look, [=](Point2 p) { return TickDistance(p, middle, 10.0f); }, kTick));
        add("non", SlabWith(
                       64, 36, look, [=](Point2 p) { return CrossDistance(p, middle, 10.0f); }, kRefusal));
        add("coche", Well(look, false, true));
        add("vide", Well(look, false, false));
        add("rond", Well(look, true, true));
        add("creux", Well(look, true, false));
    }
    return result;
}
