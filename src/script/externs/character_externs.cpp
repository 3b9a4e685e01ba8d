// OBJ, INV and INT. A `character` is one that a script has loaded, in whatever area; an `entity` is anything that
// stands in the world now, and -1 the player.
#include "adventure/aengine.h"
#include "script/externs/extern_tables.h"
#include "world/eng.h"

namespace externs {
namespace {

constexpr bool kByScript = true;

}  // namespace

Table Characters() {
    return {
        Value("ACTIVE", [](Game g, Id character) { return g.engine.IsPersoActive(character); }),
        Value("LOCKED", [](Game g, Id entity) { return g.objects.IsEntityLocked(entity); }),
        // Whether the left (gauche) or the right (droite) hand holds something; whether an object is held.
        Value("ENMAING", [](Game g, Id entity) { return g.objects.HasInHand(entity, kLeftHand); }),
        Value("ENMAIND", [](Game g, Id entity) { return g.objects.HasInHand(entity, kRightHand); }),
        Value("ENMAIN", [](Game g, Id object) { return g.objects.IsObjectHeld(object); }),

        // A character lives as long as the script that loads him.
        Command("LOAD",
                [](Game g, Id character, Id box, Id area, Flag active, Flag visible, Flag collides) {
                    g.engine.LoadPerso({g.scope, character, area, box, kNone, kNone, active, visible, collides});
                }),
        Command("LOADMAING",
                [](Game g, Id character, Id box, Id area, Id left, Flag active, Flag visible, Flag collides) {
                    g.engine.LoadPerso({g.scope, character, area, box, left, kNone, active, visible, collides});
                }),
        Command("LOADMAIND",
                [](Game g, Id character, Id box, Id area, Id right, Flag active, Flag visible, Flag collides) {
                    g.engine.LoadPerso({g.scope, character, area, box, kNone, right, active, visible, collides});
                }),
        Command("LOADMAINGD",
                [](Game g, Id character, Id box, Id area, Id left, Id right, Flag active, Flag visible, Flag collides) {
                    g.engine.LoadPerso({g.scope, character, area, box, left, right, active, visible, collides});
                }),
        Command("UNLOAD", [](Game g, Id character) { g.engine.UnloadPerso(character); }),
        // An object without a place, for a hand to take.
        Command("LOADACCESS", [](Game g, Id object, Flag active) { g.engine.LoadAccessory(g.scope, object, active); }),
        Command("UNLOADACCESS", [](Game g, Id object) { g.engine.UnloadAccessory(g.scope, object); }),

        Command("ENABLE", [](Game g, Id character) { g.engine.EnablePerso(character); }),
        Command("DISABLE", [](Game g, Id character) { g.engine.DisablePerso(character); }),
        Command("SHOW", [](Game g, Id character) { g.engine.ShowPerso(character); }),
        Command("HIDE", [](Game g, Id character) { g.engine.HidePerso(character); }),
        Command("ENABLECOLLIOBJ", [](Game g, Id character) { g.engine.EnablePersoColliObj(character); }),
        Command("DISABLECOLLIOBJ", [](Game g, Id character) { g.engine.DisablePersoColliObj(character); }),
        Command("ENABLECOLLIDEC", [](Game g, Id character) { g.engine.EnablePersoColliDec(character); }),
        Command("DISABLECOLLIDEC", [](Game g, Id character) { g.engine.DisablePersoColliDec(character); }),
        Command("ENABLECOLLIBOX", [](Game g, Id character) { g.engine.EnablePersoColliBox(character); }),
        Command("DISABLECOLLIBOX", [](Game g, Id character) { g.engine.DisablePersoColliBox(character); }),
        // Locks are counted: each LOCK wants its UNLOCK. An UNLOCK too many is forgotten.
        Command("LOCK", [](Game g, Id entity) { g.objects.LockEntity(entity, true, kByScript); }),
        Command("UNLOCK", [](Game g, Id entity) { g.objects.LockEntity(entity, false, kByScript); }),

        Command("ENMAING", [](Game g, Id character, Id object) { g.engine.SetPersoLeftHand(character, object); }),
        Command("ENMAIND", [](Game g, Id character, Id object) { g.engine.SetPersoRightHand(character, object); }),
        Command("SUPMAING", [](Game g, Id character) { g.engine.ClearPersoLeftHand(character); }),
        Command("SUPMAIND", [](Game g, Id character) { g.engine.ClearPersoRightHand(character); }),

        // To the entity's automaton.
        Command("SENDEVENT", [](Game g, Id entity, Text event) { g.engine.SendNamedEvent(event, entity); }),
        // Whom he turns back to after a dialogue.
        Command("AATARGET", [](Game g, Id character, Id target) { g.engine.SetPersoTarget(character, target); }),
        Command("ORIENTE", [](Game g, Id entity, Id toward) { g.objects.OrientEntityTowards(entity, toward); }),

        // MOVETO puts him there at once. GOTO has him walk: to a position box, an entry box or another entity, NEAR it
        // by a distance in thousandths. With `orient` he ends by turning towards it.
        Command("MOVETOBOX", [](Game g, Id character, Id box) { g.engine.MoveToBox(character, box); }),
        Command("MOVETOOBJ", [](Game g, Id entity, Id other) { g.engine.MoveToEntity(entity, other); }),
        Command("GOTOBOX", [](Game g, Id entity, Id box, Flag orient) { g.objects.GotoBox(entity, box, 0, orient); }),
        Command("GOTOBOXNEAR", [](Game g, Id entity, Id box, Number distance,
                                  Flag orient) { g.objects.GotoBox(entity, box, distance, orient); }),
        Command("GOTOIBOX",
                [](Game g, Id entity, Id box, Flag orient) { g.objects.GotoEntryBox(entity, box, 0, orient); }),
        Command("GOTOIBOXNEAR", [](Game g, Id entity, Id box, Number distance,
                                   Flag orient) { g.objects.GotoEntryBox(entity, box, distance, orient); }),
        Command("GOTOOBJ",
                [](Game g, Id entity, Id target, Flag orient) { g.objects.GotoEntity(entity, target, 0, orient); }),
        Command("GOTOOBJNEAR", [](Game g, Id entity, Id target, Number distance,
                                  Flag orient) { g.objects.GotoEntity(entity, target, distance, orient); }),

        // An object of the decor script.
        Switch("ENABLEDECF", LinkKind::kObjDec, true),
        Switch("DISABLEDECF", LinkKind::kObjDec, false),
    };
}

// PL is the player; what he gains is announced, but for the quiet PUTPLQ.
Table Inventories() {
    return {
        Value("OWN",
              [](Game g, Id character, Id object, Id inventory) {
                  return g.engine.InventoryHasObject(character, {object, inventory});
              }),
        Value("OWNPL",
              [](Game g, Id object, Id inventory) {
                  return g.engine.InventoryHasObject(g.engine.GetPlayerId(), {object, inventory});
              }),
        Value("EXIST",
              [](Game g, Id character, Id inventory) { return g.engine.InventoryHasNode(character, inventory); }),
        Value("EXISTPL",
              [](Game g, Id inventory) { return g.engine.InventoryHasNode(g.engine.GetPlayerId(), inventory); }),

        // A whole inventory.
        Command("ADD", [](Game g, Id character, Id inventory) { g.engine.AddToInventory(character, inventory); }),
        Command("DEL", [](Game g, Id character, Id inventory) { g.engine.DeleteInventoryNode(character, inventory); }),

        Command("PUT",
                [](Game g, Id character, Id object, Id inventory) {
                    g.engine.PutInInventory(character, {object, inventory});
                }),
        Command("REM",
                [](Game g, Id character, Id object, Id inventory) {
                    g.engine.RemoveFromInventory(character, {object, inventory});
                }),
        Command("PUTPL",
                [](Game g, Id object, Id inventory) {
                    g.engine.PutInPlayerInventory({object, inventory});
                }),
        Command("PUTPLQ",
                [](Game g, Id object, Id inventory) {
                    g.engine.PutInPlayerInventory({object, inventory}, /*quiet=*/true);
                }),
        Command("REMPL",
                [](Game g, Id object, Id inventory) {
                    g.engine.RemoveFromInventory(g.engine.GetPlayerId(), {object, inventory});
                }),
    };
}

Table Player() {
    return {
        Command("CONTROL", [](Game g, Id character) { g.engine.SetControlledPerso(character); }),
        // To an interior zone or a landscape. The LOOP goes on behind these in the next frame, in the new area.
        Command("GOZI", [](Game g, Id zone,
                           Id entryBox) { g.objects.RequestExitToZI(zone, entryBox, /*toSavedPlace=*/false); }),
        Command("GOLAND", [](Game g, Id landscape, Id entryBox) { g.objects.RequestExitToLand(landscape, entryBox); }),
    };
}

}  // namespace externs
