// The frames of a model, or an entity's own copy of them: its bones, or all its other nodes.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "scene/frame.h"
#include "scene/skeleton.h"

class CMeshInstance;
class CSceneTree;
struct SceneNode;

// Animations are bound to one of the two kinds, by position in the scene's order.
enum class NodeKind { kBone, kPlain };

bool IsSkeletonNode(const SceneNode& node);
NodeKind KindOf(const SceneNode& node);

struct ModelNode {
    std::string name;
    CFrame frame;
    const CMeshInstance* mesh = nullptr;  // the model's
};

class CNodeTree {
public:
    CNodeTree() = default;
    CNodeTree(const CNodeTree&) = delete;
    CNodeTree& operator=(const CNodeTree&) = delete;

    // The scene's nodes of one kind, without meshes. Each hangs under its nearest ancestor of that kind, else under the
    // root, and stays where it is in the scene.
    void Build(const CSceneTree& scene, NodeKind kind);
    // The same nodes with frames of their own. Meshes are shared.
    void CopyFrom(const CNodeTree& source);

    CFrame& Root() { return root; }
    const CFrame& Root() const { return root; }
    // Parents first.
    std::span<ModelNode> Nodes() { return nodes; }
    std::span<const ModelNode> Nodes() const { return nodes; }
    bool IsEmpty() const { return nodes.empty(); }

    ModelNode* Find(std::string_view name);  // null when there is none
    Skeleton AsSkeleton();

private:
    CFrame root;
    std::vector<ModelNode> nodes;  // gets its size once: frames are linked by address
};
