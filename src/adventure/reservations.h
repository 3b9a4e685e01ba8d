// Who needs what in the world.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <utility>

#include "objects/entity_lists.h"

class CObjMan;

// Keeps an entity in the world. A header and a chapter may load one character; scripts, hands and fights may name one
// thing. It goes with the last reservation.
using Reservation = std::shared_ptr<const void>;

// The world must outlive the reservations.
class CReservations {
public:
    explicit CReservations(CObjMan& objects) : objects(objects) {}

    // The entity may come later.
    Reservation Reserve(EntityList list, int32_t id);
    // A thing without a place, for somebody's hand. Unless it is wanted `active`, it is switched off until a hand takes
    // it. Null when the world cannot load it.
    Reservation LoadThing(int32_t id, bool active = false);

private:
    struct Hold;

    CObjMan& objects;
    std::map<std::pair<EntityList, int32_t>, std::weak_ptr<const Hold>> holds;
};
