#include "script/runtime/syncs.h"

#include "adventure/aengine.h"
#include "script/runtime/script_state.h"
#include "world/eng.h"

namespace {

constexpr double kUntilTheEnd = -1.0;  // as an effect's delay

}  // namespace

bool CWorldSync::Wait(ScriptState& state, double) {
    if (armed) {
        armed = waiters.HasWaiters();
        return !armed;
    }
    armed = Arm(state.world.ObjMan());
    return false;
}

bool CSyncState::Arm(CObjMan& objMan) {
    auto waiter = waiters.MakeWaiter(stateName.c_str());
    waiter->anyName = wide;
    return objMan.AddStateWaiter(std::move(waiter), entity);
}

bool CSyncFx::Arm(CObjMan& objMan) {
    return objMan.AddFXWaiter(waiters.MakeFXWaiter(effect, milliseconds == 0 ? kUntilTheEnd : milliseconds * 0.001));
}

bool CSyncPulse::Arm(CObjMan& objMan) {
    return objMan.AddPulseWaiter(waiters.MakeWaiter(), entity);
}

bool CSyncGoto::Arm(CObjMan& objMan) {
    return objMan.AddGotoWaiter(waiters.MakeWaiter(), entity);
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
