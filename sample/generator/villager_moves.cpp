// How the villager moves: see villager.h.
#include <cmath>
#include <numbers>

#include "sample/generator/upright.h"
#include "sample/generator/villager.h"
#include "sample/generator/villager_parts.h"
#include "sample/writers/db_writer.h"

namespace {

constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// Degrees about the axes of the model: x nods forward, y leans to the side, z turns to the left.
struct Pose {
    float x = 0, y = 0, z = 0;
};

CQuaternion Turned(const Pose& pose) {
    constexpr float kDegree = kTurn / 360;
    return CQuaternion({0, 0, 1}, pose.z * kDegree)
        .Multiply(CQuaternion({0, 1, 0}, pose.y * kDegree))
        .Multiply(CQuaternion({1, 0, 0}, pose.x * kDegree));
}

struct Move {
    int frames;  // the last one shows the first pose again
    float stride;
    float (*height)(float phase);  // of the hips, above their rest
    Pose (*pose)(std::string_view bone, float phase);
};

// Right and left take turns: the phase of the one that the bone's last letter names.
float SidePhase(std::string_view bone, float phase) {
    return bone.back() == 'D' ? phase : phase + kTurn / 2;
}

Pose WalkPose(std::string_view bone, float phase) {
    const float side = SidePhase(bone, phase);
    const float swing = std::sin(side);
    if (bone.starts_with("cuisse")) {
        return {-4 - 27 * swing, 0, 0};
    }
    if (bone.starts_with("jambe")) {
        // Bent most while the leg comes forward.
        return {8 + 46 * std::pow(std::max(0.0f, std::cos(side + 0.25f)), 1.5f), 0, 0};
    }
    if (bone.starts_with("pied")) {
        return {-4 + 16 * std::sin(side + 2.6f), 0, 0};
    }
    if (bone.starts_with("bras")) {
        return {22 * swing, bone.back() == 'D' ? 4.0f : -4.0f, 0};
    }
    if (bone.starts_with("avant")) {
        return {-22 + 12 * swing, 0, 0};
    }
    if (bone == "BASSIN") {
        return {2, 2 * std::cos(phase), 6 * std::sin(phase)};
    }
    if (bone == "torse") {
        return {3, -2 * std::cos(phase), -11 * std::sin(phase)};
    }
    return bone == "tete" ? Pose{-4, 0, 5 * std::sin(phase)} : Pose{};
}

float WalkHeight(float phase) {
    return -0.02f - 0.018f * std::cos(2 * phase);
}

Pose StandPose(std::string_view bone, float phase) {
    const float breath = std::sin(2 * phase);
    if (bone == "torse") {
        return {1 + 1.2f * breath, 0, 2 * std::sin(phase)};
    }
    if (bone == "tete") {
        return {-1.5f * breath, 0, 16 * std::sin(phase)};
    }
    if (bone.starts_with("bras")) {
        return {1.5f * breath, bone.back() == 'D' ? 5.0f : -5.0f, 0};
    }
    return bone.starts_with("avant") ? Pose{-14 + 2 * breath, 0, 0} : Pose{};
}

float StandHeight(float) {
    return 0;
}

constexpr Move kStand{91, 0, StandHeight, StandPose};
constexpr Move kWalk{31, 1.2f, WalkHeight, WalkPose};

CVector3 RestPosition(const VillagerBone& bone) {
    return bone.parent[0] == '\0' ? bone.pivot : bone.pivot - kVillagerBones[VillagerBoneIndex(bone.parent)].pivot;
}

}  // namespace

void AddVillagerBones(CSceneDatabase& scene) {
    for (const VillagerBone& bone : kVillagerBones) {
        CSceneObjectDef& object = scene.objects[bone.name];
        object.name = bone.name;
        object.parentName = bone.parent;
        object.position = RestPosition(bone);
        object.orientation = object.parentName.empty() ? kUpright : CQuaternion();
        object.flags = kObjectBone;
    }
}

std::string WriteVillagerMove(VillagerMove which) {
    const Move& move = which == VillagerMove::Walk ? kWalk : kStand;
    CSceneDatabase scene;
    AddVillagerBones(scene);
    for (const VillagerBone& bone : kVillagerBones) {
        CNodeAnimDef& track = scene.animations[bone.name];
        track.name = bone.name;
        track.frameCount = static_cast<uint32_t>(move.frames);
        if (bone.parent[0] == '\0') {
            // In the world's axes: an unturned villager goes along -z.
            track.positions = {{1, {}}, {move.frames, {0, 0, -move.stride}}};
            continue;
        }
        for (int frame = 1; frame <= move.frames; frame += 2) {
            const float phase = static_cast<float>(frame - 1) / static_cast<float>(move.frames - 1) * kTurn;
            track.rotations.push_back({frame, Turned(move.pose(bone.name, phase))});
            if (std::string_view(bone.name) == "BASSIN") {
                track.positions.push_back({frame, RestPosition(bone) + CVector3(0, 0, move.height(phase))});
            }
        }
    }
    return WriteSceneFile(scene);
}
