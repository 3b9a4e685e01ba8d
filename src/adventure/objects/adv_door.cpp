#include "adventure/objects/adv_door.h"

#include "adventure/current_area.h"
#include "adventure/save_records.h"
#include "base/save_archive.h"

namespace {

bool HasCurrentArea(const CEng& world) {
    return world.DecMan().CurrentAreaId() != kNoArea;
}

}  // namespace

bool CAdvDoor::SetLocked(bool on) {
    state.locked = on;
    return IsCurrentArea(world, area) ? world.ObjMan().SetDoorFlag(id, on) : HasCurrentArea(world);
}

bool CAdvDoor::SetOpen(bool on, bool atOnce) {
    if (!HasCurrentArea(world)) {
        return false;
    }
    state.open = on;
    return !IsCurrentArea(world, area) || world.ObjMan().OpenCloseDoor(id, on, atOnce);
}

bool CAdvDoor::Reapply() {
    SetLocked(state.locked);
    return SetOpen(state.open, true);
}

void CAdvDoor::Save() const {
    WriteBlock("AdvDoor", [this] {
        CSaveArchive::WriteUInt("ID    ", id);
        CSaveArchive::WriteUInt("Scope ", static_cast<uint32_t>(scope));
        CSaveArchive::WriteUInt("Area  ", area);
        CSaveArchive::WriteBool("Locked", state.locked);
        CSaveArchive::WriteBool("Closed", !state.open);
    });
}
