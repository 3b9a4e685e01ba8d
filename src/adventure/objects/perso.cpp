#include "adventure/objects/perso.h"

#include <algorithm>
#include <utility>

#include "adventure/current_area.h"
#include "base/save_archive.h"
#include "entities/auto_events.h"
#include "entities/entite.h"

namespace {

// Degrees by which a character may look past his target.
constexpr int32_t kPlacedTolerance = 30;
constexpr int32_t kChaseTolerance = 15;

// The entity has each of these, too. With the usual value it is as its model wants it.
constexpr struct {
    bool PersoLook::*what;
    bool usual;
    const char* key;
    bool (CObjMan::*tell)(int32_t id, bool on);
} kSwitches[] = {
    {&PersoLook::visible, true, "Visible", &CObjMan::SetEntityVisible},
    {&PersoLook::collidesWithDecor, true, "ColliD", &CObjMan::SetEntityColDec},
    {&PersoLook::collidesWithEntities, true, "ColliO", &CObjMan::SetEntityColEnt},
    {&PersoLook::collidesAsBox, false, "ColliB", &CObjMan::SetEntityColBox},
};

// Of the left and the right hand, in saves.
constexpr const char* kObjectKeys[] = {"AccessG", "AccessD"};
constexpr const char* kHeldKeys[] = {"LinkG", "LinkD"};

}  // namespace

CPerso::CPerso(const PersoDesc& desc, CPersona& persona, CEng& world, CReservations& reservations)
    : CAdvObject(desc.scope, desc.id, desc.area, desc.active),
      persona(persona),
      home(desc.home == kNone ? desc.area : desc.home),
      world(world),
      objects(world.ObjMan()),
      reservations(reservations),
      look{.box = desc.box,
           .hands = {{desc.leftObject}, {desc.rightObject}},
           .visible = desc.visible,
           .collidesWithDecor = desc.collidesWithDecor} {
    ReserveThings();
}

bool CPerso::Holds(InventoryItem item) const {
    const CInventaire* inventory = persona.FindInventory(item.inventory);
    return inventory && inventory->Has(item.object);
}

// --- His place

bool CPerso::Enter() {
    if (!persona.Enter(look.box, area)) {
        return false;
    }
    if (left) {
        CEntite& entity = *objects.FindEntity(id);
        entity.SetPlacement(left->placement, true);
        entity.SetModule(left->module);
        left.reset();
    }
    return true;
}

void CPerso::StayBehind() {
    if (const CEntite* entity = persona.IsHere() ? objects.FindEntity(id) : nullptr) {
        left = home == area ? std::nullopt : std::optional(SavedPlacement{entity->GetPlacement(), entity->module});
    }
}

// --- His look

void CPerso::TakeLook(const CPerso& other) {
    SetActive(other.IsActive());
    const int32_t box = std::exchange(look, other.look).box;
    look.box = box;
    ReserveThings();
}

void CPerso::StayAs(const CPerso& known) {
    const PersoLook said = std::exchange(look, known.look);
    look.visible = said.visible;
    look.collidesWithDecor = said.collidesWithDecor;
    if (known.home != area) {
        look.box = said.box;
    }
    for (const int32_t hand : {kLeftHand, kRightHand}) {
        if (said.hands[hand].IsHeld()) {
            LoseObject(said.hands[hand].object);  // the other hand
            look.hands[hand] = said.hands[hand];
        }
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
    objects.SetEntityVisible(id, true);
    objects.ResetEntityCollisions(id);
    for (const auto& info : kSwitches) {
        if (look.*info.what != info.usual) {
            (objects.*info.tell)(id, !info.usual);
        }
    }
    if (look.dead) {
        objects.PlayEntityAnim(id, look.deadState.c_str());
        objects.KillEntity(id);
    }
    ShowHands();
    return true;
}

void CPerso::ShowHands() {
    ShowHand(kLeftHand);
    ShowHand(kRightHand);
}

void CPerso::ShowHand(int32_t hand) {
    look.hands[hand].IsHeld() ? Take(hand, look.hands[hand].object) : objects.RemoveFromHand(id, hand);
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

bool CPerso::Enable(bool on) {
    SetActive(on);
    if (!on) {
        persona.effects.StopLinks();
    }
    return !IsCurrentArea(world, area) || objects.SetEntityActive(id, on);
}

bool CPerso::Switch(bool PersoLook::*what, bool on) {
    look.*what = on;
    const auto info = std::ranges::find_if(kSwitches, [what](const auto& known) { return known.what == what; });
    return !IsCurrentArea(world, area) || (objects.*info->tell)(id, on);
}

// A guest who is here keeps the box that he has at home.
bool CPerso::SetBox(int32_t box) {
    const bool isHere = IsCurrentArea(world, area);
    if (!isHere || home == area) {
        look.box = box;
        home = area;
        left.reset();
    }
    return !isHere || objects.PutEntityOnBox(id, box, true);
}

// --- Hands

void CPerso::LoseObject(int32_t object) {
    for (PersoLook::HeldObject& hand : look.hands) {
        hand.held = hand.held && hand.object != object;
    }
}

void CPerso::ReserveThings() {
    for (const PersoLook::HeldObject& hand : look.hands) {
        if (hand.object != kNone) {
            things[hand.object] = reservations.Reserve(hand.object);
        }
    }
}

bool CPerso::Take(int32_t hand, int32_t object) {
    return (objects.FindEntity(object) || objects.PlaceObject(object, kNoBox)) && objects.PutInHand(id, object, hand);
}

bool CPerso::PutInHand(int32_t hand, int32_t object) {
    PersoLook::HeldObject& noted = look.hands[hand];
    const bool isHere = IsCurrentArea(world, area);
    // What a fight or a gesture has put there stays for as long as that lasts.
    if (noted.IsHeld() && noted.object == object && (!isHere || objects.HasInHand(id, hand))) {
        return true;
    }
    if (isHere && !Take(hand, object)) {
        return false;
    }
    LoseObject(object);  // the other hand
    noted = {object};
    ReserveThings();
    return true;
}

bool CPerso::ClearHand(int32_t hand) {
    const bool held = look.hands[hand].IsHeld();
    look.hands[hand].held = false;
    if (held && IsCurrentArea(world, area)) {
        objects.RemoveFromHand(id, hand);
    }
    return held;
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
    CSaveArchive::WriteUInt("Home", home);
    if (left) {
        left->Save();
    }
    CSaveArchive::WriteBool("Active", IsActive());
    for (const auto& info : kSwitches) {
        CSaveArchive::WriteBool(info.key, look.*info.what);
    }
    CSaveArchive::WriteUInt("Target", look.target);
    CSaveArchive::WriteBool("Dead", look.dead);
    CSaveArchive::WriteString("DeadState", look.deadState.c_str());
    for (const int32_t hand : {kLeftHand, kRightHand}) {
        CSaveArchive::WriteUInt(kObjectKeys[hand], look.hands[hand].object);
        CSaveArchive::WriteBool(kHeldKeys[hand], look.hands[hand].held);
    }
    if (withPersona) {
        persona.Save();
    }
    CSaveArchive::EndBlock();
}

bool CPerso::Restore() {
    if (bool on = true; CSaveArchive::ReadBool("Active", on)) {
        SetActive(on);
    }
    for (const auto& info : kSwitches) {
        CSaveArchive::ReadBool(info.key, look.*info.what);
    }
    CSaveArchive::ReadUInt("Box", look.box);
    CSaveArchive::ReadUInt("Home", home);
    if (SavedPlacement place; place.Restore()) {
        left = place;
    }
    CSaveArchive::ReadUInt("Target", look.target);
    CSaveArchive::ReadBool("Dead", look.dead);
    if (CStr state; CSaveArchive::ReadString("DeadState", state)) {
        look.deadState = state.text;
    }
    for (const int32_t hand : {kLeftHand, kRightHand}) {
        CSaveArchive::ReadUInt(kObjectKeys[hand], look.hands[hand].object);
        CSaveArchive::ReadBool(kHeldKeys[hand], look.hands[hand].held);
    }
    ReserveThings();
    return persona.Restore(scope);
}
