#include "objects/porte.h"

#include "base/save_archive.h"
#include "decor/decor_objects.h"
#include "entities/entite.h"

namespace {

// In frames. At the very end the state would be over.
constexpr double kJustBeforeEnd = 0.1;

const char* SwingState(bool toOpen) {
    return toOpen ? "open" : "close";
}

}  // namespace

CPorte::CPorte(const DoorRecord& record, CEntite& leaf, int32_t approachAngle)
    : id(record.id), trigger(record.trigger), approachAngle(approachAngle), leaf(leaf), locked(record.locked) {
    if (record.open) {
        JumpTo(true);
    }
}

CPorte::~CPorte() {
    StopMoving();
}

bool CPorte::Swing(bool toOpen, bool immediate) {
    if (locked || moving || open == toOpen) {
        return false;
    }
    const auto arrive = [this, toOpen] {
        open = toOpen;
        moving = false;
    };
    moving = !immediate && leaf.AddStateWaiter(swing.MakeWaiter(SwingState(toOpen), arrive));
    if (moving) {
        leaf.PostEvent(toOpen ? AutoEvent::openDoor : AutoEvent::closeDoor);
    } else {
        JumpTo(toOpen);
    }
    return true;
}

void CPorte::Reset(const DoorState& state) {
    StopMoving();
    JumpTo(state.open);
    locked = state.locked;
}

void CPorte::JumpTo(bool toOpen) {
    open = toOpen;
    if (leaf.SetState(SwingState(toOpen), false)) {
        leaf.SetAnimTime(leaf.animator.LastFrame() - kJustBeforeEnd, true);
    }
}

void CPorte::StopMoving() {
    if (moving) {
        swing.Cancel();
        leaf.ClearEvents();
        moving = false;
    }
}

bool CPorte::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "Porte");
    CSaveArchive::WriteInt("ID", id);
    CSaveArchive::WriteBool("Open", open != moving);
    CSaveArchive::WriteBool("Locked", locked);
    return CSaveArchive::EndBlock();
}
