#include "adventure/objects/decor_state.h"

#include "adventure/save_records.h"
#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "world/eng.h"

CAdvDoor& CDecorState::Door(Scope scope, int32_t id, int32_t area) {
    if (CAdvDoor* door = doors.FindInArea(scope, id, area)) {
        return *door;
    }
    return *doors.Add(std::make_unique<CAdvDoor>(scope, id, area, world), position);
}

bool CDecorState::IsDoorLocked(int32_t id, int32_t area) const {
    const CAdvDoor* door = doors.FindInArea(id, area);
    return door && door->State().locked;
}

void CDecorState::SetLinkActive(LinkKind kind, Scope scope, int32_t id, int32_t area, bool on) {
    CLinkObject* link = Links(kind).FindInArea(id, area);
    if (!link) {
        link = Links(kind).Add(std::make_unique<CLinkObject>(kind, scope, id, area, world), position);
    }
    link->SetActive(on);
}

void CDecorState::Reapply(int32_t area) {
    for (CAdvDoor& door : doors.In(area)) {
        door.Reapply();
    }
    for (const CLinkerList<CLinkObject>& list : links) {
        for (CLinkObject& link : list.In(area)) {
            link.Reapply();
        }
    }
}

void CDecorState::Close(Scope scope) {
    CloseDoors(scope);
    world.DecMan().ReopenWays();
    for (const LinkKindInfo& info : kLinkKinds) {
        if (info.endsWithScope) {
            Links(info.kind).Close(scope, position);
            for (CLinkObject& link : Links(info.kind).In(world.DecMan().CurrentAreaId())) {
                link.Reapply();
            }
        }
    }
}

void CDecorState::CloseDoors(Scope scope) {
    const std::map<int32_t, DoorState> before = DoorsHere();
    doors.Close(scope, position);
    for (const auto& [id, now] : DoorsHere()) {
        const DoorState& was = before.at(id);
        if (now.open && !was.open) {
            world.ObjMan().ResetDoor(id, now);
        } else if (was.locked && !now.locked) {
            world.ObjMan().SetDoorFlag(id, false);
        }
    }
}

std::map<int32_t, DoorState> CDecorState::DoorsHere() const {
    std::map<int32_t, DoorState> states;
    for (const DoorRecord& door : world.DecMan().GetAreaDoors()) {
        states[door.id] = door;
    }
    for (const CAdvDoor& door : doors.In(world.DecMan().CurrentAreaId())) {
        states[door.id] = door.State();
    }
    return states;
}

void CDecorState::Save() const {
    WriteRecords("DLinker", doors);
    for (int kind = 0; kind < kLinkKindCount; ++kind) {
        WriteRecords(kLinkKinds[kind].listClass, links[kind]);
    }
}

bool CDecorState::Restore() {
    if (!ReadRecords("DLinker", "AdvDoor", [this](int32_t id) { return RestoreDoor(id); })) {
        return false;
    }
    for (const LinkKindInfo& info : kLinkKinds) {
        if (!ReadRecords(info.listClass, info.recordClass, [&](int32_t id) { return RestoreLink(info.kind, id); })) {
            return false;
        }
    }
    return true;
}

bool CDecorState::RestoreDoor(int32_t id) {
    int32_t area = 0;
    int32_t level = 0;
    bool locked = false;
    bool closed = false;
    if (!CSaveArchive::ReadUInt("Area", area) || !CSaveArchive::ReadUInt("Scope", level) ||
        !CSaveArchive::ReadBool("Locked", locked) || !CSaveArchive::ReadBool("Closed", closed)) {
        return false;
    }
    if (IsScope(level)) {
        CAdvDoor& door = Door(static_cast<Scope>(level), id, area);
        door.SetLocked(locked);
        closed ? door.Close(true) : door.Open(true);
    }
    return true;
}

bool CDecorState::RestoreLink(LinkKind kind, int32_t id) {
    int32_t area = 0;
    int32_t level = 0;
    bool active = false;
    if (!CSaveArchive::ReadUInt("Area", area) || !CSaveArchive::ReadUInt("Scope", level) ||
        !CSaveArchive::ReadBool("Active", active)) {
        return false;
    }
    if (IsScope(level)) {
        SetLinkActive(kind, static_cast<Scope>(level), id, area, active);
    }
    return true;
}
