// The rider mounts when the player comes out of a house into a landscape. The scripts cast it, by $PUB0 to $PUB3.
#pragma once

#include <cstdint>
#include <memory>

#include "adventure/player_lock.h"
#include "framework/waiter_token.h"

class CEntite;
class CObjMan;
class CStage;

class CHorseScene {
public:
    explicit CHorseScene(CStage& stage);

    // Does nothing when the scripts want no scene, or when one of its actors is missing. The world's steps play it.
    void Start(int32_t entryBox);
    // At once, wherever it is: the rider is free, and the horse gone. Those who have followed them, in a new quest, are
    // left alone.
    void Finish();

private:
    // The numbers are the scripts'.
    enum class Mode : int32_t {
        kHorseHidden = 0,  // the rider's own animation is all there is to see
        kHorseLed = 1,     // the horse waits beside the door, and leaves when he has mounted
        kSecondRider = 2,  // another character mounts
    };

    void BringHorse(int32_t entryBox);
    void Await(int32_t entity, const char* state, void (CHorseScene::*next)());
    void OnMounted();
    void OnHorseLetGo();
    void FreeRider();
    void OfferDestinations(bool on);

    CStage& stage;
    CObjMan& objects;
    CWaiterToken waiters;
    bool isPlaying = false;
    Mode mode = Mode::kHorseHidden;
    int32_t rider = 0;
    CPlayerLock riderLock;
    int32_t horse = 0;
    std::weak_ptr<const CEntite> ledHorse;
};
