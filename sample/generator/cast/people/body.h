// The one skeleton of all people, and their postures. It is 1.62 m tall; the entity database scales each person.
#pragma once

#include "sample/generator/cast/workshop/rig.h"

// Those of the limbs come in pairs: add a Side.
enum BodyJoint {
    kAnchor = 1,  // "BASSIN": the engine takes it for where somebody is and looks, so it never moves
    kHips,
    kChest,
    kHead,
    kSkirtFront,
    kSkirtSides,
    kSkirtBack,
    kShoulder,
    kElbow = kShoulder + 2,
    kWrist = kElbow + 2,
    kGrip = kWrist + 2,  // "mainG" and "mainD" carry what is held, and no skin
    kThigh = kGrip + 2,
    kKnee = kThigh + 2,
    kAnkle = kKnee + 2,
};

// `broader` moves the arms outward, for a stout body.
Rig BodyRig(float broader = 0.0f);

// How far the sole reaches before and behind the ankle.
constexpr float kToe = 0.14f;
constexpr float kHeel = 0.05f;

// Lengths in model space, turns in degrees as for Turned.
struct Posture {
    struct Arm {
        CVector3 wrist{0.085f, -0.06f, -0.43f};  // from the shoulder; x points outward on both sides
        CVector3 grip;                           // the turn of what is held; unturned it stays upright
        CVector3 flight;                         // takes what is held away from the hand
    };
    struct Foot {
        float ahead = 0;  // of the root
        float lift = 0;
        float pitch = 0;  // rolls onto the toes; below 0 onto the heel
    };

    float ahead = 0;  // the way that the root has gone since the move began
    CVector3 hips{0, 0, -0.006f};
    CVector3 hipTurn, chest, head;
    Arm arms[2];
    Foot feet[2];

    Posture& BothWrists(const CVector3& wrist);
};

Posture Blend(const Posture& from, const Posture& to, float way);
Pose PoseOf(const Posture& posture);

Move BodyMove(std::string name, int frames, std::function<Posture(float frame)> posture);

// Eases from each key to the next. The first is at frame 0.
struct PostureKey {
    int frame;
    Posture posture;
};
Move BodyMove(std::string name, std::vector<PostureKey> keys);
