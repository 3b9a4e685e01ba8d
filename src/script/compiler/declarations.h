#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "adventure/adventure_types.h"
#include "platform/ascii.h"
#include "script/reader/records.h"

// The names that one script declares, in front of those of the script around it: a chapter sees its quest header's and
// the game header's. Case does not count, and of two equal names in one script the first holds.
class CDeclarations {
public:
    CDeclarations() = default;
    // `outer`, unless null, must stay as it is while this lives.
    CDeclarations(const ScriptRecords& records, const CDeclarations* outer);

    std::optional<int32_t> FindConst(std::string_view name) const;
    std::optional<uint32_t> FindVar(std::string_view name) const;  // its global number
    // In this script alone.
    std::optional<int32_t> FindOwnConst(std::string_view name) const;
    std::optional<uint32_t> FindOwnVar(std::string_view name) const;

    // Numbered from Base() on, behind those of the scripts around.
    const std::vector<CScriptDecl>& Variables() const { return variables; }
    uint32_t Base() const { return base; }

    // --- Items and SYNC statements read their values once, at load time. A variable gives its number, not its value;
    // what is absent, undeclared or of the other type gives the fallback.

    int32_t Number(const CScriptValue& value, int32_t fallback = kNone) const;
    bool Flag(const CScriptValue& value, bool fallback = false) const { return Number(value, fallback) != 0; }
    // One item of a tuple, which may be too short.
    int32_t Number(const CScriptTuple& tuple, size_t index, int32_t fallback = kNone) const;
    static std::string Text(const CScriptValue& value);

private:
    const CDeclarations* outer = nullptr;
    uint32_t base = 0;
    std::vector<CScriptDecl> variables;
    std::map<std::string, uint32_t, plat::LessNoCase> variableNumbers;
    std::map<std::string, int32_t, plat::LessNoCase> constants;
};
