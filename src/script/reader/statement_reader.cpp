#include "script/reader/statement_reader.h"

#include "script/reader/script_lines.h"
#include "script/script_errors.h"

namespace {

using enum ScriptKeyword;
using Kind = CScriptValue::Kind;

// Bodies are read, compiled and run by recursion: a damaged script must not use up the stack.
constexpr int kDeepestBody = 200;

// The longer ones first.
constexpr std::pair<std::string_view, Comparison> kComparisons[] = {
    {">=", Comparison::kGreaterOrEqual}, {"<=", Comparison::kLessOrEqual}, {"!=", Comparison::kNotEqual},
    {"=", Comparison::kEqual},           {">", Comparison::kGreater},      {"<", Comparison::kLess},
};

constexpr std::pair<std::string_view, OptionWord> kOptionWords[] = {
    {"STAND", OptionWord::kStand},       {"RETOUR", OptionWord::kRetour},       {"FIN", OptionWord::kFin},
    {"SUJET", OptionWord::kSujet},       {"GIVE", OptionWord::kGive},           {"USE", OptionWord::kUse},
    {"ACTION", OptionWord::kAction},     {"RETACTN", OptionWord::kRetActN},     {"RETACTP", OptionWord::kRetActP},
    {"ACTOBJ", OptionWord::kActObj},     {"RETACTOBN", OptionWord::kRetActObN}, {"RETACTOBP", OptionWord::kRetActObP},
    {"RETTESTP", OptionWord::kRetTestP}, {"RETTESTN", OptionWord::kRetTestN},
};

enum class ListKind { kSection, kBody, kProgram };

bool HasBody(ScriptKeyword keyword) {
    return keyword == kIf || keyword == kOnEvent || keyword == kOnDialog || keyword == kOnFight;
}

// What follows a command's "#" may stand in quotes, and may begin with one more sigil.
std::string_view BareCall(std::string_view call) {
    if (call.size() > 2 && call.starts_with('"') && call.ends_with('"')) {
        call = call.substr(1, call.size() - 2);
    }
    return call.substr(CLineCursor(call.substr(0, 1)).AtSigil() ? 1 : 0);
}

class CStatementReader {
public:
    explicit CStatementReader(CScriptLines& lines) : lines(lines) {}

    void ParseBlock(ListKind kind, ScriptStatements& statements, int depth = 0);

private:
    void ParseOperands(CScriptStatement& statement);
    void ParseSyncOperands(CScriptStatement& statement);
    void ParseCondition(CScriptStatement& statement);
    ScriptCondition ParseComparison(size_t length);
    CScriptValue ParseComparedValue(CLineCursor& text);
    OptionWord ParseOptionWord();
    CScriptValue ParseTarget();
    CScriptValue ParseFixedOperand();
    CScriptValue ParseSecondOperand();

    CScriptValue Required(std::optional<CScriptValue> value) const;
    void Require(bool holds, const char* message = script_error::kSyntax) const;

    CScriptLines& lines;
    CLineCursor line;
};

void CStatementReader::ParseBlock(ListKind kind, ScriptStatements& statements, int depth) {
    Require(depth <= kDeepestBody);
    const bool braced = kind != ListKind::kSection;
    while (true) {
        line = lines.Next();
        if (braced && line.Peek() == '{') {
            continue;
        }
        if (braced && line.Peek() == '}') {
            return;
        }
        const ScriptKeyword keyword = line.TakeKeyword();
        if (keyword == kSection) {
            Require(!braced, script_error::kSectionParity);
            return lines.ExpectSectionEnd(line);
        }
        CScriptStatement& statement = statements.emplace_back();
        statement.keyword = keyword;
        statement.line = lines.LineNumber();
        if (IsSyncKeyword(keyword)) {
            Require(kind == ListKind::kProgram);
            ParseSyncOperands(statement);
        } else {
            ParseOperands(statement);
        }
        if (HasBody(keyword)) {
            ParseBlock(ListKind::kBody, statement.body, depth + 1);
        }
    }
}

void CStatementReader::ParseOperands(CScriptStatement& statement) {
    switch (statement.keyword) {
        case kNoKeyword:
            Require(line.Peek() == '#');
            statement.first = {Kind::kCall, 0, std::string(BareCall(line.Rest().substr(1)))};
            return;
        case kSet:
        case kAdd:
        case kSub:
        case kMul:
        case kDiv:
            statement.first = ParseTarget();
            statement.second = ParseSecondOperand();
            return;
        case kFight:
            statement.first = ParseFixedOperand();
            statement.second = ParseSecondOperand();
            return;
        case kRun:
        case kOver:
            statement.first = line.Peek() == '*' ? Required(line.TakeValue()) : ParseFixedOperand();
            return;
        case kEndC:
            return;
        case kIf:
            return ParseCondition(statement);
        case kOnEvent:
        case kOnFight:
        case kOnDialog:
            statement.first = Required(line.TakeValue());
            if (statement.keyword == kOnDialog) {
                statement.option = ParseOptionWord();
                statement.second = Required(line.TakeValue());
            }
            statement.permanent = line.TakePrefix("PERM");
            return;
        default:
            lines.Fail(script_error::kMisplacedKeyword);
    }
}

void CStatementReader::ParseSyncOperands(CScriptStatement& statement) {
    if (statement.keyword != kSyncComm) {
        statement.first = Required(line.TakeValue());
    }
    if (statement.keyword == kSyncState || statement.keyword == kSyncFx) {
        statement.second = Required(line.TakeValue());
    }
    statement.wide = statement.keyword == kSyncState && line.TakePrefix("WIDE");
}

void CStatementReader::ParseCondition(CScriptStatement& statement) {
    statement.negated = line.TakePrefix("NOT");
    while (true) {
        const size_t joint = line.Rest().find_first_of("&|");
        ScriptCondition& condition = statement.conditions.emplace_back(ParseComparison(joint));
        if (joint == std::string_view::npos) {
            return;
        }
        line.Skip(joint);
        condition.andNext = line.Peek() == '&';
        line.SkipToNextWord();
    }
}

// Of the next `length` characters, where a joint stands behind them; else of the whole line.
ScriptCondition CStatementReader::ParseComparison(size_t length) {
    CLineCursor text(line.Rest().substr(0, length));
    Require(text.Peek() == '@' || text.Peek() == '$');
    CScriptValue left = ParseComparedValue(text);
    Require(!text.AtEnd() || length == std::string_view::npos, script_error::kIllegalOperator);
    for (const auto& [sign, comparison] : kComparisons) {
        if (text.TakePrefix(sign)) {
            return {std::move(left), comparison, ParseComparedValue(text)};
        }
    }
    lines.Fail(script_error::kSyntax);
}

CScriptValue CStatementReader::ParseComparedValue(CLineCursor& text) {
    if (text.Peek() != '@') {
        return Required(text.AtSigil() ? text.TakeName() : text.TakeNumber());
    }
    const size_t closing = text.Rest().find(')');
    Require(closing != std::string_view::npos);
    CScriptValue call{Kind::kCall, 0, std::string(text.Rest().substr(1, closing))};
    text.Skip(closing + 1);
    return call;
}

// Several may be written, in the table's order: the first counts.
OptionWord CStatementReader::ParseOptionWord() {
    OptionWord first = OptionWord::kNone;
    for (const auto& [text, word] : kOptionWords) {
        if (line.TakePrefix(text) && first == OptionWord::kNone) {
            first = word;
        }
    }
    Require(first != OptionWord::kNone);
    return first;
}

// The variable that SET and its like write.
CScriptValue CStatementReader::ParseTarget() {
    Require(line.AtSigil());
    Require(line.Peek() == '$', script_error::kIllegalOperand);
    return Required(line.TakeName());
}

// A number or a constant.
CScriptValue CStatementReader::ParseFixedOperand() {
    if (!line.AtSigil()) {
        return Required(line.TakeNumber());
    }
    Require(line.Peek() == '_', script_error::kIllegalOperand);
    return Required(line.TakeName());
}

// Behind the comma. A name or a call runs to the end of the line.
CScriptValue CStatementReader::ParseSecondOperand() {
    Require(line.Take(','));
    for (const auto& [sigil, kind] : {std::pair{'@', Kind::kCall}, {'$', Kind::kVariable}, {'_', Kind::kConstant}}) {
        if (line.Peek() == sigil) {
            return {kind, 0, std::string(line.Rest().substr(1))};
        }
    }
    return Required(line.TakeNumber());
}

CScriptValue CStatementReader::Required(std::optional<CScriptValue> value) const {
    Require(value.has_value());
    return std::move(*value);
}

void CStatementReader::Require(bool holds, const char* message) const {
    if (!holds) {
        lines.Fail(message);
    }
}

}  // namespace

void ParseStatementSection(CScriptLines& lines, ScriptStatements& statements) {
    CStatementReader(lines).ParseBlock(ListKind::kSection, statements);
}

ScriptStatements ParseProgram(CScriptLines& lines) {
    ScriptStatements program;
    CStatementReader(lines).ParseBlock(ListKind::kProgram, program);
    return program;
}
