#include "adventure/objects/perso.h"

#include <algorithm>
#include <utility>

#include "adventure/current_area.h"
#include "base/save_archive.h"
#include "entities/auto_events.h"

namespace {

// Degrees by which a character may look past his target.
constexpr int32_t kPlacedTolerance = 30;
constexpr int32_t kChaseTolerance = 15;

}  // namespace

CPerso::CPerso(const PersoDesc& desc, CEng& world, CReservations& reservations)
    : CAdvObject(desc.scope, desc.id, desc.area, desc.active),
      effects(world.ObjMan(), desc.id, desc.scope),
      world(world),
      objects(world.ObjMan()),
      reservations(reservations),
      box(desc.box),
      left{kLeftHand, desc.leftObject},
      right{kRightHand, desc.rightObject},
      visible(desc.visible),
      collidesWithDecor(desc.collidesWithDecor) {
    Reserve(left.object);
    Reserve(right.object);
}

const CInventaire* CPerso::FindInventory(int32_t inventory) const {
    const auto found = std::ranges::find(inventories, inventory, &CInventaire::id);
    return found == inventories.end() ? nullptr : &*found;
}

CInventaire* CPerso::FindInventory(int32_t inventory) {
    return const_cast<CInventaire*>(std::as_const(*this).FindInventory(inventory));
}

bool CPerso::Holds(InventoryItem item) const {
    const CInventaire* inventory = FindInventory(item.inventory);
    return inventory && inventory->Has(item.object);
}

// --- Coming and going

bool CPerso::Place() {
    if (!objects.PlaceCharacter(id, box, area)) {
        return false;
    }
    presence = reservations.Reserve(EntityList::kCharacters, id);
    for (const HeldObject* hand : {&left, &right}) {
        if (hand->object != kNone && !objects.PlaceObject(hand->object, kNoBox)) {
            return false;
        }
    }
    pending = {.state = true, .hands = true, .target = true};
    return true;
}

void CPerso::PlaceRestored() {
    Place();
    pending = {.state = true, .target = true};
    Reapply();
    pending = {.hands = true};
}

bool CPerso::Reapply() {
    if (!EntityExists()) {
        return false;
    }
    if (std::exchange(pending.state, false)) {
        ApplyState();
    }
    if (std::exchange(pending.hands, false)) {
        ApplyHands();
    }
    if (!dead && std::exchange(pending.target, false)) {
        ApplyTarget();
    }
    return true;
}

void CPerso::Leave() {
    if (presence) {
        effects.Unload();
        presence.reset();
    }
}

void CPerso::ShowAgain() {
    pending.state = pending.hands = true;
    Reapply();
}

// Collisions are only ever pushed away from what a new entity has.
void CPerso::ApplyState() {
    if (objects.IsEntityActive(id) != IsActive()) {
        objects.SetEntityActive(id, IsActive());
    }
    objects.SetEntityVisible(id, visible);
    if (!collidesWithDecor) {
        objects.SetEntityColDec(id, false);
    }
    if (!collidesWithEntities) {
        objects.SetEntityColEnt(id, false);
    }
    if (dead) {
        objects.PlayEntityAnim(id, deadState.c_str());
        objects.KillEntity(id);
    } else if (collidesAsBox) {
        objects.SetEntityColBox(id, true);
    }
}

void CPerso::ApplyHands() {
    for (const HeldObject* hand : {&left, &right}) {
        if (hand->IsHeld()) {
            objects.PutInHand(id, hand->object, hand->hand);
        }
    }
}

void CPerso::ApplyTarget() {
    if (target != kNone) {
        objects.MoveTowardsEntity(id, target, true, kPlacedTolerance);
    }
    objects.SendEntityEvent(AutoEvent::ownBusiness, id);
}

bool CPerso::EntityExists() const {
    return objects.FindEntity(id) != nullptr;
}

// --- Switches

void CPerso::SetActive(bool on) {
    CAdvObject::SetActive(on);
    if (!on) {
        effects.StopLinks();
    }
}

bool CPerso::Enable(bool on) {
    SetActive(on);
    return !IsCurrentArea(world, area) || objects.SetEntityActive(id, on);
}

bool CPerso::Show(bool on) {
    visible = on;
    return !IsCurrentArea(world, area) || objects.SetEntityVisible(id, on);
}

bool CPerso::CollideWithDecor(bool on) {
    collidesWithDecor = on;
    return !IsCurrentArea(world, area) || objects.SetEntityColDec(id, on);
}

bool CPerso::CollideWithEntities(bool on) {
    collidesWithEntities = on;
    return !IsCurrentArea(world, area) || objects.SetEntityColEnt(id, on);
}

bool CPerso::CollideAsBox(bool on) {
    collidesAsBox = on;
    return !IsCurrentArea(world, area) || objects.SetEntityColBox(id, on);
}

bool CPerso::SetBox(int32_t newBox) {
    box = newBox;
    return !EntityExists() || objects.PutEntityOnBox(id, box, true);
}

// --- Hands

std::vector<int32_t> CPerso::HeldObjects() const {
    std::vector<int32_t> held;
    for (const HeldObject* hand : {&left, &right}) {
        if (hand->IsHeld()) {
            held.push_back(hand->object);
        }
    }
    return held;
}

void CPerso::LoseObject(int32_t object) {
    for (HeldObject* hand : {&left, &right}) {
        if (hand->object == object) {
            hand->held = false;
        }
    }
}

void CPerso::Reserve(int32_t object) {
    if (object != kNone) {
        things[object] = reservations.Reserve(EntityList::kObjects, object);
    }
}

bool CPerso::PutInHand(HeldObject& hand, int32_t object) {
    const bool isHere = IsCurrentArea(world, area);
    // What a fight or a gesture has put there stays for as long as that lasts.
    if (hand.IsHeld() && hand.object == object && (!isHere || objects.HasInHand(id, hand.hand))) {
        return true;
    }
    if (isHere) {
        if (!objects.FindEntity(object) && !objects.PlaceObject(object, kNoBox)) {
            return false;
        }
        objects.PutInHand(id, object, hand.hand);
    }
    LoseObject(object);  // the other hand
    hand.object = object;
    hand.held = true;
    Reserve(object);
    return true;
}

bool CPerso::ClearHand(HeldObject& hand) {
    if (!hand.IsHeld()) {
        return false;
    }
    hand.held = false;
    if (IsCurrentArea(world, area)) {
        objects.RemoveFromHand(id, hand.hand);
    }
    return true;
}

// --- Dying and turning

bool CPerso::Kill() {
    dead = true;
    if (CStr state; objects.GetEntityLabel(id, state)) {
        deadState = state.text;
    }
    return !IsCurrentArea(world, area) || objects.KillEntity(id);
}

bool CPerso::IsTurnDone() const {
    return !objects.TestEntityFlagB(id);
}

bool CPerso::ChaseTarget() {
    // Nobody could ever face what is not there.
    if (!objects.FindEntity(target) || !EntityExists()) {
        return true;
    }
    return objects.MoveTowardsEntity(id, target, false, kChaseTolerance);
}

// --- Saves

void CPerso::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class ", "Perso");
    CSaveArchive::WriteUInt("ID    ", id);
    CSaveArchive::WriteUInt("Scope ", static_cast<uint32_t>(scope));
    CSaveArchive::WriteUInt("Area  ", area);
    CSaveArchive::WriteBool("Active", IsActive());
    CSaveArchive::WriteBool("Visible", visible);
    CSaveArchive::WriteBool("ColliD", collidesWithDecor);
    CSaveArchive::WriteBool("ColliO", collidesWithEntities);
    CSaveArchive::WriteBool("Dead  ", dead);
    CSaveArchive::WriteString("DeadState", deadState.c_str());
    CSaveArchive::WriteUInt("AccessG", left.object);
    CSaveArchive::WriteBool("LinkG ", left.held);
    CSaveArchive::WriteUInt("AccessD", right.object);
    CSaveArchive::WriteBool("LinkD", right.held);
    for (const CInventaire& inventory : inventories) {
        inventory.Save();
    }
    effects.Save();
    CSaveArchive::EndBlock();
}

bool CPerso::Restore() {
    RestoreKeys();
    pending = {.state = true};
    inventories.clear();
    return CSaveArchive::ForEachBlock([this](const CStr& className) { return RestoreBlock(className); });
}

void CPerso::RestoreKeys() {
    if (bool on = true; CSaveArchive::ReadBool("Active", on)) {
        SetActive(on);
    }
    CSaveArchive::ReadBool("Visible", visible);
    CSaveArchive::ReadBool("ColliD", collidesWithDecor);
    CSaveArchive::ReadBool("ColliO", collidesWithEntities);
    CSaveArchive::ReadBool("Dead", dead);
    if (CStr state; CSaveArchive::ReadString("DeadState", state)) {
        deadState = state.text;
    }
    CSaveArchive::ReadUInt("AccessG", left.object);
    CSaveArchive::ReadBool("LinkG", left.held);
    CSaveArchive::ReadUInt("AccessD", right.object);
    CSaveArchive::ReadBool("LinkD", right.held);
    Reserve(left.object);
    Reserve(right.object);
}

bool CPerso::RestoreBlock(const CStr& className) {
    int32_t blockId = kNone;
    if (!CSaveArchive::ReadUInt("ID", blockId)) {
        return true;
    }
    if (className == "Inventaire") {
        return inventories.emplace_back(CInventaire{blockId}).Restore();
    }
    if (className == "FX") {
        effects.RestoreLink(blockId);
    } else if (className == "FXP" && blockId != kNone) {
        effects.SetFXP(blockId);
    }
    return true;
}
