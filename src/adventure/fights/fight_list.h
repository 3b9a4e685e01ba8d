// The ways in which the player may go into one fight.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/adv_object.h"
#include "adventure/fights/fighters.h"
#include "adventure/reservations.h"

class CAdvFightList final : public CAdvObject {
public:
    const std::vector<CFightChoice> choices;

    CAdvFightList(Scope scope, int32_t id, int32_t area, std::vector<CFightChoice> choices,
                  CReservations& reservations);

    // Each gives the first match, or null. Combat kNone is the first choice.
    const CFightChoice* FindByObject(int32_t object) const;
    const CFightChoice* FindByCombat(int32_t combat) const;

private:
    std::vector<Reservation> weapons;
};
