// The operations on one entity, by its id.
#include <cmath>
#include <type_traits>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/callback_node.h"
#include "objects/entity_factory.h"
#include "objects/objman.h"
#include "objects/sight.h"
#include "sound/snd_bank.h"

namespace {

// In degrees.
constexpr int32_t kFieldOfView = 40;  // to each side
constexpr int32_t kTurnTolerance = 20;

const CVector3& PositionOf(const CEntiteBase& thing) {
    return thing.GetFrame().World().position;
}

bool ShareModule(const CEntite* a, const CEntite* b) {
    return a && b && a->area == b->area && a->module == b->module;
}

}  // namespace

// False when there is no such entity. Else the action's answer, or true for an action that gives none.
template <class Action>
bool CObjMan::WithEntity(int32_t id, Action action) const {
    CEntite* entity = FindEntity(id);
    if (!entity) {
        return false;
    }
    if constexpr (std::is_void_v<std::invoke_result_t<Action, CEntite&>>) {
        action(*entity);
        return true;
    } else {
        return action(*entity);
    }
}

// ---- Reading ----

bool CObjMan::GetEntityNameAndType(int32_t id, CStr& name, CStr& type) const {
    return WithEntity(id, [&](CEntite& e) {
        name = e.name;
        type = factory->TypeOf(e).c_str();
    });
}

bool CObjMan::GetEntityArea(int32_t id, int32_t& area) const {
    return WithEntity(id, [&](CEntite& e) { area = e.area; });
}

bool CObjMan::GetEntityModule(int32_t id, int32_t& module) const {
    return WithEntity(id, [&](CEntite& e) { module = e.module; });
}

bool CObjMan::GetEntityTransform(int32_t id, CFrame& frame) const {
    return WithEntity(id, [&](CEntite& e) {
        frame.SetPosition(g_RootFrame, e.GetPlacement().position);
        frame.SetOrientation(g_RootFrame, e.GetPlacement().orientation);
    });
}

bool CObjMan::GetEntityLabel(int32_t id, CStr& label) const {
    return WithEntity(id, [&](CEntite& e) { label = CStr(e.animator.StateName()); });
}

bool CObjMan::GetEntityPulse(int32_t id) const {
    return WithEntity(id, [](CEntite& e) { return e.pulse; });
}

bool CObjMan::GetEntityDistance(int32_t id, int32_t other, float& distance) const {
    const CEntite* a = FindEntity(id);
    const CEntite* b = FindEntity(other);
    if (!ShareModule(a, b) || !a->enabled || !b->enabled) {
        return false;
    }
    distance = std::sqrt((PositionOf(*a) - PositionOf(*b)).LengthSquared());
    return true;
}

bool CObjMan::IsNearAndFacing(int32_t id, int32_t other, float distance) const {
    if (distance == 0.0f) {
        return ShareModule(FindEntity(id), FindEntity(other));
    }
    float apart = 0.0f;
    return GetEntityDistance(id, other, apart) && apart < distance;
}

bool CObjMan::IsNearAndInView(int32_t id, int32_t other, float distance) const {
    return IsNearAndFacing(id, other, distance) && IsInView(*FindEntity(id), *FindEntity(other), kFieldOfView);
}

bool CObjMan::IsNearAndInViewB(int32_t id, int32_t other, float distance) const {
    return IsNearAndInView(id, other, distance) && IsNearAndInView(other, id, distance);
}

bool CObjMan::IsEntityInBox(int32_t id, int32_t gameTrigger) const {
    return WithEntity(id, [&](CEntite& e) { return IsInCurrentArea(e) && decMan.IsInGameTrigger(e, gameTrigger); });
}

bool CObjMan::EntityListHas(int32_t id, int32_t other) const {
    const int32_t touched = other == kPlayerEntity && Player() ? Player()->id : other;
    return WithEntity(id, [&](CEntite& e) { return e.collisions.HasTouched(touched); });
}

bool CObjMan::TestEntityState(int32_t id) const {
    return WithEntity(id, [](CEntite& e) { return e.GetStandbyFlag(); });
}

bool CObjMan::TestEntityFlagB(int32_t id) const {
    return WithEntity(id, [](CEntite& e) { return e.walk.HasPendingTurn(); });
}

// ---- Switches ----

void CObjMan::NoteLookChanged(const CEntite& entity) {
    if (entities.FindIn(EntityList::kFixedDecorObjects, entity.id) == &entity) {
        fixedDecorDirty = true;
    }
}

bool CObjMan::SetEntityActive(int32_t id, bool on) {
    return WithEntity(id, [&](CEntite& e) {
        e.SetEnabled(on);
        NoteLookChanged(e);
    });
}

bool CObjMan::IsEntityActive(int32_t id) const {
    return WithEntity(id, [](CEntite& e) { return e.enabled; });
}

bool CObjMan::SetEntityVisible(int32_t id, bool on) {
    return WithEntity(id, [&](CEntite& e) {
        e.visible = on;
        NoteLookChanged(e);
    });
}

bool CObjMan::IsEntityVisible(int32_t id) const {
    return WithEntity(id, [](CEntite& e) { return e.visible; });
}

bool CObjMan::SetEntityColDec(int32_t id, bool on) {
    return WithEntity(id, [&](CEntite& e) { e.collisions.withDecor = on; });
}

bool CObjMan::SetEntityColEnt(int32_t id, bool on) {
    return WithEntity(id, [&](CEntite& e) { e.collisions.withEntities = on; });
}

bool CObjMan::SetEntityColBox(int32_t id, bool on) {
    return WithEntity(id, [&](CEntite& e) { e.collisions.isBox = on; });
}

bool CObjMan::ResetEntityCollisions(int32_t id) {
    return WithEntity(id, [](CEntite& e) { e.collisions.Reset(); });
}

bool CObjMan::SetEntityValue(int32_t id, bool randomStates) {
    return WithEntity(id, [&](CEntite& e) {
        e.animator.randomTransitions = randomStates && e.animator.Automaton();
        return e.animator.Automaton() != nullptr;
    });
}

bool CObjMan::LockEntity(int32_t id, bool on, bool byScript) {
    return WithEntity(id, [&](CEntite& e) { e.locks.Change(on, byScript); });
}

bool CObjMan::IsEntityLocked(int32_t id) const {
    return WithEntity(id, [](CEntite& e) { return e.locks.IsLocked(); });
}

void CObjMan::ForgetSpareUnlocks() {
    for (const EntityList list : kPlacedLists) {
        for (const auto& entity : entities[list]) {
            entity->locks.ForgetSpareUnlocks();
        }
    }
}

bool CObjMan::KillEntity(int32_t id) {
    return WithEntity(id, [](CEntite& e) { e.dead = true; });
}

bool CObjMan::IsEntityDead(int32_t id) const {
    return WithEntity(id, [](CEntite& e) { return e.dead; });
}

CEntite* CObjMan::FindDecorObject(int32_t decorObject) const {
    for (const EntityList list : {EntityList::kDecorObjects, EntityList::kFixedDecorObjects}) {
        if (CEntite* found = entities.FindIn(list, DecorEntityId(list, decorObject))) {
            return found;
        }
    }
    return nullptr;
}

bool CObjMan::TestEntityType(int32_t decorObject, bool on) {
    const CEntite* object = FindDecorObject(decorObject);
    return object && SetEntityActive(object->id, on);
}

bool CObjMan::GetEntityTypeFlag(int32_t decorObject) const {
    const CEntite* object = FindDecorObject(decorObject);
    return object && object->enabled;
}

// ---- Events, states and waiters ----

bool CObjMan::SendEntityEvent(int32_t code, int32_t id) {
    return WithEntity(id, [&](CEntite& e) { e.PostEvent(code); });
}

bool CObjMan::ClearEntityEvents(int32_t id) {
    return WithEntity(id, [](CEntite& e) { e.ClearEvents(); });
}

// The pose is taken at once: a corpse needs it before KillEntity freezes it.
bool CObjMan::PlayEntityAnim(int32_t id, const char* state) {
    return WithEntity(id, [&](CEntite& e) { return e.SetState(state, true); });
}

bool CObjMan::AddStateWaiter(std::unique_ptr<CCallback> waiter, int32_t id) {
    return WithEntity(id, [&](CEntite& e) { return e.AddStateWaiter(std::move(waiter)); });
}

bool CObjMan::AddPulseWaiter(std::unique_ptr<CCallback> waiter, int32_t id) {
    return WithEntity(id, [&](CEntite& e) { return e.AddPulseWaiter(std::move(waiter)); });
}

bool CObjMan::AddGotoWaiter(std::unique_ptr<CCallback> waiter, int32_t id) {
    return WithEntity(id, [&](CEntite& e) { return e.AddGotoWaiter(std::move(waiter)); });
}

bool CObjMan::RemoveStateWaiter(int32_t waiterId, int32_t id) {
    return WithEntity(id, [&](CEntite& e) { return e.RemoveStateWaiter(waiterId); });
}

bool CObjMan::RemovePulseWaiter(int32_t waiterId, int32_t id) {
    return WithEntity(id, [&](CEntite& e) { return e.RemovePulseWaiter(waiterId); });
}

bool CObjMan::RemoveGotoWaiter(int32_t waiterId, int32_t id) {
    return WithEntity(id, [&](CEntite& e) { return e.RemoveGotoWaiter(waiterId); });
}

// ---- Moving ----

bool CObjMan::PutEntityOnBox(int32_t id, int32_t box, bool withOrientation) {
    return WithEntity(id, [&](CEntite& e) { return e.PutOnBox(box, withOrientation); });
}

bool CObjMan::MoveToEntity(int32_t id, int32_t other, bool withOrientation) {
    const CEntite* goal = FindEntity(other);
    return goal && WithEntity(id, [&](CEntite& e) {
               e.SetPlacement(goal->GetPlacement(), withOrientation);
               e.area = goal->area;
               e.SetModule(goal->module);
           });
}

bool CObjMan::SetEntityModule(int32_t id, int32_t module) {
    return WithEntity(id, [&](CEntite& e) { e.SetModule(module); });
}

bool CObjMan::SetEntityAreaModule(int32_t id, int32_t area, int32_t module) {
    return WithEntity(id, [&](CEntite& e) {
        e.area = area;
        e.SetModule(module);
    });
}

bool CObjMan::SetEntityMatrix(int32_t id, const CFrame& frame) {
    return WithEntity(id, [&](CEntite& e) { e.SetPlacement(frame, true); });
}

bool CObjMan::UpdateEntityTransform(int32_t id) {
    return WithEntity(id, [](CEntite& e) {
        e.InvalidateBounds();
        e.Update(0.0);
    });
}

bool CObjMan::SaveEntityPosition(int32_t id) {
    return WithEntity(id, [](CEntite& e) { e.savedPlacements.push_back({e.GetPlacement(), e.module}); });
}

bool CObjMan::GotoPoint(int32_t id, const CFrame& goal, int32_t module, int32_t distance, bool orientAtEnd) {
    const float slack = static_cast<float>(distance) * distanceScale * 0.001f;
    return WithEntity(id, [&](CEntite& e) { e.WalkPath(goal, slack, orientAtEnd, module); });
}

bool CObjMan::GotoBox(int32_t id, int32_t box, int32_t distance, bool orientAtEnd) {
    const CDecorBox* goal = decMan.FindPositionBox(box);
    return goal && GotoPoint(id, goal->GetFrame(), goal->module, distance, orientAtEnd);
}

bool CObjMan::GotoEntryBox(int32_t id, int32_t entryBox, int32_t distance, bool orientAtEnd) {
    const CDecorBox* goal = decMan.FindEntryBox(entryBox);
    return goal && GotoPoint(id, goal->GetFrame(), goal->module, distance, orientAtEnd);
}

bool CObjMan::GotoEntity(int32_t id, int32_t target, int32_t distance, bool orientAtEnd) {
    const CEntite* goal = FindEntity(target);
    const int32_t module = goal && IsInCurrentArea(*goal) ? goal->module : kNoModule;
    return goal && GotoPoint(id, goal->GetFrame(), module, distance, orientAtEnd);
}

bool CObjMan::StopEntityMove(int32_t id) {
    return WithEntity(id, [](CEntite& e) { e.StopMove(); });
}

// ---- Turning ----

bool CObjMan::FaceEntityNow(int32_t id, int32_t target, bool immediate, int32_t tolerance) {
    const CEntite* goal = FindEntity(target);
    return goal && WithEntity(id, [&](CEntite& e) { return e.TurnTowards(PositionOf(*goal), tolerance, immediate); });
}

bool CObjMan::FaceBoxNow(int32_t id, int32_t box, bool immediate, int32_t tolerance) {
    const CDecorBox* goal = decMan.FindPositionBox(box);
    return goal && WithEntity(id, [&](CEntite& e) { return e.TurnTowards(PositionOf(*goal), tolerance, immediate); });
}

bool CObjMan::OrientEntityTowards(int32_t id, int32_t target) {
    const CEntite* goal = FindEntity(target);
    return goal && WithEntity(id, [&](CEntite& e) { return e.StartTurn(PositionOf(*goal), kTurnTolerance); });
}

bool CObjMan::OrientTowardsBox(int32_t id, int32_t box) {
    const CDecorBox* goal = decMan.FindPositionBox(box);
    return goal && WithEntity(id, [&](CEntite& e) { return e.StartTurn(PositionOf(*goal), kTurnTolerance); });
}

// ---- Hands ----

bool CObjMan::PutInHand(int32_t character, int32_t object, int32_t hand) {
    CEntite* held = FindEntity(object);
    return held && WithEntity(character, [&](CEntite& e) { return e.cargo.PutInHand(*held, static_cast<Hand>(hand)); });
}

bool CObjMan::RemoveFromHand(int32_t character, int32_t hand) {
    return WithEntity(character, [&](CEntite& e) { return e.cargo.ReleaseHand(static_cast<Hand>(hand)); });
}

bool CObjMan::HasInHand(int32_t character, int32_t hand) const {
    return WithEntity(character, [&](CEntite& e) { return e.cargo.InHand(static_cast<Hand>(hand)) != nullptr; });
}

bool CObjMan::IsObjectHeld(int32_t object) const {
    return WithEntity(object, [](CEntite& e) { return e.cargo.Holder() != nullptr; });
}

// ---- Sounds ----

bool CObjMan::PlaySoundAtEntity(CSndInstance3D& sound, int32_t id, bool apply) const {
    return WithEntity(id, [&](CEntite& e) { sound.SetPosition(PositionOf(e), apply); });
}

bool CObjMan::PlaySoundAtBox(CSndInstance3D& sound, int32_t box, bool apply) const {
    const CDecorBox* place = decMan.FindPositionBox(box);
    if (place) {
        sound.SetPosition(PositionOf(*place), apply);
    }
    return place != nullptr;
}
