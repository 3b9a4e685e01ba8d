#include "sample/generator/village/dressing.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/village/village.h"

namespace {

class CBrush {
public:
    CBrush(View& view, const Eye& eye) : view(view), eye(eye), width(view.picture.width), height(view.picture.height) {}

    void Grass();
    void Tree(const CVector3& root, float size);
    void Flames();
    void Smoke();
    void Birds();

private:
    Eye::Spot Find(const CVector3& point) const { return eye.Project(point, width, height); }

    // A stroke that grows thinner, hidden by what stands nearer than `distance`.
    void Stroke(Point2 from, Point2 to, float thickFrom, float thickTo, float distance, const CVector3& colour,
                float strength);
    void Branch(Point2 from, float angle, float length, float thick, float distance, uint32_t seed, int depth);
    template <class Function>
    void ForBox(Point2 low, Point2 high, const Function& function);

    View& view;
    const Eye& eye;
    const int width;
    const int height;
};

template <class Function>
void CBrush::ForBox(Point2 low, Point2 high, const Function& function) {
    for (int y = std::max(0, static_cast<int>(low.y)); y < std::min(height, static_cast<int>(high.y) + 1); ++y) {
        for (int x = std::max(0, static_cast<int>(low.x)); x < std::min(width, static_cast<int>(high.x) + 1); ++x) {
            function(Point2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f}, x, y);
        }
    }
}

void CBrush::Stroke(Point2 from, Point2 to, float thickFrom, float thickTo, float distance, const CVector3& colour,
                    float strength) {
    const float reach = std::max(thickFrom, thickTo) + 1.0f;
    const Point2 along = to - from;
    const float squared = std::max(Dot(along, along), 1e-6f);
    ForBox({std::min(from.x, to.x) - reach, std::min(from.y, to.y) - reach},
           {std::max(from.x, to.x) + reach, std::max(from.y, to.y) + reach}, [&](Point2 p, int x, int y) {
               if (view.distance.At(x, y) < distance * 0.985f) {
                   return;
               }
               const float way = Clamp01(Dot(p - from, along) / squared);
               const float half = Lerp(thickFrom, thickTo, way) * 0.5f;
               // Hairs thinner than a pixel only tint it.
               const float cover =
                   Coverage(Length(p - from - along * way) - std::max(half, 0.5f)) * std::min(1.0f, half * 2.0f);
               view.picture.At(x, y).Lay(colour, cover * strength);
           });
}

void CBrush::Grass() {
    constexpr int kBlades = 30000;
    constexpr float kNearest = 2.6f;
    constexpr float kFarthest = 22.0f;
    const CCanvas ground = view.picture;
    for (uint32_t i = 0; i < kBlades; ++i) {
        // From far to near, as many for each row of the picture.
        const float way = static_cast<float>(i) / kBlades;
        const float ahead = 1.0f / Lerp(1.0f / kFarthest, 1.0f / kNearest, way);
        const float aside = (Random(i, 1) - 0.5f) * 2.2f * ahead / eye.zoom;
        const float c = std::cos(eye.turn);
        const float s = std::sin(eye.turn);
        const float x = eye.position.x + aside * c + ahead * s;
        const float z = eye.position.z + ahead * c - aside * s;
        const float tuft = Noise(x * 1.1f + 40.0f, z * 1.1f);
        if (tuft < 0.30f) {
            continue;
        }
        const Eye::Spot foot = Find({x, GroundHeight(x, z) - 0.01f, z});
        const int column = static_cast<int>(foot.place.x);
        const int row = static_cast<int>(foot.place.y);
        if (column < 0 || column >= width || row < 0 || row >= height ||
            std::abs(view.distance.At(column, row) - foot.distance) > 0.05f * foot.distance + 0.1f) {
            continue;
        }
        const float tall = (0.05f + 0.20f * tuft * Random(i, 2)) * foot.metre;
        const float lean = (Random(i, 3) - 0.38f) * tall * 0.9f;
        const Point2 middle = foot.place + Point2{lean * 0.35f, -tall * 0.6f};
        const Point2 tip = foot.place + Point2{lean, -tall};
        const CVector3 here = ground.At(column, row).colour;
        const CVector3 colour = Random(i, 4) < 0.42f
                                    ? here * 0.55f
                                    : Lerp(here * 1.22f, CVector3(0.80f, 0.52f, 0.36f), 0.10f * Random(i, 5));
        const float thick = std::max(0.55f, 0.011f * foot.metre);
        Stroke(foot.place, middle, thick, thick * 0.8f, foot.distance, colour, 0.65f);
        Stroke(middle, tip, thick * 0.8f, 0.3f, foot.distance, colour * 1.12f, 0.65f);
    }
}

void CBrush::Branch(Point2 from, float angle, float length, float thick, float distance, uint32_t seed, int depth) {
    constexpr int kParts = 4;
    const CVector3 bark(0.085f, 0.065f, 0.095f);
    Point2 at = from;
    for (uint32_t i = 0; i < kParts; ++i) {
        angle += (Random(seed, i, 1) - 0.5f) * 0.46f + 0.13f * (kPi * 0.5f - angle);  // up to the light in the end
        const Point2 next = at + Point2{std::cos(angle), -std::sin(angle)} * (length / kParts);
        const float thin = thick * 0.90f;
        Stroke(at, next, thick, thin, distance, bark, 1.0f);
        at = next;
        thick = thin;
        if (depth > 0 && i > 0) {
            const float side = Random(seed, i, 2) < 0.5f ? -1.0f : 1.0f;
            Branch(at, angle + side * (0.45f + 0.55f * Random(seed, i, 3)),
                   length * (0.52f + 0.22f * Random(seed, i, 4)), thick * 0.62f, distance, seed * 7 + i * 131 + 1,
                   depth - 1);
        }
    }
}

void CBrush::Tree(const CVector3& root, float size) {
    const Eye::Spot foot = Find({root.x, GroundHeight(root.x, root.z) - 0.1f, root.z});
    if (foot.distance > 0.0f) {
        Branch(foot.place, kPi * 0.5f + 0.08f, size * foot.metre, size * 0.10f * foot.metre, foot.distance, 5, 5);
    }
}

void CBrush::Flames() {
    for (const Lamp& lamp : VillageLamps()) {
        const Eye::Spot spot = Find(lamp.position);
        if (lamp.flame <= 0.0f || spot.distance < 0.0f) {
            continue;
        }
        const float tall = std::max(lamp.flame * spot.metre, 3.0f);
        const float down = GroundHeight(lamp.position.x, lamp.position.z) - lamp.position.y;
        if (down > -0.6f) {
            const Point2 foot = spot.place + Point2{0.0f, -down * spot.metre};
            Stroke(foot, spot.place, tall * 0.5f, tall * 0.46f, spot.distance, {0.93f, 0.72f, 0.50f}, 1.0f);
        }
        const Point2 heart = spot.place - Point2{0.0f, tall * 0.45f};
        const float halo = tall * 6.0f;
        ForBox(heart - Point2{halo, halo}, heart + Point2{halo, halo}, [&](Point2 p, int x, int y) {
            if (view.distance.At(x, y) < spot.distance * 0.97f) {
                return;
            }
            const Point2 q = p - heart;
            const float away = Length(q) / halo;
            const float glow = std::max(0.0f, 1.0f - away);
            Texel& texel = view.picture.At(x, y);
            texel.Light(CVector3(0.42f, 0.20f, 0.06f) * (glow * glow * glow));
            // A drop with its point up.
            const float slim = tall * 0.24f * (1.0f - 0.55f * Clamp01(0.5f - q.y / tall));
            const float flame =
                std::max(std::abs(q.x) - slim * std::sqrt(std::max(0.0f, 1.0f - 4.0f * q.y * q.y / (tall * tall))),
                         std::abs(q.y) - tall * 0.5f);
            texel.Lay(Lerp(CVector3(1.0f, 0.95f, 0.72f), CVector3(1.0f, 0.66f, 0.24f), Clamp01(0.5f - q.y / tall)),
                      Coverage(flame));
        });
    }
}

void CBrush::Smoke() {
    constexpr float kRise = 9.0f;
    int number = 0;
    for (const CVector3& chimney : VillageChimneys()) {
        const Eye::Spot spot = Find(chimney);
        const float shift = 13.7f * static_cast<float>(++number);
        if (spot.distance < 0.0f || number % 3 == 0) {
            continue;
        }
        const float tall = kRise * spot.metre;
        ForBox(spot.place - Point2{tall * 0.2f, tall}, spot.place + Point2{tall * 0.6f, 0.0f},
               [&](Point2 p, int x, int y) {
                   const float up = (spot.place.y - p.y) / tall;
                   if (up < 0.0f || view.distance.At(x, y) < spot.distance * 0.98f) {
                       return;
                   }
                   const float sway = 0.34f * up * up + 0.07f * up * std::sin(up * 11.0f + shift);
                   const float across = (p.x - spot.place.x) / tall - sway;
                   const float wide = 0.012f + 0.085f * up;
                   const float puffs = Fractal(across * 22.0f + shift, up * 13.0f - shift, 4);
                   const float thick = std::exp(-across * across / (wide * wide)) * Smooth(1.0f, 0.25f, up) *
                                       Smooth(0.28f, 0.68f, puffs);
                   view.picture.At(x, y).Lay({0.66f, 0.56f, 0.66f}, thick * 0.42f);
               });
    }
}

void CBrush::Birds() {
    // Crows about the tower.
    constexpr CVector3 kBirds[] = {
        {7.2f, 11.0f, 30.0f}, {5.9f, 10.1f, 31.0f}, {8.4f, 12.2f, 32.0f}, {4.2f, 11.3f, 36.0f}, {13.4f, 12.0f, 33.0f}};
    for (const CVector3& bird : kBirds) {
        const Eye::Spot spot = Find(bird);
        const float span = 0.42f * spot.metre;
        const float tilt = (Random(static_cast<uint32_t>(bird.x * 10.0f)) - 0.5f) * 0.7f;
        for (const float side : {-1.0f, 1.0f}) {
            const Point2 elbow = spot.place + Rotated({side * span * 0.5f, -span * 0.34f}, tilt);
            const Point2 tip = spot.place + Rotated({side * span, -span * 0.12f}, tilt);
            Stroke(spot.place, elbow, span * 0.22f, span * 0.16f, spot.distance, {0.07f, 0.05f, 0.10f}, 0.9f);
            Stroke(elbow, tip, span * 0.16f, span * 0.04f, spot.distance, {0.07f, 0.05f, 0.10f}, 0.9f);
        }
    }
}

}  // namespace

void DressVillage(View& view, const Eye& eye) {
    CBrush brush(view, eye);
    brush.Smoke();
    brush.Birds();
    brush.Tree({20.3f, 0.0f, 30.0f}, 5.6f);
    brush.Grass();
    brush.Flames();
    // Bright windows and the afterglow shine a little beyond their edges.
    CCanvas bright = view.picture;
    bright.Paint([](float, float, Texel& texel) {
        const float strength = Smooth(0.62f, 1.0f, std::max({texel.colour.x, texel.colour.y, texel.colour.z}));
        texel.colour = texel.colour * strength;
    });
    const float scale = static_cast<float>(view.picture.width) / 800.0f;
    const CCanvas halo = bright.Blurred(9.0f * scale);
    view.picture.Paint([&](float x, float y, Texel& texel) {
        const CVector3 light = halo.At(static_cast<int>(x), static_cast<int>(y)).colour * 0.34f;
        texel.colour = texel.colour + Times(light, CVector3(1, 1, 1) - texel.colour);
        const float aside = (x / static_cast<float>(view.picture.width) - 0.5f) * 2.0f;
        const float aloft = (y / static_cast<float>(view.picture.height) - 0.5f) * 2.0f;
        texel.colour = texel.colour * (1.0f - 0.20f * Smooth(0.7f, 1.9f, aside * aside + aloft * aloft));
    });
}
