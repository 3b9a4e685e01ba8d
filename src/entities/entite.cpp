#include "entities/entite.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "decor/dec_man.h"
#include "entities/animation/anim_family.h"
#include "framework/callback_node.h"
#include "scene/screen_rect.h"
#include "scene/shadow_map.h"

CEntite::CEntite(CDecMan& decMan, const CModeleBase& model, CSndBank* soundBank, const EntityDef& def)
    : CEntiteBase(def.name.c_str(), def.id, def.module),
      area(def.area),
      body(model),
      collisions(body, model, def.id, def.radius),
      effect(model),
      decMan(decMan),
      model(model),
      turnSpeeds(WithFallback(def.turnSpeeds, model.GetTurnSpeeds())),
      sounds(soundBank) {
    enabled = module != kNoModule;
    body.Top().SetScale(g_RootFrame, def.scale < 1 ? 1.0f : static_cast<float>(def.scale) * 0.01f);
    shade.castsShadow = def.shadow < 0 ? model.CastsShadow() : def.shadow == 1;
    shade.tracking = body.HasPivot() && (def.transformMode >= 1 || model.IsCharacter());
}

CEntite::~CEntite() = default;

bool CEntite::Setup(const EntitySetup& setup) {
    if (!StartAnimation(setup)) {
        return false;
    }
    SetPlacement(placement, true);
    width = 2.0f * GetWorldBounds().halfExtents[0];
    sounds.Define(setup.sounds);
    SetModule(module);
    Update(0.0);
    return true;
}

bool CEntite::StartAnimation(const EntitySetup& setup) {
    const CAutomate* automaton = model.GetAutomaton();
    const CStateAnim* plain = model.GetPauseAnimation();
    if (!setup.automaton.name.empty()) {
        ownAutomaton = CAutomate::Load(setup.automaton, model.Family(), model.AnimatedKind());
        if (!ownAutomaton) {
            return false;
        }
        automaton = ownAutomaton.get();
    } else if (!setup.animationFile.empty()) {
        automaton = nullptr;
        plain = model.Family().LoadStateAnim(setup.animationFile, model.AnimatedKind());
    }
    if (automaton) {
        animator.Run(*automaton);
    } else if (plain) {
        animator.Run(*plain);
    }
    return true;
}

void CEntite::SetEnabled(bool on) {
    enabled = on;
    if (on) {
        collisions.Unsettle();
        UpdateLightState();
    } else {
        StopSounds();
    }
}

// ---- The frame ----

void CEntite::Update(double seconds) {
    shade.Fade(seconds);
    lastStep = {};
    const bool moves = animator.HasAnimation() && !dead && area != kNoArea && area == decMan.CurrentAreaId();
    if (moves) {
        Animate(seconds);
    } else {
        ClearEvents();
    }
    areSoundsDue = moves && animator.Automaton() && MovesAgainstDecor();
    if (!areSoundsDue) {
        UpdateSounds(seconds);
    }
    RegisterCollider();
}

void CEntite::Animate(double seconds) {
    if (pulse) {
        pulseWaiters.FireAll(id, name);
    }
    if (animator.Automaton()) {
        const bool isBarred = walk.IsBarred(seconds);
        if (isBarred && gotoWaiters.IsEmpty()) {
            walk.Stop();
        } else if (isBarred) {
            JumpToGoal();
            FireGotoWaiters();
        } else if (walk.Step()) {
            FireGotoWaiters();
        }
        walk.RetryTurn();
    }
    const CPendingEvents posted = std::exchange(events, {});
    const AnimationStep step = animator.Step(seconds, posted.Event());
    if (const AutoState* state = animator.State()) {
        collisions.AllowMove(step.changed || step.restarted || !state->noCollision);
        TurnInPlace(seconds, posted.Turn());
    }
    InvalidateBounds();
    // Last, so that they find it whole in its new state. They may update it again.
    if (step.ended) {
        stateWaiters.FireState(step.previous, id, name);
    }
    lastStep = step;
}

void CEntite::TurnInPlace(double seconds, int32_t turnEvent) {
    const TurnKind kind = animator.State()->turn;
    if (kind == TurnKind::kNone || turnEvent == AutoEvent::none) {
        return;
    }
    const double degrees = seconds * (kind == TurnKind::kFirst ? turnSpeeds.first : turnSpeeds.second);
    const auto radians = static_cast<float>(degrees * std::numbers::pi / 180.0);
    body.Turn(turnEvent == AutoEvent::turnLeft ? -radians : radians);
}

void CEntite::RegisterCollider() {
    CCollisionGroup* group = enabled && collisions.withEntities ? decMan.GetCollisionGroup(module) : nullptr;
    if (!group) {
        return;
    }
    if (collisions.isBox || dead) {
        collisions.RegisterBox(*group, extent);
    } else {
        collisions.RegisterCylinder(*group);
    }
}

void CEntite::MoveWithCollisions() {
    if (CCollisionGroup* group = decMan.GetCollisionGroup(module)) {
        collisions.Move(*group);
        InvalidateBounds();
    }
}

void CEntite::CatchUpSounds(double seconds) {
    if (std::exchange(areSoundsDue, false)) {
        UpdateSounds(seconds);
    }
}

void CEntite::UpdateSounds(double seconds) {
    if (enabled) {
        lastStep.current = animator.StateName();
        sounds.Update(seconds, lastStep, GetFrame().World().position);
    }
}

// ---- Its place ----

void CEntite::SetPlacement(Placement place, bool withOrientation) {
    if (animator.IsInStride() && !dead) {
        animator.Rest();
    }
    body.Top().SetPosition(g_RootFrame, place.position);
    if (withOrientation) {
        body.Top().SetOrientation(g_RootFrame, place.orientation);
    }
    collisions.Teleported();
    InvalidateBounds();
}

bool CEntite::PutOnBox(int32_t box, bool withOrientation) {
    const CDecorBox* found = decMan.FindPositionBox(box);
    if (!found) {
        return false;
    }
    SetPlacement(found->GetFrame(), withOrientation);
    SetModule(found->module);
    return true;
}

void CEntite::SetModule(int32_t newModule) {
    if (std::exchange(module, newModule) != newModule) {
        collisions.ForgetContacts();
    }
    sounds.EnterModule(decMan, module);
    cargo.SetModuleOfHeld();
    CFrame shadowDirection;
    float slant = 0.0f;
    if (shade.tracking && decMan.GetModuleTransform(module, shadowDirection, slant)) {
        shade.SetFootprint(width);
    }
    collisions.Unsettle();
    UpdateLightState();
}

void CEntite::UpdateLightState() {
    shade.Reset(decMan.IsInShade(body.Pivot().World().position, module));
}

// ---- Events, states and waiters ----

bool CEntite::SetState(std::string_view state, bool runNow) {
    const bool isSet = animator.SetState(state);
    if (isSet && runNow) {
        Update(0.0);
    }
    return isSet;
}

bool CEntite::SetAnimTime(double time, bool runNow) {
    const bool isSet = animator.SetTime(time);
    if (isSet && runNow) {
        Update(0.0);
    }
    return isSet;
}

bool CEntite::AddStateWaiter(std::unique_ptr<CCallback> waiter) {
    if (!animator.Automaton() || !waiter->name || !animator.Automaton()->FindState(waiter->name)) {
        return false;
    }
    stateWaiters.Add(std::move(waiter));
    return true;
}

bool CEntite::AddPulseWaiter(std::unique_ptr<CCallback> waiter) {
    pulseWaiters.Add(std::move(waiter));
    return true;
}

bool CEntite::AddGotoWaiter(std::unique_ptr<CCallback> waiter) {
    if (!animator.Automaton()) {
        return false;
    }
    gotoWaiters.Add(std::move(waiter));
    return true;
}

// ---- Walking and turning ----

void CEntite::WalkPath(const CFrame& target, float slack, bool orientAtEnd, int32_t targetModule) {
    walk.Begin(target.World().position, decMan.GetWaypointGraph(), 2.0f * collisions.Radius() + slack, orientAtEnd);
    goalModule = targetModule;
}

void CEntite::JumpToGoal() {
    animator.Rest();
    SetPlacement({GetPlacement().orientation, walk.Goal()}, true);
    if (goalModule != kNoModule) {
        SetModule(goalModule);
    }
    // The next move leads him from the goal to where others stop, or as far as there is room.
    body.Top().Move(g_RootFrame, walk.WayBackFromGoal());
    walk.Arrive();
}

bool CEntite::TurnTowards(const CVector3& point, int32_t tolerance, bool immediate) {
    InvalidateBounds();
    return walk.TurnTowards(point, tolerance, immediate);
}

// ---- For the renderer ----

void CEntite::InvalidateBounds() {
    extent.Invalidate();
    for (CEntite* carried : cargo.Carried()) {
        carried->InvalidateBounds();
    }
}

int32_t CEntite::SelectLod(const CCamera& camera) const {
    const std::optional<LevelsOfDetail>& levels = model.Def().levels;
    if (!levels) {
        return 0;
    }
    const CRect rect = ProjectBoxToScreen(camera, *g_RootFrame, GetWorldBounds()).rect;
    const int32_t height = rect.bottom - rect.top;
    return height == 0 ? 0 : std::max(std::min(levels->scale / height, levels->count - 1), 0);
}

void CEntite::FaceSpritesToCamera(const CFrame& camera) {
    if (model.Def().hasSprites) {
        body.FaceSpritesTo(camera);
        InvalidateBounds();
    }
}

void CEntite::UpdateShadowMap(CCamera* projector, CCamera* viewer, CScreenRegion& region, CImageBase* destination,
                              CImageBase* depths) {
    CShadowMap& map = shade.ShadowMap();
    map.Projector = projector;
    map.Viewer = viewer;
    map.Destination = destination;
    map.DepthTarget = depths;
    map.CasterBox = GetWorldBounds();
    map.ReceiverPlane = {{0.0f, 1.0f, 0.0f}, body.Pivot().World().position.y};
    map.Update();
    map.ProjectHull(region);
}
