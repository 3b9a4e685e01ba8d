// How the tables of externals are written. A row is a name and a function, whose parameters behind the first are the
// arguments that a script writes:
//
//     Command("OPEN", [](Game g, Id door, Id area, Flag atOnce) { g.engine.OpenDoor(g.scope, door, area, atOnce); })
//
// is #DOO.OPEN(3, 10, 1).
#pragma once

#include <type_traits>
#include <utility>

#include "script/externs/script_extern.h"

enum class LinkKind;

namespace externs {

using Game = const ExternContext&;
using Id = int32_t;
using Number = int32_t;
using Flag = bool;  // 1 is true, every other number false
using Text = const char*;

using Table = std::vector<CScriptExtern>;

Table Characters(), Inventories(), Player();                           // character_externs.cpp
Table Dialogues(), Events(), Fights();                                 // event_externs.cpp
Table Cameras(), Effects(), Sounds();                                  // stage_externs.cpp
Table Decor(), Doors(), Collisions(), Exits();                         // decor_externs.cpp
Table System(), Timers(), Narration(), DocDatabase(), GameDatabase();  // story_externs.cpp

template <typename Parameter>
Parameter ArgumentAs(const ScriptArgument& argument) {
    if constexpr (std::is_same_v<Parameter, Text>) {
        return argument.text;
    } else if constexpr (std::is_same_v<Parameter, Flag>) {
        return argument.number == 1;
    } else {
        return argument.number;
    }
}

template <ExternKind kind, typename Function, typename Result, typename... Parameters, size_t... index>
int32_t Invoke(const Function& function, Result (Function::*)(Game, Parameters...) const, Game game,
               [[maybe_unused]] const ScriptArgument* arguments, std::index_sequence<index...>) {
    static_assert(std::is_void_v<Result> == (kind == ExternKind::kCommand), "values have a result, commands none");
    if constexpr (kind == ExternKind::kCommand) {
        function(game, ArgumentAs<Parameters>(arguments[index])...);
        return 0;
    } else {
        return function(game, ArgumentAs<Parameters>(arguments[index])...);
    }
}

template <typename Function, typename Result, typename... Parameters>
constexpr size_t CountArguments(Result (Function::*)(Game, Parameters...) const) {
    static_assert(sizeof...(Parameters) <= kMostExternArguments);
    return sizeof...(Parameters);
}

template <ExternKind kind, typename Function>
CScriptExtern Row(std::string_view name, Function function) {
    constexpr size_t count = CountArguments(&Function::operator());
    return {std::string(name), kind, count, [function](Game game, const ScriptArgument* arguments) {
                return Invoke<kind>(function, &Function::operator(), game, arguments,
                                    std::make_index_sequence<count>());
            }};
}

CScriptExtern Value(std::string_view name, auto function) {
    return Row<ExternKind::kValue>(name, function);
}

CScriptExtern Command(std::string_view name, auto function) {
    return Row<ExternKind::kCommand>(name, function);
}

// The command (thing, area) that switches one thing of an area's decor on or off.
CScriptExtern Switch(std::string_view name, LinkKind kind, bool on);

}  // namespace externs
