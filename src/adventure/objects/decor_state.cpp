#include "adventure/objects/decor_state.h"

#include <map>

#include "adventure/save_records.h"
#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "world/eng.h"

CAdvDoor& CDecorState::Door(Scope scope, int32_t id, int32_t area) {
    if (CAdvDoor* door = doors.FindInArea(scope, id, area)) {
        return *door;
    }
    const DoorState state = DoorStateIn(scope, id, area);
    return *doors.Add(std::make_unique<CAdvDoor>(scope, id, area, state, world), position);
}

DoorState CDecorState::DoorStateIn(Scope scope, int32_t id, int32_t area) const {
    DoorState state = world.DecMan().GetDoorState(area, id);
    for (const CAdvDoor& door : doors.In(area)) {
        if (door.id == id && door.scope <= scope) {
            state = door.State();
        }
    }
    return state;
}

bool CDecorState::IsDoorLocked(int32_t id, int32_t area) const {
    const CAdvDoor* door = doors.FindInArea(id, area);
    return door && door->State().locked;
}

void CDecorState::SetLinkActive(LinkKind kind, Scope scope, int32_t id, int32_t area, bool on) {
    CLinkerList<CLinkObject>& list = Links(kind);
    if (!list.FindInArea(scope, id, area)) {
        list.Add(std::make_unique<CLinkObject>(kind, scope, id, area, world), position);
    }
    for (CLinkObject& link : list.In(area)) {
        if (link.id == id && link.scope >= scope) {
            link.SetActive(on);
        }
    }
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
    const int32_t area = world.DecMan().CurrentAreaId();
    CloseDoors(scope, area);
    world.DecMan().ResetSwitches();
    for (const LinkKindInfo& info : kLinkKinds) {
        if (info.endsWithScope) {
            Links(info.kind).Close(scope, position);
            for (CLinkObject& link : Links(info.kind).In(area)) {
                link.Reapply();
            }
        }
    }
}

void CDecorState::CloseDoors(Scope scope, int32_t currentArea) {
    std::map<int32_t, DoorState> before;
    for (const CAdvDoor& door : doors.In(currentArea)) {
        before[door.id] = door.State();
    }
    doors.Close(scope, position);
    for (const auto& [id, was] : before) {
        const DoorState now = DoorStateIn(Scope::kChapter, id, currentArea);
        // One that no script has moved stays open if the player has opened it: he may stand in it.
        if (now.open == was.open) {
            world.ObjMan().SetDoorFlag(id, now.locked);
        } else {
            world.ObjMan().ResetDoor(id, now);
        }
    }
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
