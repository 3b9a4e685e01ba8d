#include "adventure/actor.h"

#include "decor/dec_man.h"
#include "objects/objman.h"
#include "world/eng.h"

CBJInfo::Actor ActorOf(const CObjMan& objects, int32_t entity) {
    CFrame frame;
    objects.GetEntityTransform(entity, frame);
    return {.id = entity, .place = frame.World()};
}

CBJInfo WithContext(CBJInfo moment, const CEng& world, StoryPosition position) {
    moment.position = position;
    world.DecMan().GetCurrentArea(moment.area);
    world.GetTrackerTargetId(moment.target);
    world.ObjMan().GetEntityModule(kPlayerEntity, moment.module);
    if (CStr name, type; world.ObjMan().GetEntityNameAndType(moment.player.id, name, type)) {
        moment.player.name = name.text;
    }
    return moment;
}
