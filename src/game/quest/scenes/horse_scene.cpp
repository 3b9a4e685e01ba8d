#include "game/quest/scenes/horse_scene.h"

#include <utility>

#include "decor/dec_man.h"
#include "entities/auto_events.h"
#include "entities/entite.h"
#include "game/quest/stage.h"

namespace {

enum PublicVariable : uint32_t { kRider, kOtherRider, kHorse, kMountMode };

constexpr int32_t kHorseBoxOffset = 1000;  // from the id of an entry box to that of the horse's place beside it
constexpr const char* kMounting = "pause - monter";

}  // namespace

CHorseScene::CHorseScene(CStage& stage) : stage(stage), objects(stage.world.ObjMan()) {}

void CHorseScene::Start(int32_t entryBox) {
    Finish();
    const CInterp& scripts = *stage.interp;
    mode = static_cast<Mode>(scripts.PublicValue(kMountMode));
    horse = scripts.PublicValue(kHorse);
    rider = scripts.PublicValue(mode == Mode::kSecondRider ? kOtherRider : kRider);
    const bool needsHorse = mode == Mode::kHorseHidden || mode == Mode::kHorseLed;
    if (!objects.FindEntity(rider) ||
        !(needsHorse ? objects.FindEntity(horse) != nullptr : mode == Mode::kSecondRider)) {
        return;
    }

    isPlaying = true;
    OfferDestinations(false);
    if (mode == Mode::kHorseHidden) {
        objects.SetEntityActive(horse, false);
    } else if (mode == Mode::kHorseLed) {
        BringHorse(entryBox);
        objects.SetEntityColEnt(rider, false);
    }
    riderLock.Take(objects, rider);
    objects.ClearEntityEvents(rider);
    objects.PlayEntityAnim(rider, kMounting);
    Await(rider, kMounting, &CHorseScene::OnMounted);
}

void CHorseScene::Finish() {
    if (!std::exchange(isPlaying, false)) {
        return;
    }
    waiters.Cancel();
    FreeRider();
    if (!ledHorse.expired()) {
        objects.SetEntityActive(horse, false);
    }
    ledHorse.reset();
    OfferDestinations(true);
}

void CHorseScene::BringHorse(int32_t entryBox) {
    ledHorse = objects.FindEntity(horse)->Watch();
    int32_t area = 0, module = 0;
    objects.GetEntityArea(kPlayerEntity, area);
    objects.GetEntityModule(kPlayerEntity, module);
    objects.SetEntityAreaModule(horse, area, module);
    objects.PutEntityOnBox(horse, entryBox + kHorseBoxOffset, true);
    objects.ClearEntityEvents(horse);
    objects.PlayEntityAnim(horse, "tenir cheval");
    objects.SetEntityColEnt(horse, false);
    objects.SetEntityActive(horse, true);
}

// A state that the entity does not have is over at once.
void CHorseScene::Await(int32_t entity, const char* state, void (CHorseScene::*next)()) {
    if (!objects.AddStateWaiter(waiters.MakeWaiter(state, [this, next] { (this->*next)(); }), entity)) {
        (this->*next)();
    }
}

void CHorseScene::OnMounted() {
    if (mode == Mode::kHorseLed) {
        objects.SendEntityEvent(AutoEvent::attention, horse);
        Await(horse, "tenir cheval - pause", &CHorseScene::OnHorseLetGo);
        return;
    }
    Finish();
}

void CHorseScene::OnHorseLetGo() {
    FreeRider();
    Await(horse, "pause", &CHorseScene::Finish);
}

void CHorseScene::FreeRider() {
    if (riderLock.Release() && mode == Mode::kHorseLed) {
        objects.SetEntityColEnt(rider, true);
        objects.SetEntityColEnt(horse, true);
    }
}

// Through the engine's own list: it has just put the destinations there itself, and the last word holds.
void CHorseScene::OfferDestinations(bool on) {
    CAEngine& engine = stage.engine;
    const int32_t player = engine.GetPlayerId();
    const int32_t inventory = EventContext().destinations;
    for (int32_t i = 0; i < engine.GetInventoryCount(player, inventory); ++i) {
        const int32_t place = engine.GetInventoryItem(player, inventory, i - 1);
        const bool offered = on && stage.world.DecMan().IsModuleFlagSet(place);
        engine.notifications.itemStates.push_back(
            {{place, inventory}, offered ? ItemState::kEnabled : ItemState::kDisabled});
    }
}
