// The statements that keep no state. All arithmetic and all comparisons are those of unsigned 32-bit numbers.
#pragma once

#include "script/reader/records.h"
#include "script/runtime/nodes.h"
#include "script/runtime/operand.h"

// #DOMAIN.NAME(...)
class CScriptCommand final : public CScriptNode {
public:
    explicit CScriptCommand(CScriptCall call) : call(std::move(call)) {}
    void Execute(ScriptState& state) override { call.Call(state); }

private:
    CScriptCall call;
};

// SET, ADD, SUB, MUL, DIV, whose `first` is the global number of their variable, and ENDC, RUN, OVER, FIGHT.
class CScriptInstr final : public CScriptNode {
public:
    explicit CScriptInstr(ScriptKeyword operation, int32_t first = 0, CScriptOperand second = {})
        : operation(operation), first(first), second(std::move(second)) {}
    void Execute(ScriptState& state) override;

private:
    ScriptKeyword operation;
    int32_t first;
    CScriptOperand second;
};

// IF. A chain is tested from its end, and a NOT applies anew at each of its links:
// "NOT a & b" is not (a and not b).
class CScriptCond final : public CScriptBlock {
public:
    struct Link {
        CScriptOperand left;
        Comparison comparison;
        CScriptOperand right;
        bool andNext;
    };

    CScriptCond(std::vector<Link> chain, bool negated) : chain(std::move(chain)), negated(negated) {}
    bool Test(ScriptState& state) override;

private:
    std::vector<Link> chain;  // never empty
    bool negated;
};
