// The meshes of a module's scene that are never drawn: those that stop a walker, and those that stop a lamp's light.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>

#include "decor/world_object.h"
#include "scene/bounds.h"
#include "scene/mesh_instance.h"
#include "scene/triangle_tree.h"

class CSceneDatabase;

struct CollisionMesh {
    CMeshInstance instance;
    CTriangleTree tree;
};

// One place at which a mesh stands.
struct MeshGroupNode {
    std::string name;
    CFrame frame;
    const CollisionMesh* mesh = nullptr;  // null: it only carries other nodes
    bool active = true;                   // clear: walkers pass through it
};

class CMeshGroup {
public:
    // Takes the meshes and objects whose names begin with the three letters of `prefix`.
    CMeshGroup(std::string_view prefix, const CSceneDatabase& scene);
    CMeshGroup(const CMeshGroup&) = delete;
    CMeshGroup& operator=(const CMeshGroup&) = delete;

    bool IsEmpty() const { return nodes.empty(); }

    // A node's collision number stands in its name: 12 in "COL_0001_012". The first node that has it, or null.
    MeshGroupNode* FindNode(int32_t number);
    bool HasNode(int32_t number) { return FindNode(number) != nullptr; }

    // No triangle lies between the origins of the two frames, not even one of a node that is not active.
    bool IsSegmentClear(const CFrame& from, const CFrame& to) const;

    // Of the main mesh, named like "COL_0001": its bounds in its own space, and where that space is. Zero without one.
    const BoundingBox& MainBounds() const { return mainBounds; }
    const Placement& MainPlacement() const { return mainPlacement; }

protected:
    std::deque<MeshGroupNode> nodes;  // parents first
    mutable CTriangleTreeQuery query;

private:
    void BuildMeshTable(std::string_view prefix, const CSceneDatabase& scene);
    void BuildNodes(std::string_view prefix, const CSceneDatabase& scene);

    std::map<std::string, CollisionMesh> meshes;
    BoundingBox mainBounds{{}, {}};
    Placement mainPlacement;
};

// What casts shade: a map lamp does not reach through it.
class CShadeGroup : public CMeshGroup {
public:
    explicit CShadeGroup(const CSceneDatabase& scene) : CMeshGroup("Lum", scene) {}
};

// The scripts' switch on one node. Its key is the collision number.
class CColliObj : public CWorldObject {
public:
    // Fatal when the group has no such node.
    CColliObj(int32_t id, int32_t number, CMeshGroup& group, int32_t module, bool on);

    void SetEnabled(bool on) override;

    const bool enabledByDecor;

private:
    MeshGroupNode* node;
};
