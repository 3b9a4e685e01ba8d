#pragma once

#include <span>

#include "adventure/player_lock.h"
#include "script/runtime/nodes.h"

// A controller while it runs. Whoever is played is locked as long as this lives; the controller must outlive it.
class CControllerRun {
public:
    CControllerRun(const CScriptController& controller, CObjMan& objMan);

    // Every program has run out.
    bool IsOver() const;
    // Each program in turn goes as far as it can in this frame. One of them may hand the game over.
    void Step(ScriptState& state, double elapsed);

private:
    std::vector<std::span<const std::unique_ptr<CScriptNode>>> programs;  // what is left of each
    CPlayerLock lock;
};
