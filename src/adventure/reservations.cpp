#include "adventure/reservations.h"

#include "adventure/adventure_types.h"
#include "objects/objman.h"

struct CReservations::Hold {
    CObjMan& objects;
    const EntityList list;
    const int32_t id;

    ~Hold() { objects.RemoveEntity(list, id); }
};

Reservation CReservations::Reserve(EntityList list, int32_t id) {
    std::weak_ptr<const Hold>& known = holds[{list, id}];
    std::shared_ptr<const Hold> hold = known.lock();
    if (!hold) {
        hold = std::make_shared<const Hold>(objects, list, id);
        known = hold;
    }
    return hold;
}

Reservation CReservations::LoadThing(int32_t id, bool active) {
    if (!objects.PlaceObject(id, kNoBox)) {
        return nullptr;
    }
    if (!active && !objects.IsObjectHeld(id)) {
        objects.SetEntityActive(id, false);
    }
    return Reserve(EntityList::kObjects, id);
}
