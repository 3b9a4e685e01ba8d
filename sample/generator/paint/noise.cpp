#include "sample/generator/paint/noise.h"

#include <cmath>

#include "sample/generator/paint/shapes.h"

namespace {

uint32_t Mix(uint32_t x) {
    x ^= x >> 16;
    x *= 0x7FEB352D;
    x ^= x >> 15;
    x *= 0x846CA68B;
    return x ^ x >> 16;
}

uint32_t CellOf(float x) {
    return static_cast<uint32_t>(static_cast<int32_t>(std::floor(x)));
}

// A coordinate as its cell and the smoothed way through it.
struct Step {
    explicit Step(float x) : cell(CellOf(x)) {
        const float rest = Fraction(x);
        way = rest * rest * (3.0f - 2.0f * rest);
    }

    uint32_t cell;
    float way;
};

template <class Layer>
float SumLayers(int layers, const Layer& layer) {
    float sum = 0.0f;
    float total = 0.0f;
    float strength = 1.0f;
    float scale = 1.0f;
    for (int i = 0; i < layers; ++i) {
        sum += strength * layer(scale, 17.3f * static_cast<float>(i));
        total += strength;
        strength *= 0.5f;
        scale *= 2.03f;  // never quite double, or the cells of all layers would meet
    }
    return sum / total;
}

}  // namespace

float Random(uint32_t a, uint32_t b, uint32_t c) {
    return static_cast<float>(Mix(a + Mix(b + Mix(c + 0x9E3779B9))) >> 8) * (1.0f / 16777216.0f);
}

float CellNoise(float x, float y, float seed) {
    return Random(CellOf(x), CellOf(y), CellOf(seed));
}

float Noise(float x, float y) {
    const Step u(x);
    const Step v(y);
    return Lerp(Lerp(Random(u.cell, v.cell), Random(u.cell + 1, v.cell), u.way),
                Lerp(Random(u.cell, v.cell + 1), Random(u.cell + 1, v.cell + 1), u.way), v.way);
}

float Noise(const CVector3& point) {
    const Step u(point.x);
    const Step v(point.y);
    const Step w(point.z);
    const auto layer = [&](uint32_t z) {
        return Lerp(Lerp(Random(u.cell, v.cell, z), Random(u.cell + 1, v.cell, z), u.way),
                    Lerp(Random(u.cell, v.cell + 1, z), Random(u.cell + 1, v.cell + 1, z), u.way), v.way);
    };
    return Lerp(layer(w.cell), layer(w.cell + 1), w.way);
}

float Fractal(float x, float y, int layers) {
    return SumLayers(layers, [&](float scale, float shift) { return Noise(x * scale + shift, y * scale - shift); });
}

float Fractal(const CVector3& point, int layers) {
    return SumLayers(layers, [&](float scale, float shift) {
        return Noise(CVector3(point.x * scale + shift, point.y * scale, point.z * scale - shift));
    });
}
