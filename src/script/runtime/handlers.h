// Blocks that run when something has happened in the game: once, or with PERM each time. They never wait.
#pragma once

#include "script/reader/records.h"
#include "script/runtime/nodes.h"
#include "script/runtime/operand.h"

// How a save names a handler. Its operands may be variables, so this holds for the moment only.
struct HandlerName {
    std::string className;
    int32_t id = 0;
    uint32_t optionWord = 0;  // these two of ONDIALOG
    int32_t option = 0;

    bool operator==(const HandlerName&) const = default;
};

class CScriptHandler : public CScriptBlock {
public:
    CScriptHandler(CScriptOperand id, bool repeats) : id(std::move(id)), repeats(repeats) {}

    bool Test(ScriptState& state) final { return !done && HasHappened(state); }
    void EndBlock() final { done = done || !repeats; }
    CScriptHandler* AsHandler() final { return this; }

    virtual HandlerName Name(ScriptState& state) const = 0;
    virtual void Save(ScriptState& state) const = 0;
    // From the block that the reader is in. False, and nothing changes, when it lacks "Done".
    bool Restore();

protected:
    virtual bool HasHappened(ScriptState& state) = 0;
    // For something that has happened `times` times: a repeating handler takes them one by one.
    bool TakeFiring(uint32_t times);

    CScriptOperand id;
    bool repeats;
    bool done = false;
    uint32_t count = 0;  // the firings taken
};

// The event is complete, and its comment is over.
class CScriptOnEvent final : public CScriptHandler {
public:
    using CScriptHandler::CScriptHandler;

    HandlerName Name(ScriptState& state) const override;
    void Save(ScriptState& state) const override;

private:
    bool HasHappened(ScriptState& state) override;
};

// An option of the dialogue has been played.
class CScriptOnDial final : public CScriptHandler {
public:
    CScriptOnDial(CScriptOperand dialogue, OptionWord word, CScriptOperand option, bool repeats)
        : CScriptHandler(std::move(dialogue), repeats), word(word), option(std::move(option)) {}

    HandlerName Name(ScriptState& state) const override;
    void Save(ScriptState& state) const override;

private:
    bool HasHappened(ScriptState& state) override;

    OptionWord word;
    CScriptOperand option;
};

// The combat is over. With PERM the body then runs in every walk.
class CScriptOnFight final : public CScriptHandler {
public:
    using CScriptHandler::CScriptHandler;

    HandlerName Name(ScriptState& state) const override;
    void Save(ScriptState& state) const override;

private:
    bool HasHappened(ScriptState& state) override;
};

// One block for each handler of the list and of the bodies in it.
void SaveHandlers(const ScriptNodes& list, ScriptState& state);
// From the blocks in the block that the reader is in. One that fits no handler is passed over; a damaged one is false.
bool RestoreHandlers(const ScriptNodes& list, ScriptState& state);
