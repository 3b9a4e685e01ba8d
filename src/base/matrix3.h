// 3x3 rotation matrices: the columns are the images of the x, y and z axes.
#pragma once

#include "base/quaternion.h"
#include "base/vector.h"

struct CMatrix3 {
    float m[3][3] = {{1.0f, 0.0f, 0.0f}, {0.0f, 1.0f, 0.0f}, {0.0f, 0.0f, 1.0f}};

    constexpr CMatrix3() = default;
    constexpr CMatrix3(float m00, float m01, float m02, float m10, float m11, float m12, float m20, float m21,
                       float m22)
        : m{{m00, m01, m02}, {m10, m11, m12}, {m20, m21, m22}} {}

    // A zero axis gives non-numbers.
    [[nodiscard]] static CMatrix3 FromAxisAngle(const CVector3& axis, float angle);
    [[nodiscard]] static CMatrix3 FromQuaternion(const CQuaternion& q);

    // Turns the local z axis onto `direction` and the local x axis square to `up`. When the two are parallel,
    // `up` with its components rotated takes its place. The direction must not be zero.
    [[nodiscard]] static CMatrix3 LookAt(const CVector3& direction, const CVector3& up);

    constexpr bool operator==(const CMatrix3&) const = default;
};

constexpr CVector3 operator*(const CMatrix3& m, const CVector3& v) {
    return {m.m[0][0] * v.x + m.m[0][1] * v.y + m.m[0][2] * v.z,  //
            m.m[1][0] * v.x + m.m[1][1] * v.y + m.m[1][2] * v.z,  //
            m.m[2][0] * v.x + m.m[2][1] * v.y + m.m[2][2] * v.z};
}

// The upright basis that faces along `direction`: its y axis is exactly opposite to `up`, its z axis is the part of
// the direction square to it. The two must not be zero or parallel.
[[nodiscard]] CMatrix3 MakeLookAtMatrix(const CVector3& direction, const CVector3& up);
