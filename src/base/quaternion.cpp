#include "base/quaternion.h"

#include "base/matrix3.h"

namespace {

// Lengths and arcs below this are none.
constexpr float kTiny = 0x1p-23f;

}  // namespace

CQuaternion CQuaternion::FromAxisAngle(const CVector3& axis, float angle) {
    const float length = std::sqrt(axis.LengthSquared());
    if (length < kTiny) {
        return {};
    }
    const float half = angle * 0.5f;
    const float k = std::sin(half) / length;
    return {k * axis.x, k * axis.y, k * axis.z, std::cos(half)};
}

CQuaternion CQuaternion::FromMatrix(const CMatrix3& matrix) {
    const auto& m = matrix.m;
    const float trace = m[0][0] + m[1][1] + m[2][2];
    if (trace > 0.0f) {
        const float root = std::sqrt(trace + 1.0f);
        const float s = 0.5f / root;
        return {(m[2][1] - m[1][2]) * s, (m[0][2] - m[2][0]) * s, (m[1][0] - m[0][1]) * s, 0.5f * root};
    }
    // The scalar part is small here: start from the largest diagonal element instead.
    int i = m[1][1] > m[0][0] ? 1 : 0;
    if (m[2][2] > m[i][i]) {
        i = 2;
    }
    const int j = (i + 1) % 3;
    const int k = (j + 1) % 3;
    const float root = std::sqrt(m[i][i] - (m[j][j] + m[k][k]) + 1.0f);
    const float s = 0.5f / root;
    float q[3];
    q[i] = 0.5f * root;
    q[j] = (m[j][i] + m[i][j]) * s;
    q[k] = (m[k][i] + m[i][k]) * s;
    return {q[0], q[1], q[2], (m[k][j] - m[j][k]) * s};
}

CQuaternion CQuaternion::LookAt(const CVector3& direction, const CVector3& up) {
    return FromMatrix(CMatrix3::LookAt(direction, up));
}

CQuaternion CQuaternion::Slerp(const CQuaternion& q0, const CQuaternion& q1, float t) {
    const float dot = q0.x * q1.x + q0.y * q1.y + q0.z * q1.z + q0.w * q1.w;
    const float cosine = std::fabs(dot);
    float a = 1.0f - t;
    float b = t;
    if (1.0f - cosine > kTiny) {
        const float omega = std::acos(cosine);
        const float r = 1.0f / std::sin(omega);
        a = std::sin(a * omega) * r;
        b = std::sin(b * omega) * r;
    }
    if (dot < 0.0f) {
        b = -b;
    }
    return {a * q0.x + b * q1.x, a * q0.y + b * q1.y, a * q0.z + b * q1.z, a * q0.w + b * q1.w};
}

CQuaternion CQuaternion::Normalized() const {
    const float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length > 0.0f ? Scale(1.0f / length) : CQuaternion();
}
