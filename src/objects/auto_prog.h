// An automaton program: a short list of instructions that drives one entity over many frames, as a player would.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/waiter_token.h"

class CEntite;
class CObjMan;
class CValues;

// In the order of the reader's keywords.
enum class ProgOp {
    kPulse,       // gives the entity's pulse, for others to wait for
    kSyncPulse,   // entity: waits for its pulse
    kSyncState,   // "state": waits for its end
    kSyncTime,    // seconds
    kSyncGoto,    // waits until the entity neither walks
    kSyncTarget,  // nor turns
    kEvent,       // "name"
    kGotoObj,     // entity: walks there, and waits for that
    kGotoBox,     // position box: the same
    kMoveToBox,   // position box: is there at once
    kTargetBox,   // position box, 1 for at once: turns towards it
    kTargetObj,   // entity: the same
    kLabel,       // "name"
    kLoop,        // "label", how often to go back; 0 for ever. Once a frame at most
    kTrace,       // does nothing
    kEnd,
};

class CAutoProg {
public:
    // Both must outlive it.
    CAutoProg(CObjMan& objMan, CEntite& entity) : objMan(objMan), entity(entity) {}

    // Appends an instruction. A loop before its label is fatal.
    void Create(ProgOp op, const CValues& operands);
    // Goes on until an instruction has to wait. True in the frame in which it runs off its end.
    bool Run(double seconds);

    const CEntite& Entity() const { return entity; }

private:
    struct Instruction {
        ProgOp op;
        int32_t number = 0;  // an id, an event's code, seconds or a count
        std::string name = {};
        bool atOnce = false;
        size_t label = 0;  // of a loop: where it goes back to
        int32_t laps = 0;  // and how often it has
    };

    size_t FindLabel(const std::string& name) const;
    bool Execute(Instruction& instruction, double seconds);
    bool AwaitState(const std::string& state);
    bool Walk(const Instruction& instruction);
    bool Target(const Instruction& instruction);
    bool Loop(Instruction& loop);
    bool IsEntityAtRest() const;

    CObjMan& objMan;
    CEntite& entity;
    std::vector<Instruction> instructions;
    size_t current = 0;
    bool finished = false;

    // Of the current instruction.
    bool isWaiting = false;  // it has run before
    double waited = 0.0;
    bool hasStateEnded = false;
    CWaiterToken waiters;
};
