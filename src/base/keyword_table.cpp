#include "base/keyword_table.h"

#include <cstdio>
#include <cstring>
#include <string_view>

#include "base/errors.h"
#include "base/text_file.h"
#include "base/text_words.h"

namespace {

// Reads one argument and moves `argument` to the next one, or to null behind the last. False when it is no text in
// double quotes where one belongs.
bool ReadArgument(char letter, const char*& argument, Value& value) {
    if (letter != 's') {
        const char conversion[] = {'%', letter, '\0'};
        uint32_t number = 0;  // for a word that does not convert
        std::sscanf(argument, conversion, &number);
        value.u = number;
        argument = NextWord(argument);
        return true;
    }
    value.s = TakeQuoted(argument);
    argument = SkipSpaces(argument);
    return value.s != nullptr;
}

}  // namespace

bool CTextFile::MatchKeyword(const KeywordRow* table, int rowCount, const char* line, int& row, Value*& values,
                             int& valueCount) {
    values = nullptr;
    valueCount = 0;
    const char* end = FindSpace(line);
    const std::string_view word = end ? std::string_view(line, static_cast<size_t>(end - line)) : line;
    row = 0;
    while (row < rowCount && !EqualIgnoringCase(table[row].keyword, word)) {
        ++row;
    }
    if (row == rowCount) {
        return false;
    }
    const char* letters = table[row].letters;
    const int count = static_cast<int>(std::strlen(letters));
    if (count == 0) {
        return true;
    }
    Value* read = new Value[count]();
    const char* argument = end ? SkipSpaces(end) : nullptr;
    for (int i = 0; i < count; ++i) {
        if (!argument || !ReadArgument(letters[i], argument, read[i])) {
            FreeKeywordValues(count, read, letters);
            return false;
        }
    }
    values = read;
    valueCount = count;
    return true;
}

std::optional<KeywordMatch> CTextFile::MatchKeyword(std::span<const KeywordRow> table, const char* line) {
    int row;
    Value* values;
    int count;
    if (!MatchKeyword(table.data(), static_cast<int>(table.size()), line, row, values, count)) {
        return std::nullopt;
    }
    KeywordMatch match{row, CValues(values, table[row].letters)};
    FreeKeywordValues(count, values, table[row].letters);
    return match;
}

void FreeKeywordValues(int valueCount, Value* values, const char* letters) {
    if (!values) {
        return;
    }
    for (int i = 0; i < valueCount; ++i) {
        if (letters[i] == 's') {
            delete[] values[i].s;
        }
    }
    delete[] values;
}

void RaiseScriptError(const char* fileLabel, uint32_t lineNumber, const char* message) {
    RaiseError(1, "%s,\n\n[ligne %u]: %s", fileLabel, lineNumber, message);
}
