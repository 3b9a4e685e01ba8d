#include "adventure/reservations.h"

#include "adventure/adventure_types.h"
#include "objects/objman.h"

struct CReservations::Hold {
    CObjMan& objects;
    const int32_t id;

    ~Hold() { objects.RemoveEntity(EntityList::kObjects, id); }
};

Reservation CReservations::Reserve(int32_t id) {
    std::weak_ptr<const Hold>& known = holds[id];
    std::shared_ptr<const Hold> hold = known.lock();
    if (!hold) {
        hold = std::make_shared<const Hold>(objects, id);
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
    return Reserve(id);
}
