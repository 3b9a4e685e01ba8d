// Distances to flat shapes, negative inside, and the small functions that every painting needs.
#pragma once

#include <algorithm>
#include <cmath>

#include "base/vector.h"

struct Point2 {
    float x = 0.0f;
    float y = 0.0f;
};

constexpr float kPi = 3.14159265f;

constexpr Point2 operator+(Point2 a, Point2 b) {
    return {a.x + b.x, a.y + b.y};
}
constexpr Point2 operator-(Point2 a, Point2 b) {
    return {a.x - b.x, a.y - b.y};
}
constexpr Point2 operator*(Point2 a, float s) {
    return {a.x * s, a.y * s};
}
constexpr float Dot(Point2 a, Point2 b) {
    return a.x * b.x + a.y * b.y;
}
inline float Length(Point2 a) {
    return std::sqrt(Dot(a, a));
}
inline Point2 Rotated(Point2 p, float angle) {
    const float c = std::cos(angle);
    const float s = std::sin(angle);
    return {p.x * c - p.y * s, p.x * s + p.y * c};
}

constexpr float Lerp(float a, float b, float way) {
    return a + (b - a) * way;
}
constexpr CVector3 Lerp(const CVector3& a, const CVector3& b, float way) {
    return a + (b - a) * way;
}
constexpr Point2 Lerp(Point2 a, Point2 b, float way) {
    return a + (b - a) * way;
}
// A colour under coloured light.
constexpr CVector3 Times(const CVector3& a, const CVector3& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
inline float Fraction(float x) {
    return x - std::floor(x);
}
constexpr float Clamp01(float x) {
    return std::clamp(x, 0.0f, 1.0f);
}
// 0 up to `from`, 1 from `to` on, smooth between; `from` may be the larger one.
constexpr float Smooth(float from, float to, float x) {
    const float way = Clamp01((x - from) / (to - from));
    return way * way * (3.0f - 2.0f * way);
}

// How much of a pixel a shape covers, from its distance in pixels.
constexpr float Coverage(float distance) {
    return Clamp01(0.5f - distance);
}

inline float CircleDistance(Point2 p, Point2 centre, float radius) {
    return Length(p - centre) - radius;
}
// A box about `centre` with rounded corners.
inline float BoxDistance(Point2 p, Point2 centre, Point2 half, float round = 0.0f) {
    const float x = std::abs(p.x - centre.x) - half.x + round;
    const float y = std::abs(p.y - centre.y) - half.y + round;
    return Length({std::max(x, 0.0f), std::max(y, 0.0f)}) + std::min(std::max(x, y), 0.0f) - round;
}
// A line from a to b; its thickness is up to the caller.
inline float LineDistance(Point2 p, Point2 a, Point2 b) {
    const Point2 along = b - a;
    const float way = Clamp01(Dot(p - a, along) / std::max(Dot(along, along), 1e-9f));
    return Length(p - a - along * way);
}
// The union of two shapes whose seam is filled with a curve of that radius.
inline float SmoothUnion(float a, float b, float radius) {
    const float h = std::max(radius - std::abs(a - b), 0.0f) / radius;
    return std::min(a, b) - h * h * radius * 0.25f;
}
