// The joints of a model, its poses and its moves.
//
// Model space: metres, z up, the face toward -y, the left side toward +x. At rest no joint is turned.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "scene/frame.h"

struct Joint {
    std::string name;
    int parent;  // an earlier joint; -1 for the first, "_REPERE", which stands on the ground and takes the entity along
    CVector3 pivot;
    bool slides = false;  // moves shift it too; any other joint keeps the pivot that each model gives it
};
using Rig = std::vector<Joint>;

constexpr int kRoot = 0;
Joint RootJoint();

// Joints that come in pairs lie side by side: add a side to the first.
using Side = int;
constexpr Side kLeft = 0;
constexpr Side kRight = 1;
constexpr Side kBothSides[] = {kLeft, kRight};
constexpr Side Other(Side side) {
    return side == kLeft ? kRight : kLeft;
}
// For the left side as it is, for the right one mirrored.
constexpr CVector3 OnSide(Side side, const CVector3& point) {
    return {side == kLeft ? point.x : -point.x, point.y, point.z};
}

// Appends a pair for each of these joints of the left side. The names get "G" and "D".
void AddPairs(Rig& rig, const std::vector<Joint>& leftJoints);

// For each joint, how it differs from its rest, in the space of its parent.
using Pose = std::vector<Placement>;

// Degrees: x nods forward, y leans to the left, z turns to the left.
CQuaternion Turned(const CVector3& degrees);

// Where a joint is in model space.
Placement PlaceOf(const Rig& rig, const Pose& pose, int joint);
// Turns a joint as seen in model space, whatever its parents do.
void TurnInModel(const Rig& rig, Pose& pose, int joint, const CQuaternion& turn);
// Bends the limb that ends in `end`, so that this joint comes as near to `target` as it can. The knee points to `bend`.
void Reach(const Rig& rig, Pose& pose, int end, const CVector3& target, const CVector3& bend);

// One animation file. The engine plays 30 frames a second and blends nothing: a move ends in the very pose in which the
// next one begins.
struct Move {
    std::string name;
    int frames;
    std::function<Pose(float frame)> pose;  // from 0 to `frames`
};
using Moves = std::vector<Move>;
