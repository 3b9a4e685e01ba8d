// The values of compiled statements. Names were looked up when the script was loaded.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "adventure/adventure_types.h"

struct CScriptCall;
struct CScriptExtern;
struct ScriptState;

class CScriptOperand {
public:
    static CScriptOperand Number(int32_t number);
    static CScriptOperand Variable(uint32_t globalNumber);
    static CScriptOperand Text(std::string text);  // evaluates to 0; only externals can read it
    static CScriptOperand Call(CScriptCall call);

    int32_t Evaluate(ScriptState& state) const;
    const char* GetText() const { return text.c_str(); }

private:
    enum class Type : uint8_t { kNumber, kVariable, kCall };

    Type type = Type::kNumber;
    int32_t value = 0;
    std::string text;
    std::shared_ptr<const CScriptCall> call;
};

// An external with as many arguments as it takes.
struct CScriptCall {
    const CScriptExtern& external;
    Scope scope;
    std::vector<CScriptOperand> arguments;

    int32_t Call(ScriptState& state) const;
};
