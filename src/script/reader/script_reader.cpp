#include "script/reader/script_reader.h"

#include "script/reader/item_reader.h"
#include "script/reader/statement_reader.h"
#include "script/script_errors.h"

bool CScriptReader::Load(std::string_view kind, const char* path) {
    if (!lines.Open(path) || !CheckKind(kind)) {
        return false;
    }
    try {
        while (std::optional<CLineCursor> line = lines.TryNext()) {
            if (line->TakeKeyword() == ScriptKeyword::kSection) {
                ParseSection(*line);
            }
        }
    } catch (const ReadingStopped&) {
        reportedError = true;
        return false;
    }
    return true;
}

bool CScriptReader::CheckKind(std::string_view kind) {
    const std::optional<CLineCursor> first = lines.TryNext();
    return first && first->Rest().starts_with(kind);
}

void CScriptReader::ParseSection(CLineCursor name) {
    const std::optional<ScriptSection> section = MatchSection(name);
    if (!section) {
        lines.Fail(script_error::kSyntax);
    }
    switch (*section) {
        case ScriptSection::kDeclare:
            return ParseDeclare();
        case ScriptSection::kInit:
            return ParseStatementSection(lines, records.init);
        case ScriptSection::kLoop:
            return ParseStatementSection(lines, records.loop);
        case ScriptSection::kExit:
            return ParseStatementSection(lines, records.exit);
        case ScriptSection::kEvents:
            return ParseEvents(lines, records);
        case ScriptSection::kCombats:
            return ParseCombats(lines, records);
        case ScriptSection::kCtr:
            return ParseCtrSection(lines, records);
        case ScriptSection::kEnd:
            lines.Fail(script_error::kSectionParity);
        case ScriptSection::kMacro:
        case ScriptSection::kDialog:
            lines.Fail(script_error::kMisplacedSection);
    }
}

void CScriptReader::ParseDeclare() {
    CLineCursor line = lines.Next();
    for (; line.AtSigil(); line = lines.Next()) {
        ParseDeclaration(line);
    }
    if (line.TakeKeyword() != ScriptKeyword::kSection || MatchSection(line) != ScriptSection::kEnd) {
        lines.Fail(script_error::kSyntax);
    }
}

void CScriptReader::ParseDeclaration(CLineCursor line) {
    const std::string_view whole = line.Rest();
    const char sigil = line.Peek();
    line.SkipToNextWord();
    const std::string name(TrimmedRight(whole.substr(1, whole.size() - line.Rest().size() - 1)));
    const std::optional<CScriptValue> value = line.TakeValue();

    const bool hasNumber = value && value->kind == CScriptValue::Kind::kNumber;
    if (sigil == '_' && hasNumber) {
        records.constants.push_back({name, value->number});
    } else if (sigil == '$' && (hasNumber || !value)) {
        records.variables.push_back({name, hasNumber ? value->number : 0});
    } else {
        lines.Fail(script_error::kSyntax);
    }
}
