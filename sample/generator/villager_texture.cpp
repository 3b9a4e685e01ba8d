// The villager's clothes and face, painted: see villager.h.
#include <algorithm>
#include <cmath>

#include "base/vector.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"
#include "sample/generator/villager.h"
#include "sample/generator/villager_parts.h"

namespace {

constexpr CVector3 kWool{0.25f, 0.38f, 0.24f};
constexpr CVector3 kTrim{0.72f, 0.54f, 0.20f};
constexpr CVector3 kBrown{0.38f, 0.29f, 0.20f};
constexpr CVector3 kHide{0.36f, 0.21f, 0.11f};
constexpr CVector3 kTan{0.82f, 0.59f, 0.45f};
constexpr CVector3 kCheek{0.84f, 0.48f, 0.38f};
constexpr CVector3 kRedHair{0.50f, 0.24f, 0.10f};
constexpr CVector3 kEyeWhite{0.93f, 0.91f, 0.86f};
constexpr CVector3 kIris{0.22f, 0.36f, 0.42f};
constexpr CVector3 kDark{0.14f, 0.09f, 0.07f};

// u runs round the body, 0.5 in front; t goes down the part from 0 to 1.
CVector3 Tunic(float u, float t) {
    const bool trim = t > 0.93f || (t > 0.045f && t < 0.08f);
    const float zigzag = std::fabs(Fraction(u * 18) - 0.5f) * 0.05f;
    const bool knot = trim && std::fabs(t - 0.965f + 0.0125f - zigzag) < 0.009f;
    const bool lace = std::fabs(u - 0.5f) < 0.012f && t > 0.08f && t < 0.30f && Fraction(t * 32) < 0.5f;
    const float fold = 0.9f + 0.1f * std::sin(u * 62.8f) * std::max(0.0f, t - 0.4f) * 2;
    const CVector3 cloth = knot ? kHide : trim ? kTrim : lace ? kTrim * 0.8f : kWool;
    return cloth * (fold * (0.84f + 0.26f * Fractal(u * 90, t * 70, 3)));
}

CVector3 Trousers(float u, float t) {
    return kBrown * (0.80f + 0.34f * Fractal(u * 70, t * 24, 3));
}

CVector3 Leather(float u, float t) {
    const float edge = t < 0.09f ? 1.25f : 1.0f;
    return kHide * (edge * (0.78f + 0.42f * Fractal(u * 24, t * 12, 3)));
}

CVector3 Face(float u, float t) {
    const float side = std::fabs(u - 0.5f);
    const auto spot = [side, t](float x, float y, float width, float height) {
        return std::hypot((side - x) / width, (t - y) / height);
    };
    CVector3 colour = Lerp(kTan, kCheek, Clamp01(0.75f - spot(0.085f, 0.60f, 0.06f, 0.12f)));
    colour = Lerp(colour, kTan * 0.72f, Clamp01(0.8f - spot(0.062f, 0.455f, 0.05f, 0.09f)));
    if (spot(0.062f, 0.46f, 0.027f, 0.036f) < 1) {
        colour = spot(0.060f, 0.46f, 0.006f, 0.020f) < 1   ? kDark
                 : spot(0.060f, 0.46f, 0.013f, 0.036f) < 1 ? kIris
                                                           : kEyeWhite;
    }
    if (spot(0.062f, 0.37f + 0.25f * std::fabs(side - 0.055f), 0.036f, 0.020f) < 1) {
        colour = kRedHair * 0.8f;
    }
    if (spot(0, 0.735f, 0.040f, 0.018f) < 1) {
        colour = kCheek * 0.75f;
    }
    // The moustache, and the beard's shadow below.
    if (spot(0.02f, 0.69f, 0.045f, 0.022f) < 1 || (t > 0.76f && side < 0.2f)) {
        colour = kRedHair;
    }
    return colour * (0.95f + 0.08f * Fractal(u * 40, t * 20, 3));
}

CVector3 Hair(float u, float t) {
    return kRedHair * (0.62f + 0.75f * Fractal(u * 60, t * 3, 3));
}

CVector3 Skin(float u, float t) {
    return kTan * (0.94f + 0.1f * Fractal(u * 20, t * 8, 3));
}

struct Cloth {
    Band band;
    CVector3 (*colour)(float u, float t);
};
constexpr Cloth kCloths[] = {{kTunic, Tunic}, {kTrousers, Trousers}, {kLeather, Leather},
                             {kSkin, Skin},   {kFace, Face},         {kHair, Hair}};

}  // namespace

std::vector<uint32_t> PaintVillagerTexture() {
    std::vector<uint32_t> pixels;
    for (int y = 0; y < kVillagerTextureSize; ++y) {
        const float v = (static_cast<float>(y) + 0.5f) / kVillagerTextureSize;
        // The rows between two bands go to the nearer one.
        const Cloth& cloth = *std::find_if(std::begin(kCloths), std::end(kCloths) - 1,
                                           [v](const Cloth& c) { return v < c.band.bottom + 0.005f; });
        const float t = std::clamp((v - cloth.band.top) / (cloth.band.bottom - cloth.band.top), 0.0f, 1.0f);
        for (int x = 0; x < kVillagerTextureSize; ++x) {
            const CVector3 colour = cloth.colour((static_cast<float>(x) + 0.5f) / kVillagerTextureSize, t);
            uint32_t pixel = 0;
            for (const float channel : {colour.x, colour.y, colour.z}) {
                pixel = pixel << 8 | static_cast<uint32_t>(std::clamp(channel, 0.0f, 1.0f) * 255 + 0.5f);
            }
            pixels.push_back(pixel);
        }
    }
    return pixels;
}
