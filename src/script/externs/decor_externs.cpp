// DEC, DOO, COL and TRG. What a script sets holds whenever that area is current, for as long as the script is open.
#include "adventure/aengine.h"
#include "decor/dec_man.h"
#include "script/externs/extern_tables.h"
#include "world/eng.h"

namespace externs {
namespace {

constexpr int32_t kOutsideAnyArea = 88888888;  // decimal, unlike kNone

}  // namespace

CScriptExtern Switch(std::string_view name, LinkKind kind, bool on) {
    return Command(name,
                   [kind, on](Game g, Id thing, Id area) { g.engine.SetLinkActive(kind, g.scope, thing, area, on); });
}

Table Decor() {
    return {
        Value("AREA",
              [](Game g) {
                  int32_t area = 0;
                  return g.world.DecMan().GetCurrentArea(area) ? area : kOutsideAnyArea;
              }),
        Value("AREAZI", [](Game g) { return g.world.DecMan().IsInInterior(); }),
    };
}

Table Doors() {
    return {
        Value("LOCKED", [](Game g, Id door, Id area) { return g.engine.IsDoorLocked(door, area); }),
        Command("LOCK", [](Game g, Id door, Id area) { g.engine.LockDoor(g.scope, door, area); }),
        Command("UNLOCK", [](Game g, Id door, Id area) { g.engine.UnlockDoor(g.scope, door, area); }),
        Command("OPEN", [](Game g, Id door, Id area, Flag atOnce) { g.engine.OpenDoor(g.scope, door, area, atOnce); }),
        Command("CLOSE",
                [](Game g, Id door, Id area, Flag atOnce) { g.engine.CloseDoor(g.scope, door, area, atOnce); }),
    };
}

Table Collisions() {
    return {
        // Whatever DISABLE has done.
        Value("ACTIVE", [](Game, Id /*object*/, Id /*area*/) { return true; }),
        Switch("ENABLE", LinkKind::kColliObj, true),
        Switch("DISABLE", LinkKind::kColliObj, false),
    };
}

Table Exits() {
    return {
        Switch("ENABLESL", LinkKind::kExitLand, true), Switch("DISABLESL", LinkKind::kExitLand, false),
        Switch("ENABLESM", LinkKind::kExitMod, true),  Switch("DISABLESM", LinkKind::kExitMod, false),
        Switch("ENABLEST", LinkKind::kExitTel, true),  Switch("DISABLEST", LinkKind::kExitTel, false),
        Switch("ENABLESZ", LinkKind::kExitZI, true),   Switch("DISABLESZ", LinkKind::kExitZI, false),
    };
}

}  // namespace externs
