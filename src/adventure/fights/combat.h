// A staged fight: every fighter is put on his box with his weapons, and plays one state of his automaton.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "adventure/adv_object.h"
#include "adventure/fights/fighters.h"
#include "adventure/player_lock.h"
#include "adventure/reservations.h"
#include "adventure/sound_folders.h"
#include "framework/waiter_token.h"

class CEng;
class CObjMan;
class CSndBank;

// It can be fought any number of times. The player is locked while it runs.
class CCombat final : public CAdvObject {
public:
    // The folders must outlive it.
    CCombat(CombatDesc desc, CEng& world, CReservations& reservations, const SoundFolders& folders);
    ~CCombat() override;

    bool IsRunning() const { return state == State::kRunning; }
    bool IsDone() const { return state == State::kDone; }

    // The player takes `weapon`, unless it is kNone, into his right hand.
    void Begin(int32_t weapon);
    // Whether a running combat has somebody to wait for.
    bool IsAnyoneFighting() const;
    // Takes the weapons back, kills those who are to die, and gives the camera and the player free.
    void End();

    std::vector<int32_t> DeadFighters() const;

    // The block "Combat". One that was running comes back as if it had not begun.
    void Save() const;
    bool Restore();

private:
    enum class State { kReady, kRunning, kDone };

    void SendIn(const CFighter& fighter);
    void SendOut(const CFighter& fighter);
    bool IsStillFighting(const CFighter& fighter) const;
    void PlaySound(const CFighter& fighter);
    void TakeCamera();
    void ReleaseCamera();

    CEng& world;
    CObjMan& objects;
    const SoundFolders& folders;
    std::vector<CFighter> fighters;
    std::vector<Reservation> weapons;
    int32_t camera;
    int32_t target;

    State state = State::kReady;
    std::vector<const CFighter*> awaited;  // their states have not ended yet
    CWaiterToken waiters;
    CPlayerLock lock;
    std::unique_ptr<CSndBank> sounds;

    // Where the camera was taken, and whom it followed.
    int32_t cameraArea = kNone;
    int32_t cameraModule = -1;
    int32_t savedTarget = kNone;  // also of a restored combat, which finds the camera on its own target
};
