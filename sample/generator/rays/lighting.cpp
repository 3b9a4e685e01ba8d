#include "sample/generator/rays/lighting.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/village/sky.h"

namespace scenery {
namespace {

constexpr float kGolden = 0.618034f;

// Points spread evenly over a disc of radius 1 about the axis, and how far out each lies, squared.
struct Spread {
    Spread(const CVector3& axis, int turn, int turns)
        : outward((static_cast<float>(turn) + 0.5f) / static_cast<float>(turns)) {
        const CVector3 side = Cross(axis, CVector3(0.36f, 0.48f, 0.8001f)).Normalized();
        const Point2 p = Rotated({std::sqrt(outward), 0}, 2 * kPi * Fraction(static_cast<float>(turn) * kGolden));
        point = side * p.x + Cross(axis, side) * p.y;
    }

    float outward;
    CVector3 point;
};

// Brighter than the painted sky, as eyes that are used to the dusk see it.
CVector3 FromSky(const CVector3& direction) {
    const float east = std::max(0.0f, Dot(direction, {-0.50f, 0.55f, -0.67f}));
    const float west = std::max(0.0f, direction.z) * (1 - std::abs(direction.y));
    return CVector3(0.17f, 0.20f, 0.34f) + CVector3(0.26f, 0.28f, 0.44f) * east + CVector3(0.80f, 0.34f, 0.20f) * west;
}

// As if nothing stood in the way.
float LampShare(const Lamp& lamp, const Touch& touch) {
    const CVector3 way = lamp.position - touch.point;
    const float squared = way.LengthSquared();
    const float fade = 1 - squared / (lamp.reach * lamp.reach);
    const float facing = Dot(touch.normal, way);
    return fade <= 0 || facing <= 0 ? 0 : fade * fade * facing / (std::sqrt(squared) * (0.35f + squared));
}

}  // namespace

Touch::Touch(const Triangles& triangles, const Ray& ray, const Hit& hit) : point(ray.At(hit.way)) {
    const Corners& corners = triangles.corners[static_cast<size_t>(hit.triangle)];
    const Triangles::Skin& skin = triangles.skins[static_cast<size_t>(hit.triangle)];
    const float first = 1 - hit.second - hit.third;
    CVector3 flat = Cross(corners[1] - corners[0], corners[2] - corners[0]).Normalized();
    flat = Dot(flat, ray.direction) > 0 ? -flat : flat;
    normal = skin.normals[0] * first + skin.normals[1] * hit.second + skin.normals[2] * hit.third;
    normal = normal.LengthSquared() > 1e-6f ? normal.Normalized() : flat;
    normal = Dot(normal, flat) < 0 ? -normal : normal;
    above = point + flat * 0.006f;
    place = skin.places[0] * first + skin.places[1] * hit.second + skin.places[2] * hit.third;
    material = skin.material;
}

bool CLighting::IsBlocked(const Ray& ray, float limit) const {
    return bodies.Blocks(ray, limit) || unseen.Blocks(ray, limit);
}

CVector3 CLighting::Direct(const Touch& touch, int turn, int turns) const {
    constexpr float kSunRadius = 0.05f;
    constexpr float kTooFaint = 0.004f;
    CVector3 light;
    const float facing = Dot(touch.normal, kToSun);
    if (facing > 0 && !IsBlocked({touch.above, kToSun + Spread(kToSun, turn, turns).point * kSunRadius}, 80)) {
        light = kSunlight * facing;
    }
    for (const Lamp& lamp : scenery.lamps) {
        const CVector3 arriving = lamp.colour * LampShare(lamp, touch);
        if (arriving.x + arriving.z < kTooFaint) {
            continue;
        }
        const CVector3 way = lamp.position - touch.above;
        if (!IsBlocked({touch.above, way + Spread(way.Normalized(), turn, turns).point * lamp.radius}, 1)) {
            light = light + arriving;
        }
    }
    return light;
}

// One lamp stands for all: the brighter it is here, the more values of `choice` pick it.
CVector3 CLighting::FromOneLamp(const Touch& touch, float choice) const {
    constexpr float kBrightest = 1.6f;  // or the spot next to a lamp would speckle the room
    const Lamp* chosen = nullptr;
    float total = 0;
    for (const Lamp& lamp : scenery.lamps) {
        const float strength = LampShare(lamp, touch) * lamp.colour.x;
        if (strength <= 0) {
            continue;
        }
        total += strength;
        const float chance = strength / total;
        chosen = choice < chance ? &lamp : chosen;
        choice = choice < chance ? choice / chance : (choice - chance) / (1 - chance);
    }
    if (chosen == nullptr || IsBlocked({touch.above, chosen->position - touch.above}, 1)) {
        return {};
    }
    return chosen->colour * (std::min(total, kBrightest) / chosen->colour.x);
}

CVector3 CLighting::Scattered(const Touch& touch, int turn, int turns) const {
    constexpr float kReach = 14;
    const Spread spread(touch.normal, turn, turns);
    const Ray ray{touch.above, spread.point + touch.normal * std::sqrt(1 - spread.outward)};
    const Hit hit = bodies.Nearest(ray, kReach);
    if (unseen.Blocks(ray, hit.way)) {
        return {};
    }
    if (!hit) {
        return FromSky(ray.direction) * (ray.direction.y < 0 ? 0.3f : 1.0f);
    }
    const Touch other(scenery.bodies, ray, hit);
    const CVector3 lamps = FromOneLamp(other, Fraction(static_cast<float>(turn) * 0.7548777f + 0.3f));
    // Corners and the ground under furniture get little of the fill.
    return Times(scenery.materials[other.material].colour, lamps) + scenery.fill * Smooth(-0.2f, 1.5f, hit.way);
}

CVector3 CLighting::Guessed(const Touch& touch) const {
    CVector3 light = FromSky(touch.normal) * 0.7f;
    for (const Lamp& lamp : scenery.lamps) {
        light = light + lamp.colour * LampShare(lamp, touch);
    }
    return light;
}

// Each plume is painted on an upright sheet that faces the eye.
CVector3 CLighting::ThroughSmoke(CVector3 light, const Ray& ray, float way) const {
    constexpr float kRise = 8;
    const Point2 level{ray.direction.x, ray.direction.z};
    for (const CVector3& smoke : scenery.smokes) {
        const Point2 toSmoke{smoke.x - ray.from.x, smoke.z - ray.from.z};
        const float there = Dot(toSmoke, toSmoke) / std::max(Dot(toSmoke, level), 1e-3f);
        const CVector3 p = (ray.At(there) - smoke) / kRise;
        if (there > way || p.y < 0 || p.y > 1 || p.x * p.x + p.z * p.z > 0.4f) {
            continue;
        }
        const float sway = 0.3f * p.y * p.y + 0.06f * p.y * std::sin(p.y * 11 + smoke.x);
        const float across = (p.x * toSmoke.y - p.z * toSmoke.x) / Length(toSmoke) - sway;
        const float wide = 0.014f + 0.085f * p.y;
        const float puffs = Smooth(0.25f, 0.7f, Fractal(across * 22 + smoke.x, p.y * 13, 3));
        const float thick = std::exp(-across * across / (wide * wide)) * Smooth(1, 0.25f, p.y) * puffs;
        light = Lerp(light, CVector3(0.30f, 0.22f, 0.29f), 0.5f * thick);
    }
    return light;
}

CVector3 CLighting::ThroughAir(const CVector3& light, const Ray& ray, float way) const {
    constexpr float kClear = 12;  // as far as characters go: they get no haze
    CVector3 seen = light;
    if (way > kClear && way < kHorizon) {
        const float hazy = std::min(way, 150.0f) - kClear;
        const CVector3 air =
            SkyLight({ray.direction.x, 0.004f, ray.direction.z}) * 0.36f + CVector3(0.01f, 0.022f, 0.045f);
        const CVector3 end = ray.At(std::min(way, 400.0f));
        const float drift = Smooth(0.3f, 0.7f, Fractal(end.x * 0.05f + 3, end.z * 0.06f + end.y * 0.5f, 3));
        const float mist = Smooth(4, 0, end.y - scenery.mistLevel) * Smooth(0, 50, hazy) * drift;
        seen = Lerp(seen, air, Clamp01(1 - std::exp(-hazy * 0.0052f) + 0.45f * mist));
    }
    seen = ThroughSmoke(seen, ray, way);
    for (const Lamp& lamp : scenery.lamps) {
        if (lamp.halo > 0) {
            const float nearest = std::clamp(Dot(lamp.position - ray.from, ray.direction), 0.0f, way);
            const float squared = (ray.At(nearest) - lamp.position).LengthSquared();
            seen = seen + lamp.colour * (lamp.halo * 0.004f / (0.012f + squared));
        }
    }
    return seen;
}

}  // namespace scenery
