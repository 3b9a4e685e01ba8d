#include "entities/figure/body.h"

#include <algorithm>
#include <numbers>

#include "entities/animation/state_anim.h"
#include "entities/modele.h"

namespace {

constexpr CVector3 kDown(0.0f, 1.0f, 0.0f);

bool StartsWithAny(std::string_view name, std::initializer_list<std::string_view> prefixes) {
    return std::ranges::any_of(prefixes, [name](std::string_view prefix) { return name.starts_with(prefix); });
}

bool IsPelvisName(std::string_view name) {
    return StartsWithAny(name, {"BASSIN", "bassin", "Bassin", "_Bassin"});
}

}  // namespace

bool IsPivotName(std::string_view name) {
    return StartsWithAny(name, {"_REPERE", "_repere", "_Repere"});
}

CEntityBody::CEntityBody(const CModeleBase& model) {
    bones.CopyFrom(model.Bones());
    nodes.CopyFrom(model.Nodes());
    skeleton = bones.AsSkeleton();
    colliderReference = pivot = &Top();
    handles.fill(&Top());
    const std::span<ModelNode> animated = Animated().Nodes();
    if (animated.empty()) {
        facing.SetParent(&Top(), true);
    } else {
        PlaceFacing(animated.front().frame, Top());
    }
    if (HasSkeleton()) {
        // A mesh that is bound to no bone goes along, too.
        nodes.Root().SetParent(&Top(), true);
        FindRolesInBones();
    } else {
        FindRolesInNodes();
    }
}

void CEntityBody::FindRolesInBones() {
    colliderReference = &facing;
    for (ModelNode& bone : bones.Nodes()) {
        if (IsPivotName(bone.name)) {
            pivot = &bone.frame;
        } else if (IsPelvisName(bone.name)) {
            PlaceFacing(bone.frame, bone.frame);
        } else if (StartsWithAny(bone.name, {"mainD", "maind", "Maind", "MAIND"})) {
            handles[static_cast<size_t>(Hand::kRight)] = &bone.frame;
        } else if (StartsWithAny(bone.name, {"mainG", "maing", "Maing", "MAING"})) {
            handles[static_cast<size_t>(Hand::kLeft)] = &bone.frame;
        } else if (bone.name.starts_with("torse")) {
            handles[static_cast<size_t>(Hand::kTorso)] = &bone.frame;
        }
    }
}

void CEntityBody::FindRolesInNodes() {
    constexpr std::string_view kHandleNames[] = {"lhGmain", "lhDmain", "lhMtorse"};  // in the order of Hand
    for (ModelNode& node : nodes.Nodes()) {
        if (IsPivotName(node.name)) {
            pivot = &node.frame;
            continue;
        }
        if (const auto handle = std::ranges::find(kHandleNames, node.name); handle != std::end(kHandleNames)) {
            handles[handle - kHandleNames] = &node.frame;
            continue;
        }
        if (IsPelvisName(node.name) || node.name == "lhMbassin" || node.name == "Paction") {
            PlaceFacing(node.frame, node.frame);
        }
        if (node.mesh) {
            colliderReference = &node.frame;
        }
    }
}

void CEntityBody::PlaceFacing(const CFrame& place, CFrame& parent) {
    facing.SetParent(&parent, true);
    facing.SetPosition(g_RootFrame, place.World().position);
    facing.SetOrientation(g_RootFrame, place.World().orientation.Multiply(kModelToWorldAxes));
}

CFrame* CEntityBody::FindFrame(std::string_view name) {
    if (name.empty() && !Animated().IsEmpty()) {
        return &Animated().Nodes().front().frame;
    }
    ModelNode* found = bones.Find(name);
    if (!found) {
        found = nodes.Find(name);
    }
    return found ? &found->frame : nullptr;
}

void CEntityBody::Pose(const CStateAnim& animation, double time) {
    animation.Sample(time, Animated());
}

void CEntityBody::KeepAsRestPose() {
    rest = {Top().GetOrientation(pivot), Top().GetPosition(pivot)};
}

void CEntityBody::CommitStride() {
    Reanchor({});
}

void CEntityBody::BreakStride() {
    Reanchor(rest.position);
}

// The top frame takes over how far the pivot has turned, too. Rounding would add up over the hours without the two
// normalisations.
void CEntityBody::Reanchor(const CVector3& offset) {
    if (!HasPivot()) {
        return;
    }
    CFrame& top = Top();
    const CQuaternion pivotOrientation = pivot->World().orientation.Normalized();
    top.SetPosition(pivot, offset);
    top.SetOrientation(pivot, rest.orientation);
    top.SetOrientation(top.Parent(), top.Local().orientation.Normalized());
    pivot->SetOrientation(g_RootFrame, pivotOrientation);
}

void CEntityBody::Turn(float radians) {
    const CQuaternion turn(kDown, radians);
    const CVector3 centre = pivot->World().position;
    CFrame& top = Top();
    top.SetPosition(g_RootFrame, centre + turn.Rotate(top.World().position - centre));
    top.Rotate(g_RootFrame, turn);
}

void CEntityBody::FaceSpritesTo(const CFrame& camera) {
    const CQuaternion threeQuarters(kDown, 1.5f * std::numbers::pi_v<float>);
    for (ModelNode& node : nodes.Nodes()) {
        if (node.name.starts_with("x_spr")) {
            node.frame.SetOrientation(&camera, threeQuarters);
        }
    }
}
