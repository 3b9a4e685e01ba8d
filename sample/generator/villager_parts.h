// What the villager's mesh, texture and moves share.
#pragma once

#include <array>
#include <string_view>

#include "base/quaternion.h"
#include "base/vector.h"

class CSceneDatabase;

// The bones and where they turn, in the model's space: metres, z up, the face toward -y.
struct VillagerBone {
    const char* name;
    const char* parent;
    CVector3 pivot;
};

constexpr std::array kVillagerBones = std::to_array<VillagerBone>({
    {"_REPERE", "", {0, 0, 0}},
    {"BASSIN", "_REPERE", {0, 0, 0.93f}},
    {"torse", "BASSIN", {0, 0, 1.02f}},
    {"tete", "torse", {0, 0, 1.50f}},
    {"brasD", "torse", {-0.20f, 0, 1.40f}},
    {"brasG", "torse", {0.20f, 0, 1.40f}},
    {"avantD", "brasD", {-0.25f, 0, 1.12f}},
    {"avantG", "brasG", {0.25f, 0, 1.12f}},
    {"mainD", "avantD", {-0.27f, -0.02f, 0.88f}},
    {"mainG", "avantG", {0.27f, -0.02f, 0.88f}},
    {"cuisseD", "BASSIN", {-0.09f, 0, 0.90f}},
    {"cuisseG", "BASSIN", {0.09f, 0, 0.90f}},
    {"jambeD", "cuisseD", {-0.09f, 0, 0.50f}},
    {"jambeG", "cuisseG", {0.09f, 0, 0.50f}},
    {"piedD", "jambeD", {-0.09f, 0, 0.10f}},
    {"piedG", "jambeG", {0.09f, 0, 0.10f}},
});

constexpr size_t VillagerBoneIndex(std::string_view name) {
    size_t i = 0;
    while (name != kVillagerBones[i].name) {
        ++i;
    }
    return i;
}

// Where the parts' cloth lies in the texture, from its top to its bottom.
struct Band {
    float top, bottom;
};
constexpr Band kTunic{0.005f, 0.295f};
constexpr Band kTrousers{0.305f, 0.395f};
constexpr Band kLeather{0.405f, 0.495f};
constexpr Band kSkin{0.505f, 0.545f};
constexpr Band kFace{0.555f, 0.845f};
constexpr Band kHair{0.855f, 0.995f};

// The bones as scene objects, at rest.
void AddVillagerBones(CSceneDatabase& scene);
