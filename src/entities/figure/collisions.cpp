#include "entities/figure/collisions.h"

#include "decor/collision/collision_group.h"
#include "entities/figure/body.h"
#include "entities/figure/extent.h"
#include "entities/modele.h"

CEntityCollisions::CEntityCollisions(CEntityBody& body, const CModeleBase& model, int32_t id, int32_t radius)
    : body(body),
      id(id),
      walks(model.HasFlag(kModelWalks)),
      radius(radius > 0 ? static_cast<float>(radius) * 0.001f : model.Height()),
      pivotHasWorldAxes(model.HasFlag(kModelYDown)) {
    Reset();
}

void CEntityCollisions::Reset() {
    withDecor = walks;
    withEntities = true;
    isBox = !walks;
}

Placement CEntityCollisions::ComputeTopFrame() const {
    const Placement& pivot = body.Pivot().World();
    Placement frame{pivotHasWorldAxes ? pivot.orientation : pivot.orientation.Multiply(kModelToWorldAxes),
                    pivot.position};
    frame.position = frame.ToOuter({0.0f, -radius, 0.0f});
    return frame;
}

void CEntityCollisions::Teleported() {
    lastPosition = ComputeTopFrame().position;
    Unsettle();
}

void CEntityCollisions::RegisterBox(CCollisionGroup& group, const CEntityExtent& extent) const {
    if (const OrientedBox* box = extent.ColliderBox()) {
        group.AddBoxCollider(id, *box, body.ColliderReference());
    }
}

void CEntityCollisions::RegisterCylinder(CCollisionGroup& group) const {
    group.AddCylinderCollider(id, body.Pivot(), radius);
}

void CEntityCollisions::Move(CCollisionGroup& group) {
    if (!withDecor || !mayMove) {
        return;
    }
    const Placement wanted = ComputeTopFrame();
    CFrame frame(g_RootFrame, wanted.position, wanted.orientation, 1.0f);
    group.MoveAgainstCollisions(lastPosition, frame, {.id = id, .radius = radius, .meetColliders = withEntities});
    body.Top().Move(g_RootFrame, frame.World().position - wanted.position);
    lastPosition = ComputeTopFrame().position;
    isSettled = true;
    for (const ContactRecord& contact : group.Contacts()) {
        contacts.insert(contact.id);
    }
}
