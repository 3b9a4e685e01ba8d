#include "decor/collision/mesh_group.h"

#include <algorithm>

#include "base/errors.h"
#include "base/matrix3.h"
#include "scene/collide.h"
#include "scene/scene_tree.h"

namespace {

constexpr size_t kPrefixLength = 3;
constexpr size_t kMainNameLength = 8;
constexpr size_t kNumberStart = 9;
constexpr size_t kNumberLength = 3;

bool HasPrefix(std::string_view name, std::string_view prefix) {
    return EqualIgnoringCase(name.substr(0, kPrefixLength), prefix);
}

// Meshes are stricter than objects: "Col", "COL" and "col" count, but no other mix.
bool HasMeshPrefix(std::string_view name, std::string_view prefix) {
    const auto isCapital = [](char c) { return c >= 'A' && c <= 'Z'; };
    return HasPrefix(name, prefix) &&
           (name.substr(1).starts_with(prefix.substr(1)) || std::all_of(&name[0], &name[0] + kPrefixLength, isCapital));
}

bool IsMainName(std::string_view name) {
    return name.size() == kMainNameLength && HasMeshPrefix(name, "Col") && name[kPrefixLength] == '_';
}

}  // namespace

CMeshGroup::CMeshGroup(std::string_view prefix, const CSceneDatabase& scene) {
    BuildMeshTable(prefix, scene);
    BuildNodes(prefix, scene);
}

void CMeshGroup::BuildMeshTable(std::string_view prefix, const CSceneDatabase& scene) {
    for (const auto& [name, definition] : scene.meshes) {
        if (!HasMeshPrefix(name, prefix)) {
            continue;
        }
        CollisionMesh& mesh = meshes[name];
        BuildMeshInstance(definition, mesh.instance, kMeshCollision);
        mesh.tree.Build(mesh.instance);
        if (IsMainName(name) && !definition.positions.empty()) {
            mainBounds = ComputeBoundingBox(definition.positions);
        }
    }
}

void CMeshGroup::BuildNodes(std::string_view prefix, const CSceneDatabase& scene) {
    const CSceneTree tree(scene, g_RootFrame);
    for (const auto& treeNode : tree.Nodes()) {
        const std::string& name = treeNode->Name;
        if (!HasPrefix(name, prefix)) {
            continue;
        }
        // A parent that is no node of this group does not move its children.
        const CSceneObjectDef& object = scene.objects.at(name);
        const auto parent = std::ranges::find(nodes, object.parentName, &MeshGroupNode::name);
        const CFrame frame(parent == nodes.end() ? g_RootFrame : &parent->frame, object.position,
                           CQuaternion(CMatrix3::FromQuaternion(object.orientation)), object.scale);
        const auto mesh = meshes.find(object.meshName);
        nodes.push_back({name, frame, mesh == meshes.end() ? nullptr : &mesh->second});
        if (mesh != meshes.end() && IsMainName(name)) {
            mainPlacement = frame.World();
        }
    }
}

MeshGroupNode* CMeshGroup::FindNode(int32_t number) {
    const std::string digits = FormatText("%03u", number);
    const auto found = std::ranges::find_if(nodes, [&](const MeshGroupNode& node) {
        return node.mesh && node.name.size() > kNumberStart && node.name.substr(kNumberStart, kNumberLength) == digits;
    });
    return found == nodes.end() ? nullptr : &*found;
}

bool CMeshGroup::IsSegmentClear(const CFrame& from, const CFrame& to) const {
    for (const MeshGroupNode& node : nodes) {
        if (!node.mesh) {
            continue;
        }
        const CVector3 a = node.frame.World().ToInner(from.World().position);
        const CVector3 b = node.frame.World().ToInner(to.World().position);
        node.mesh->tree.QuerySegment(query, a, b);
        for (const uint16_t face : query.Faces) {
            if (SegmentVsMeshFace(a, b, node.mesh->instance, face, kContactFront | kContactBack).kind != 0) {
                return false;
            }
        }
    }
    return true;
}

CColliObj::CColliObj(int32_t id, int32_t number, CMeshGroup& group, int32_t module, bool on)
    : CWorldObject(nullptr, id, module), enabledByDecor(on), node(group.FindNode(number)) {
    if (!node) {
        RaiseError(1, "CColliObj::CColliObj (%u, %s) failed...\n", id, on ? "true" : "false");
    }
    key = number;
    CColliObj::SetEnabled(on);
}

void CColliObj::SetEnabled(bool on) {
    enabled = on;
    node->active = on;
}
