#include "objects/auto_prog.h"

#include <algorithm>

#include "base/errors.h"
#include "base/value.h"
#include "entities/entite.h"
#include "objects/objman.h"

namespace {

constexpr int32_t kUnknownEvent = -1;
constexpr int32_t kFacingTolerance = 30;  // degrees

}  // namespace

void CAutoProg::Create(ProgOp op, const CValues& operands) {
    Instruction instruction{op};
    if (operands.Count() > 0) {
        instruction.number = operands.Int(0);
        instruction.name = operands.Text(0);
    }
    if (op == ProgOp::kEvent) {
        const CNode* event = objMan.eventNames.FindByName(operands.Text(0), nullptr, true);
        instruction.number = event ? event->id : kUnknownEvent;
    } else if (op == ProgOp::kTargetBox || op == ProgOp::kTargetObj) {
        instruction.atOnce = operands.Int(1) == 1;
    } else if (op == ProgOp::kLoop) {
        instruction.number = operands.Int(1);
        instruction.label = FindLabel(instruction.name);
    }
    instructions.push_back(std::move(instruction));
}

size_t CAutoProg::FindLabel(const std::string& name) const {
    const auto label = std::ranges::find_if(instructions, [&](const Instruction& instruction) {
        return instruction.op == ProgOp::kLabel && EqualIgnoringCase(instruction.name, name);
    });
    if (label == instructions.end()) {
        RaiseError(1, "AutoProg: label '%s' pas défini...", name.c_str());
    }
    return static_cast<size_t>(label - instructions.begin());
}

bool CAutoProg::Run(double seconds) {
    if (finished) {
        return false;
    }
    for (; current < instructions.size(); ++current) {
        const bool isLoop = instructions[current].op == ProgOp::kLoop;
        const bool isDone = Execute(instructions[current], seconds);
        isWaiting = !isDone && !isLoop;
        if (!isDone) {
            return false;
        }
    }
    finished = true;
    return true;
}

// True when the next instruction may follow in this frame.
bool CAutoProg::Execute(Instruction& instruction, double seconds) {
    switch (instruction.op) {
        case ProgOp::kPulse:
            entity.pulse = true;
            return true;
        case ProgOp::kSyncPulse:
            return objMan.GetEntityPulse(instruction.number);
        case ProgOp::kSyncState:
            return AwaitState(instruction.name);
        case ProgOp::kSyncTime:
            waited = isWaiting ? waited + seconds : 0.0;
            return isWaiting && waited >= instruction.number;
        case ProgOp::kSyncGoto:
        case ProgOp::kSyncTarget:
            return IsEntityAtRest();
        case ProgOp::kEvent:
            entity.PostEvent(instruction.number);
            return true;
        case ProgOp::kGotoObj:
        case ProgOp::kGotoBox:
            return Walk(instruction);
        case ProgOp::kMoveToBox:
            objMan.PutEntityOnBox(entity.id, instruction.number, true);
            return true;
        case ProgOp::kTargetBox:
        case ProgOp::kTargetObj:
            return Target(instruction);
        case ProgOp::kLoop:
            return Loop(instruction);
        case ProgOp::kLabel:
        case ProgOp::kTrace:
        case ProgOp::kEnd:
            break;
    }
    return true;
}

// For a state that the entity lacks it waits for ever.
bool CAutoProg::AwaitState(const std::string& state) {
    if (!isWaiting) {
        hasStateEnded = false;
        entity.AddStateWaiter(waiters.MakeWaiter(state.c_str(), [this] { hasStateEnded = true; }));
    }
    return hasStateEnded;
}

bool CAutoProg::Walk(const Instruction& instruction) {
    if (isWaiting) {
        return IsEntityAtRest();
    }
    if (instruction.op == ProgOp::kGotoBox) {
        objMan.GotoBox(entity.id, instruction.number, 0, true);
    } else {
        objMan.GotoEntity(entity.id, instruction.number, 0, true);
    }
    return false;
}

// Waits while the goal is not there, or an earlier turn goes on.
bool CAutoProg::Target(const Instruction& instruction) {
    const int32_t goal = instruction.number;
    if (instruction.op == ProgOp::kTargetBox) {
        return instruction.atOnce ? objMan.FaceBoxNow(entity.id, goal, true, kFacingTolerance)
                                  : objMan.OrientTowardsBox(entity.id, goal);
    }
    return instruction.atOnce ? objMan.FaceEntityNow(entity.id, goal, true, kFacingTolerance)
                              : objMan.OrientEntityTowards(entity.id, goal);
}

bool CAutoProg::Loop(Instruction& loop) {
    if (loop.number > 0 && loop.laps++ == loop.number) {
        loop.laps = 0;  // for the next round of a loop around it
        return true;
    }
    current = loop.label;
    return false;
}

bool CAutoProg::IsEntityAtRest() const {
    return !entity.walk.HasErrand();
}
