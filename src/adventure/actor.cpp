#include "adventure/actor.h"

#include "objects/objman.h"

CBJInfo::Actor ActorOf(const CObjMan& objects, int32_t entity) {
    CFrame frame;
    objects.GetEntityTransform(entity, frame);
    return {.id = entity, .place = frame.World()};
}
