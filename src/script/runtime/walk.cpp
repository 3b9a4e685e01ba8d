#include "script/runtime/walk.h"

#include <optional>
#include <span>

#include "script/runtime/script_state.h"
#include "world/eng.h"

namespace {

using Nodes = std::span<const std::unique_ptr<CScriptNode>>;

enum class OnOver { kBreakOff, kGoOn };

WalkEnd WhatIsAsked(const ScriptState& state, OnOver onOver) {
    if (state.chapterEnded) {
        return WalkEnd::kChapterEnded;
    }
    if (state.stopped && onOver == OnOver::kBreakOff) {
        return WalkEnd::kStopped;
    }
    if (state.pendingController != kNone) {
        return WalkEnd::kControllerAsked;
    }
    return state.world.ObjMan().IsExitPending() ? WalkEnd::kExitPending : WalkEnd::kFinished;
}

WalkResult Walk(Nodes nodes, ScriptState& state, OnOver onOver) {
    for (const auto& node : nodes) {
        CScriptBlock* block = node->AsBlock();
        if (!block) {
            node->Execute(state);
            if (const WalkEnd end = WhatIsAsked(state, onOver); end != WalkEnd::kFinished) {
                return {end, node.get()};
            }
        } else if (block->Test(state)) {
            if (const WalkResult body = WalkList(block->body, state); body.end != WalkEnd::kFinished) {
                return body;
            }
            block->EndBlock();
        }
    }
    return {};
}

// Nothing when the resume point is not among the nodes or in their bodies.
std::optional<WalkResult> Resume(Nodes nodes, const CScriptNode* resumePoint, ScriptState& state) {
    for (size_t i = 0; i < nodes.size(); ++i) {
        if (nodes[i].get() != resumePoint) {
            CScriptBlock* block = nodes[i]->AsBlock();
            const std::optional<WalkResult> body = block ? Resume(block->body, resumePoint, state) : std::nullopt;
            if (!body) {
                continue;
            }
            if (body->end != WalkEnd::kFinished) {
                return body;
            }
            block->EndBlock();
        }
        return Walk(nodes.subspan(i + 1), state, OnOver::kGoOn);
    }
    return std::nullopt;
}

}  // namespace

WalkResult WalkList(const ScriptNodes& list, ScriptState& state) {
    return Walk(list, state, OnOver::kBreakOff);
}

WalkResult ResumeList(const ScriptNodes& list, const CScriptNode* resumePoint, ScriptState& state) {
    return Resume(list, resumePoint, state).value_or(WalkResult{});
}
