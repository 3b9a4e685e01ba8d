#include "fx/script/fx_program.h"

#include <algorithm>

namespace {

using Kind = CFXProgramNode::Kind;

template <class Param>
bool RunParam(Param& param, const FXStep& step) {
    if (!param.IsFinished()) {
        param.Update(step);
    }
    return param.IsFinished();
}

}  // namespace

bool CFXProgramNode::IsEndless() const {
    return (kind == Kind::kLoop && !repetitions) || std::ranges::any_of(children, &CFXProgramNode::IsEndless);
}

bool CFXProgram::Run(CFXProgramNode& node, int64_t time, const FXStep& step) {
    switch (node.kind) {
        case Kind::kSequence:
            return std::ranges::all_of(node.children, [&](CFXProgramNode& child) { return Run(child, time, step); });
        case Kind::kParallel:
            return RunParallel(node, time, step);
        case Kind::kLoop:
            return RunLoop(node, time, step);
        case Kind::kTextureCall:
            return RunParam(textures[node.target], step);
        case Kind::kColourCall:
            return RunParam(colours[node.target], step);
        case Kind::kObjectCall:
            return !objects[node.target].object->StartOnce();
    }
    return true;
}

bool CFXProgram::RunParallel(CFXProgramNode& group, int64_t time, const FXStep& step) {
    group.start = group.start.value_or(time);
    bool allFinished = true;
    for (CFXProgramNode& branch : group.children) {
        const bool isDue = time >= *group.start + branch.delay;
        allFinished &= isDue && Run(branch, time, step);
    }
    return allFinished;
}

// The next round begins in the frame in which the last one ends, so that nothing is seen between them.
bool CFXProgram::RunLoop(CFXProgramNode& loop, int64_t time, const FXStep& step) {
    const auto isOver = [&loop] { return loop.repetitions && loop.rounds >= *loop.repetitions; };
    CFXProgramNode& body = loop.children.front();
    if (isOver() || !Run(body, time, step)) {
        return isOver();
    }
    loop.rounds += loop.repetitions.has_value();
    if (isOver()) {
        return true;
    }
    Reset(body);
    return Run(body, time, step) && loop.repetitions.has_value();
}

void CFXProgram::Reset(CFXProgramNode& node) {
    node.start.reset();
    node.rounds = 0;
    if (node.kind == Kind::kTextureCall) {
        textures[node.target].Reset();
    } else if (node.kind == Kind::kColourCall) {
        colours[node.target].Reset();
    } else if (node.kind == Kind::kObjectCall) {
        objects[node.target].object->AllowStart();
    }
    for (CFXProgramNode& child : node.children) {
        Reset(child);
    }
}

std::optional<TexCoord> CFXProgram::TextureOffset() const {
    const auto running = std::ranges::find_if(textures, &CFXParam::IsRunning);
    return running == textures.end() ? std::nullopt : std::optional(running->GetTextureOffset());
}

std::optional<CVector4> CFXProgram::Colour() const {
    const auto running = std::ranges::find_if(colours, &CFXParam::IsRunning);
    return running == colours.end() ? std::nullopt : std::optional(running->Colour());
}
