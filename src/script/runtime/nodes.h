// What every compiled statement can do. The kinds are in statements.h, handlers.h and syncs.h.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

class CScriptBlock;
class CScriptHandler;
struct ScriptState;

class CScriptNode {
public:
    virtual ~CScriptNode() = default;

    virtual void Execute(ScriptState& state) = 0;

    // A step of a controller's program, `elapsed` seconds after the one before. False: come again in the next frame.
    virtual bool Wait(ScriptState& state, double /*elapsed*/) {
        Execute(state);
        return true;
    }

    virtual CScriptBlock* AsBlock() { return nullptr; }
};

using ScriptNodes = std::vector<std::unique_ptr<CScriptNode>>;

// A statement with a body: IF and the handlers.
class CScriptBlock : public CScriptNode {
public:
    ScriptNodes body;

    virtual bool Test(ScriptState& state) = 0;
    // The body has run to its end, which may be many frames after Test.
    virtual void EndBlock() {}

    // The whole block in one go, as in a program, where nothing interrupts it.
    void Execute(ScriptState& state) final {
        if (!Test(state)) {
            return;
        }
        for (const auto& node : body) {
            node->Execute(state);
        }
        EndBlock();
    }

    CScriptBlock* AsBlock() final { return this; }
    virtual CScriptHandler* AsHandler() { return nullptr; }
};

// A CTR item: programs that run side by side while the player waits.
struct CScriptController {
    int32_t id;
    std::vector<ScriptNodes> programs;
};

// One script, compiled. Only a chapter has a LOOP and controllers.
struct ScriptCode {
    ScriptNodes init;
    ScriptNodes loop;
    ScriptNodes exit;
    std::vector<CScriptController> controllers;
};
