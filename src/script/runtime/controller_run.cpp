#include "script/runtime/controller_run.h"

#include <algorithm>

#include "script/runtime/script_state.h"
#include "world/eng.h"

CControllerRun::CControllerRun(const CScriptController& controller, CObjMan& objMan)
    : programs(controller.programs.begin(), controller.programs.end()) {
    lock.Take(objMan);
}

bool CControllerRun::IsOver() const {
    return std::ranges::all_of(programs, [](const auto& rest) { return rest.empty(); });
}

void CControllerRun::Step(ScriptState& state, double elapsed) {
    for (auto& rest : programs) {
        while (!rest.empty() && rest.front()->Wait(state, elapsed)) {
            rest = rest.subspan(1);
        }
    }
    lock.Release();
    lock.Take(state.world.ObjMan());
}
