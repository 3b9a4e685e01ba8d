// The objects of a scene file as frames, each under its parent.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "scene/frame.h"
#include "scene/scene_database.h"
#include "scene/skeleton.h"

struct SceneNode {
    SceneNode(const std::string& name, const CSceneObjectDef& object, CFrame* parent)
        : Name(name),
          MeshName(object.meshName),
          Flags(object.flags),
          Frame(parent, object.position, object.orientation, object.scale) {}

    std::string Name;
    std::string MeshName;
    uint32_t Flags;  // SceneObjectFlag
    CFrame Frame;
};

class CSceneTree {
public:
    // The objects without a parent come under `top`. Objects that hang in a loop, under a parent that is not there or
    // absurdly deep are left out.
    CSceneTree(const CSceneDatabase& scene, CFrame* top);

    // Parents first, children in the order of their names.
    const std::vector<std::unique_ptr<SceneNode>>& Nodes() const { return nodes; }
    SceneNode* Find(std::string_view name) const;  // null when there is none
    // The bones in the same order.
    Skeleton Bones() const;

private:
    std::vector<std::unique_ptr<SceneNode>> nodes;
};
