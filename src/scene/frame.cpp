#include "scene/frame.h"

CFrame* g_RootFrame = nullptr;

namespace {

int g_RootFrameUses = 0;

}  // namespace

void AcquireRootFrame() {
    if (g_RootFrameUses++ == 0) {
        g_RootFrame = new CFrame;
        g_RootFrame->InitRoot();
    }
}

void ReleaseRootFrame() {
    if (--g_RootFrameUses == 0) {
        delete g_RootFrame;
        g_RootFrame = nullptr;
    }
}

CFrame::CFrame() {
    Attach(g_RootFrame);
}

CFrame::CFrame(CFrame* parent, const CVector3& position, const CQuaternion& orientation, float scale)
    : local{orientation, position, scale} {
    Attach(parent);
}

CFrame::CFrame(const CFrame& other) {
    AttachBeside(other);
}

CFrame& CFrame::operator=(const CFrame& other) {
    CopyFrom(other);
    return *this;
}

CFrame::~CFrame() {
    if (!IsRoot()) {
        ReparentChildren(parent);
        Detach();
    }
}

void CFrame::InitRoot() {
    local = world = {};
    worldValid = true;
    parent = previousSibling = nextSibling = nullptr;
}

const Placement& CFrame::ParentWorld() const {
    static constexpr Placement kIdentity;
    return IsRoot() ? kIdentity : parent->World();
}

void CFrame::SetPosition(const CFrame* reference, const CVector3& position) {
    if (IsRoot()) {
        return;
    }
    local.position = reference == parent ? position : ParentWorld().ToInner(reference->World().ToOuter(position));
    Invalidate();
}

CVector3 CFrame::GetPosition(const CFrame* reference) const {
    if (reference == parent) {
        return local.position;
    }
    if (reference == g_RootFrame) {
        return World().position;
    }
    if (reference == this) {
        return {};
    }
    return reference->World().ToInner(WorldPosition());
}

void CFrame::Move(const CFrame* reference, const CVector3& distance) {
    if (IsRoot()) {
        return;
    }
    if (reference == this) {
        const Placement& own = World();
        Move(g_RootFrame, own.orientation.Rotate(distance * own.scale));
        return;
    }
    SetPosition(reference, GetPosition(reference) + distance);
}

void CFrame::SetOrientation(const CFrame* reference, const CQuaternion& orientation) {
    if (IsRoot()) {
        return;
    }
    local.orientation =
        reference == parent
            ? orientation
            : ParentWorld().orientation.Conjugate().Multiply(reference->World().orientation.Multiply(orientation));
    Invalidate();
}

CQuaternion CFrame::GetOrientation(const CFrame* reference) const {
    if (reference == parent) {
        return local.orientation;
    }
    if (reference == g_RootFrame) {
        return World().orientation;
    }
    if (reference == this) {
        return {};
    }
    return reference->World().orientation.Conjugate().Multiply(ParentWorld().orientation.Multiply(local.orientation));
}

void CFrame::Rotate(const CFrame* reference, const CQuaternion& rotation) {
    if (IsRoot()) {
        return;
    }
    if (reference == this) {
        local.orientation = local.orientation.Multiply(rotation);
        Invalidate();
        return;
    }
    SetOrientation(reference, rotation.Multiply(GetOrientation(reference)));
}

void CFrame::SetScale(const CFrame* reference, float scale) {
    if (IsRoot()) {
        return;
    }
    if (reference == parent) {
        local.scale = scale;
    } else {
        const float worldScale = reference == g_RootFrame ? scale : NonZeroScale(reference->World().scale * scale);
        local.scale = NonZeroScale(worldScale / ParentWorld().scale);
    }
    Invalidate();
}

float CFrame::GetScale(const CFrame* reference) const {
    if (reference == parent) {
        return local.scale;
    }
    if (reference == g_RootFrame) {
        return World().scale;
    }
    if (reference == this) {
        return 1.0f;
    }
    return NonZeroScale(NonZeroScale(ParentWorld().scale * local.scale) / reference->World().scale);
}

void CFrame::Attach(CFrame* newParent) {
    parent = newParent;
    if (parent == nullptr) {
        return;  // the root itself is being made
    }
    nextSibling = parent->firstChild;
    if (nextSibling != nullptr) {
        nextSibling->previousSibling = this;
    }
    parent->firstChild = this;
}

void CFrame::Detach() {
    if (previousSibling != nullptr) {
        previousSibling->nextSibling = nextSibling;
    } else {
        parent->firstChild = nextSibling;
    }
    if (nextSibling != nullptr) {
        nextSibling->previousSibling = previousSibling;
    }
    previousSibling = nextSibling = nullptr;
}

void CFrame::AttachBeside(const CFrame& other) {
    if (other.IsRoot()) {
        Attach(g_RootFrame);
        local = {};
    } else {
        Attach(other.parent);
        local = other.local;
    }
}

void CFrame::CopyFrom(const CFrame& other) {
    if (IsRoot() || &other == this) {
        return;
    }
    Detach();
    AttachBeside(other);
    Invalidate();
}

void CFrame::SetParent(CFrame* newParent, bool keepWorld) {
    if (IsRoot() || newParent == this || newParent == parent) {
        return;
    }
    if (keepWorld) {
        KeepWorldUnder(newParent);
    }
    Detach();
    Attach(newParent);
    Invalidate();
}

void CFrame::KeepWorldUnder(const CFrame* newParent) {
    const Placement& from = ParentWorld();
    const Placement& to = newParent->World();
    local = {to.orientation.Conjugate().Multiply(from.orientation.Multiply(local.orientation)),
             to.ToInner(WorldPosition()), NonZeroScale(NonZeroScale(from.scale * local.scale) / to.scale)};
}

void CFrame::ReparentChildren(CFrame* newParent) {
    CFrame* next = nullptr;
    for (CFrame* child = firstChild; child != nullptr; child = next) {
        next = child->nextSibling;
        child->SetParent(newParent, true);
    }
}

void CFrame::UpdateWorld() const {
    if (worldValid) {
        return;
    }
    if (parent == g_RootFrame) {
        world = local;
    } else {
        const Placement& outer = parent->World();
        world = {outer.orientation.Multiply(local.orientation), outer.ToOuter(local.position),
                 NonZeroScale(local.scale * outer.scale)};
    }
    worldValid = true;
}

void CFrame::Invalidate() {
    if (worldValid) {
        InvalidateSubtree(firstChild);
        worldValid = false;
    }
}

void InvalidateSubtree(CFrame* first) {
    for (CFrame* frame = first; frame != nullptr; frame = frame->nextSibling) {
        frame->Invalidate();
    }
}
