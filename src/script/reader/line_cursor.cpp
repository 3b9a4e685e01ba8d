#include "script/reader/line_cursor.h"

#include <algorithm>
#include <limits>

#include "base/str.h"
#include "platform/ascii.h"

namespace {

using Kind = CScriptValue::Kind;

constexpr std::string_view kSigils = "#@$_/%";
constexpr int32_t kStarValue = std::numeric_limits<int32_t>::max();

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

bool IsKeywordCharacter(char c) {
    const char lower = plat::LowerAscii(c);
    return (lower >= 'a' && lower <= 'z') || c == '_';
}

bool IsNameCharacter(char c) {
    return IsKeywordCharacter(c) || IsDigit(c);
}

template <typename Test>
std::string_view LeadingRun(std::string_view text, Test belongs) {
    return {text.begin(), std::find_if_not(text.begin(), text.end(), belongs)};
}

}  // namespace

bool IsScriptName(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, IsNameCharacter);
}

CLineCursor::CLineCursor(std::string_view text) : rest(TrimmedLeft(text)) {}

bool CLineCursor::AtSigil() const {
    return kSigils.find(Peek()) != kSigils.npos;
}

void CLineCursor::Skip(size_t count) {
    rest = TrimmedLeft(rest.substr(std::min(count, rest.size())));
}

void CLineCursor::SkipToNextWord() {
    Skip(LeadingRun(rest, [](char c) { return !IsSpace(c); }).size());
}

bool CLineCursor::Take(char c) {
    return TakePrefix({&c, 1});
}

bool CLineCursor::TakePrefix(std::string_view word) {
    if (!plat::EqualNoCase(rest.substr(0, word.size()), word)) {
        return false;
    }
    Skip(word.size());
    return true;
}

ScriptKeyword CLineCursor::TakeKeyword() {
    const std::string_view word = LeadingRun(rest, IsKeywordCharacter);
    const ScriptKeyword keyword = word.empty() ? ScriptKeyword::kNoKeyword : FindScriptKeyword(word);
    if (keyword != ScriptKeyword::kNoKeyword) {
        Skip(word.size());
    }
    return keyword;
}

std::optional<CScriptValue> CLineCursor::TakeNumber() {
    const std::string_view digits = LeadingRun(rest, IsDigit);
    if (digits.empty()) {
        return std::nullopt;
    }
    uint32_t number = 0;
    for (const char digit : digits) {
        number = number * 10 + static_cast<uint32_t>(digit - '0');
    }
    Skip(digits.size());
    return CScriptValue{Kind::kNumber, static_cast<int32_t>(number)};
}

std::optional<CScriptValue> CLineCursor::TakeName() {
    const char sigil = Peek();
    if (sigil != '$' && sigil != '_') {
        return std::nullopt;
    }
    const std::string_view name = LeadingRun(rest.substr(1), IsNameCharacter);
    Skip(1 + name.size());
    return CScriptValue{sigil == '$' ? Kind::kVariable : Kind::kConstant, 0, std::string(name)};
}

std::optional<CScriptValue> CLineCursor::TakeText() {
    const size_t closing = Peek() == '"' ? rest.find('"', 1) : rest.npos;
    if (closing == rest.npos) {
        return std::nullopt;
    }
    const std::string_view text = rest.substr(1, closing - 1);
    Skip(closing + 1);
    return CScriptValue{text.empty() ? Kind::kEmpty : Kind::kText, 0, std::string(text)};
}

std::optional<CScriptValue> CLineCursor::TakeValue() {
    if (Peek() == '"') {
        return TakeText();
    }
    if (AtSigil()) {
        return TakeName();
    }
    auto number = Peek() == '*' ? CScriptValue{Kind::kNumber, kStarValue} : CLineCursor(*this).TakeNumber();
    if (number) {
        SkipToNextWord();
    }
    return number;
}

std::optional<CScriptValue> CLineCursor::TakeListItem() {
    if (!AtSigil()) {
        return TakeNumber();
    }
    return TakeName().value_or(CScriptValue{Kind::kEmpty});
}

std::optional<CScriptTuple> CLineCursor::TakeTuple() {
    const size_t closing = Peek() == '(' ? rest.find(')') : rest.npos;
    if (closing == rest.npos) {
        return std::nullopt;
    }
    CScriptTuple tuple;
    for (size_t start = 1; start <= closing;) {
        const size_t end = std::min(rest.find(',', start), closing);
        auto item = CLineCursor(rest.substr(start, end - start)).TakeListItem();
        if (!item) {
            return std::nullopt;
        }
        tuple.push_back(std::move(*item));
        start = end + 1;
    }
    Skip(closing + 1);
    return tuple;
}

std::optional<std::vector<CScriptTuple>> CLineCursor::TakeTuples() {
    std::vector<CScriptTuple> tuples;
    do {
        auto tuple = TakeTuple();
        if (!tuple) {
            return std::nullopt;
        }
        tuples.push_back(std::move(*tuple));
    } while (!AtEnd());
    return tuples;
}
