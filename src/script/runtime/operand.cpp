#include "script/runtime/operand.h"

#include "script/externs/script_extern.h"
#include "script/runtime/script_state.h"
#include "world/eng.h"

CScriptOperand CScriptOperand::Number(int32_t number) {
    CScriptOperand operand;
    operand.value = number;
    return operand;
}

CScriptOperand CScriptOperand::Variable(uint32_t globalNumber) {
    CScriptOperand operand;
    operand.type = Type::kVariable;
    operand.value = static_cast<int32_t>(globalNumber);
    return operand;
}

CScriptOperand CScriptOperand::Text(std::string text) {
    CScriptOperand operand;
    operand.text = std::move(text);
    return operand;
}

CScriptOperand CScriptOperand::Call(CScriptCall call) {
    CScriptOperand operand;
    operand.type = Type::kCall;
    operand.call = std::make_shared<CScriptCall>(std::move(call));
    return operand;
}

int32_t CScriptOperand::Evaluate(ScriptState& state) const {
    switch (type) {
        case Type::kVariable:
            return state.GetVar(static_cast<uint32_t>(value));
        case Type::kCall:
            return call->Call(state);
        case Type::kNumber:
            break;
    }
    return value;
}

int32_t CScriptCall::Call(ScriptState& state) const {
    ScriptArgument values[kMostExternArguments];
    for (size_t i = 0; i < arguments.size(); ++i) {
        values[i] = {arguments[i].Evaluate(state), arguments[i].GetText()};
    }
    return external.Execute({state.engine, state.world, state.world.ObjMan(), scope}, values);
}
