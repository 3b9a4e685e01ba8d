#include "adventure/vain_wait.h"

#include "entities/entite.h"
#include "objects/objman.h"

bool IsWaitInVain(const CObjMan& objects, int32_t entity, std::string_view state) {
    const CEntite* awaited = objects.FindEntity(entity);
    if (!awaited || !objects.IsPresent(*awaited) || awaited->dead) {
        return true;
    }
    return awaited->GetStandbyFlag() && !awaited->HasPostedEvent() && !awaited->animator.MayReach(state);
}
