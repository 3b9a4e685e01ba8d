#include "adventure/player_lock.h"

#include <utility>

#include "entities/entite.h"
#include "objects/objman.h"

void CPlayerLock::Take(CObjMan& objectManager, int32_t who) {
    const CEntite* entity = objectManager.FindEntity(who);
    if (IsHeld() || !entity) {
        return;
    }
    objects = &objectManager;
    character = entity->id;
    locked = entity->Watch();
    objects->LockEntity(character, true);
}

bool CPlayerLock::Release() {
    CObjMan* lockedIn = std::exchange(objects, nullptr);
    return lockedIn && !locked.expired() && lockedIn->LockEntity(character, false);
}
