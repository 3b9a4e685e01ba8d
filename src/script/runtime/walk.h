// How a section runs: statement by statement, until it ends or one of them asks for something that takes frames.
#pragma once

#include "script/runtime/nodes.h"

enum class WalkEnd {
    kFinished,
    kChapterEnded,
    kStopped,
    kControllerAsked,
    kExitPending,  // the world is about to change its area
};

struct WalkResult {
    WalkEnd end = WalkEnd::kFinished;
    const CScriptNode* last = nullptr;  // the statement after which the walk was broken off
};

WalkResult WalkList(const ScriptNodes& list, ScriptState& state);

// Goes on behind `resumePoint`, out through the blocks around it, which are not tested again. An OVER that stands
// directly in one of those lists does not break this walk off.
WalkResult ResumeList(const ScriptNodes& list, const CScriptNode* resumePoint, ScriptState& state);
