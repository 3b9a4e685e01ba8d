#include "sample/generator/village/sky.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"

namespace {

struct Hills {
    float base;       // height over the horizon, as a slope
    float rise;       // how much higher the tops are
    float steps;      // hills from left to right
    CVector3 colour;  // away from the sunset
    float haze;       // how much of the sky behind shines through
};

// From the farthest to the nearest.
constexpr Hills kHills[] = {
    {0.035f, 0.085f, 1.7f, {0.060f, 0.062f, 0.110f}, 0.62f},
    {0.018f, 0.070f, 2.6f, {0.036f, 0.042f, 0.075f}, 0.38f},
    {0.002f, 0.055f, 3.9f, {0.016f, 0.022f, 0.038f}, 0.18f},
};

float Nearness(const CVector3& direction) {
    const float x = direction.x - kSunset.x;
    const float y = direction.y - kSunset.y;
    return std::exp(-(x * x * 2.6f + y * y * 9.0f)) * Smooth(-0.7f, 0.5f, direction.z);
}

CVector3 ClearSky(const CVector3& direction) {
    const float up = std::max(direction.y, 0.0f);
    const float glow = Nearness(direction);
    CVector3 colour = Lerp(CVector3(0.16f, 0.13f, 0.22f), CVector3(0.035f, 0.075f, 0.19f), Smooth(0.0f, 0.30f, up));
    colour = Lerp(colour, CVector3(0.012f, 0.024f, 0.075f), Smooth(0.18f, 0.62f, up));
    colour = colour + CVector3(1.9f, 0.62f, 0.12f) * (glow * std::exp(-up * 9.5f));
    return colour + CVector3(0.30f, 0.13f, 0.14f) * std::exp(-up * 7.0f) * (0.35f + 0.65f * glow);
}

// How thick the clouds are; long streaks that grow flatter towards the horizon.
float Clouds(float x, float y) {
    const float sway = Noise(x * 1.3f, y * 3.0f);
    const float streaks = Fractal(x * 1.5f + sway, y * 9.5f + 0.8f * sway, 6);
    return Smooth(0.47f, 0.72f, streaks + 0.05f * std::sin(y * 21.0f));
}

// Clouds, stars and hills are painted on a sheet; (x, y) is where the direction meets it.
CVector3 CloudySky(const CVector3& direction, float x, float y) {
    CVector3 colour = ClearSky(direction);
    if (direction.y < 0.005f) {
        return colour;
    }
    const float thick = Clouds(x, y);
    if (thick <= 0.0f) {
        return colour;
    }
    // Their lower edges and those towards the sunset catch its light.
    const float beyond = Clouds(x + 0.05f * (kSunset.x - x), y - 0.022f);
    const float edge = Clamp01(thick - beyond + 0.35f);
    const float glow = Nearness(direction) + 0.10f;
    const CVector3 body = Lerp(CVector3(0.055f, 0.060f, 0.115f), CVector3(0.30f, 0.12f, 0.12f), Clamp01(glow * 1.1f));
    const CVector3 lit = CVector3(1.35f, 0.50f, 0.22f) * (glow * std::exp(-direction.y * 3.2f));
    const CVector3 cloud = body + lit * edge;
    return Lerp(colour, cloud, thick * 0.85f * Smooth(0.005f, 0.05f, direction.y));
}

CVector3 SkyAndHills(const CVector3& direction, float x, float slope) {
    CVector3 colour = CloudySky(direction, x, slope);

    constexpr float kStarsAcross = 95.0f;
    const float column = std::floor(x * kStarsAcross);
    const float row = std::floor(slope * kStarsAcross);
    const auto cellX = static_cast<uint32_t>(static_cast<int>(column));
    const auto cellY = static_cast<uint32_t>(static_cast<int>(row));
    const Point2 star{column + 0.2f + 0.6f * Random(cellX, cellY, 1), row + 0.2f + 0.6f * Random(cellX, cellY, 2)};
    const float bright = Random(cellX, cellY, 3);
    if (bright > 0.968f) {
        const float away = Length(Point2{x * kStarsAcross, slope * kStarsAcross} - star);
        colour = colour + CVector3(0.75f, 0.82f, 1.0f) * ((bright - 0.96f) * 14.0f * Smooth(0.20f, 0.02f, away) *
                                                          Smooth(0.16f, 0.45f, slope) * (1.0f - Clouds(x, slope)));
    }

    float shift = 0.0f;
    for (const Hills& hills : kHills) {
        shift += 31.7f;
        if (slope > hills.base + 1.55f * hills.rise) {
            continue;
        }
        const float valley = 1.0f - 0.75f * std::exp(-(x - 0.12f) * (x - 0.12f) * 9.0f);
        const float top =
            hills.base + hills.rise * valley * (0.25f + 1.3f * Fractal(x * hills.steps + shift, shift, 5));
        const float cover = Smooth(0.0012f, -0.0012f, slope - top);
        if (cover > 0.0f) {
            const CVector3 air = ClearSky({direction.x, 0.02f, direction.z});
            const float mist = hills.haze + 0.30f * Smooth(top, -0.01f, slope);
            colour = Lerp(colour, Lerp(hills.colour, air, mist * 0.42f), cover);
        }
    }
    return colour;
}

// The flat sheet stands before the sunset.
Point2 OnFlatSheet(const CVector3& direction) {
    return Point2{direction.x, direction.y} * (1.0f / std::max(direction.z, 0.15f));
}

}  // namespace

CVector3 SkyLight(const CVector3& direction) {
    const Point2 place = OnFlatSheet(direction);
    return CloudySky(direction, place.x, place.y);
}

CVector3 Backdrop(const CVector3& direction) {
    const Point2 place = OnFlatSheet(direction);
    return SkyAndHills(direction, place.x, place.y);
}

CVector3 BackdropAllRound(const CVector3& direction) {
    // The sheet is rolled into a drum, whose two ends fade into each other. Overhead the clouds thin out.
    constexpr float kSeam = 0.25f;
    const float angle = std::atan2(direction.x, direction.z);
    const float slope = direction.y / std::max(Length({direction.x, direction.z}), 0.01f);
    CVector3 colour = SkyAndHills(direction, angle, slope);
    if (angle > kPi - kSeam) {
        colour = Lerp(colour, SkyAndHills(direction, angle - 2 * kPi, slope), Smooth(kPi - kSeam, kPi, angle));
    }
    return Lerp(colour, ClearSky(direction), Smooth(0.8f, 1.6f, slope));
}

CVector3 Developed(const CVector3& light) {
    const auto channel = [](float x) {
        x *= 0.92f;
        const float film = x * (2.51f * x + 0.03f) / (x * (2.43f * x + 0.59f) + 0.14f);
        return std::pow(Clamp01(film), 1.0f / 2.2f);
    };
    return {channel(light.x), channel(light.y), channel(light.z)};
}
