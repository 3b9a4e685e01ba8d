// Points, directions and scales; colours and other four-component values.
#pragma once

#include <cmath>

struct CVector3 {
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;

    constexpr CVector3() = default;
    constexpr CVector3(float x, float y, float z) : x(x), y(y), z(z) {}

    constexpr void Clear() { x = y = z = 0.0f; }
    constexpr CVector3& Scale(float s) {
        x *= s;
        y *= s;
        z *= s;
        return *this;
    }
    constexpr float LengthSquared() const { return x * x + y * y + z * z; }

    // The zero vector has no direction: it gives non-numbers.
    CVector3 Normalized() const;

    constexpr bool operator==(const CVector3&) const = default;
};

constexpr CVector3 operator+(const CVector3& a, const CVector3& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
constexpr CVector3 operator-(const CVector3& a, const CVector3& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
constexpr CVector3 operator-(const CVector3& v) {
    return {-v.x, -v.y, -v.z};
}
constexpr CVector3 operator*(const CVector3& v, float s) {
    return {v.x * s, v.y * s, v.z * s};
}
constexpr CVector3 operator*(float s, const CVector3& v) {
    return v * s;
}
constexpr CVector3 operator/(const CVector3& v, float s) {
    return v * (1.0f / s);
}

constexpr float Dot(const CVector3& a, const CVector3& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr CVector3 Cross(const CVector3& a, const CVector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

inline CVector3 CVector3::Normalized() const {
    return *this * (1.0f / std::sqrt(LengthSquared()));
}

// For colours x, y, z and w are red, green, blue and alpha.
struct CVector4 {
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;
    float w = 0.0f;

    constexpr CVector4() = default;
    constexpr CVector4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}

    constexpr CVector4 Add(const CVector4& other) const { return {x + other.x, y + other.y, z + other.z, w + other.w}; }
    constexpr CVector4 Sub(const CVector4& other) const { return {x - other.x, y - other.y, z - other.z, w - other.w}; }
    constexpr CVector4 Scale(float s) const { return {x * s, y * s, z * s, w * s}; }

    constexpr bool operator==(const CVector4&) const = default;
};
