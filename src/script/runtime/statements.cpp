#include "script/runtime/statements.h"

#include "adventure/aengine.h"
#include "script/runtime/script_state.h"

namespace {

uint32_t Calculate(ScriptKeyword operation, uint32_t variable, uint32_t operand) {
    switch (operation) {
        case ScriptKeyword::kAdd:
            return variable + operand;
        case ScriptKeyword::kSub:
            return variable - operand;
        case ScriptKeyword::kMul:
            return variable * operand;
        case ScriptKeyword::kDiv:
            return operand == 0 ? variable : variable / operand;
        default:
            return operand;
    }
}

bool Holds(const CScriptCond::Link& link, ScriptState& state) {
    const auto left = static_cast<uint32_t>(link.left.Evaluate(state));
    const auto right = static_cast<uint32_t>(link.right.Evaluate(state));
    switch (link.comparison) {
        case Comparison::kEqual:
            return left == right;
        case Comparison::kNotEqual:
            return left != right;
        case Comparison::kGreater:
            return left > right;
        case Comparison::kLess:
            return left < right;
        case Comparison::kGreaterOrEqual:
            return left >= right;
        case Comparison::kLessOrEqual:
            return left <= right;
    }
    return false;
}

}  // namespace

void CScriptInstr::Execute(ScriptState& state) {
    switch (operation) {
        case ScriptKeyword::kEndC:
            state.chapterEnded = true;
            return;
        case ScriptKeyword::kRun:
            state.pendingController = first;
            return;
        case ScriptKeyword::kOver:
            state.stopped = true;
            state.stopValue = first;
            return;
        case ScriptKeyword::kFight:
            state.engine.StartFight(first, second.Evaluate(state));
            return;
        default:
            const auto variable = static_cast<uint32_t>(first);
            const auto operand = static_cast<uint32_t>(second.Evaluate(state));
            const uint32_t result = Calculate(operation, static_cast<uint32_t>(state.GetVar(variable)), operand);
            state.SetVar(variable, static_cast<int32_t>(result));
    }
}

bool CScriptCond::Test(ScriptState& state) {
    bool result = Holds(chain.back(), state) != negated;
    for (auto link = chain.rbegin() + 1; link != chain.rend(); ++link) {
        result = (link->andNext ? result && Holds(*link, state) : result || Holds(*link, state)) != negated;
    }
    return result;
}
