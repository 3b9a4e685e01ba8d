// A villager of the sample adventure: a skinned model with its texture, and the moves of its bones.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The model's scene file: the bones under "_REPERE", which stands at the feet, and the node "corps" with the mesh.
// Unturned in the world the villager looks along -z.
std::string WriteVillagerModel();

// The texture "villager", row by row, 0x00RRGGBB.
constexpr int kVillagerTextureSize = 256;
std::vector<uint32_t> PaintVillagerTexture();

enum class VillagerMove {
    Stand,  // breathes and looks around
    Walk,   // two steps, in which "_REPERE" goes 1.2 m ahead
};
std::string WriteVillagerMove(VillagerMove move);
