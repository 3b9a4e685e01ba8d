// Scripts driven by keywords: a table names each keyword with the arguments it takes. CTextFile::MatchKeyword reads a
// line by it.
#pragma once

#include <cstdint>
#include <utility>

#include "base/node_list.h"
#include "base/value.h"

struct KeywordRow {
    char keyword[16];
    // One letter an argument: 's' is a text in double quotes, any other the conversion letter that scanf would use.
    char letters[32];
};

struct KeywordMatch {
    int row;
    CValues values;
};

void FreeKeywordValues(int valueCount, Value* values, const char* letters);

// Stops on a script error: "<label>,\n\n[ligne <n>]: <message>".
[[noreturn]] void RaiseScriptError(const char* fileLabel, uint32_t lineNumber, const char* message);

// One matched line, kept for later.
class DecorScriptValue : public CNode {
public:
    CValues values;

    DecorScriptValue(const char* name, int32_t id, int32_t key, CValues values)
        : CNode(name, id, key), values(std::move(values)) {}
};
