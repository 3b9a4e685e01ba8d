#include "base/matrix3.h"

namespace {

constexpr CMatrix3 FromColumns(const CVector3& a, const CVector3& b, const CVector3& c) {
    return {a.x, b.x, c.x, a.y, b.y, c.y, a.z, b.z, c.z};
}

}  // namespace

CMatrix3 CMatrix3::FromAxisAngle(const CVector3& axis, float angle) {
    const auto [x, y, z] = axis.Normalized();
    const float c = std::cos(angle);
    const float s = std::sin(angle);
    const float t = 1.0f - c;
    return {c + x * x * t,     x * y * t - s * z, x * z * t + s * y,  //
            x * y * t + s * z, c + y * y * t,     y * z * t - s * x,  //
            x * z * t - s * y, y * z * t + s * x, c + z * z * t};
}

CMatrix3 CMatrix3::FromQuaternion(const CQuaternion& q) {
    const auto [x, y, z, w] = q;
    return {1 - 2 * (y * y + z * z), 2 * (x * y - w * z),     2 * (x * z + w * y),  //
            2 * (x * y + w * z),     1 - 2 * (x * x + z * z), 2 * (y * z - w * x),  //
            2 * (x * z - w * y),     2 * (y * z + w * x),     1 - 2 * (x * x + y * y)};
}

CMatrix3 CMatrix3::LookAt(const CVector3& direction, const CVector3& up) {
    const CVector3 ahead = direction.Normalized();
    CVector3 right = Cross(ahead, up);
    if (right.LengthSquared() < 1e-5f) {
        right = Cross(ahead, {up.y, up.z, up.x});
    }
    right = right.Normalized();
    return FromColumns(right, Cross(ahead, right), ahead);
}

CMatrix3 MakeLookAtMatrix(const CVector3& direction, const CVector3& up) {
    const CVector3 down = -up.Normalized();
    const CVector3 side = Cross(down, direction.Normalized()).Normalized();
    return FromColumns(side, down, Cross(side, down).Normalized());
}
