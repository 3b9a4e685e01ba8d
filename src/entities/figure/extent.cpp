#include "entities/figure/extent.h"

#include "entities/figure/body.h"
#include "scene/collide.h"
#include "scene/mesh_instance.h"

namespace {

// The mesh on the bones, or null.
const CMeshInstance* FindSkin(const CEntityBody& body) {
    for (const ModelNode& node : body.Nodes()) {
        if (node.mesh && !node.mesh->BoneVertexCounts.empty() && node.mesh->PositionCount > 0) {
            return node.mesh;
        }
    }
    return nullptr;
}

void GrowByBox(BoundingBox& bounds, const Placement& place, const OrientedBox& box) {
    CVector3 reach;
    for (int axis = 0; axis < 3; ++axis) {
        const CVector3 half = place.orientation.Rotate(box.HalfAxis(axis) * place.scale);
        reach = reach + CVector3(std::abs(half.x), std::abs(half.y), std::abs(half.z));
    }
    const CVector3 centre = place.ToOuter(box.centre);
    bounds.Grow(centre - reach);
    bounds.Grow(centre + reach);
}

OrientedBox RigidBounds(const CEntityBody& body) {
    BoundingBox bounds;
    for (const ModelNode& node : body.Nodes()) {
        if (node.mesh) {
            GrowByBox(bounds, node.frame.World(), node.mesh->Box);
        }
    }
    return bounds == BoundingBox() ? OrientedBox() : OrientedBox::Of(bounds);
}

std::optional<OrientedBox> ComputeColliderBox(const CEntityBody& body) {
    if (const CMeshInstance* skin = FindSkin(body)) {
        return ComputeSkinnedBounds(body.ColliderReference(), body.Bones(), *skin);
    }
    for (const ModelNode& node : body.Nodes()) {
        if (node.mesh && IsPivotName(node.name)) {
            return node.mesh->Box;
        }
    }
    return std::nullopt;
}

}  // namespace

const OrientedBox& CEntityExtent::WorldBounds() const {
    if (!world) {
        const CMeshInstance* skin = FindSkin(body);
        world = skin ? ComputeSkinnedBounds(*g_RootFrame, body.Bones(), *skin) : RigidBounds(body);
    }
    return *world;
}

const OrientedBox* CEntityExtent::ColliderBox() const {
    if (!collider) {
        collider = ComputeColliderBox(body);
    }
    return collider ? &*collider : nullptr;
}
