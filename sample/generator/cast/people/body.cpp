#include "sample/generator/cast/people/body.h"

#include <algorithm>
#include <cmath>

#include "sample/generator/paint/shapes.h"

namespace {

// The foot rolls over its toe or its heel, which stays where it is.
CVector3 AnkleOf(const Posture::Foot& foot, const CVector3& rest) {
    const CVector3 edge(rest.x, foot.pitch > 0 ? -kToe : kHeel, 0);
    return edge + Turned({foot.pitch, 0, 0}).Rotate(rest - edge) + CVector3(0, -foot.ahead, foot.lift);
}

// The front and the back of a skirt give way to the leg that pushes them most.
void SwingSkirt(const Rig& rig, Pose& pose) {
    const Placement hips = PlaceOf(rig, pose, kHips);
    const auto swing = [&](int joint) {
        const CVector3 limb = hips.ToInner(PlaceOf(rig, pose, joint).position);
        return std::atan2(limb.y, -limb.z) * 180 / kPi;
    };
    const float front = std::min(swing(kKnee), swing(kKnee + 1));
    const float back = std::max(swing(kKnee) + swing(kAnkle), swing(kKnee + 1) + swing(kAnkle + 1)) / 2;
    pose[kSkirtFront].orientation = Turned({std::min(front + 8, 0.0f), 0, 0});
    pose[kSkirtSides].orientation = Turned({(front + back) * 0.45f, 0, 0});
    pose[kSkirtBack].orientation = Turned({back * 0.8f, 0, 0});
}

}  // namespace

Rig BodyRig(float broader) {
    Rig rig = {RootJoint(),
               {"BASSIN", kRoot, {0, 0, 0.86f}},
               {"hips", kAnchor, {0, 0, 0.86f}, true},
               {"torse", kHips, {0, 0, 0.98f}},
               {"head", kChest, {0, 0, 1.37f}},
               {"skirtFront", kHips, {0, 0, 0.86f}},
               {"skirtSides", kHips, {0, 0, 0.86f}},
               {"skirtBack", kHips, {0, 0, 0.86f}}};
    AddPairs(rig, {{"shoulder", kChest, {0.160f + broader, 0, 1.28f}},
                   {"elbow", kShoulder, {0.200f + broader, 0, 1.05f}},
                   {"wrist", kElbow, {0.237f + broader, 0, 0.835f}},
                   {"main", kWrist, {0.245f + broader, 0, 0.775f}, true},
                   {"thigh", kHips, {0.082f, 0, 0.84f}},
                   {"knee", kThigh, {0.082f, 0, 0.46f}},
                   {"ankle", kKnee, {0.082f, 0, 0.075f}}});
    return rig;
}

Posture& Posture::BothWrists(const CVector3& wrist) {
    arms[kLeft].wrist = arms[kRight].wrist = wrist;
    return *this;
}

Posture Blend(const Posture& from, const Posture& to, float way) {
    Posture between;
    between.ahead = Lerp(from.ahead, to.ahead, way);
    for (const auto part : {&Posture::hips, &Posture::hipTurn, &Posture::chest, &Posture::head}) {
        between.*part = Lerp(from.*part, to.*part, way);
    }
    for (const Side side : kBothSides) {
        for (const auto part : {&Posture::Arm::wrist, &Posture::Arm::grip, &Posture::Arm::flight}) {
            between.arms[side].*part = Lerp(from.arms[side].*part, to.arms[side].*part, way);
        }
        for (const auto part : {&Posture::Foot::ahead, &Posture::Foot::lift, &Posture::Foot::pitch}) {
            between.feet[side].*part = Lerp(from.feet[side].*part, to.feet[side].*part, way);
        }
    }
    return between;
}

Pose PoseOf(const Posture& posture) {
    static const Rig rig = BodyRig();
    Pose pose(rig.size());
    pose[kHips] = {Turned(posture.hipTurn), posture.hips};
    pose[kChest].orientation = Turned(posture.chest);
    pose[kHead].orientation = Turned(posture.head);
    for (const Side side : kBothSides) {
        const Posture::Foot& foot = posture.feet[side];
        Reach(rig, pose, kAnkle + side, AnkleOf(foot, rig[kAnkle + side].pivot), OnSide(side, {0.12f, -1, 0.3f}));
        TurnInModel(rig, pose, kAnkle + side, Turned({foot.pitch, 0, 0}));

        const Posture::Arm& arm = posture.arms[side];
        const CVector3 wrist = PlaceOf(rig, pose, kShoulder + side).position + OnSide(side, arm.wrist);
        // The elbow of a hanging arm points back, that of a raised one out and down.
        const float raised = Smooth(-0.3f, 0.15f, arm.wrist.z);
        Reach(rig, pose, kWrist + side, wrist, OnSide(side, Lerp({0.55f, 0.8f, -0.3f}, {0.8f, -0.1f, -0.7f}, raised)));
        TurnInModel(rig, pose, kGrip + side, Turned(arm.grip));
        pose[kGrip + side].position = PlaceOf(rig, pose, kWrist + side).orientation.RotateInverse(arm.flight);
    }
    SwingSkirt(rig, pose);
    pose[kRoot].position = {0, -posture.ahead, 0};
    return pose;
}

Move BodyMove(std::string name, int frames, std::function<Posture(float)> posture) {
    return {std::move(name), frames, [posture = std::move(posture)](float frame) { return PoseOf(posture(frame)); }};
}

Move BodyMove(std::string name, std::vector<PostureKey> keys) {
    const int frames = keys.back().frame;
    return BodyMove(std::move(name), frames, [keys = std::move(keys)](float frame) {
        const auto next = std::find_if(keys.begin() + 1, keys.end() - 1, [frame](const PostureKey& key) {
            return frame < static_cast<float>(key.frame);
        });
        const PostureKey& last = next[-1];
        return Blend(last.posture, next->posture,
                     Smooth(static_cast<float>(last.frame), static_cast<float>(next->frame), frame));
    });
}
