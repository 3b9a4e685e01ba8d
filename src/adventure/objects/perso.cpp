#include "adventure/objects/perso.h"

#include <utility>

#include "adventure/current_area.h"
#include "base/save_archive.h"
#include "entities/auto_events.h"

namespace {

// Degrees by which a character may look past his target.
constexpr int32_t kPlacedTolerance = 30;
constexpr int32_t kChaseTolerance = 15;

}  // namespace

CPerso::CPerso(const PersoDesc& desc, CPersona& persona, CEng& world, CReservations& reservations)
    : CAdvObject(desc.scope, desc.id, desc.area, desc.active),
      persona(persona),
      world(world),
      objects(world.ObjMan()),
      reservations(reservations),
      look{.box = desc.box,
           .left = {kLeftHand, desc.leftObject},
           .right = {kRightHand, desc.rightObject},
           .visible = desc.visible,
           .collidesWithDecor = desc.collidesWithDecor} {
    ReserveThings();
}

bool CPerso::Holds(InventoryItem item) const {
    const CInventaire* inventory = persona.FindInventory(item.inventory);
    return inventory && inventory->Has(item.object);
}

// --- His look

void CPerso::TakeLook(const CPerso& other) {
    SetActive(other.IsActive());
    look = other.look;
    ReserveThings();
}

void CPerso::StayAs(const CPerso& known) {
    const Look said = std::exchange(look, known.look);
    look.visible = said.visible;
    look.collidesWithDecor = said.collidesWithDecor;
    if (said.left.IsHeld()) {
        look.left = said.left;
    }
    if (said.right.IsHeld()) {
        look.right = said.right;
    }
    ReserveThings();
}

bool CPerso::Reapply() {
    if (!persona.IsHere()) {
        return false;
    }
    if (objects.IsEntityActive(id) != IsActive()) {
        objects.SetEntityActive(id, IsActive());
    }
    objects.SetEntityVisible(id, look.visible);
    objects.SetEntityColDec(id, look.collidesWithDecor);
    objects.SetEntityColEnt(id, look.collidesWithEntities);
    if (look.dead) {
        objects.PlayEntityAnim(id, look.deadState.c_str());
        objects.KillEntity(id);
    } else {
        objects.SetEntityColBox(id, look.collidesAsBox);
    }
    ShowHands();
    return true;
}

void CPerso::ShowHands() {
    for (const HeldObject* hand : {&look.left, &look.right}) {
        hand->IsHeld() ? Take(*hand) : objects.RemoveFromHand(id, hand->hand);
    }
}

void CPerso::FaceTarget() {
    if (look.dead) {
        return;
    }
    if (look.target != kNone) {
        objects.MoveTowardsEntity(id, look.target, true, kPlacedTolerance);
    }
    objects.SendEntityEvent(AutoEvent::ownBusiness, id);
}

// --- Switches

void CPerso::SetActive(bool on) {
    CAdvObject::SetActive(on);
    if (!on) {
        persona.effects.StopLinks();
    }
}

bool CPerso::Enable(bool on) {
    SetActive(on);
    return !IsCurrentArea(world, area) || objects.SetEntityActive(id, on);
}

bool CPerso::Show(bool on) {
    look.visible = on;
    return !IsCurrentArea(world, area) || objects.SetEntityVisible(id, on);
}

bool CPerso::CollideWithDecor(bool on) {
    look.collidesWithDecor = on;
    return !IsCurrentArea(world, area) || objects.SetEntityColDec(id, on);
}

bool CPerso::CollideWithEntities(bool on) {
    look.collidesWithEntities = on;
    return !IsCurrentArea(world, area) || objects.SetEntityColEnt(id, on);
}

bool CPerso::CollideAsBox(bool on) {
    look.collidesAsBox = on;
    return !IsCurrentArea(world, area) || objects.SetEntityColBox(id, on);
}

bool CPerso::SetBox(int32_t box) {
    look.box = box;
    return !IsCurrentArea(world, area) || objects.PutEntityOnBox(id, box, true);
}

bool CPerso::SetTarget(int32_t entity) {
    look.target = entity;
    return true;
}

// --- Hands

std::vector<int32_t> CPerso::HeldObjects() const {
    std::vector<int32_t> held;
    for (const HeldObject* hand : {&look.left, &look.right}) {
        if (hand->IsHeld()) {
            held.push_back(hand->object);
        }
    }
    return held;
}

void CPerso::LoseObject(int32_t object) {
    for (HeldObject* hand : {&look.left, &look.right}) {
        if (hand->object == object) {
            hand->held = false;
        }
    }
}

void CPerso::ReserveThings() {
    for (const int32_t object : {look.left.object, look.right.object}) {
        if (object != kNone) {
            things[object] = reservations.Reserve(object);
        }
    }
}

bool CPerso::Take(const HeldObject& hand) {
    return (objects.FindEntity(hand.object) || objects.PlaceObject(hand.object, kNoBox)) &&
           objects.PutInHand(id, hand.object, hand.hand);
}

bool CPerso::PutInHand(HeldObject& hand, int32_t object) {
    const bool isHere = IsCurrentArea(world, area);
    // What a fight or a gesture has put there stays for as long as that lasts.
    if (hand.IsHeld() && hand.object == object && (!isHere || objects.HasInHand(id, hand.hand))) {
        return true;
    }
    if (isHere && !Take({hand.hand, object})) {
        return false;
    }
    LoseObject(object);  // the other hand
    hand.object = object;
    hand.held = true;
    ReserveThings();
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
    look.dead = true;
    if (CStr state; objects.GetEntityLabel(id, state)) {
        look.deadState = state.text;
    }
    return !IsCurrentArea(world, area) || objects.KillEntity(id);
}

bool CPerso::IsTurnDone() const {
    return !objects.TestEntityFlagB(id);
}

bool CPerso::ChaseTarget() {
    // Nobody could ever face what is not there.
    if (!objects.FindEntity(look.target) || !objects.FindEntity(id)) {
        return true;
    }
    return objects.MoveTowardsEntity(id, look.target, false, kChaseTolerance);
}

// --- Saves

void CPerso::Save(bool withPersona) const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class ", "Perso");
    CSaveArchive::WriteUInt("ID    ", id);
    CSaveArchive::WriteUInt("Scope ", static_cast<uint32_t>(scope));
    CSaveArchive::WriteUInt("Area  ", area);
    CSaveArchive::WriteUInt("Box   ", look.box);
    CSaveArchive::WriteBool("Active", IsActive());
    CSaveArchive::WriteBool("Visible", look.visible);
    CSaveArchive::WriteBool("ColliD", look.collidesWithDecor);
    CSaveArchive::WriteBool("ColliO", look.collidesWithEntities);
    CSaveArchive::WriteBool("ColliB", look.collidesAsBox);
    CSaveArchive::WriteUInt("Target", look.target);
    CSaveArchive::WriteBool("Dead  ", look.dead);
    CSaveArchive::WriteString("DeadState", look.deadState.c_str());
    CSaveArchive::WriteUInt("AccessG", look.left.object);
    CSaveArchive::WriteBool("LinkG ", look.left.held);
    CSaveArchive::WriteUInt("AccessD", look.right.object);
    CSaveArchive::WriteBool("LinkD", look.right.held);
    if (withPersona) {
        persona.Save();
    }
    CSaveArchive::EndBlock();
}

bool CPerso::Restore() {
    if (bool on = true; CSaveArchive::ReadBool("Active", on)) {
        SetActive(on);
    }
    CSaveArchive::ReadUInt("Box", look.box);
    CSaveArchive::ReadBool("Visible", look.visible);
    CSaveArchive::ReadBool("ColliD", look.collidesWithDecor);
    CSaveArchive::ReadBool("ColliO", look.collidesWithEntities);
    CSaveArchive::ReadBool("ColliB", look.collidesAsBox);
    CSaveArchive::ReadUInt("Target", look.target);
    CSaveArchive::ReadBool("Dead", look.dead);
    if (CStr state; CSaveArchive::ReadString("DeadState", state)) {
        look.deadState = state.text;
    }
    CSaveArchive::ReadUInt("AccessG", look.left.object);
    CSaveArchive::ReadBool("LinkG", look.left.held);
    CSaveArchive::ReadUInt("AccessD", look.right.object);
    CSaveArchive::ReadBool("LinkD", look.right.held);
    ReserveThings();
    return persona.Restore(scope);
}
