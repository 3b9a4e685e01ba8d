// An entity's own frames: its copy of the model's nodes and bones, and those among them that have a role.
#pragma once

#include <array>
#include <string_view>

#include "entities/node_tree.h"

class CModeleBase;
class CStateAnim;

// Scripts and saves hold these numbers.
enum class Hand { kLeft = 0, kRight = 1, kTorso = 2 };
constexpr std::array kHands = {Hand::kLeft, Hand::kRight, Hand::kTorso};

// Models have z up, the world has y down: this turns a frame of a model, in its own space, to the world's axes.
constexpr CQuaternion kModelToWorldAxes{-0.70710678f, 0.0f, 0.0f, 0.70710678f};

// The node that the animations move ahead, and that an entity turns about.
bool IsPivotName(std::string_view name);

// An animation carries the pivot away from the top frame. When it ends the top frame catches up, and so the entity
// walks.
class CEntityBody {
public:
    explicit CEntityBody(const CModeleBase& model);

    // Places the whole entity.
    CFrame& Top() { return Animated().Root(); }
    const CFrame& Top() const { return (HasSkeleton() ? bones : nodes).Root(); }
    // At the feet. The top frame itself in a model without one.
    const CFrame& Pivot() const { return *pivot; }
    bool HasPivot() const { return pivot != &Top(); }
    // At the pelvis, with the world's axes: the entity faces along its -z.
    const CFrame& Facing() const { return facing; }
    CFrame& Handle(Hand hand) { return *handles[static_cast<size_t>(hand)]; }
    // In whose space its box is an obstacle.
    const CFrame& ColliderReference() const { return *colliderReference; }

    bool HasSkeleton() const { return !skeleton.empty(); }
    const Skeleton& Bones() const { return skeleton; }
    // All that is no bone. The k-th of those with a mesh is part k.
    std::span<const ModelNode> Nodes() const { return nodes.Nodes(); }
    // The bone, else the node, of exactly that name; null when there is none. Without a name, the first of all.
    CFrame* FindFrame(std::string_view name);

    void Pose(const CStateAnim& animation, double time);
    // The present pose is the one in which every animation begins.
    void KeepAsRestPose();
    // The top frame goes to the pivot: at an animation's end, or in its middle. A new pose must follow.
    void CommitStride();
    void BreakStride();
    // About the world's y axis through the pivot.
    void Turn(float radians);
    void FaceSpritesTo(const CFrame& camera);

private:
    CNodeTree& Animated() { return HasSkeleton() ? bones : nodes; }
    void FindRolesInBones();
    void FindRolesInNodes();
    void PlaceFacing(const CFrame& place, CFrame& parent);
    void Reanchor(const CVector3& offset);

    CNodeTree bones;
    CNodeTree nodes;
    Skeleton skeleton;
    CFrame facing;
    CFrame* pivot;
    std::array<CFrame*, kHands.size()> handles;
    const CFrame* colliderReference;
    Placement rest;  // of the top frame, in the pivot's space
};
