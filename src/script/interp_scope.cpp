#include "script/interp_scope.h"

#include "base/save_archive.h"
#include "script/reader/line_cursor.h"
#include "script/runtime/handlers.h"
#include "script/runtime/script_state.h"

namespace {

void BeginBlock(const char* className) {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", className);
}

void SaveVariables(const CDeclarations& names, const ScriptState& state) {
    uint32_t number = names.Base();
    for (const CScriptDecl& variable : names.Variables()) {
        // No statement can reach the others, and their lines would be taken for another variable's or for a brace.
        if (IsScriptName(variable.name) && names.FindOwnVar(variable.name) == number) {
            CSaveArchive::WriteUInt(variable.name.c_str(), static_cast<uint32_t>(state.GetVar(number)));
        }
        ++number;
    }
}

bool RestoreVariables(const CDeclarations& names, ScriptState& state) {
    CStr key;
    CStr text;
    bool end = false;
    while (CSaveArchive::ReadNextKey(key, text, end) && !end) {
        const std::optional<CValues> value = CSaveArchive::ParseValues(text.text, "u");
        if (!value && key != "Class") {
            return false;
        }
        if (const std::optional<uint32_t> number = names.FindOwnVar(key.text); value && number) {
            state.SetVar(*number, value->Int(0));
        }
    }
    return end;
}

}  // namespace

void CInterpScope::Save(ScriptState& state) const {
    BeginBlock("Scope");
    BeginBlock("Vars");
    SaveVariables(names, state);
    CSaveArchive::EndBlock();
    BeginBlock("Handlers");
    SaveHandlers(code.loop, state);
    CSaveArchive::EndBlock();
    CSaveArchive::EndBlock();
}

// The variables come first: a handler's id may be one of them.
bool CInterpScope::Restore(ScriptState& state) {
    bool hasVariables = false;
    bool hasHandlers = false;
    const bool whole = CSaveArchive::ForEachBlock([&](const CStr& className) {
        if (!hasVariables) {
            return hasVariables = className == "Vars" && RestoreVariables(names, state);
        }
        return hasHandlers = className == "Handlers" && RestoreHandlers(code.loop, state);
    });
    return whole && hasHandlers;
}
