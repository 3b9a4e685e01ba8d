#include "adventure/fights/armoury.h"

#include "adventure/adventure_types.h"
#include "objects/objman.h"

void CArmoury::Reserve(int32_t weapon) {
    if (weapon == kNone) {
        return;
    }
    ++users[weapon];
    if (objects.PlaceObject(weapon, kNoBox)) {
        objects.SetEntityActive(weapon, false);
    }
}

void CArmoury::Release(int32_t weapon) {
    if (weapon != kNone && --users[weapon] == 0) {
        objects.RemoveEntity(EntityList::kObjects, weapon);
    }
}
