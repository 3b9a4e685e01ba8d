#include "sample/generator/cast/workshop/rig.h"

#include <algorithm>
#include <cmath>

#include "sample/generator/paint/shapes.h"

namespace {

// The turn that lays a limb's bone along `to`, its hinge across `bend`.
CQuaternion Aimed(const CVector3& from, const CVector3& to, const CVector3& hinge, const CVector3& bend) {
    return CQuaternion::LookAt(to, hinge).Multiply(CQuaternion::LookAt(from, Cross(from, bend)).Conjugate());
}

}  // namespace

Joint RootJoint() {
    return {"_REPERE", -1, {}, true};
}

void AddPairs(Rig& rig, const std::vector<Joint>& leftJoints) {
    const int firstPair = static_cast<int>(rig.size());
    for (const Joint& left : leftJoints) {
        for (const Side side : kBothSides) {
            rig.push_back({left.name + (side == kLeft ? 'G' : 'D'), left.parent + (left.parent >= firstPair ? side : 0),
                           OnSide(side, left.pivot), left.slides});
        }
    }
}

CQuaternion Turned(const CVector3& degrees) {
    const CVector3 angles = degrees * (kPi / 180);
    return CQuaternion({0, 0, 1}, angles.z)
        .Multiply(CQuaternion({0, 1, 0}, angles.y))
        .Multiply(CQuaternion({1, 0, 0}, angles.x));
}

Placement PlaceOf(const Rig& rig, const Pose& pose, int joint) {
    const int parent = rig[joint].parent;
    if (parent < 0) {
        return pose[joint];
    }
    const Placement above = PlaceOf(rig, pose, parent);
    return {above.orientation.Multiply(pose[joint].orientation),
            above.ToOuter(rig[joint].pivot - rig[parent].pivot + pose[joint].position)};
}

void TurnInModel(const Rig& rig, Pose& pose, int joint, const CQuaternion& turn) {
    pose[joint].orientation = PlaceOf(rig, pose, rig[joint].parent).orientation.Conjugate().Multiply(turn);
}

void Reach(const Rig& rig, Pose& pose, int end, const CVector3& target, const CVector3& bend) {
    const int middle = rig[end].parent;
    const int top = rig[middle].parent;
    const CVector3 upper = rig[middle].pivot - rig[top].pivot;
    const CVector3 lower = rig[end].pivot - rig[middle].pivot;
    const float a = std::sqrt(upper.LengthSquared());
    const float b = std::sqrt(lower.LengthSquared());

    const CVector3 way = target - PlaceOf(rig, pose, top).position;
    const CVector3 along = way.Normalized();
    const float span = std::clamp(Dot(way, along), std::abs(a - b) + 0.01f, a + b);
    const CVector3 hinge = Cross(along, bend).Normalized();
    const float toKnee = (a * a - b * b + span * span) / (2 * span);
    const CVector3 knee = along * toKnee + Cross(hinge, along) * std::sqrt(std::max(a * a - toKnee * toKnee, 0.0f));
    TurnInModel(rig, pose, top, Aimed(upper, knee, hinge, bend));
    TurnInModel(rig, pose, middle, Aimed(lower, along * span - knee, hinge, bend));
}
