// Scripts driven by keywords: a table names each keyword with the arguments it takes. CTextFile::MatchKeyword reads a
// line by it.
#pragma once

#include <cstdint>

#include "base/node_list.h"
#include "base/value.h"

struct KeywordRow {
    char keyword[16];
    // One letter an argument: 's' is a text in double quotes, any other the conversion letter that scanf would use.
    char letters[32];
};

void FreeKeywordValues(int valueCount, Value* values, const char* letters);

// Stops on a script error: "<label>,\n\n[ligne <n>]: <message>".
[[noreturn]] void RaiseScriptError(const char* fileLabel, uint32_t lineNumber, const char* message);

// One matched line, kept for later. It takes the values over; the letters belong to the table.
class DecorScriptValue : public CNode {
public:
    int valueCount;
    Value* values;
    const char* letters;

    DecorScriptValue(const char* name, int32_t id, int32_t key, int valueCount, Value* values, const char* letters)
        : CNode(name, id, key), valueCount(valueCount), values(values), letters(letters) {}
    ~DecorScriptValue() override { FreeKeywordValues(valueCount, values, letters); }
};
