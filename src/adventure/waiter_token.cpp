#include "adventure/waiter_token.h"

#include <utility>

#include "adventure/adventure_types.h"
#include "entities/entite.h"
#include "framework/callback_node.h"
#include "objects/objman.h"

bool IsWaitInVain(const CObjMan& objects, int32_t entity, std::string_view state) {
    const CEntite* awaited = objects.FindEntity(entity);
    if (!awaited || !objects.IsPresent(*awaited) || awaited->dead) {
        return true;
    }
    return awaited->GetStandbyFlag() && !awaited->HasPostedEvent() && !awaited->animator.MayReach(state);
}

bool CWaiterToken::Await(CObjMan& objects, int32_t entity, const char* state, std::function<void()> then) {
    return objects.AddStateWaiter(MakeWaiter(state, std::move(then)), entity);
}

std::unique_ptr<CCallback> CWaiterToken::MakeWaiter(const char* state, std::function<void()> then) {
    if (!life) {
        life = std::make_shared<Life>();
    }
    // It has no id, so that nobody who takes his own waiter back by id hits this one.
    return std::make_unique<CNotifyNode>(state, kNone, [alive = std::weak_ptr(life), then = std::move(then)] {
        if (!alive.expired()) {
            then();
        }
    });
}
