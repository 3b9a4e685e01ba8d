#include "adventure/fights/combat.h"

#include <algorithm>
#include <utility>

#include "adventure/current_area.h"
#include "adventure/save_records.h"
#include "base/errors.h"
#include "base/save_archive.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"

CCombat::CCombat(CombatDesc desc, CEng& world, CReservations& reservations, const SoundFolders& folders)
    : CAdvObject(desc.scope, desc.id, desc.area),
      world(world),
      objects(world.ObjMan()),
      folders(folders),
      fighters(std::move(desc.fighters)),
      camera(desc.camera),
      target(desc.target) {
    for (const CFighter& fighter : fighters) {
        for (const int32_t weapon : {fighter.leftWeapon, fighter.rightWeapon}) {
            if (weapon != kNone) {
                weapons.push_back(reservations.LoadThing(weapon));
            }
        }
    }
}

CCombat::~CCombat() = default;

void CCombat::Begin(int32_t weapon) {
    if (fighters.empty()) {
        state = State::kDone;
        return;
    }
    state = State::kRunning;
    fighters.front().id = world.GetPlayerId();
    lock.Take(objects);
    if (weapon != kNone) {
        objects.PutInHand(kPlayerEntity, weapon, kRightHand);
    }
    for (const CFighter& fighter : fighters) {
        SendIn(fighter);
    }
    if (camera != kNone) {
        TakeCamera();
    }
    for (const CFighter& fighter : fighters) {
        PlaySound(fighter);
    }
}

bool CCombat::IsAnyoneFighting() const {
    return std::ranges::any_of(awaited, [this](const CFighter* fighter) { return IsStillFighting(*fighter); });
}

void CCombat::End() {
    if (!IsRunning()) {
        return;
    }
    state = State::kDone;
    waiters.Cancel();
    awaited.clear();
    sounds.reset();
    objects.RemoveFromHand(fighters.front().id, kRightHand);
    lock.Release();
    for (const CFighter& fighter : fighters) {
        SendOut(fighter);
    }
    if (camera != kNone) {
        ReleaseCamera();
    }
}

std::vector<int32_t> CCombat::DeadFighters() const {
    std::vector<int32_t> dead;
    for (const CFighter& fighter : fighters) {
        if (objects.IsEntityDead(fighter.id)) {
            dead.push_back(fighter.id);
        }
    }
    return dead;
}

void CCombat::Save() const {
    WriteBlock("Combat", [this] {
        CSaveArchive::WriteUInt("ID", id);
        CSaveArchive::WriteUInt("Area", area);
        CSaveArchive::WriteBool("Done", IsDone());
        CSaveArchive::WriteUInt("Target", savedTarget);
    });
}

bool CCombat::Restore() {
    bool done = false;
    if (!CSaveArchive::ReadBool("Done", done)) {
        return false;
    }
    CSaveArchive::ReadUInt("Target", savedTarget);
    if (done) {
        state = State::kDone;
    }
    return true;
}

void CCombat::SendIn(const CFighter& fighter) {
    objects.SetEntityColEnt(fighter.id, false);
    objects.PutEntityOnBox(fighter.id, fighter.box, true);
    if (fighter.leftWeapon != kNone) {
        objects.PutInHand(fighter.id, fighter.leftWeapon, kLeftHand);
    }
    if (fighter.rightWeapon != kNone) {
        objects.PutInHand(fighter.id, fighter.rightWeapon, kRightHand);
    }
    if (!objects.IsEntityActive(fighter.id)) {
        objects.SetEntityActive(fighter.id, true);
    }
    auto waiter = waiters.MakeWaiter(fighter.state.c_str(), [this, &fighter] { std::erase(awaited, &fighter); });
    if (objects.AddStateWaiter(std::move(waiter), fighter.id)) {
        awaited.push_back(&fighter);
    }
    objects.PlayEntityAnim(fighter.id, fighter.state.c_str());
}

void CCombat::SendOut(const CFighter& fighter) {
    if (fighter.leftWeapon != kNone) {
        objects.RemoveFromHand(fighter.id, kLeftHand);
    }
    if (fighter.rightWeapon != kNone) {
        objects.RemoveFromHand(fighter.id, kRightHand);
    }
    if (fighter.dies) {
        objects.KillEntity(fighter.id);
    }
    objects.SetEntityColEnt(fighter.id, true);
}

// The state of one who has been taken away, switched off, killed or sent into another state will never end.
bool CCombat::IsStillFighting(const CFighter& fighter) const {
    const CEntite* entity = objects.FindEntity(fighter.id);
    CStr label;
    return entity && objects.IsPresent(*entity) && !objects.IsEntityDead(fighter.id) &&
           objects.GetEntityLabel(fighter.id, label) && label == fighter.state.c_str();
}

void CCombat::PlaySound(const CFighter& fighter) {
    if (fighter.sound.empty() || !g_SoundEnabled) {
        return;
    }
    if (!sounds) {
        sounds = std::make_unique<CSndBank>(folders.installed.text, folders.data.text);
    }
    CSndInstance3D* sound = sounds->AddSound3D(fighter.sound.c_str(), -1);
    if (!sound) {
        return;
    }
    objects.PlaySoundAtEntity(*sound, fighter.id, false);
    sound->SetVolume(fighter.volume);
    if (!sound->Play(0)) {
        RaiseWarning("CCombat::Begin() :\néchec lancement son '%s'...", fighter.sound.c_str());
    }
}

void CCombat::TakeCamera() {
    cameraArea = world.DecMan().CurrentAreaId();
    objects.GetEntityModule(kPlayerEntity, cameraModule);
    if (savedTarget == kNone && !world.GetTrackerTargetId(savedTarget)) {
        savedTarget = kNone;
    }
    world.SetTrackerTarget(target);
    world.EnableCamera(camera, cameraModule);
    world.ForceCamera(camera, cameraModule, false);
    world.FixCamera();
}

void CCombat::ReleaseCamera() {
    const int32_t followed = std::exchange(savedTarget, kNone);
    // A new area has new cameras, which follow the player.
    if (!IsCurrentArea(world, cameraArea)) {
        return;
    }
    world.UnlockCamera();
    world.DisableCamera(camera, cameraModule);
    if (followed != kNone) {
        const bool wasPlayer = followed == fighters.front().id;
        world.SetTrackerTarget(wasPlayer ? world.GetPlayerId() : followed);  // a script may have changed the hero
    }
}
