// Who needs which thing in the world.
#pragma once

#include <cstdint>
#include <map>
#include <memory>

class CObjMan;

// Keeps a thing in the world. Scripts, hands and fights may name the same one: it goes with the last reservation.
using Reservation = std::shared_ptr<const void>;

// The world must outlive the reservations.
class CReservations {
public:
    explicit CReservations(CObjMan& objects) : objects(objects) {}

    // The thing may come later.
    Reservation Reserve(int32_t id);
    // One without a place, for somebody's hand. Unless it is wanted `active`, it is switched off until a hand takes it.
    // Null when the world cannot load it.
    Reservation LoadThing(int32_t id, bool active = false);

private:
    struct Hold;

    CObjMan& objects;
    std::map<int32_t, std::weak_ptr<const Hold>> holds;
};
