// How much room a body takes. Each box is computed when it is asked for, once for each pose.
#pragma once

#include <optional>

#include "scene/bounds.h"

class CEntityBody;

class CEntityExtent {
public:
    explicit CEntityExtent(const CEntityBody& body) : body(body) {}

    void Invalidate() {
        world.reset();
        collider.reset();
    }

    // Along the world's axes. All zero for a body without meshes.
    const OrientedBox& WorldBounds() const;
    // In the space of the body's collider reference. Without a skeleton it is the box of the pivot's mesh. Null when
    // there is no such mesh: the body is then no obstacle.
    const OrientedBox* ColliderBox() const;

private:
    const CEntityBody& body;
    mutable std::optional<OrientedBox> world;
    mutable std::optional<OrientedBox> collider;
};
