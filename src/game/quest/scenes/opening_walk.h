// The first part of the opening, which the player only watches: the pupil walks to the house, opens its door and goes
// up to the master.
#pragma once

#include <cstdint>

#include "adventure/player_lock.h"
#include "framework/waiter_token.h"

class CAEngine;
class CSceneTimer;

class COpeningWalk {
public:
    COpeningWalk(CAEngine& engine, CSceneTimer& timer);

    // Once a frame, after the engine's update. True when the player takes over. With `skip` that is at once, unless
    // the walk is all but over.
    bool Step(bool skip);

private:
    // Each is named after what is going on until the next one.
    enum Beat {
        kStart,
        kFirstLine,
        kFirstSilence,
        kSecondLine,
        kWalkToLookout,
        kListening,
        kThirdLine,
        kWalkToDoor,
        kDoorOpening,
        kThroughDoor,
        kWalkToMaster,
        kLastLine,
        kArriving,
        kMasterLooksUp,
        kMasterTurns,
        kGreeting,
        kOver,
    };

    bool IsBeatOver() const;
    void BeginBeat();
    void ExpectArrival();
    void WalkToBox(int32_t box);
    void AllowFidgeting(bool on);
    void JumpToMaster();

    CAEngine& engine;
    CObjMan& objects;
    CSceneTimer& timer;
    CPlayerLock lock;
    CWaiterToken waiters;
    Beat beat = kStart;
    bool arrived = false;  // at the goal of the last walk
};
