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
    locked = on;
    return IsCurrentArea(world, area) ? world.ObjMan().SetDoorFlag(id, locked) : HasCurrentArea(world);
}

bool CAdvDoor::SetClosed(bool on, bool atOnce) {
    if (!HasCurrentArea(world)) {
        return false;
    }
    closed = on;
    return !IsCurrentArea(world, area) || world.ObjMan().OpenCloseDoor(id, !closed, atOnce);
}

bool CAdvDoor::Reapply() {
    SetLocked(locked);
    return SetClosed(closed, true);
}

void CAdvDoor::Save() const {
    WriteBlock("AdvDoor", [this] {
        CSaveArchive::WriteUInt("ID    ", id);
        CSaveArchive::WriteUInt("Scope ", static_cast<uint32_t>(scope));
        CSaveArchive::WriteUInt("Area  ", area);
        CSaveArchive::WriteBool("Locked", locked);
        CSaveArchive::WriteBool("Closed", closed);
    });
}
