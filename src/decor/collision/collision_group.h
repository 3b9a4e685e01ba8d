// What a walker runs into in one module: its floors and walls, and the other entities that stand there in this frame.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "decor/collision/mesh_group.h"

// How far above the origin of an entity's collision frame the centre of its sphere lies. All worlds share it.
extern float g_CollisionOffset;

struct BoxCollider {
    int32_t id;  // the entity's
    OrientedBox box;
    Placement placement;  // of the box's space in the world
};

// Upright, and without ends.
struct CylinderCollider {
    int32_t id;
    const CFrame* frame;  // followed as it moves; it must live for as long as moves are made in this frame
    float radius;
};

// A box collider that a move has touched.
struct ContactRecord {
    int32_t id;
    int32_t distance;  // from the box's frame to the sphere's centre, in thousandths
};

// Who moves.
struct CollisionBody {
    int32_t id = 0;             // colliders with this id are its own
    float radius = 1.0f;        // without a positive one nothing is corrected
    bool probeGround = true;    // it is held at its height above the ground, up to 6 units below
    bool meetColliders = true;  // other entities stop it too
};

struct CollisionResult {
    bool groundFound = false;
    bool pushed = false;  // by a mesh or a box; cylinders do not count
};

class CCollisionGroup : public CMeshGroup {
public:
    explicit CCollisionGroup(const CSceneDatabase& scene) : CMeshGroup("Col", scene) {}

    // Entities register anew in each frame, before the first of them moves.
    void AddBoxCollider(int32_t id, const OrientedBox& box, const CFrame& frame);
    void AddCylinderCollider(int32_t id, const CFrame& frame, float radius);
    void ClearColliders();

    // Carries the body's sphere from the world position `previous` to where `frame` has been put, in steps too short
    // to pass a wall, and corrects the frame's position. On flat ground that ends one radius above it. Nothing that
    // pushes it on the way gets its centre behind a face.
    CollisionResult MoveAgainstCollisions(const CVector3& previous, CFrame& frame, const CollisionBody& body);
    // Of the last move, each entity once.
    std::span<const ContactRecord> Contacts() const { return contacts; }

private:
    struct CandidateFace {
        const MeshGroupNode* node;
        uint16_t face;
    };

    // Each gives the sphere's new centre, and adds what it has met to the result.
    CVector3 TakeStep(const CVector3& start, const CVector3& wanted, const CollisionBody& body,
                      CollisionResult& result);
    CVector3 Settle(CVector3 centre, const CollisionBody& body, CollisionResult& result);

    // From the front of a face to behind it: within a step, and in a straight line.
    bool HasPassedFace(const CVector3& from, const CVector3& to) const;
    bool IsBarred(const CVector3& from, const CVector3& to) const;

    // Each takes the sphere's centre in world space. Those that move it say whether they met something.
    void FindCandidates(const CVector3& centre, float radius);
    bool StandOnGround(CVector3& centre, float radius) const;
    bool PushOutOfMeshes(CVector3& centre, float radius) const;
    bool GiveWay(CVector3& centre, float radius, const CVector3& shove);
    bool PushOutOfBoxes(CVector3& centre, const CollisionBody& body);
    void PushOutOfCylinders(CVector3& centre, const CollisionBody& body) const;
    void NoteContact(int32_t id, float distance);

    std::vector<BoxCollider> boxes;
    std::vector<CylinderCollider> cylinders;
    std::vector<ContactRecord> contacts;
    std::vector<CandidateFace> candidates;
};
