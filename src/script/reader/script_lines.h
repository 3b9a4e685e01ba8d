#pragma once

#include <optional>
#include <string>

#include "base/text_file.h"
#include "script/reader/line_cursor.h"

enum class ScriptSection : uint8_t { kEnd, kDeclare, kMacro, kInit, kLoop, kExit, kDialog, kEvents, kCombats, kCtr };

// The section whose name `text` begins with.
std::optional<ScriptSection> MatchSection(CLineCursor text);

// What an error leads to, after its warning.
enum class OnError {
    kEndProgram,
    kStopReading,  // throws ReadingStopped, and the script's load fails
};
struct ReadingStopped {};

// The lines of one script, and its errors: they name the line read last. A cursor is good until the next line is read.
class CScriptLines {
public:
    bool Open(const char* path) { return file.Open(path); }
    uint32_t LineNumber() const { return file.lineCounter; }

    // Nothing at the end of the file.
    std::optional<CLineCursor> TryNext(OnError onError = OnError::kEndProgram);
    // Inside a section, where the end of the file is an error.
    CLineCursor Next(OnError onError = OnError::kEndProgram);

    // For what stands behind SECTION inside a section: anything but END is an error.
    void ExpectSectionEnd(CLineCursor name) const;

    [[noreturn]] void Fail(const char* message, OnError onError = OnError::kEndProgram) const;

private:
    CTextFile file;
    std::string line;
};
