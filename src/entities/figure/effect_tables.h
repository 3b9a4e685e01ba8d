// Where an effect writes how an entity's parts look, and the renderer reads it.
#pragma once

#include <vector>

#include "entities/modele.h"
#include "scene/mesh_instance.h"

// Entry k of both tables belongs to part k: the k-th node with a mesh.
struct EffectTables {
    explicit EffectTables(const CModeleBase& model)
        : materials(model.PartMaterials()), textureOffsets(materials.size()) {}

    bool driven = false;  // else the model's own materials are drawn
    std::vector<PartMaterial> materials;
    std::vector<TexCoord> textureOffsets;
    TexCoord textureScale{1.0f, 1.0f};
};
