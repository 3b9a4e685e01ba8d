#include "script/compiler/declarations.h"

namespace {

template <typename Map>
std::optional<typename Map::mapped_type> Lookup(const Map& map, std::string_view name) {
    const auto found = map.find(name);
    return found == map.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace

CDeclarations::CDeclarations(const ScriptRecords& records, const CDeclarations* outer)
    : outer(outer),
      base(outer ? outer->base + static_cast<uint32_t>(outer->variables.size()) : 0),
      variables(records.variables) {
    uint32_t number = base;
    for (const CScriptDecl& variable : variables) {
        variableNumbers.emplace(variable.name, number++);
    }
    for (const CScriptDecl& constant : records.constants) {
        constants.emplace(constant.name, constant.value);
    }
}

std::optional<int32_t> CDeclarations::FindOwnConst(std::string_view name) const {
    return Lookup(constants, name);
}

std::optional<uint32_t> CDeclarations::FindOwnVar(std::string_view name) const {
    return Lookup(variableNumbers, name);
}

std::optional<int32_t> CDeclarations::FindConst(std::string_view name) const {
    const std::optional<int32_t> own = FindOwnConst(name);
    return own || !outer ? own : outer->FindConst(name);
}

std::optional<uint32_t> CDeclarations::FindVar(std::string_view name) const {
    const std::optional<uint32_t> own = FindOwnVar(name);
    return own || !outer ? own : outer->FindVar(name);
}

int32_t CDeclarations::Number(const CScriptValue& value, int32_t fallback) const {
    switch (value.kind) {
        case CScriptValue::Kind::kNumber:
            return value.number;
        case CScriptValue::Kind::kConstant:
            return FindConst(value.text).value_or(fallback);
        case CScriptValue::Kind::kVariable:
            return static_cast<int32_t>(FindVar(value.text).value_or(static_cast<uint32_t>(fallback)));
        default:
            return fallback;
    }
}

int32_t CDeclarations::Number(const CScriptTuple& tuple, size_t index, int32_t fallback) const {
    return index < tuple.size() ? Number(tuple[index], fallback) : fallback;
}

std::string CDeclarations::Text(const CScriptValue& value) {
    return value.kind == CScriptValue::Kind::kText ? value.text : std::string();
}
