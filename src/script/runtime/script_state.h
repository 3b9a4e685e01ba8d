#pragma once

#include <cstdint>
#include <vector>

#include "adventure/adventure_types.h"

class CAEngine;
class CEng;

// What running statements read and change.
struct ScriptState {
    CAEngine& engine;
    CEng& world;

    // By global number: the game header's first, then the quest header's, then the chapter's.
    std::vector<int32_t> variables = {};

    // Requests to whoever walks the statements.
    bool chapterEnded = false;          // ENDC
    int32_t pendingController = kNone;  // RUN
    bool stopped = false;               // OVER
    int32_t stopValue = 0;

    // A number that no open script has reads 0 and cannot be written.
    int32_t GetVar(uint32_t number) const { return number < variables.size() ? variables[number] : 0; }
    bool SetVar(uint32_t number, int32_t value) {
        if (number >= variables.size()) {
            return false;
        }
        variables[number] = value;
        return true;
    }
};
