// Reads a narrative script (.snr) into records. It knows the grammar and nothing of the game.
//
//     SCRIPT_CHAPTER        the kind line; outside the sections anything else may stand
//     SECTION DECLARE       _CONSTANT 12, $variable, $variable 5
//     SECTION INIT          statements (statement_reader.h), as in LOOP and EXIT
//     SECTION EVENTS        items (item_reader.h), as in COMBATS and CTR
//     SECTION END           closes each of them
#pragma once

#include <string_view>

#include "script/reader/records.h"
#include "script/reader/script_lines.h"

// Good for one file.
class CScriptReader {
public:
    ScriptRecords records;

    // False without a word when the file does not open or its first line does not begin with `kind`. False after a
    // warning when a dialogue option, a fight list or a controller is wrong. Any other error ends the program.
    bool Load(std::string_view kind, const char* path);
    bool HasReportedError() const { return reportedError; }

private:
    bool CheckKind(std::string_view kind);
    void ParseSection(CLineCursor name);
    void ParseDeclare();
    void ParseDeclaration(CLineCursor line);

    CScriptLines lines;
    bool reportedError = false;
};
