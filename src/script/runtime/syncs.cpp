#include "script/runtime/syncs.h"

#include "adventure/aengine.h"
#include "framework/callback_node.h"
#include "script/runtime/script_state.h"
#include "world/eng.h"

namespace {

constexpr int32_t kStateWaiterId = 100;
constexpr int32_t kFxWaiterId = 100;
constexpr int32_t kPulseWaiterId = 500;
constexpr int32_t kGotoWaiterId = 500;

constexpr double kUntilTheEnd = -1.0;  // as an effect's delay

}  // namespace

bool CWorldSync::Wait(ScriptState& state, double) {
    if (armed) {
        armed = !pending.expired();
        return !armed;
    }
    auto token = std::make_shared<bool>();
    pending = token;
    armed = Arm(state.world.ObjMan(), [token = std::move(token)] {});
    return false;
}

bool CSyncState::Arm(CObjMan& objMan, CallbackSlot<> notify) const {
    auto waiter = std::make_unique<CNotifyNode>(stateName.c_str(), kStateWaiterId, std::move(notify));
    waiter->anyName = wide;
    return objMan.AddStateWaiter(std::move(waiter), entity);
}

bool CSyncFx::Arm(CObjMan& objMan, CallbackSlot<> notify) const {
    const double delay = milliseconds == 0 ? kUntilTheEnd : milliseconds * 0.001;
    return objMan.AddFXWaiter(std::make_unique<CFXWaiter>(kFxWaiterId, effect, delay, std::move(notify)));
}

bool CSyncPulse::Arm(CObjMan& objMan, CallbackSlot<> notify) const {
    return objMan.AddPulseWaiter(std::make_unique<CNotifyNode>("Sync", kPulseWaiterId, std::move(notify)), entity);
}

bool CSyncGoto::Arm(CObjMan& objMan, CallbackSlot<> notify) const {
    return objMan.AddGotoWaiter(std::make_unique<CNotifyNode>("Goto", kGotoWaiterId, std::move(notify)), entity);
}

bool CWatchedSync::Wait(ScriptState& state, double elapsed) {
    switch (phase) {
        case Phase::kIdle:
            phase = Phase::kWatching;
            watched = 0.0;
            return false;
        case Phase::kWatching:
            watched += elapsed;
            phase = IsOver(state, watched) ? Phase::kOver : Phase::kWatching;
            return false;
        case Phase::kOver:
            phase = Phase::kIdle;
    }
    return true;
}

bool CSyncComm::IsOver(const ScriptState& state, double) const {
    return !state.engine.IsLineAwaited();
}

bool CSyncFight::Wait(ScriptState& state, double) {
    return state.engine.IsCombatDone(combat);
}

bool CSyncOrient::Wait(ScriptState& state, double) {
    return state.engine.IsPersoTurnDone(character);
}
