#include "adventure/events/trigger.h"

#include <cmath>

#include "objects/objman.h"

namespace {

constexpr float kAnyDistance = 0.0f;

bool IsInPlace(const CEvtTrigger& trigger, const CObjMan& objects, int32_t player) {
    if (trigger.box != kNone) {
        return objects.IsEntityInBox(player, trigger.box);
    }
    float distance = 0.0f;
    return objects.GetEntityDistance(player, trigger.entity, distance) &&
           std::trunc(distance * 100.0) < static_cast<uint32_t>(trigger.distance);
}

}  // namespace

bool CEvtTrigger::Test(const CObjMan& objects, int32_t player) const {
    if (!IsInPlace(*this, objects, player)) {
        return false;
    }
    switch (orient) {
        case Orient::kAny:
            return true;
        case Orient::kAs:
            return objects.IsNearAndFacing(player, entity, kAnyDistance);
        case Orient::kTo:
            return objects.IsNearAndInView(player, entity, kAnyDistance);
        case Orient::kFace:
            return objects.IsNearAndInViewB(player, entity, kAnyDistance);
    }
    return false;
}
