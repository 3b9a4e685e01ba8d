// The engine's share of a fight: the choice that the player is given.
#include <algorithm>
#include <utility>

#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "adventure/fights/combat.h"

bool CAEngine::AddFightList(Scope scope, int32_t id, int32_t inArea, std::vector<CFightChoice> choices) {
    return fights.AddList(scope, id, inArea, std::move(choices));
}

bool CAEngine::AddCombat(CombatDesc desc) {
    return fights.AddCombat(std::move(desc));
}

bool CAEngine::StartFight(int32_t fightList, int32_t combat) {
    // A talk that has been stopped for its own fight goes on after this one.
    if (!fights.CurrentCombat()) {
        fights.dialogue = kNone;
    }
    return ChooseFight(fightList, combat);
}

bool CAEngine::IsFightDone(int32_t fightList, int32_t combat) const {
    const CFightChoice* choice = fights.FindChoice(fightList, combat);
    return choice && IsCombatDone(choice->combat);
}

bool CAEngine::IsCombatDone(int32_t combat) const {
    const CCombat* found = fights.FindCombat(combat);
    return found && found->IsDone() && found != fights.CurrentCombat();  // that one is about to be fought again
}

bool CAEngine::IsCombatRunning(int32_t combat) const {
    return fights.CurrentCombat() && fights.CurrentCombat()->id == combat;
}

bool CAEngine::ChooseFight(int32_t fightList, int32_t combat) {
    const CFightChoice* choice = fights.FindChoice(fightList, combat);
    return choice && fights.Choose(*choice);
}

// The offer stands until the player has something to pick.
void CAEngine::OpenFightChoice() {
    const CAdvFightList* list = fights.FindList(fights.offeredList);
    if (!list) {
        fights.offeredList = kNone;
        return;
    }
    if (!CanChoose(*list)) {
        return;
    }
    if (!events->Focus()) {
        fights.dialogue = kNone;
    }
    fights.offeredList = kNone;
    fights.Open(*list);
    line.Stop();
    notifications.frame.exchangeEnded = true;
    MarkChoices(*list, ItemState::kEnabled);
}

// When a script has taken his last weapon, he goes on with the talk as if he had let the offer pass.
void CAEngine::CloseEmptyFightChoice() {
    const CAdvFightList* list = fights.OpenList();
    if (list && !CanChoose(*list)) {
        MarkChoices(*list, ItemState::kDisabled);
        fights.CloseList();
        input.returnKey = true;
    }
}

void CAEngine::SelectFightChoice(int32_t object) {
    const CAdvFightList& list = *fights.OpenList();
    const CFightChoice* choice = list.FindByObject(object);
    if (choice && fights.Choose(*choice)) {
        MarkChoices(list, ItemState::kDisabled);
    }
}

bool CAEngine::CanChoose(const CAdvFightList& list) const {
    return std::ranges::any_of(HeldChoices(list), [&](InventoryItem item) {
        return fights.FindCombat(list.FindByObject(item.object)->combat) != nullptr;
    });
}

void CAEngine::MarkChoices(const CAdvFightList& list, ItemState state) {
    for (const InventoryItem item : HeldChoices(list)) {
        notifications.itemStates.push_back({item, state});
    }
}

std::vector<InventoryItem> CAEngine::HeldChoices(const CAdvFightList& list) const {
    std::vector<InventoryItem> held;
    for (const CFightChoice& choice : list.choices) {
        const InventoryItem item = {choice.object, context.objects};
        if (InventoryHasObject(GetPlayerId(), item)) {
            held.push_back(item);
        }
    }
    return held;
}
