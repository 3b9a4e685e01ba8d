#include "scene/scene_tree.h"

#include <algorithm>
#include <map>

namespace {

constexpr int kMaxDepth = 256;

using ObjectEntry = CSceneDatabase::Table<CSceneObjectDef>::value_type;

class TreeBuilder {
public:
    TreeBuilder(const CSceneDatabase& scene, std::vector<std::unique_ptr<SceneNode>>& nodes) : nodes(nodes) {
        for (const ObjectEntry& object : scene.objects) {
            children.emplace(object.second.parentName, &object);
        }
    }

    void AddChildren(const std::string& parentName, CFrame* parent, int depth) {
        if (depth > kMaxDepth) {
            return;
        }
        // Taken out of the map, so that an object which is its own parent comes only once.
        auto [begin, end] = children.equal_range(parentName);
        std::vector<const ObjectEntry*> objects;
        std::transform(begin, end, std::back_inserter(objects), [](const auto& entry) { return entry.second; });
        children.erase(begin, end);
        for (const ObjectEntry* object : objects) {
            nodes.push_back(std::make_unique<SceneNode>(object->first, object->second, parent));
            AddChildren(object->first, &nodes.back()->Frame, depth + 1);
        }
    }

private:
    std::multimap<std::string, const ObjectEntry*> children;  // by the parent's name; each parent's in their order
    std::vector<std::unique_ptr<SceneNode>>& nodes;
};

}  // namespace

CSceneTree::CSceneTree(const CSceneDatabase& scene, CFrame* top) {
    TreeBuilder(scene, nodes).AddChildren("", top, 0);
}

SceneNode* CSceneTree::Find(std::string_view name) const {
    const auto found =
        std::find_if(nodes.begin(), nodes.end(), [name](const auto& node) { return node->Name == name; });
    return found == nodes.end() ? nullptr : found->get();
}

Skeleton CSceneTree::Bones() const {
    Skeleton skeleton;
    for (const std::unique_ptr<SceneNode>& node : nodes) {
        if ((node->Flags & kObjectBone) != 0) {
            skeleton.push_back({node->Name, &node->Frame});
        }
    }
    return skeleton;
}
