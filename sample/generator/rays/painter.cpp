#include "sample/generator/rays/painter.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/village/sky.h"

namespace scenery {
namespace {

// Front, back, up, down, left, right.
constexpr struct {
    CVector3 ahead, right, down;
} kFaces[] = {{{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}},
              {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
              {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}};

// The game shows a texel two pixels wide, which blurs it.
CVector3 Sharpened(const CCanvas& picture, int x, int y) {
    const auto at = [&](int column, int row) {
        return picture.At(std::clamp(column, 0, picture.width - 1), std::clamp(row, 0, picture.height - 1)).colour;
    };
    const CVector3 around = (at(x - 1, y) + at(x + 1, y) + at(x, y - 1) + at(x, y + 1)) / 4;
    return Lerp(around, at(x, y), 1.45f);
}

// Five bits a channel would show as steps in the sky: neighbours round at different heights.
uint16_t Packed(const CVector3& colour, int x, int y) {
    constexpr float kOrder[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    const float threshold = (kOrder[y % 4][x % 4] + 0.5f) / 16;
    const auto channel = [threshold](float value) {
        return std::clamp(static_cast<int>(value * 31 + threshold), 0, 31);
    };
    return static_cast<uint16_t>(channel(colour.x) << 10 | channel(colour.y) << 5 | channel(colour.z));
}

}  // namespace

// The light on what each pixel of a window shows. The pixels of a small square cast different rays, and each takes the
// mean of those around it that lie on its own surface.
class CPainter::CLightSheet {
public:
    struct Pixel {
        CVector3 point, normal;
        float way = kHorizon;
        bool isLit = false;  // not sky, not water
        CVector3 direct, scattered;
        CVector3 light;
    };

    CLightSheet(const CPainter& painter, const Window& window)
        : columns(window.width + 2 * kMargin), pixels(static_cast<size_t>(columns * (window.height + 2 * kMargin))) {
        ForEachRow(window.height + 2 * kMargin, [&](int row) {
            for (int column = 0; column < columns; ++column) {
                Gather(painter, window, column, row);
            }
        });
        ForEachRow(window.height + 2, [&](int row) {
            for (int x = -1, y = row - 1; x <= window.width; ++x) {
                if (At(x, y).isLit) {
                    pixels[Index(x, y)].light =
                        Mean(x, y, kDirectReach, &Pixel::direct) + Mean(x, y, kScatteredReach, &Pixel::scattered);
                }
            }
        });
    }

    const Pixel& At(int x, int y) const { return pixels[Index(x, y)]; }

    // Of the pixel and its neighbours, the one whose surface is most like that point's; null when none is lit.
    const Pixel* Likest(int x, int y, const Touch& touch) const {
        if (At(x, y).isLit && Likeness(At(x, y), touch.point, touch.normal) > 0.8f) {
            return &At(x, y);
        }
        const Pixel* best = nullptr;
        float most = -1;
        for (int i = 0; i < 9; ++i) {
            const Pixel& pixel = At(x + i % 3 - 1, y + i / 3 - 1);
            const float likeness =
                Likeness(pixel, touch.point, touch.normal) + 0.1f / (1 + (pixel.point - touch.point).LengthSquared());
            if (pixel.isLit && likeness > most) {
                most = likeness;
                best = &pixel;
            }
        }
        return best;
    }

private:
    static constexpr int kDirectReach = 1;
    static constexpr int kScatteredReach = 4;
    static constexpr int kScatteredRays = 2;             // of each pixel
    static constexpr int kMargin = kScatteredReach + 1;  // so that the faces of a panorama meet without a seam

    size_t Index(int x, int y) const { return static_cast<size_t>((y + kMargin) * columns + x + kMargin); }

    static float Likeness(const Pixel& pixel, const CVector3& point, const CVector3& normal) {
        const float off = std::abs(Dot(pixel.point - point, normal)) / (0.012f * pixel.way + 0.02f);
        const float facing = std::max(0.0f, Dot(pixel.normal, normal));
        return std::max(0.0f, 1 - off) * facing * facing;
    }

    void Gather(const CPainter& painter, const Window& window, int column, int row) {
        const Ray ray =
            window.Through(static_cast<float>(column - kMargin) + 0.5f, static_cast<float>(row - kMargin) + 0.5f);
        const Hit hit = painter.bodies.Nearest(ray, kHorizon);
        if (!hit) {
            return;
        }
        const Touch touch(painter.scenery.bodies, ray, hit);
        Pixel& pixel = pixels[Index(column - kMargin, row - kMargin)];
        pixel.way = hit.way;
        if (painter.scenery.materials[touch.material].finish == Finish::Water) {
            return;
        }
        pixel.point = touch.point;
        pixel.normal = touch.normal;
        pixel.isLit = true;
        // The factor scatters the turns over the square, so that any part of it is a fair sample.
        const auto turn = [&](int side) { return (column % side + row % side * side) * 31 % (side * side); };
        constexpr int kDirectSide = 2 * kDirectReach + 1;
        constexpr int kScatteredSide = 2 * kScatteredReach + 1;
        pixel.direct = painter.lighting.Direct(touch, turn(kDirectSide), kDirectSide * kDirectSide);
        constexpr int kTurns = kScatteredSide * kScatteredSide;
        for (int i = 0; i < kScatteredRays; ++i) {
            const CVector3 light =
                painter.lighting.Scattered(touch, i * kTurns + turn(kScatteredSide), kScatteredRays * kTurns);
            pixel.scattered = pixel.scattered + light / kScatteredRays;
        }
    }

    CVector3 Mean(int x, int y, int reach, CVector3 Pixel::*light) const {
        const Pixel& middle = At(x, y);
        CVector3 sum;
        float weights = 0;
        for (int row = y - reach; row <= y + reach; ++row) {
            for (int column = x - reach; column <= x + reach; ++column) {
                const Pixel& pixel = At(column, row);
                // A twig has few neighbours of its own kind: any others are better than none.
                const float weight = Likeness(pixel, middle.point, middle.normal) + (pixel.isLit ? 0.02f : 0.0f);
                sum = sum + pixel.*light * weight;
                weights += weight;
            }
        }
        return sum / weights;
    }

    int columns;
    std::vector<Pixel> pixels;
};

Window Window::Towards(const CVector3& eye, const CVector3& target, int width, int height) {
    const CVector3 ahead = (target - eye).Normalized();
    const CVector3 right = Cross({0, 1, 0}, ahead).Normalized();
    return {eye, ahead, right, Cross(right, ahead), width, height, 0.64f * static_cast<float>(width)};
}

Ray Window::Through(float x, float y) const {
    const Point2 place{x - 0.5f * static_cast<float>(width), y - 0.5f * static_cast<float>(height)};
    return {eye, (ahead * focus + right * place.x + down * place.y).Normalized()};
}

CPainter::CPainter(const Scenery& scenery)
    : scenery(scenery),
      bodies(scenery.bodies.corners),
      trimmings(scenery.trimmings.corners),
      lighting(scenery, bodies) {}

std::optional<Touch> CPainter::FirstTouch(const Ray& ray) const {
    const Hit body = bodies.Nearest(ray, kHorizon);
    if (const Hit trimming = trimmings.Nearest(ray, body.way)) {
        return Touch(scenery.trimmings, ray, trimming);
    }
    return body ? std::optional(Touch(scenery.bodies, ray, body)) : std::nullopt;
}

CVector3 CPainter::ColourAt(const Touch& touch) const {
    const Material& material = scenery.materials[touch.material];
    const Spot spot{touch.point, touch.place, Random(static_cast<uint32_t>(touch.material))};
    return material.pattern ? material.pattern(spot, material.colour) : material.colour;
}

// Still water with long, low ripples.
CVector3 CPainter::Mirrored(const Ray& ray, const Touch& water) const {
    const CVector3& p = water.point;
    const float calm = Smooth(900, 40, std::sqrt((p - ray.from).LengthSquared()));
    const float ripple = (Fractal(p.x * 0.5f, p.z * 1.7f, 3) - 0.5f) * calm;
    const CVector3& d = ray.direction;
    const Ray onward{water.above,
                     CVector3(d.x + 0.06f * ripple, std::abs(0.13f * ripple - d.y) + 0.01f, d.z).Normalized()};
    CVector3 light;
    if (const std::optional<Touch> touch = FirstTouch(onward)) {
        light = ColourAt(*touch);
        if (scenery.materials[touch->material].finish != Finish::Glowing) {
            light = Times(light,
                          lighting.Guessed(*touch) + kSunlight * (0.7f * std::max(0.0f, Dot(touch->normal, kToSun))));
        }
        light = lighting.ThroughAir(light, onward, std::sqrt((touch->point - p).LengthSquared()));
    } else {
        light = lighting.ThroughAir(BackdropAllRound(onward.direction), onward, kHorizon);
    }
    return light * Lerp(0.85f, 0.5f, Clamp01(-2 * d.y)) + scenery.materials[water.material].colour;
}

// The light along one ray of the pixel (x, y).
CVector3 CPainter::Look(const Ray& ray, const CLightSheet& lights, int x, int y) const {
    const std::optional<Touch> first = FirstTouch(ray);
    if (!first) {
        return BackdropAllRound(ray.direction);
    }
    const Touch& touch = *first;
    switch (scenery.materials[touch.material].finish) {
        case Finish::Glowing:
            return ColourAt(touch);
        case Finish::Water:
            return Mirrored(ray, touch);
        default:
            const CLightSheet::Pixel* lit = lights.Likest(x, y, touch);
            return Times(ColourAt(touch), lit != nullptr ? lit->light : lighting.Guessed(touch));
    }
}

Painting CPainter::Paint(const Window& window) const {
    constexpr Point2 kSamples[] = {{-0.375f, -0.125f}, {0.125f, -0.375f}, {0.375f, 0.125f}, {-0.125f, 0.375f}};
    const CLightSheet lights(*this, window);
    Painting painting{CCanvas(window.width, window.height), CField(window.width, window.height)};
    painting.picture.Paint([&](float x, float y, Texel& texel) {
        const int column = static_cast<int>(x);
        const int row = static_cast<int>(y);
        const Ray middle = window.Through(x, y);
        const float way = lights.At(column, row).way;
        CVector3 light;
        for (const Point2& sample : kSamples) {
            light = light + Look(window.Through(x + sample.x, y + sample.y), lights, column, row);
        }
        texel = {Developed(lighting.ThroughAir(light / std::size(kSamples), middle, way)), 1};
        painting.nearness.At(column, row) = std::min(1 / (way * Dot(middle.direction, window.ahead)), 1.0f);
    });
    return painting;
}

PaintedPanorama CPainter::PaintPanorama(const CVector3& eye) const {
    constexpr float kFocus = kPanoramaSide / 2 - 1;  // one texel of each side overlaps with the next face
    PaintedPanorama panorama;
    panorama.origin = ToWorld(eye);
    for (size_t i = 0; i < std::size(kFaces); ++i) {
        Painting painting =
            Paint({eye, kFaces[i].ahead, kFaces[i].right, kFaces[i].down, kPanoramaSide, kPanoramaSide, kFocus});
        panorama.faces[i].depths = std::move(painting.nearness.values);
        for (int y = 0; y < kPanoramaSide; ++y) {
            for (int x = 0; x < kPanoramaSide; ++x) {
                panorama.faces[i].colours.push_back(Packed(Sharpened(painting.picture, x, y), x, y));
            }
        }
    }
    return panorama;
}

}  // namespace scenery
