#include "adventure/fights/fight_list.h"

#include <algorithm>
#include <utility>

CAdvFightList::CAdvFightList(Scope scope, int32_t id, int32_t area, std::vector<CFightChoice> choices,
                             CReservations& reservations)
    : CAdvObject(scope, id, area), choices(std::move(choices)) {
    for (const CFightChoice& choice : this->choices) {
        if (choice.weapon != kNone) {
            weapons.push_back(reservations.LoadThing(choice.weapon));
        }
    }
}

const CFightChoice* CAdvFightList::FindByObject(int32_t object) const {
    const auto found = std::ranges::find(choices, object, &CFightChoice::object);
    return found == choices.end() ? nullptr : &*found;
}

const CFightChoice* CAdvFightList::FindByCombat(int32_t combat) const {
    const auto found = combat == kNone ? choices.begin() : std::ranges::find(choices, combat, &CFightChoice::combat);
    return found == choices.end() ? nullptr : &*found;
}
