#include "script/reader/script_lines.h"

#include "script/script_errors.h"

namespace {

constexpr size_t kLongestLine = 1023;

constexpr struct {
    std::string_view name;
    ScriptSection section;
} kSections[] = {
    {"END", ScriptSection::kEnd},       {"DECLARE", ScriptSection::kDeclare}, {"MACRO", ScriptSection::kMacro},
    {"INIT", ScriptSection::kInit},     {"LOOP", ScriptSection::kLoop},       {"EXIT", ScriptSection::kExit},
    {"DIALOG", ScriptSection::kDialog}, {"EVENTS", ScriptSection::kEvents},   {"COMBATS", ScriptSection::kCombats},
    {"CTR", ScriptSection::kCtr},
};

}  // namespace

std::optional<ScriptSection> MatchSection(CLineCursor text) {
    for (const auto& row : kSections) {
        if (text.TakePrefix(row.name)) {
            return row.section;
        }
    }
    return std::nullopt;
}

std::optional<CLineCursor> CScriptLines::TryNext(OnError onError) {
    if (!file.ReadLine(line)) {
        return std::nullopt;
    }
    if (line.size() > kLongestLine) {
        Fail(script_error::kSyntax, onError);
    }
    return CLineCursor(line);
}

CLineCursor CScriptLines::Next(OnError onError) {
    const std::optional<CLineCursor> next = TryNext(onError);
    if (!next) {
        Fail(script_error::kUnexpectedEnd, onError);
    }
    return *next;
}

void CScriptLines::ExpectSectionEnd(CLineCursor name) const {
    if (MatchSection(name) != ScriptSection::kEnd) {
        Fail(script_error::kSectionParity);
    }
}

void CScriptLines::Fail(const char* message, OnError onError) const {
    ReportScriptError(file.path, file.lineCounter, message);
    if (onError == OnError::kStopReading) {
        throw ReadingStopped{};
    }
    FailScript();
}
