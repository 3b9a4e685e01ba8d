#include "entities/node_tree.h"

#include <algorithm>
#include <map>

#include "scene/scene_tree.h"

bool IsSkeletonNode(const SceneNode& node) {
    return (node.Flags & kObjectBone) != 0 || node.Name == "skeleton";
}

NodeKind KindOf(const SceneNode& node) {
    return IsSkeletonNode(node) ? NodeKind::kBone : NodeKind::kPlain;
}

namespace {

using Twins = std::map<const CFrame*, CFrame*>;

// Puts `frame` where `source` is, under the twin of the nearest ancestor that has one, and makes the two twins.
void MakeTwin(CFrame& frame, const CFrame& source, Twins& twins) {
    const CFrame* ancestor = source.Parent();
    while (!twins.contains(ancestor)) {
        ancestor = ancestor->Parent();
    }
    CFrame* parent = twins[ancestor];
    frame.SetParent(parent, false);
    frame.SetPosition(parent, source.GetPosition(ancestor));
    frame.SetOrientation(parent, source.GetOrientation(ancestor));
    frame.SetScale(parent, NonZeroScale(source.GetScale(ancestor)));
    twins[&source] = &frame;
}

}  // namespace

void CNodeTree::Build(const CSceneTree& scene, NodeKind kind) {
    std::vector<const SceneNode*> sources;
    for (const std::unique_ptr<SceneNode>& node : scene.Nodes()) {
        if (KindOf(*node) == kind) {
            sources.push_back(node.get());
        }
    }
    nodes = std::vector<ModelNode>(sources.size());
    Twins twins{{g_RootFrame, &root}};
    for (size_t i = 0; i < sources.size(); ++i) {
        nodes[i].name = sources[i]->Name;
        MakeTwin(nodes[i].frame, sources[i]->Frame, twins);
    }
}

void CNodeTree::CopyFrom(const CNodeTree& source) {
    nodes = std::vector<ModelNode>(source.nodes.size());
    Twins twins{{&source.root, &root}};
    for (size_t i = 0; i < nodes.size(); ++i) {
        nodes[i].name = source.nodes[i].name;
        nodes[i].mesh = source.nodes[i].mesh;
        MakeTwin(nodes[i].frame, source.nodes[i].frame, twins);
    }
}

ModelNode* CNodeTree::Find(std::string_view name) {
    const auto found = std::ranges::find(nodes, name, &ModelNode::name);
    return found == nodes.end() ? nullptr : &*found;
}

Skeleton CNodeTree::AsSkeleton() {
    Skeleton skeleton;
    for (ModelNode& node : nodes) {
        skeleton.push_back({node.name, &node.frame});
    }
    return skeleton;
}
