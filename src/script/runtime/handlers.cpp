#include "script/runtime/handlers.h"

#include <algorithm>

#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "adventure/talk/dial_event.h"
#include "adventure/talk/sub_dial.h"
#include "base/save_archive.h"
#include "script/runtime/script_state.h"

namespace {

constexpr char kOnEventClass[] = "OnEvent";
constexpr char kOnDialClass[] = "OnDial";
constexpr char kOnFightClass[] = "OnFight";

// In the order of OptionWord, from its kStand on.
constexpr OptionKind kKindOfWord[kOptionKindCount] = {
    OptionKind::kStand,      OptionKind::kReturn,     OptionKind::kFin,           OptionKind::kSubject,
    OptionKind::kGive,       OptionKind::kUse,        OptionKind::kAction,        OptionKind::kActionNotDone,
    OptionKind::kActionDone, OptionKind::kAskObject,  OptionKind::kObjectMissing, OptionKind::kObjectBrought,
    OptionKind::kTestPassed, OptionKind::kTestFailed,
};

// In the order of the script.
void CollectHandlers(const ScriptNodes& list, std::vector<CScriptHandler*>& handlers) {
    for (const auto& node : list) {
        if (CScriptBlock* block = node->AsBlock()) {
            if (CScriptHandler* handler = block->AsHandler()) {
                handlers.push_back(handler);
            }
            CollectHandlers(block->body, handlers);
        }
    }
}

std::vector<CScriptHandler*> HandlersOf(const ScriptNodes& list) {
    std::vector<CScriptHandler*> handlers;
    CollectHandlers(list, handlers);
    return handlers;
}

std::optional<HandlerName> ReadHandlerName(const CStr& className) {
    HandlerName name{className.text};
    if (!CSaveArchive::ReadUInt("ID", name.id)) {
        return std::nullopt;
    }
    if (className == kOnDialClass) {
        const std::optional<CValues> sub = CSaveArchive::ReadKey("Sub", "uu");
        if (!sub) {
            return std::nullopt;
        }
        name.optionWord = sub->UInt(0);
        name.option = sub->Int(1);
    }
    return name;
}

}  // namespace

bool CScriptHandler::TakeFiring(uint32_t times) {
    if (!repeats) {
        return true;
    }
    if (times <= count) {
        return false;
    }
    ++count;
    return true;
}

bool CScriptHandler::Restore() {
    if (!CSaveArchive::ReadBool("Done", done)) {
        return false;
    }
    CSaveArchive::ReadUInt("Count", count);
    return true;
}

bool CScriptOnEvent::HasHappened(ScriptState& state) {
    const CEvent* event = state.engine.Events().FindEvent(id.Evaluate(state));
    return event && event->Count() > 0 && !event->IsCommentRunning() && TakeFiring(event->Count());
}

HandlerName CScriptOnEvent::Name(ScriptState& state) const {
    return {kOnEventClass, id.Evaluate(state)};
}

void CScriptOnEvent::Save(ScriptState& state) const {
    CSaveArchive::WriteString("Class", kOnEventClass);
    CSaveArchive::WriteUInt("ID   ", static_cast<uint32_t>(id.Evaluate(state)));
    CSaveArchive::WriteBool("Done ", done);
    CSaveArchive::WriteUInt("Count", count);
}

bool CScriptOnDial::HasHappened(ScriptState& state) {
    const CEvtDial* dialogue = state.engine.Events().FindDialogue(id.Evaluate(state));
    const OptionKind kind = kKindOfWord[static_cast<int>(word) - static_cast<int>(OptionWord::kStand)];
    const CSubDial* played = dialogue ? dialogue->FindOption(kind, option.Evaluate(state)) : nullptr;
    return played && played->IsDone() && TakeFiring(played->Count());
}

HandlerName CScriptOnDial::Name(ScriptState& state) const {
    return {kOnDialClass, id.Evaluate(state), static_cast<uint32_t>(word), option.Evaluate(state)};
}

void CScriptOnDial::Save(ScriptState& state) const {
    CSaveArchive::WriteString("Class", kOnDialClass);
    CSaveArchive::WriteUInt("ID  ", static_cast<uint32_t>(id.Evaluate(state)));
    CSaveArchive::WriteUInt2("Sub  ", static_cast<uint32_t>(word), static_cast<uint32_t>(option.Evaluate(state)));
    CSaveArchive::WriteBool("Done", done);
    CSaveArchive::WriteUInt("Count", count);
}

bool CScriptOnFight::HasHappened(ScriptState& state) {
    return state.engine.IsCombatDone(id.Evaluate(state));
}

HandlerName CScriptOnFight::Name(ScriptState& state) const {
    return {kOnFightClass, id.Evaluate(state)};
}

void CScriptOnFight::Save(ScriptState& state) const {
    CSaveArchive::WriteString("Class", kOnFightClass);
    CSaveArchive::WriteUInt("ID  ", static_cast<uint32_t>(id.Evaluate(state)));
    CSaveArchive::WriteBool("Done", done);
}

void SaveHandlers(const ScriptNodes& list, ScriptState& state) {
    for (const CScriptHandler* handler : HandlersOf(list)) {
        CSaveArchive::BeginBlock();
        handler->Save(state);
        CSaveArchive::EndBlock();
    }
}

// Several handlers may wait for the same thing: each takes one block, in their order.
bool RestoreHandlers(const ScriptNodes& list, ScriptState& state) {
    std::vector<CScriptHandler*> waiting = HandlersOf(list);
    return CSaveArchive::ForEachBlock([&](const CStr& className) {
        const std::optional<HandlerName> name = ReadHandlerName(className);
        const auto found =
            std::ranges::find_if(waiting, [&](const auto* handler) { return handler->Name(state) == name; });
        if (found == waiting.end()) {
            return name.has_value();
        }
        CScriptHandler* handler = *found;
        waiting.erase(found);
        return handler->Restore();
    });
}
