#include "script/public_variables.h"

#include "script/compiler/declarations.h"
#include "script/reader/line_cursor.h"
#include "script/runtime/script_state.h"

void CPublicVariables::Bind(const CDeclarations& gameHeader) {
    *this = {};
    uint32_t number = gameHeader.Base();
    for (const CScriptDecl& variable : gameHeader.Variables()) {
        CLineCursor name(variable.name);
        const std::optional<CScriptValue> slot = name.TakePrefix("pub") ? name.TakeNumber() : std::nullopt;
        if (slot && static_cast<uint32_t>(slot->number) < kCount) {
            slots[slot->number].variable = number;
        }
        ++number;
    }
}

void CPublicVariables::Publish(const ScriptState& state) {
    for (Slot& slot : slots) {
        if (slot.variable) {
            slot.value = state.GetVar(*slot.variable);
        }
    }
}
