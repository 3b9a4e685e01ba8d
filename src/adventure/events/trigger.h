// Where the player must stand, and how he must be turned, for an event to happen.
#pragma once

#include <cstdint>

#include "adventure/adventure_types.h"

class CObjMan;

enum class Orient : int32_t {
    kAny = 0,
    kAs = 1,    // "AS": he is in the entity's module
    kTo = 2,    // "TO": he looks at the entity
    kFace = 3,  // "FACE": they look at each other
};

struct CEvtTrigger {
    static constexpr int32_t kWholeModule = INT32_MAX;  // as a distance

    int32_t box = kNone;       // a game trigger of the decor; when there is one, the distance does not count
    int32_t distance = kNone;  // to the entity, in hundredths of a unit
    int32_t entity = kNone;
    Orient orient = Orient::kAny;

    bool NamesAPlace() const { return box != kNone || distance != kNone; }
    // Without a place of its own it holds all over the entity's module.
    CEvtTrigger OrWholeModule() const {
        return NamesAPlace() ? *this : CEvtTrigger{kNone, kWholeModule, entity, orient};
    }
    bool IsAroundEntity() const { return box == kNone && distance != kWholeModule; }
    bool Test(const CObjMan& objects, int32_t player) const;
};
