// What stops an entity, and whom it stops.
#pragma once

#include <cstdint>
#include <set>

#include "scene/frame.h"

class CCollisionGroup;
class CEntityBody;
class CEntityExtent;
class CModeleBase;

class CEntityCollisions {
public:
    // The radius in thousandths; without one the model's height serves.
    CEntityCollisions(CEntityBody& body, const CModeleBase& model, int32_t id, int32_t radius);

    bool withDecor;     // it is kept on the floor and out of walls
    bool withEntities;  // it stops others, and others stop it
    bool isBox;         // to them; else it is an upright cylinder
    // These three as the model has them.
    void Reset();

    float Radius() const { return radius; }
    // Since it entered its module. Only boxes count.
    bool HasTouched(int32_t other) const { return contacts.contains(other); }
    void ForgetContacts() { contacts.clear(); }

    // It stands where it is without having come there: no wall on the way counts.
    void Teleported();
    // Whatever its state says, it is put on the floor by the next move.
    void Unsettle() { isSettled = false; }
    // What the animation step of this frame says.
    void AllowMove(bool allowed) { mayMove = allowed || !isSettled; }

    void RegisterBox(CCollisionGroup& group, const CEntityExtent& extent) const;
    void RegisterCylinder(CCollisionGroup& group) const;
    // Corrects the way from the end of the last move to where the animation has put the body.
    void Move(CCollisionGroup& group);

private:
    // One radius above the pivot, with the world's axes.
    Placement ComputeTopFrame() const;

    CEntityBody& body;
    int32_t id;
    bool walks;
    float radius;
    bool pivotHasWorldAxes;
    CVector3 lastPosition;
    bool isSettled = false;
    bool mayMove = true;
    std::set<int32_t> contacts;
};
