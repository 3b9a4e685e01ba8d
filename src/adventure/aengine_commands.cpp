// What the scripts' commands ask of characters, inventories, effects and sounds.
#include <algorithm>

#include "adventure/aengine.h"
#include "adventure/current_area.h"
#include "decor/dec_man.h"
#include "world/eng.h"

// --- Characters

bool CAEngine::MovePersoToArea(int32_t id, int32_t toArea) {
    CPerso* perso = FindPerso(id);
    return perso && cast.MoveToArea(*perso, toArea);
}

bool CAEngine::IsPersoActive(int32_t id) const {
    const CPerso* perso = FindPerso(id);
    return perso && perso->IsActive();
}

bool CAEngine::ClearHand(int32_t id, int32_t hand) {
    return std::ranges::count_if(cast.FindAll(id), [hand](CPerso* perso) { return perso->ClearHand(hand); }) > 0;
}

bool CAEngine::IsPersoTurnDone(int32_t id) const {
    const CPerso* perso = FindPerso(id);
    return perso && perso->IsTurnDone();
}

bool CAEngine::SetControlledPerso(int32_t id) {
    if (!FindPerso(id) || !world.SetPlayer(id)) {
        if (!cast.IsLastPlayed(world.GetPlayerId())) {
            cast.NotePlayed(id);
        }
        return false;
    }
    cast.NotePlayed(id);
    RefreshDestinations();
    return true;
}

void CAEngine::KeepPlayer() {
    const int32_t player = world.GetPlayerId();
    if (cast.IsLastPlayed(player)) {
        cast.NotePlayed(player);  // no script may have named the first of the game
    } else if (const CPerso* next = cast.FindPlayed();
               next && (next->persona.IsHere() || GotoArea(next->area)) && EnablePerso(next->id)) {
        SetControlledPerso(next->id);
        TrackCamera(next->id);
    }
    isPlayerDue = false;
}

int32_t CAEngine::GetPlayerId() const {
    const int32_t player = world.GetPlayerId();
    const CPerso* next = isPlayerDue && !cast.IsLastPlayed(player) ? cast.FindPlayed() : nullptr;
    return next ? next->id : player;
}

// --- Entities

bool CAEngine::TrackCamera(int32_t entity) {
    return world.SetTrackerTarget(entity);
}

int32_t CAEngine::GetAutoEventCode(const char* name) const {
    const CNode* event = world.ObjMan().eventNames.FindByName(name, nullptr, /*ignoreCase=*/true);
    return event ? event->id : -1;
}

bool CAEngine::SendEntityEvent(int32_t code, int32_t entity) {
    return world.ObjMan().SendEntityEvent(code, entity);
}

bool CAEngine::SendPlayerEvent(int32_t code) {
    return SendEntityEvent(code, kPlayerEntity);
}

bool CAEngine::MoveToEntity(int32_t entity, int32_t other) {
    return world.ObjMan().MoveToEntity(entity, other, true);
}

// --- Inventories

CInventaire* CAEngine::FindInventory(int32_t perso, int32_t inventory) const {
    CPerso* owner = FindPerso(perso);
    return owner ? owner->persona.FindInventory(inventory) : nullptr;
}

bool CAEngine::AddToInventory(int32_t perso, int32_t inventory) {
    CPerso* owner = FindPerso(perso);
    if (owner) {
        owner->persona.AddInventory(owner->scope, inventory);
    }
    return owner != nullptr;
}

bool CAEngine::DeleteInventoryNode(int32_t perso, int32_t inventory) {
    CPerso* owner = FindPerso(perso);
    if (owner) {
        owner->persona.RemoveInventory(inventory);
    }
    return owner != nullptr;
}

bool CAEngine::PutInInventory(int32_t perso, InventoryItem item) {
    CInventaire* inventory = FindInventory(perso, item.inventory);
    if (inventory) {
        inventory->objects.push_back(item.object);
    }
    return inventory != nullptr;
}

bool CAEngine::RemoveFromInventory(int32_t perso, InventoryItem item) {
    CInventaire* inventory = FindInventory(perso, item.inventory);
    if (inventory) {
        inventory->Remove(item.object);
    }
    return inventory != nullptr;
}

bool CAEngine::InventoryHasObject(int32_t perso, InventoryItem item) const {
    const CPerso* owner = FindPerso(perso);
    return owner && owner->Holds(item);
}

int32_t CAEngine::GetInventoryCount(int32_t perso, int32_t inventory) const {
    const CInventaire* found = FindInventory(perso, inventory);
    return found ? static_cast<int32_t>(found->objects.size()) : 0;
}

int32_t CAEngine::GetInventoryItem(int32_t perso, int32_t inventory, int32_t after) const {
    const CInventaire* found = FindInventory(perso, inventory);
    if (!found) {
        return 0;
    }
    const uint32_t index = static_cast<uint32_t>(after) + 1;
    return index < found->objects.size() ? found->objects[index] : -1;
}

bool CAEngine::PutInPlayerInventory(InventoryItem item, bool quiet) {
    if (!PutInInventory(GetPlayerId(), item)) {
        return false;
    }
    if (!quiet) {
        notifications.newItems.push_back(item);
    }
    const CAdvFightList* choice = fights.OpenList();
    if (choice && item.inventory == context.objects && choice->FindByObject(item.object)) {
        notifications.itemStates.push_back({item, ItemState::kEnabled});
    }
    RefreshDestinations();
    return true;
}

std::vector<InventoryItem> CAEngine::PlayerItems() const {
    std::vector<InventoryItem> items;
    for (const int32_t shown : {context.objects, context.subjects, context.destinations}) {
        if (const CInventaire* inventory = FindInventory(GetPlayerId(), shown)) {
            for (const int32_t object : inventory->objects) {
                items.push_back({object, shown});
            }
        }
    }
    return items;
}

void CAEngine::RefreshDestinations() {
    const CInventaire* destinations = FindInventory(GetPlayerId(), context.destinations);
    if (!destinations) {
        return;
    }
    for (const int32_t place : destinations->objects) {
        const ItemState state = world.DecMan().IsModuleFlagSet(place) ? ItemState::kEnabled : ItemState::kDisabled;
        notifications.itemStates.push_back({{place, context.destinations}, state});
    }
}

// --- Effects

// Null when nobody in that area wears it.
CPersoEffects* CAEngine::FindWornFX(int32_t effect, int32_t inArea) const {
    for (const CPerso& perso : cast.Persos().In(inArea)) {
        if (perso.persona.effects.Has(effect) && FindPerso(perso.id)->area == inArea) {
            return &perso.persona.effects;
        }
    }
    return nullptr;
}

// Somebody who is here, else the first of all.
CPersoEffects* CAEngine::FindWornFX(int32_t effect) const {
    if (CPersoEffects* here = FindWornFX(effect, GetCurrentArea())) {
        return here;
    }
    const std::vector<CPerso*> all = cast.Persos().All();
    const auto wearer =
        std::ranges::find_if(all, [effect](const CPerso* perso) { return perso->persona.effects.Has(effect); });
    return wearer == all.end() ? nullptr : &(*wearer)->persona.effects;
}

CAdvFX* CAEngine::FindFX(int32_t effect) const {
    CAdvFX* onBox = effects.FindOnBox(effect);
    const bool isElsewhere = onBox && !IsCurrentArea(world, onBox->area);
    return isElsewhere && FindWornFX(effect, GetCurrentArea()) ? nullptr : onBox;
}

bool CAEngine::HangFX(CPerso& wearer, FXLink link, bool linkFlag) {
    if (CPersoEffects* before = FindWornFX(link.effect, wearer.area)) {
        before->HandOver(link);
    }
    effects.HandOver(link, wearer.area);
    return wearer.persona.effects.Add(std::move(link), linkFlag);
}

bool CAEngine::LoadFX(int32_t effect, int32_t perso) {
    CPerso* wearer = FindPerso(perso);
    return wearer && HangFX(*wearer, {.effect = effect, .scope = wearer->scope, .frame = {}, .isWhole = true}, true);
}

bool CAEngine::LoadFXOnPerso(int32_t effect, int32_t perso, const char* frame, bool linkFlag) {
    CPerso* wearer = FindPerso(perso);
    return wearer && HangFX(*wearer, {effect, wearer->scope, frame}, linkFlag);
}

bool CAEngine::LinkFX(int32_t effect, int32_t perso, const char* frame) {
    CPerso* wearer = FindPerso(perso);
    const std::optional<Scope> scope = effects.FindFloating(effect);
    return wearer && scope && HangFX(*wearer, {effect, *scope, frame}, true) && effects.TakeFloating(*scope, effect);
}

bool CAEngine::UnlinkFX(int32_t effect, int32_t perso) {
    CPerso* wearer = FindPerso(perso);
    const std::optional<Scope> scope = wearer ? wearer->persona.effects.DetachFX(effect) : std::nullopt;
    if (scope) {
        effects.AddFloating(*scope, effect);
    }
    return scope.has_value();
}

bool CAEngine::StartFX(int32_t effect) {
    if (CAdvFX* onBox = FindFX(effect)) {
        return onBox->Start();
    }
    CPersoEffects* worn = FindWornFX(effect);
    return worn && worn->StartFX(effect);
}

bool CAEngine::StopFX(int32_t effect) {
    if (CAdvFX* onBox = FindFX(effect)) {
        return onBox->Stop();
    }
    CPersoEffects* here = FindWornFX(effect, GetCurrentArea());
    return here && here->StopFX(effect);
}

bool CAEngine::SetFXPaused(int32_t effect, bool on) {
    if (CAdvFX* onBox = FindFX(effect)) {
        return onBox->SetPaused(on);
    }
    if (CPersoEffects* worn = FindWornFX(effect)) {
        return worn->SetPaused(effect, on);
    }
    return on ? world.ObjMan().PauseFX(effect) : world.ObjMan().ResumeFX(effect);  // it may float
}

bool CAEngine::IsFXPaused(int32_t effect) const {
    const CAdvFX* onBox = FindFX(effect);
    return onBox && onBox->IsPaused();
}

bool CAEngine::IsFXDone(int32_t effect) const {
    const CAdvFX* onBox = FindFX(effect);
    return onBox && onBox->IsDone();
}

// --- Sounds

bool CAEngine::PlaySound(int32_t id, int32_t volume, bool loop) {
    CAdvSnd* sound = sounds.Find(id);
    return sound && sound->Play(volume, loop);
}

bool CAEngine::StopSound(int32_t id) {
    CAdvSnd* sound = sounds.Find(id);
    return sound && sound->Stop();
}
