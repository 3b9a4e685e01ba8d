#include "sample/generator/cast/workshop/stuffs.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"

namespace {

// Noise that hardly changes along a tube, and closes round it.
float Streaks(const Spot& spot, float count) {
    const float angle = spot.u * 2 * kPi;
    return Noise({std::sin(angle) * count, std::cos(angle) * count, spot.v * 1.5f});
}

}  // namespace

Paint Plain(const CVector3& colour) {
    return [colour](const Spot&) { return colour; };
}

Paint Cloth(const CVector3& colour) {
    return [colour](const Spot& spot) { return colour * (0.88f + 0.24f * Fractal(spot.at * 35, 3)); };
}

Paint Draped(const CVector3& colour) {
    return [cloth = Cloth(colour)](const Spot& spot) {
        return cloth(spot) * (1.06f - 0.42f * Smooth(0.45f, 0.9f, Streaks(spot, 4.5f)) * Smooth(0.1f, 0.6f, spot.v));
    };
}

Paint Fleece(const CVector3& colour) {
    return [colour](const Spot& spot) {
        return colour * (0.80f + 0.26f * Smooth(0.25f, 0.65f, Fractal(Turned({30, 40, 0}).Rotate(spot.at) * 38, 2)));
    };
}

Paint Strands(const CVector3& colour) {
    return
        [colour](const Spot& spot) { return colour * (0.70f + 0.34f * Streaks(spot, 9) + 0.24f * Streaks(spot, 3)); };
}

Paint Wood(const CVector3& colour, const CVector3& grain) {
    return [colour, grain](const Spot& spot) {
        const CVector3 stretched = spot.at - grain * (Dot(spot.at, grain) * 0.93f);
        return colour * (0.70f + 0.6f * Fractal(stretched * 45, 3));
    };
}

Paint Metal(const CVector3& colour) {
    return [colour](const Spot& spot) {
        const float sheen = Smooth(0.55f, 1.0f, std::cos((spot.u - 0.42f) * 4 * kPi));
        return colour * (0.72f + 0.25f * Fractal(spot.at * 40, 2) + 0.35f * sheen);
    };
}

Paint Banded(Paint paint, float low, float high, const CVector3& colour) {
    return [paint = std::move(paint), band = Cloth(colour), low, high](const Spot& spot) {
        return spot.at.z > low && spot.at.z < high ? band(spot) : paint(spot);
    };
}
