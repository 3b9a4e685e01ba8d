#include "base/text_words.h"

namespace {

template <typename Char>
using View = std::basic_string_view<Char>;

template <typename Char>
void TrimLeftOf(Char* text) {
    if (const View<Char> rest = TrimmedLeft(View<Char>(text)); !rest.empty()) {
        std::char_traits<Char>::move(text, rest.data(), rest.size() + 1);
    }
}

template <typename Char>
void TrimRightOf(Char* text) {
    text[TrimmedRight(View<Char>(text)).size()] = 0;
}

// The first character that is white space, or that is none. Null when there is no such character.
template <typename Char>
const Char* FindKind(const Char* text, bool space) {
    while (*text && IsSpace(*text) != space) {
        ++text;
    }
    return *text ? text : nullptr;
}

template <typename Char>
const Char* NextWordOf(const Char* text) {
    const Char* space = FindKind(text, true);
    return space ? FindKind(space, false) : nullptr;
}

// What stands between the first two double quotes. False when one of them is missing.
template <typename Char>
bool QuotedIn(View<Char> text, View<Char>& quoted) {
    const size_t opening = text.find('"');
    const size_t closing = opening == text.npos ? text.npos : text.find('"', opening + 1);
    if (closing == text.npos) {
        return false;
    }
    quoted = text.substr(opening + 1, closing - opening - 1);
    return true;
}

bool IsLetter(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

template <typename Char>
bool IsDigit(Char c) {
    return c >= '0' && c <= '9';
}

template <typename Char>
uint32_t DecimalValueOf(const Char* text) {
    const bool negative = *text == '-';
    uint32_t value = 0;
    for (const Char* digit = text + (negative ? 1 : 0); IsDigit(*digit); ++digit) {
        value = value * 10 + static_cast<uint32_t>(*digit - '0');
    }
    return negative ? 0 - value : value;
}

std::string_view LeadingWord(const char* text, bool lettersOnly) {
    const char* end = text;
    while (IsLetter(*end) || (!lettersOnly && (IsDigit(*end) || *end == '_'))) {
        ++end;
    }
    return {text, static_cast<size_t>(end - text)};
}

}  // namespace

void TrimLeftInPlace(char* text) {
    TrimLeftOf(text);
}
void TrimLeftInPlaceW(char16_t* text) {
    TrimLeftOf(text);
}
void TrimRightInPlace(char* text) {
    TrimRightOf(text);
}
void TrimRightInPlaceW(char16_t* text) {
    TrimRightOf(text);
}

const char* FindSpace(const char* text) {
    return FindKind(text, true);
}
const char16_t* FindSpaceW(const char16_t* text) {
    return FindKind(text, true);
}
const char* SkipSpaces(const char* text) {
    return FindKind(text, false);
}
const char16_t* SkipSpacesW(const char16_t* text) {
    return FindKind(text, false);
}
const char* NextWord(const char* text) {
    return NextWordOf(text);
}
const char16_t* NextWordW(const char16_t* text) {
    return NextWordOf(text);
}

void GetWord(const char* text, CStr& out, bool lettersOnly) {
    out = CStr(LeadingWord(text, lettersOnly));
}

void CopyWord(const char* text, char* out, int32_t size, bool lettersOnly) {
    CopyText(LeadingWord(text, lettersOnly), out, size);
}

bool GetQuoted(const char* text, CStr& out) {
    std::string_view quoted;
    if (!QuotedIn<char>(text, quoted)) {
        return false;
    }
    out = CStr(quoted);
    return true;
}

bool GetQuotedW(const char16_t* text, CWStr& out) {
    std::u16string_view quoted;
    if (!QuotedIn<char16_t>(text, quoted)) {
        return false;
    }
    out = CWStr(quoted);
    return true;
}

bool CopyQuoted(const char* text, char* out, int32_t size) {
    std::string_view quoted;
    if (!QuotedIn<char>(text, quoted)) {
        return false;
    }
    CopyText(quoted, out, size);
    return true;
}

bool QuotedLength(const char* text, int32_t& length) {
    std::string_view quoted;
    if (!QuotedIn<char>(text, quoted)) {
        return false;
    }
    length = static_cast<int32_t>(quoted.size());
    return true;
}

char* TakeQuoted(const char*& text) {
    std::string_view quoted;
    if (*text != '"' || !QuotedIn<char>(text, quoted)) {
        return nullptr;
    }
    text = quoted.data() + quoted.size() + 1;
    return NewText(quoted);
}

bool ParseInt(const char* text, int32_t& number, bool allowNegative) {
    const char* start = SkipSpaces(text);
    if (!start || !(IsDigit(*start) || (allowNegative && *start == '-'))) {
        return false;
    }
    number = static_cast<int32_t>(DecimalValue(start));
    return true;
}

uint32_t DecimalValue(const char* text) {
    return DecimalValueOf(text);
}
uint32_t DecimalValue(const char16_t* text) {
    return DecimalValueOf(text);
}
