#include "sample/generator/carving/carving.h"

#include "sample/generator/paint/noise.h"

namespace {

constexpr float kDots = kMasterDots;
constexpr CVector3 kShade{0.015f, 0.012f, 0.015f};

float StoneGrain(Point2 p) {
    return 3.2f * Fractal(p.x * 0.05f, p.y * 0.07f, 5);
}

CVector3 Moss(Point2 p, const CVector3& lit) {
    const float patch = Fractal(p.x * 0.021f + 9, p.y * 0.03f + 4, 5);
    const CVector3 moss = Times(lit, {0.80f, 0.98f, 0.48f}) * (0.65f + 0.8f * Noise(p.x * 0.9f, p.y * 0.9f));
    return Lerp(lit * (0.8f + 0.4f * Noise(p.x * 0.04f, p.y * 0.04f)), moss, Smooth(0.50f, 0.66f, patch));
}

float Fibres(Point2 p) {
    const float rings = Fraction(7 * Fractal(p.x * 0.004f + 3, p.y * 0.035f, 2));
    return 0.45f * Smooth(0, 0.8f, rings) * Smooth(1, 0.8f, rings) + 0.55f * Noise(p.x * 0.03f, p.y * 0.9f);
}

}  // namespace

const Stuff kMossyStone{{{0.04f, 0.05f, 0.055f}, {0.42f, 0.46f, 0.47f}, {0.05f, 0.06f, 0.06f}, 4}, StoneGrain, Moss};
const Stuff kPaleStone{{{0.07f, 0.10f, 0.10f}, {0.76f, 0.84f, 0.76f}, {0.12f, 0.14f, 0.12f}, 5},
                       [](Point2 p) { return 0.5f * Noise(p.x * 0.4f, p.y * 0.4f); }};
const Stuff kOakBoards{kWood, [](Point2 p) { return 0.35f * Fibres(p); },
                       [](Point2 p, const CVector3& lit) { return lit * (0.62f + 0.62f * Fibres(p)); }};
const Stuff kBrass{kGold, [](Point2 p) { return 0.3f * Noise(p.x * 0.3f, p.y * 0.3f); }};
const Stuff kTarnished{{{0.05f, 0.05f, 0.05f}, {0.33f, 0.32f, 0.30f}, {0.03f, 0.03f, 0.03f}, 6}};
const Stuff kParchment{{{0.62f, 0.50f, 0.34f}, {1.09f, 1.05f, 0.92f}, {}, 1},
                       [](Point2 p) { return 1.6f * Fractal(p.x * 0.03f, p.y * 0.03f, 5); },
                       [](Point2 p, const CVector3& lit) {
                           const float age = Smooth(0.45f, 0.8f, Fractal(p.x * 0.008f + 7, p.y * 0.008f, 4));
                           return Lerp(lit, Times(lit, {0.95f, 0.89f, 0.77f}), age);
                       }};

Stuff Leather(const CVector3& colour) {
    return {{colour * 0.15f, colour, {0.10f, 0.09f, 0.08f}, 4},
            [](Point2 p) { return 0.5f * Noise(p.x * 0.5f, p.y * 0.5f); }};
}

Shape Disc(Point2 centre, float radius) {
    return [=](Point2 p) { return CircleDistance(p, centre, radius); };
}

Shape Slab(Point2 corner, Point2 size, float round) {
    return [=](Point2 p) { return BoxDistance(p, corner + size * 0.5f, size * 0.5f, round); };
}

Shape Rim(const Shape& shape, float width) {
    return [=](Point2 p) { return std::abs(shape(p)) - 0.5f * width; };
}

CField CCarving::Sample(const std::function<float(Point2)>& function) const {
    return MakeField(picture.width, picture.height, [&](float x, float y) { return function({x / kDots, y / kDots}); });
}

template <class Visit>
void CCarving::ForEachDot(const Visit& visit) {
    picture.Paint([&](float x, float y, Texel& texel) {
        visit(Point2{x / kDots, y / kDots}, static_cast<int>(x), static_cast<int>(y), texel);
    });
}

void CCarving::Raise(const Shape& shape, const Stuff& stuff, const Cut& cut) {
    const CField distances = Sample(shape);
    const CRelief relief(Sample([&](Point2 p) {
        const float distance = distances.At(static_cast<int>(p.x * kDots), static_cast<int>(p.y * kDots));
        const float inside = Clamp01(-distance / cut.bevel);
        const float grain = stuff.grain && distance < 2 ? stuff.grain(p) : 0;
        return kDots * (0.8f * cut.bevel * std::sqrt(inside * (2 - inside)) + grain);
    }));
    const int fall = static_cast<int>(0.5f * cut.shadow * kDots);
    ForEachDot([&](Point2 p, int x, int y, Texel& texel) {
        const float distance = distances.At(x, y);
        if (cut.shadow > 0) {
            texel.Lay(kShade, 0.6f * Smooth(cut.shadow, -0.5f * cut.shadow, distances.Near(x - fall, y - fall)));
            texel.Lay(kShade, 0.7f * Coverage((distance - 0.7f) * kDots));
        }
        if (distance < 1) {
            const CVector3 lit = relief.Lit(x, y, stuff.material) * cut.light;
            texel.Lay(stuff.stain ? stuff.stain(p, lit) : lit, Coverage(distance * kDots));
        }
    });
}

void CCarving::Sink(const Shape& shape, const CVector3& floor, float depth) {
    ForEachDot([&](Point2 p, int, int, Texel& texel) {
        const float distance = shape(p);
        if (distance > 2) {
            return;
        }
        const float lip = Coverage((shape(p - Point2{0.9f, 0.9f})) * kDots);
        texel.colour = texel.colour * (1 + 0.7f * lip);
        const float open = Smooth(0.5f * depth, -1.5f * depth, shape(p - Point2{0.5f, 0.7f} * depth));
        const float mottle = 0.8f + 0.4f * Fractal(p.x * 0.12f, p.y * 0.12f, 3);
        texel.Lay(floor * (mottle * Lerp(0.25f, 1.0f, open)), Coverage(distance * kDots));
    });
}

void CCarving::Emboss(const std::function<float(Point2)>& heights, const Stuff& stuff, float light) {
    const CField bands = Sample(heights);
    const CRelief relief(Sample([&](Point2 p) { return 1.7f * kDots * bands.Between(p.x * kDots, p.y * kDots); }));
    const CField shadow = Blurred(bands, kDots);
    ForEachDot([&](Point2, int x, int y, Texel& texel) {
        texel.Lay(kShade, 0.75f * Clamp01(1.6f * shadow.Near(x - 1, y - 2)));
        texel.Lay(relief.Lit(x, y, stuff.material) * light, Smooth(0.05f, 0.35f, bands.At(x, y)));
    });
}

void CCarving::Fill(const Shape& shape, const std::function<CVector3(Point2)>& colour, float opacity) {
    ForEachDot([&](Point2 p, int, int, Texel& texel) {
        if (const float coverage = Coverage(shape(p) * kDots); coverage > 0) {
            texel.Lay(colour(p), coverage * opacity);
        }
    });
}

void CCarving::Glow(const Shape& shape, const CVector3& light, float reach) {
    ForEachDot([&](Point2 p, int, int, Texel& texel) {
        const float near = Smooth(reach, -0.3f * reach, shape(p));
        texel.Light(light * (near * near * texel.alpha));
    });
}
