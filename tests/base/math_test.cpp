// Vectors, quaternions, matrices and the root tables: the conventions that everything in 3D relies on.
#include <numbers>

#include "base/fast_sqrt.h"
#include "support/near.h"

namespace {

constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;

TEST(Vector, DividesByOneReciprocalAndNormalizes) {
    EXPECT_EQ(CVector3(2, 4, 6) / 4, CVector3(0.5f, 1, 1.5f));
    EXPECT_TRUE(IsNear(CVector3(3, 0, 4).Normalized(), {0.6f, 0, 0.8f}));
    EXPECT_EQ(Cross({1, 0, 0}, {0, 1, 0}), CVector3(0, 0, 1));
}

TEST(Quaternion, TurnsByTheRightHandRule) {
    const CQuaternion turn({0, 0, 2}, kQuarterTurn);
    EXPECT_TRUE(IsNear(turn, {0, 0, kHalfRoot, kHalfRoot}));
    EXPECT_TRUE(IsNear(turn.Rotate({1, 0, 0}), {0, 1, 0}));
    EXPECT_TRUE(IsNear(turn.RotateInverse({1, 0, 0}), {0, -1, 0}));
    EXPECT_EQ(CQuaternion({0, 0, 1e-8f}, 1), CQuaternion());
}

TEST(Quaternion, ProductTurnsByTheSecondFirst) {
    const CQuaternion aboutZ({0, 0, 1}, kQuarterTurn);
    const CQuaternion aboutX({1, 0, 0}, kQuarterTurn);
    EXPECT_TRUE(IsNear(aboutZ.Multiply(aboutX).Rotate({0, 1, 0}), {0, 0, 1}));
    EXPECT_TRUE(IsNear(aboutX.Multiply(aboutZ).Rotate({0, 1, 0}), {-1, 0, 0}));
}

TEST(Quaternion, ComesBackFromItsMatrix) {
    // The last three have a trace below 0, each with another largest diagonal element.
    const CQuaternion cases[] = {{0, 0, 0, 1},
                                 {0.5f, -0.5f, 0.5f, 0.5f},
                                 {0.96f, 0, 0.2f, 0.196f},
                                 {0.2f, 0.96f, 0, 0.196f},
                                 {0, 0.2f, 0.96f, 0.196f}};
    for (const CQuaternion& q : cases) {
        EXPECT_TRUE(IsNear(CQuaternion(CMatrix3::FromQuaternion(q)), q, 1e-3f));
    }
    EXPECT_EQ(CQuaternion(CMatrix3(-1, 0, 0, 0, -1, 0, 0, 0, 1)), CQuaternion(0, 0, 1, 0));
}

TEST(Quaternion, SlerpTakesTheShorterArc) {
    const CQuaternion identity;
    EXPECT_TRUE(IsNear(CQuaternion::Slerp(identity, {0, 0, 1, 0}, 0.5f), {0, 0, kHalfRoot, kHalfRoot}));
    const CQuaternion q(0.6f, 0, 0, 0.8f);
    EXPECT_TRUE(IsNear(CQuaternion::Slerp(q, q.Scale(-1), 0.5f), q));
    const CQuaternion quarter({0, 1, 0}, kQuarterTurn);
    EXPECT_TRUE(
        IsNear(CQuaternion::Slerp(identity, quarter.Scale(-1), 1.0f / 3), CQuaternion({0, 1, 0}, kQuarterTurn / 3)));
}

TEST(Matrix, TurnsLikeTheQuaternion) {
    const CVector3 axis(1, -2, 0.5f);
    EXPECT_TRUE(IsNear(CMatrix3::FromAxisAngle({0, 0, 1}, kQuarterTurn), {0, -1, 0, 1, 0, 0, 0, 0, 1}));
    EXPECT_TRUE(IsNear(CMatrix3::FromAxisAngle(axis, 0.7f), CMatrix3::FromQuaternion(CQuaternion(axis, 0.7f))));
    const CVector3 v(3, 1, -2);
    EXPECT_TRUE(IsNear(CMatrix3::FromAxisAngle(axis, 0.7f) * v, CQuaternion(axis, 0.7f).Rotate(v)));
}

TEST(Matrix, LooksAlongTheDirection) {
    EXPECT_TRUE(IsNear(CMatrix3::LookAt({0, 0, 1}, {0, 1, 0}), {-1, 0, 0, 0, -1, 0, 0, 0, 1}));
    // Straight up: the turned up vector takes over.
    EXPECT_TRUE(IsNear(CMatrix3::LookAt({0, 1, 0}, {0, 1, 0}), {0, -1, 0, 0, 0, 1, -1, 0, 0}));
    EXPECT_TRUE(IsNear(CQuaternion::LookAt({3, 0, 4}, {0, -1, 0}).Rotate({0, 0, 1}), {0.6f, 0, 0.8f}));
}

TEST(Matrix, UprightLookKeepsItsYAxisDown) {
    const CMatrix3 m = MakeLookAtMatrix({3, 2, 4}, {0, -1, 0});
    EXPECT_TRUE(IsNear(m * CVector3(0, 1, 0), {0, 1, 0}));
    EXPECT_TRUE(IsNear(m * CVector3(0, 0, 1), {0.6f, 0, 0.8f}));
    EXPECT_TRUE(IsNear(m * CVector3(1, 0, 0), Cross({0, 1, 0}, {0.6f, 0, 0.8f})));
}

TEST(FastRoots, HaveSixteenBits) {
    EXPECT_EQ(FastSqrt(4), 2);
    EXPECT_EQ(FastSqrt(9), 3);
    EXPECT_FLOAT_EQ(FastSqrt(2), 1.4141998f);
    EXPECT_FLOAT_EQ(FastInvSqrt(1), 0.9999924f);
    EXPECT_FLOAT_EQ(FastInvSqrt(4), 0.4999962f);
    EXPECT_EQ(FastSqrt(0), 0);
    EXPECT_EQ(FastNormalize({}), CVector3());
    for (float x = 1e-6f; x < 1e6f; x *= 1.37f) {
        EXPECT_NEAR(FastSqrt(x) / std::sqrt(x), 1, 5e-4) << x;
        EXPECT_NEAR(FastInvSqrt(x) * std::sqrt(x), 1, 5e-4) << x;
    }
}

}  // namespace
