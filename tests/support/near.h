// Comparing vectors and rotations that went through rounding.
#pragma once

#include <gtest/gtest.h>

#include <cmath>

#include "base/matrix3.h"
#include "base/quaternion.h"
#include "base/vector.h"

constexpr float kHalfRoot = 0.70710678f;  // of 2

inline testing::AssertionResult IsNear(const CVector3& a, const CVector3& b, float tolerance = 1e-5f) {
    const CVector3 d = a - b;
    if (std::fabs(d.x) <= tolerance && std::fabs(d.y) <= tolerance && std::fabs(d.z) <= tolerance) {
        return testing::AssertionSuccess();
    }
    return testing::AssertionFailure() << "(" << a.x << ", " << a.y << ", " << a.z << ") is not near (" << b.x << ", "
                                       << b.y << ", " << b.z << ")";
}

// The numbers, not the rotation: q and -q differ.
inline testing::AssertionResult IsNear(const CQuaternion& a, const CQuaternion& b, float tolerance = 1e-5f) {
    if (IsNear(CVector3(a.x, a.y, a.z), CVector3(b.x, b.y, b.z), tolerance) && std::fabs(a.w - b.w) <= tolerance) {
        return testing::AssertionSuccess();
    }
    return testing::AssertionFailure() << "(" << a.x << ", " << a.y << ", " << a.z << ", " << a.w << ") is not near ("
                                       << b.x << ", " << b.y << ", " << b.z << ", " << b.w << ")";
}

inline testing::AssertionResult IsNear(const CMatrix3& a, const CMatrix3& b, float tolerance = 1e-5f) {
    for (int row = 0; row < 3; ++row) {
        const CVector3 left(a.m[row][0], a.m[row][1], a.m[row][2]);
        const CVector3 right(b.m[row][0], b.m[row][1], b.m[row][2]);
        if (const auto result = IsNear(left, right, tolerance); !result) {
            return testing::AssertionFailure() << "row " << row << ": " << result.message();
        }
    }
    return testing::AssertionSuccess();
}
