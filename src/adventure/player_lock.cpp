#include "adventure/player_lock.h"

#include "entities/entite.h"
#include "objects/objman.h"

void CPlayerLock::Take(CObjMan& objectManager) {
    const CEntite* player = objectManager.Player();
    if (IsHeld() || !player) {
        return;
    }
    objects = &objectManager;
    character = player->id;
    objects->LockEntity(character, true);
}

void CPlayerLock::Release() {
    if (!IsHeld()) {
        return;
    }
    // A character that was taken out of the world and loaded again meanwhile has come back without it.
    const CEntite* entity = objects->FindEntity(character);
    if (entity && entity->locks.byEngine > 0) {
        objects->LockEntity(character, false);
    }
    objects = nullptr;
}
