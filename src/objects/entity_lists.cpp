#include "objects/entity_lists.h"

#include <algorithm>

#include "base/str.h"
#include "decor/owned_list.h"
#include "entities/entite.h"

CEntityLists::CEntityLists() = default;
CEntityLists::~CEntityLists() = default;

CEntite* CEntityLists::Player() const {
    const EntityVector& characters = (*this)[EntityList::kCharacters];
    return characters.empty() ? nullptr : characters.front().get();
}

CEntite* CEntityLists::FindIn(EntityList list, int32_t id) const {
    return list == EntityList::kCharacters && id == kPlayerEntity ? Player() : FindById((*this)[list], id);
}

CEntite* CEntityLists::Find(int32_t id) const {
    for (const EntityList list : kPlacedLists) {
        if (CEntite* found = FindIn(list, id)) {
            return found;
        }
    }
    return nullptr;
}

CEntite* CEntityLists::FindByName(const char* name) const {
    for (const EntityList list : kPlacedLists) {
        for (const auto& entity : (*this)[list]) {
            if (entity->name && EqualIgnoringCase(entity->name, name)) {
                return entity.get();
            }
        }
    }
    return nullptr;
}

EntityVector::iterator CEntityLists::Position(EntityList list, const CEntite& entity) {
    return std::ranges::find(List(list), &entity, &std::unique_ptr<CEntite>::get);
}

CEntite& CEntityLists::Add(EntityList list, std::unique_ptr<CEntite> entity) {
    return *List(list).emplace_back(std::move(entity));
}

void CEntityLists::Delete(EntityList list, const CEntite& entity) {
    const auto position = Position(list, entity);
    std::unique_ptr<CEntite> taken = std::move(*position);
    List(list).erase(position);
    if (!isWalked) {
        return;
    }
    for (const Hand hand : kHands) {
        taken->cargo.ReleaseHand(hand);
    }
    if (CEntite* holder = taken->cargo.Holder()) {
        holder->cargo.Detach(*taken);
    }
    taken->SetEnabled(false);
    deleted.push_back(std::move(taken));
}

void CEntityLists::MakePlayer(const CEntite& character) {
    const auto position = Position(EntityList::kCharacters, character);
    std::rotate(List(EntityList::kCharacters).begin(), position, position + 1);
}

void CEntityLists::SwapForms(const CEntite& character, const CEntite& alterEgo) {
    std::iter_swap(Position(EntityList::kCharacters, character), Position(EntityList::kAlterEgos, alterEgo));
}

std::vector<CEntite*> CEntityLists::BeginWalk() {
    isWalked = true;
    std::vector<CEntite*> placed;
    for (const EntityList list : kPlacedLists) {
        for (const auto& entity : List(list)) {
            placed.push_back(entity.get());
        }
    }
    return placed;
}

void CEntityLists::EndWalk() {
    isWalked = false;
    deleted.clear();
}
