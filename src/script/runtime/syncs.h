// The statements that hold a controller's program back. Each is ready to wait anew once it has ended.
#pragma once

#include <string>

#include "framework/waiter_token.h"
#include "script/runtime/nodes.h"

class CObjMan;

class CScriptSync : public CScriptNode {
public:
    void Execute(ScriptState&) final {}
    bool Wait(ScriptState& state, double elapsed) override = 0;
};

// Gives the world a waiter, anew in each frame while the world refuses it, and ends in the first frame in which the
// world no longer has it. The world deletes a waiter after its call, and also with its entity or effect, when there is
// nothing left to wait for. A waiter that outlives its statement does no harm.
class CWorldSync : public CScriptSync {
public:
    bool Wait(ScriptState& state, double elapsed) final;

protected:
    CWaiterToken waiters;

private:
    virtual bool Arm(CObjMan& objMan) = 0;

    bool armed = false;
};

// SYNCSTATE entity "state" [WIDE]: the end of that state of the entity's automaton.
class CSyncState final : public CWorldSync {
public:
    CSyncState(int32_t entity, std::string stateName, bool wide)
        : entity(entity), stateName(std::move(stateName)), wide(wide) {}

private:
    bool Arm(CObjMan& objMan) override;

    int32_t entity;
    std::string stateName;
    bool wide;
};

// SYNCFX effect milliseconds: that much of the effect's running time, or with 0 its end.
class CSyncFx final : public CWorldSync {
public:
    CSyncFx(int32_t effect, uint32_t milliseconds) : effect(effect), milliseconds(milliseconds) {}

private:
    bool Arm(CObjMan& objMan) override;

    int32_t effect;
    uint32_t milliseconds;
};

// SYNCPULSE entity: a pulse of the program that drives the entity.
class CSyncPulse final : public CWorldSync {
public:
    explicit CSyncPulse(int32_t entity) : entity(entity) {}

private:
    bool Arm(CObjMan& objMan) override;

    int32_t entity;
};

// SYNCGOTO entity: the end of its walk.
class CSyncGoto final : public CWorldSync {
public:
    explicit CSyncGoto(int32_t entity) : entity(entity) {}

private:
    bool Arm(CObjMan& objMan) override;

    int32_t entity;
};

// A wait that only starts in its first frame, is looked at from the second on, and ends one frame after it is over.
class CWatchedSync : public CScriptSync {
public:
    bool Wait(ScriptState& state, double elapsed) final;

private:
    enum class Phase { kIdle, kWatching, kOver };

    virtual bool IsOver(const ScriptState& state, double secondsWatched) const = 0;

    Phase phase = Phase::kIdle;
    double watched = 0.0;
};

// SYNCTIME seconds
class CSyncTime final : public CWatchedSync {
public:
    explicit CSyncTime(uint32_t seconds) : seconds(seconds) {}

private:
    bool IsOver(const ScriptState&, double secondsWatched) const override { return secondsWatched >= seconds; }

    uint32_t seconds;
};

// SYNCCOMM: the end of the line that NAR.COMMENT asked for.
class CSyncComm final : public CWatchedSync {
    bool IsOver(const ScriptState& state, double) const override;
};

// SYNCFIGHT combat
class CSyncFight final : public CScriptSync {
public:
    explicit CSyncFight(int32_t combat) : combat(combat) {}
    bool Wait(ScriptState& state, double) override;

private:
    int32_t combat;
};

// SYNCORIENT character: the end of his turn.
class CSyncOrient final : public CScriptSync {
public:
    explicit CSyncOrient(int32_t character) : character(character) {}
    bool Wait(ScriptState& state, double) override;

private:
    int32_t character;
};
