// Scripts reach the game through externals: commands, #OBJ.SHOW(12), and values, @TIM.VALUE(1). They are listed, domain
// by domain, in the other files of this folder.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "adventure/adventure_types.h"

class CAEngine;
class CEng;
class CObjMan;

// What an external works on.
struct ExternContext {
    CAEngine& engine;
    CEng& world;
    CObjMan& objects;
    Scope scope;  // of the calling script: what the external makes lives as long as that
};

// A text taken as a number is 0, a number taken as a text is empty. The text is good during the call only.
struct ScriptArgument {
    int32_t number = 0;
    const char* text = "";
};

constexpr size_t kMostExternArguments = 8;

enum class ExternKind : uint8_t { kValue, kCommand };

struct CScriptExtern {
    std::string name;
    ExternKind kind;
    size_t argumentCount;
    // An id that names nothing makes a command do nothing and a value 0. A command gives 0.
    std::function<int32_t(const ExternContext&, const ScriptArgument*)> Execute;
};

struct ExternDomain {
    std::string_view code;  // three capitals
    std::vector<CScriptExtern> externs;

    // In any case. A value and a command may share a name.
    const CScriptExtern* Find(std::string_view name, ExternKind kind) const;
};

// Made at the first call; they never change.
std::span<const ExternDomain> ScriptExterns();
// The domain whose code `call` begins with, in any case.
const ExternDomain* FindDomain(std::string_view call);
