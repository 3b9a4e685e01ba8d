#include "decor/collision/collision_group.h"

#include <algorithm>
#include <cmath>

#include "scene/collide.h"

float g_CollisionOffset = 0.26f;

namespace {

constexpr float kLongestStep = 0.75f;  // in radii: within one, the centre cannot get behind a face it was clear of
constexpr float kMostSteps = 4096.0f;  // what takes more is no walk but a leap to another place
constexpr float kHeadroom = 3.0f;      // in radii above the centre, where faces are still looked at
constexpr float kProbeDepth = 6.0f;
constexpr float kPushFactor = 1.01f;  // a little more than needed, so that the next face finds the sphere clear
constexpr float kEdgeTolerance = 0.001f;
constexpr float kRounding = 0.0001f;  // how far off a place may be after its way through several frames of reference
constexpr float kContactScale = 1000.0f;
constexpr uint32_t kFaceContact = kContactFront | kContactFace;
constexpr uint32_t kEdgeContact = kContactFront | kContactEdge;

float Length(const CVector3& v) {
    return std::sqrt(v.LengthSquared());
}

// Where a sphere's centre goes to get clear of a point that it holds. On the point itself there is no way out.
CVector3 PushedAway(const CVector3& centre, float radius, const CVector3& point) {
    const float distance = Length(centre - point);
    return distance > 0.0f ? centre + (centre - point) * ((radius - distance) / distance * kPushFactor) : centre;
}

// Unlike SegmentVsMeshFace it lets nothing slip through the seam of two faces, nor on from a halt in the face itself.
bool GoesBehind(const CVector3& a, const CVector3& b, const CMeshInstance& mesh, uint16_t face) {
    const float from = mesh.FacePlanes[face].SignedDistance(a);
    const float to = mesh.FacePlanes[face].SignedDistance(b);
    if (!(from > -kRounding && to <= 0.0f && to < from)) {
        return false;
    }
    const CVector3 crossing = a + (b - a) * (std::max(from, 0.0f) / (from - to));
    return std::ranges::all_of(std::span(mesh.EdgePlanes).subspan(3 * face, 3),
                               [&](const Plane& edge) { return edge.SignedDistance(crossing) > -kRounding; });
}

}  // namespace

void CCollisionGroup::AddBoxCollider(int32_t id, const OrientedBox& box, const CFrame& frame) {
    boxes.push_back({id, box, frame.World()});
}

void CCollisionGroup::AddCylinderCollider(int32_t id, const CFrame& frame, float radius) {
    cylinders.push_back({id, &frame, radius});
}

void CCollisionGroup::ClearColliders() {
    boxes.clear();
    cylinders.clear();
}

CollisionResult CCollisionGroup::MoveAgainstCollisions(const CVector3& previous, CFrame& frame,
                                                       const CollisionBody& body) {
    contacts.clear();
    CollisionResult result;
    if (!(body.radius > 0.0f)) {
        return result;
    }
    const CVector3 up(0.0f, -g_CollisionOffset, 0.0f);
    const CVector3 toCentre = frame.World().orientation.Rotate(up);
    CVector3 centre = frame.World().position + toCentre;

    // The last of several steps is a whole one too, so a long way is overshot by less than a step.
    const CVector3 way = centre - (previous + up);
    const float longSteps = Length(way) / (kLongestStep * body.radius);
    const bool isStepped = longSteps >= 1.0f && longSteps < kMostSteps;
    const float steps = isStepped ? longSteps + 1.0f : 1.0f;
    const CVector3 step = isStepped ? way / steps : CVector3();
    if (isStepped) {
        centre = previous + up;
    }
    CVector3 start = longSteps < kMostSteps ? previous + up : centre;
    for (int i = 0; static_cast<float>(i) < steps; ++i) {
        centre = start = TakeStep(start, centre + step, body, result);
    }
    frame.SetPosition(g_RootFrame, centre - toCentre);
    return result;
}

// In a narrow wedge, one face pushes the centre behind the other: such a step is not taken. But who has been put so
// deep into it that he cannot even stand there goes unpushed, or he would never get out.
CVector3 CCollisionGroup::TakeStep(const CVector3& start, const CVector3& wanted, const CollisionBody& body,
                                   CollisionResult& result) {
    const CVector3 end = Settle(wanted, body, result);
    if (!HasPassedFace(start, end)) {
        return end;
    }
    const bool isJammed = HasPassedFace(start, Settle(start, body, result));
    return isJammed && !HasPassedFace(start, wanted) ? wanted : start;
}

CVector3 CCollisionGroup::Settle(CVector3 centre, const CollisionBody& body, CollisionResult& result) {
    FindCandidates(centre, body.radius);
    result.groundFound |= body.probeGround && StandOnGround(centre, body.radius);
    result.pushed |= PushOutOfMeshes(centre, body.radius);
    if (body.meetColliders) {
        CVector3 shoved = centre;
        result.pushed |= PushOutOfBoxes(shoved, body);
        PushOutOfCylinders(shoved, body);
        result.pushed |= GiveWay(centre, body.radius, shoved - centre);
    }
    return centre;
}

void CCollisionGroup::FindCandidates(const CVector3& centre, float radius) {
    const BoundingBox reach{centre - CVector3(radius, kHeadroom * radius, radius),
                            centre + CVector3(radius, kProbeDepth, radius)};
    candidates.clear();
    for (const MeshGroupNode& node : nodes) {
        if (!node.mesh || !node.active) {
            continue;
        }
        node.mesh->tree.QueryBox(query, TransformBoundingBox(node.frame, *g_RootFrame, reach));
        for (const uint16_t face : query.Faces) {
            candidates.push_back({&node, face});
        }
    }
}

bool CCollisionGroup::StandOnGround(CVector3& centre, float radius) const {
    const CVector3 bottom = centre + CVector3(0.0f, kProbeDepth, 0.0f);
    float ground = bottom.y;
    bool found = false;
    for (const auto& [node, face] : candidates) {
        const Placement& place = node->frame.World();
        const CollisionContact hit =
            SegmentVsMeshFace(place.ToInner(centre), place.ToInner(bottom), node->mesh->instance, face, kContactFront);
        if (hit.kind != 0) {
            ground = std::min(ground, place.ToOuter(hit.point).y);
            found = true;
        }
    }
    if (found) {
        centre.y = ground - (radius + g_CollisionOffset);
    }
    return found;
}

bool CCollisionGroup::PushOutOfMeshes(CVector3& centre, float radius) const {
    bool pushed = false;
    for (const uint32_t contactKind : {kFaceContact, kEdgeContact}) {
        for (const auto& [node, face] : candidates) {
            const Placement& place = node->frame.World();
            const CVector3 inner = place.ToInner(centre);
            const float innerRadius = radius / NonZeroScale(place.scale);
            const CollisionContact contact =
                SphereVsMeshFace(inner, innerRadius, node->mesh->instance, face, contactKind, kEdgeTolerance);
            if (contact.kind != 0) {
                centre = place.ToOuter(PushedAway(inner, innerRadius, contact.point));
                pushed = true;
            }
        }
    }
    return pushed;
}

// Walls have the last word, or one entity could shove another through them.
bool CCollisionGroup::GiveWay(CVector3& centre, float radius, const CVector3& shove) {
    const float steps = std::min(std::ceil(Length(shove) / (kLongestStep * radius)), kMostSteps);
    bool pushed = false;
    for (int i = 0; static_cast<float>(i) < steps; ++i) {
        centre = centre + shove / steps;
        FindCandidates(centre, radius);
        pushed |= PushOutOfMeshes(centre, radius);
    }
    return pushed;
}

bool CCollisionGroup::PushOutOfBoxes(CVector3& centre, const CollisionBody& body) {
    bool pushed = false;
    for (const BoxCollider& collider : boxes) {
        if (collider.id == body.id) {
            continue;
        }
        // Lifted like the sphere, so that low things are in the way too.
        Placement place = collider.placement;
        place.position.y -= g_CollisionOffset;
        for (const uint32_t contactKind : {kFaceContact, kEdgeContact}) {
            const CVector3 inner = place.ToInner(centre);
            const CollisionContact contact = SphereVsOrientedBox(inner, body.radius, collider.box, contactKind);
            if (contact.kind != 0) {
                centre = place.ToOuter(PushedAway(inner, body.radius, contact.point));
                NoteContact(collider.id, Length(centre - place.position));
                pushed = true;
            }
        }
    }
    return pushed;
}

void CCollisionGroup::PushOutOfCylinders(CVector3& centre, const CollisionBody& body) const {
    for (const CylinderCollider& collider : cylinders) {
        const CVector3& other = collider.frame->World().position;
        const CVector3 away(centre.x - other.x, 0.0f, centre.z - other.z);
        const float reach = body.radius + collider.radius;
        if (collider.id == body.id || !(away.LengthSquared() < reach * reach)) {
            continue;
        }
        // Two that stand on one spot must part some way.
        const float distance = Length(away);
        centre = centre + (distance > 0.0f ? away / distance : CVector3(1.0f, 0.0f, 0.0f)) * (reach - distance);
    }
}

// Who steps off a ledge goes out and then down, not through its rim.
bool CCollisionGroup::HasPassedFace(const CVector3& from, const CVector3& to) const {
    const CVector3 out(to.x, from.y, to.z);
    return IsBarred(from, to) && (IsBarred(from, out) || IsBarred(out, to));
}

bool CCollisionGroup::IsBarred(const CVector3& from, const CVector3& to) const {
    const CVector3 margin(kRounding, kRounding, kRounding);
    for (const MeshGroupNode& node : nodes) {
        if (!node.mesh || !node.active) {
            continue;
        }
        const Placement& place = node.frame.World();
        const CVector3 ends[] = {place.ToInner(from), place.ToInner(to)};
        const BoundingBox way = ComputeBoundingBox(ends);
        node.mesh->tree.QueryBox(query, {way.minimum - margin, way.maximum + margin});
        for (const uint16_t face : query.Faces) {
            if (GoesBehind(ends[0], ends[1], node.mesh->instance, face)) {
                return true;
            }
        }
    }
    return false;
}

void CCollisionGroup::NoteContact(int32_t id, float distance) {
    std::erase_if(contacts, [id](const ContactRecord& contact) { return contact.id == id; });
    contacts.push_back({id, static_cast<int32_t>(distance * kContactScale)});
}
