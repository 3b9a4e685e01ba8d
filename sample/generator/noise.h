// Unevenness for painted surfaces: from 0 to 1, always the same at the same place.
#pragma once

#include <cmath>
#include <cstdint>

inline float Fraction(float x) {
    return x - std::floor(x);
}

// The same number from 0 to 1 for the same cell.
inline float CellNoise(float a, float b, float c) {
    const auto cell = [](float x) { return static_cast<uint32_t>(static_cast<int32_t>(std::floor(x))); };
    uint32_t hash = cell(a) * 73856093u ^ cell(b) * 19349663u ^ cell(c) * 83492791u;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    hash = (hash ^ hash >> 12) * 0x297A2D39u;
    return static_cast<float>((hash ^ hash >> 15) & 0xFFFF) / 65535.0f;
}

// The noise of the cells, smoothed from middle to middle.
inline float SmoothNoise(float u, float v, float seed) {
    const float fu = Fraction(u);
    const float fv = Fraction(v);
    const float su = fu * fu * (3 - 2 * fu);
    const float sv = fv * fv * (3 - 2 * fv);
    const float top = CellNoise(u, v, seed) * (1 - su) + CellNoise(u + 1, v, seed) * su;
    const float bottom = CellNoise(u, v + 1, seed) * (1 - su) + CellNoise(u + 1, v + 1, seed) * su;
    return top * (1 - sv) + bottom * sv;
}

// Three layers of it, from coarse to fine.
inline float Grain(float u, float v, float seed) {
    return 0.5f * SmoothNoise(u, v, seed) + 0.3f * SmoothNoise(2 * u, 2 * v, seed + 1) +
           0.2f * SmoothNoise(4 * u, 4 * v, seed + 2);
}
