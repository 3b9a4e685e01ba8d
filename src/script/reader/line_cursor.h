#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "script/reader/records.h"

// What is left of a script line, and the pieces that can be taken off its front. White space behind a piece goes with
// it. A Take that fails leaves the cursor where it was, unless it says otherwise.
class CLineCursor {
public:
    CLineCursor() = default;
    explicit CLineCursor(std::string_view text);

    std::string_view Rest() const { return rest; }
    bool AtEnd() const { return rest.empty(); }
    char Peek() const { return rest.empty() ? '\0' : rest.front(); }
    bool AtSigil() const;  // one of # @ $ _ / %

    void Skip(size_t count);
    void SkipToNextWord();  // behind the next white space, or to the end

    bool Take(char c);
    // In any case, and whatever follows: PERMANENT is PERM.
    bool TakePrefix(std::string_view word);
    // A keyword ends before anything but a letter or "_".
    ScriptKeyword TakeKeyword();

    std::optional<CScriptValue> TakeNumber();  // decimal digits, modulo 2 to the power 32
    std::optional<CScriptValue> TakeName();    // $variable or _constant
    std::optional<CScriptValue> TakeText();    // in double quotes
    // Any of the three, or "*". A number swallows what sticks to it: values are parted by white space.
    std::optional<CScriptValue> TakeValue();
    // One item between parentheses, but no text. It does not go on to the next.
    std::optional<CScriptValue> TakeListItem();
    // One tuple or more, up to the end of the line. A failure may have taken some.
    std::optional<std::vector<CScriptTuple>> TakeTuples();

private:
    std::optional<CScriptTuple> TakeTuple();

    std::string_view rest;
};

// Letters, digits and "_", and at least one of them: a name that statements can spell.
bool IsScriptName(std::string_view text);
