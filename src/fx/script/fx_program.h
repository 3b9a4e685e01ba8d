// The "main" of an effect script, with all that changes while it runs: a copy of a fresh one is a fresh one.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "fx/script/fx_params.h"

struct CFXProgramNode {
    enum class Kind { kSequence, kParallel, kLoop, kTextureCall, kColourCall, kObjectCall };

    Kind kind = Kind::kSequence;
    std::vector<CFXProgramNode> children = {};
    size_t target = 0;                        // of a call: its place among the program's textures, colours or objects
    uint16_t delay = 0;                       // of a branch: frames after the start of its parallel group
    std::optional<int32_t> repetitions = {};  // of a loop; none: for ever

    std::optional<int64_t> start = {};  // of a parallel group, once it has run
    int32_t rounds = 0;                 // that a loop has behind it

    bool IsEndless() const;
};

// Another object of the same effect, as a program sees it.
class CFXCallee {
public:
    // Starts it, unless it runs or has finished; false then.
    virtual bool StartOnce() = 0;
    virtual void AllowStart() = 0;  // although it has finished

protected:
    ~CFXCallee() = default;
};

class CFXProgram {
public:
    struct ObjectCall {
        std::string name;
        CFXCallee* object = nullptr;  // whoever plays the program binds it
    };

    // `time` counts the frames since the effect's start. True when the program has finished.
    bool Run(int64_t time, const FXStep& step) { return Run(root, time, step); }
    // What the parameters show after that; the first of each kind counts.
    std::optional<TexCoord> TextureOffset() const;
    std::optional<CVector4> Colour() const;

    CFXProgramNode root;
    // In the order of their first calls.
    std::vector<CFXTextureAnim> textures;
    std::vector<CFXVariation> colours;
    std::vector<ObjectCall> objects;

private:
    bool Run(CFXProgramNode& node, int64_t time, const FXStep& step);
    bool RunParallel(CFXProgramNode& group, int64_t time, const FXStep& step);
    bool RunLoop(CFXProgramNode& loop, int64_t time, const FXStep& step);
    void Reset(CFXProgramNode& node);
};
