// Whatever stands in the world and is drawn from a model: a character, an object, a door leaf, a free effect.
//
// A frame of the world calls Update for every entity, and then MoveWithCollisions and CatchUpSounds for those that
// walk. Each topic has a member of its own. What concerns one topic alone is asked of that member; the operations here
// are those that concern several.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "decor/world_object.h"
#include "entities/animation/animator.h"
#include "entities/animation/automate.h"
#include "entities/figure/body.h"
#include "entities/figure/cargo.h"
#include "entities/figure/collisions.h"
#include "entities/figure/effect_tables.h"
#include "entities/figure/extent.h"
#include "entities/figure/shade.h"
#include "entities/figure/sounds.h"
#include "entities/figure/waiter_list.h"
#include "entities/figure/walk.h"
#include "entities/saved_placement.h"

class CCamera;
class CDecMan;
class CImageBase;
class CScreenRegion;

// As the module of an entity: it has no place, and begins switched off.
constexpr int32_t kNoModule = -1;

struct EntityDef {
    std::string name = {};
    int32_t id = 0;
    int32_t area = 0;
    int32_t module = kNoModule;
    int32_t scale = 100;         // percent
    int32_t radius = 300;        // of its cylinder, in thousandths; 0: the model's height
    TurnSpeeds turnSpeeds = {};  // else the model's
    int32_t shadow = -1;         // 1, 0, or -1: as the model has it
    int32_t transformMode = 0;   // from 1 on, an object follows the shade as characters do
};

// What moves it: its own automaton when that has a name, else the animation file, else whatever the model has.
struct EntitySetup {
    std::vector<EntitySoundDef> sounds = {};  // of its family, its model and its own
    AutomateSource automaton = {};
    std::string animationFile = {};
};

// While it has more locks than unlocks the keys do not move it.
struct EntityLocks {
    void Change(bool lock, bool byScript) { (byScript ? byScripts : byEngine) += lock ? 1 : -1; }
    bool IsLocked() const { return byScripts + byEngine > 0; }
    void ForgetSpareUnlocks() { byScripts = std::max(byScripts, -byEngine); }

    int32_t byScripts = 0;  // only these are saved: the other holders are gone after a restore
    int32_t byEngine = 0;
};

class CEntite : public CEntiteBase {
public:
    // The decor manager, the model and the bank must outlive it. Without a bank it is silent.
    CEntite(CDecMan& decMan, const CModeleBase& model, CSndBank* soundBank, const EntityDef& def);
    ~CEntite() override;

    // Once, before all else. False, after a warning, when its own automaton does not load: delete it then.
    bool Setup(const EntitySetup& setup = {});

    const CModeleBase& Model() const { return model; }
    // For whoever looks at it and may outlive it. It does not keep it alive.
    std::weak_ptr<CEntite> Watch() const { return self; }
    // At the pelvis; it faces along -z.
    const CFrame& GetFrame() const override { return body.Facing(); }
    void SetEnabled(bool on) override;

    // --- The frame

    // Walks, animates, calls the waiters that are due and registers it as an obstacle. Only the living in the current
    // area move; the others lose their events. A waiter may do anything to the entity but delete it.
    void Update(double seconds);
    bool MovesAgainstDecor() const { return collisions.withDecor && !collisions.isBox && !dead; }
    void MoveWithCollisions();
    // Update leaves out the sounds of one that has yet to be moved. This does them, and otherwise nothing.
    void CatchUpSounds(double seconds);
    void StopSounds() { sounds.Stop(); }

    // --- Its place

    // Of the top frame, in the world.
    const Placement& GetPlacement() const { return body.Top().World(); }
    // The scale stays. Who is in mid-stride comes to rest there.
    void SetPlacement(Placement place, bool withOrientation);
    void SetPlacement(const CFrame& frame, bool withOrientation) { SetPlacement(frame.World(), withOrientation); }
    // Into the box's module, too. False when the current area has no such position box.
    bool PutOnBox(int32_t box, bool withOrientation);
    // What it carries follows, also into `area`: set that first.
    void SetModule(int32_t newModule);

    // --- Events, states and waiters

    void PostEvent(int32_t event) { events.Post(event); }
    void ClearEvents() { events = {}; }
    bool HasPostedEvent() const { return events.Event() != AutoEvent::none; }
    // Both answer as the animator does. With `runNow` the pose is taken at once.
    bool SetState(std::string_view state, bool runNow);
    bool SetAnimTime(double time, bool runNow);
    bool GetStandbyFlag() const { return animator.IsStandby(); }

    // Called when the animation of the state that it names has ended. Refused when there is no such state.
    bool AddStateWaiter(std::unique_ptr<CCallback> waiter);
    // Called in each update once `pulse` is set.
    bool AddPulseWaiter(std::unique_ptr<CCallback> waiter);
    // Called when this walk, or the next, has ended. Refused without an automaton.
    bool AddGotoWaiter(std::unique_ptr<CCallback> waiter);
    bool RemoveStateWaiter(int32_t waiterId) { return stateWaiters.Remove(waiterId); }
    bool RemovePulseWaiter(int32_t waiterId) { return pulseWaiters.Remove(waiterId); }
    bool RemoveGotoWaiter(int32_t waiterId) { return gotoWaiters.Remove(waiterId); }
    void FireGotoWaiters() { gotoWaiters.FireAll(id, name); }

    // --- Walking and turning: see CEntityWalk

    // It stops two radii and a half metre before the target, and `slack` further. Who gets no nearer for five seconds
    // gives up, or is put there if a waiter needs it; without the target's module he stays in his own.
    void WalkPath(const CFrame& target, float slack, bool orientAtEnd, int32_t targetModule = kNoModule);
    bool StopMove() { return walk.Stop(); }  // calls no waiter
    bool TurnTowards(const CVector3& point, int32_t tolerance, bool immediate);
    bool StartTurn(const CVector3& point, int32_t tolerance) { return walk.StartTurn(point, tolerance); }

    // --- For the renderer

    const OrientedBox& GetWorldBounds() const { return extent.WorldBounds(); }
    // After its frames were moved from outside. Also of what it carries.
    void InvalidateBounds();
    // The one part to draw for that camera, of a model with levels of detail; else 0.
    int32_t SelectLod(const CCamera& camera) const;
    void FaceSpritesToCamera(const CFrame& camera);
    // Aims the projector at it, over level ground at its feet, and adds to the region where the shadow may fall.
    void UpdateShadowMap(CCamera* projector, CCamera* viewer, CScreenRegion& region, CImageBase* destination,
                         CImageBase* depths);

    // --- Saves

    // The block "Entite".
    virtual bool Save();
    // Inside that block; missing keys change nothing. The switches, the locks and the holder are for its owner to read,
    // who then calls SetModule.
    void Restore();

    int32_t area;
    bool visible = true;
    bool dead = false;   // it keeps its pose, and is a box to others
    bool pulse = false;  // once given, it stays
    EntityLocks locks;
    std::vector<SavedPlacement> savedPlacements;  // to come back to, the newest last

    CEntityBody body;
    CEntityAnimator animator{body};
    CEntityWalk walk{body, animator, events};
    CEntityCollisions collisions;
    CEntityCargo cargo{*this};
    CEntityShade shade;
    EffectTables effect;

protected:
    CDecMan& decMan;

private:
    void SaveWalk() const;
    void RestoreWalk();
    bool StartAnimation(const EntitySetup& setup);
    void Animate(double seconds);
    void TurnInPlace(double seconds, int32_t turnEvent);
    void JumpToGoal();
    void UpdateSounds(double seconds);
    void RegisterCollider();
    void UpdateLightState();

    const CModeleBase& model;
    std::unique_ptr<CAutomate> ownAutomaton;
    TurnSpeeds turnSpeeds;
    float width = 0.0f;  // in its first pose
    int32_t goalModule = kNoModule;
    CEntityExtent extent{body};
    CPendingEvents events;
    AnimationStep lastStep;
    CEntitySounds sounds;
    bool areSoundsDue = false;
    CWaiterList stateWaiters;
    CWaiterList pulseWaiters;
    CWaiterList gotoWaiters;
    const std::shared_ptr<CEntite> self{this, [](CEntite*) {}};
};
