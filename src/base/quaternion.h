// Rotations as unit quaternions, the scalar part last. Angles are radians and follow the right-hand rule.
#pragma once

#include "base/vector.h"

struct CMatrix3;

// Nothing renormalises unasked: what goes in at unit length comes out so, up to rounding.
struct CQuaternion {
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;
    float w = 1.0f;

    constexpr CQuaternion() = default;
    constexpr CQuaternion(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
    CQuaternion(const CVector3& axis, float angle) : CQuaternion(FromAxisAngle(axis, angle)) {}
    explicit CQuaternion(const CMatrix3& m) : CQuaternion(FromMatrix(m)) {}

    constexpr void Set(float newX, float newY, float newZ, float newW) { *this = {newX, newY, newZ, newW}; }
    constexpr void SetIdentity() { *this = {}; }

    constexpr CQuaternion Scale(float s) const { return {x * s, y * s, z * s, w * s}; }
    constexpr CQuaternion Conjugate() const { return {-x, -y, -z, w}; }
    // At unit length; one without a length gives the identity.
    [[nodiscard]] CQuaternion Normalized() const;

    // The rotation by `other` first, then by this one.
    constexpr CQuaternion Multiply(const CQuaternion& other) const;

    constexpr CVector3 Rotate(const CVector3& v) const;
    constexpr CVector3 RotateInverse(const CVector3& v) const { return Conjugate().Rotate(v); }

    // The axis may have any length; one too short to point anywhere gives the identity.
    [[nodiscard]] static CQuaternion FromAxisAngle(const CVector3& axis, float angle);
    [[nodiscard]] static CQuaternion FromMatrix(const CMatrix3& m);

    // Turns the local z axis onto `direction`; see CMatrix3::LookAt.
    [[nodiscard]] static CQuaternion LookAt(const CVector3& direction, const CVector3& up);

    // From q0 at t = 0 to q1 at t = 1 along the shorter arc.
    [[nodiscard]] static CQuaternion Slerp(const CQuaternion& q0, const CQuaternion& q1, float t);

    constexpr bool operator==(const CQuaternion&) const = default;
};

constexpr CQuaternion CQuaternion::Multiply(const CQuaternion& o) const {
    return {w * o.x + x * o.w + y * o.z - z * o.y,  //
            w * o.y - x * o.z + y * o.w + z * o.x,  //
            w * o.z + x * o.y - y * o.x + z * o.w,  //
            w * o.w - x * o.x - y * o.y - z * o.z};
}

constexpr CVector3 CQuaternion::Rotate(const CVector3& v) const {
    const CVector3 axis(x, y, z);
    const CVector3 t = v * w + Cross(axis, v);
    return axis * Dot(axis, v) + t * w + Cross(axis, t);
}
