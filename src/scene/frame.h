// The transform hierarchy of the scene: everything that has a place in it owns a frame.
#pragma once

#include "base/quaternion.h"
#include "base/vector.h"

// A rotation, a position and one scale for all axes: carries points from its own space to the one around it.
struct Placement {
    CQuaternion orientation;
    CVector3 position;
    float scale = 1.0f;

    CVector3 ToOuter(const CVector3& p) const { return position + orientation.Rotate(p * scale); }
    CVector3 ToInner(const CVector3& p) const { return orientation.RotateInverse(p - position) * (1.0f / scale); }
};

// A scale of exactly 0 cannot be undone: where scales are multiplied or divided, it counts as 1.
constexpr float NonZeroScale(float scale) {
    return scale == 0.0f ? 1.0f : scale;
}

// Frames are linked, not owned, by each other: each belongs to the camera, light, mesh or entity that holds it.
//
// Every operation takes the frame in whose space its value is given: the parent, g_RootFrame for world space, the
// frame itself or any other. The world transform is computed when someone reads it, once for each change; so even
// getters write, and frames stay on the main thread.
class CFrame {
public:
    // A top-level frame at the origin.
    CFrame();
    CFrame(CFrame* parent, const CVector3& position, const CQuaternion& orientation, float scale);
    CFrame(const CFrame& other);
    CFrame& operator=(const CFrame& other);
    // Hands the children to the parent, where they keep their place in the world.
    ~CFrame();

    // Makes this the root: the identity, above everything. The other operations leave the root as it is.
    void InitRoot();

    void SetPosition(const CFrame* reference, const CVector3& position);
    CVector3 GetPosition(const CFrame* reference) const;
    void Move(const CFrame* reference, const CVector3& distance);
    void SetOrientation(const CFrame* reference, const CQuaternion& orientation);
    CQuaternion GetOrientation(const CFrame* reference) const;
    void Rotate(const CFrame* reference, const CQuaternion& rotation);
    void SetScale(const CFrame* reference, float scale);
    float GetScale(const CFrame* reference) const;

    // Makes this the first child of `newParent`. Unless `keepWorld` is set, it moves along with its new parent.
    // The new parent must not be one of its descendants.
    void SetParent(CFrame* newParent, bool keepWorld);
    void ReparentChildren(CFrame* newParent);
    // Takes the other's place beside it, under the same parent. This frame keeps its own children.
    void CopyFrom(const CFrame& other);

    // Brings the cached world transform up to date, first that of the parents.
    void UpdateWorld() const;

    const Placement& Local() const { return local; }
    // The transform to world space, up to date.
    const Placement& World() const {
        UpdateWorld();
        return world;
    }
    bool IsWorldValid() const { return worldValid; }
    CFrame* Parent() const { return parent; }
    CFrame* FirstChild() const { return firstChild; }
    CFrame* NextSibling() const { return nextSibling; }

    // Marks the frames of a list of siblings, and what hangs under them, as not up to date.
    friend void InvalidateSubtree(CFrame* first);

private:
    bool IsRoot() const { return parent == nullptr; }
    const Placement& ParentWorld() const;
    // The world position from the parent's transform, without this frame's own cache.
    CVector3 WorldPosition() const { return ParentWorld().ToOuter(local.position); }
    void Invalidate();

    // The plain links. Detach leaves the parent pointer for the Attach that follows.
    void Attach(CFrame* newParent);
    void Detach();
    void AttachBeside(const CFrame& other);
    // The local transform that keeps this frame's place in the world once it stands under `newParent`.
    void KeepWorldUnder(const CFrame* newParent);

    Placement local;
    mutable Placement world;
    CFrame* parent = nullptr;
    // An up-to-date frame has only up-to-date ancestors, so marking stops at the first frame that is not.
    mutable bool worldValid = false;
    CFrame* previousSibling = nullptr;
    CFrame* nextSibling = nullptr;
    CFrame* firstChild = nullptr;
};

void InvalidateSubtree(CFrame* first);

// World space, the top of every hierarchy.
extern CFrame* g_RootFrame;

// Each unit that includes this header holds the root frame, so that frames may be static objects.
void AcquireRootFrame();
void ReleaseRootFrame();

namespace {

const struct RootFrameUse {
    RootFrameUse() { AcquireRootFrame(); }
    ~RootFrameUse() { ReleaseRootFrame(); }
} g_RootFrameUse;

}  // namespace
