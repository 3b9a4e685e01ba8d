#include "entities/figure/cargo.h"

#include <algorithm>

#include "entities/entite.h"

CEntityCargo::~CEntityCargo() {
    while (!carried.empty()) {
        Detach(*carried.back());
    }
    LeaveHolder();
}

bool CEntityCargo::PutInHand(CEntite& entity, Hand hand) {
    if (std::ranges::count(kHands, hand) == 0 || IsOrIsCarriedBy(entity)) {
        return false;
    }
    if (InHand(hand) != &entity) {
        ReleaseHand(hand);
        Carry(entity, owner.body.Handle(hand), hand);
        entity.SetEnabled(true);
    }
    return true;
}

bool CEntityCargo::AttachToFrame(CEntite& entity, std::string_view frameName) {
    CFrame* frame = owner.body.FindFrame(frameName);
    if (!frame || IsOrIsCarriedBy(entity)) {
        return false;
    }
    Carry(entity, *frame, std::nullopt);
    return true;
}

void CEntityCargo::Carry(CEntite& entity, CFrame& frame, std::optional<Hand> hand) {
    entity.cargo.LeaveHolder();
    entity.cargo.holder = &owner;
    entity.cargo.holdersHand = hand;
    carried.push_back(&entity);

    entity.body.Top().SetParent(&frame, true);
    entity.SetPlacement({frame.World().orientation.Multiply(kModelToWorldAxes), frame.World().position}, true);
    entity.collisions.withDecor = entity.collisions.withEntities = false;
    entity.area = owner.area;
    entity.SetModule(owner.module);
}

bool CEntityCargo::ReleaseHand(Hand hand) {
    CEntite* held = InHand(hand);
    return held && Detach(*held);
}

bool CEntityCargo::Detach(CEntite& entity) {
    if (entity.cargo.holder != &owner) {
        return false;
    }
    entity.cargo.LeaveHolder();
    entity.SetEnabled(false);
    return true;
}

void CEntityCargo::LeaveHolder() {
    if (holder) {
        std::erase(holder->cargo.carried, &owner);
        owner.body.Top().SetParent(g_RootFrame, true);
        holder = nullptr;
        holdersHand.reset();
    }
}

CEntite* CEntityCargo::InHand(Hand hand) const {
    const auto found = std::ranges::find_if(carried, [hand](const CEntite* e) { return e->cargo.holdersHand == hand; });
    return found == carried.end() ? nullptr : *found;
}

bool CEntityCargo::IsOrIsCarriedBy(const CEntite& entity) const {
    return &owner == &entity || (holder && holder->cargo.IsOrIsCarriedBy(entity));
}

void CEntityCargo::SetModuleOfHeld() {
    for (CEntite* entity : carried) {
        entity->area = owner.area;
        entity->SetModule(owner.module);
    }
}
