// Scripts, catalogs and saves are text files read line by line by the same rules: "//" starts a comment anywhere in a
// line, white space around a line does not count, and empty lines are passed over.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "base/keyword_table.h"
#include "base/node_list.h"
#include "base/str.h"

class CTextFile {
public:
    char* path = nullptr;      // a copy of its own, or null
    char* text = nullptr;      // the whole text behind a byte-order mark, terminated for 8-bit and for UTF-16 readers
    uint32_t length = 0;       // in characters, as is `position`
    uint32_t position = 0;     // where the next line starts
    uint32_t lineCounter = 0;  // physical lines read so far, for error messages
    bool isWide = false;       // UTF-16, as its byte-order mark said
    bool isUtf8 = false;       // the same; else 8-bit text is in the system's code page
    CNodeList positionStack;   // places a save reader wants to come back to

    explicit CTextFile(const char* path = nullptr);
    CTextFile(const CTextFile&) = delete;
    CTextFile& operator=(const CTextFile&) = delete;
    virtual ~CTextFile();

    // Reads the whole file into memory. Without a path it opens the one it keeps.
    bool Open(const char* path = nullptr);

    // The next line that is not empty; false at the end. A line longer than the buffer is cut to size - 1 characters.
    bool ReadLine(char* buffer, int32_t size);
    bool ReadLineW(char16_t* buffer, int32_t size);
    // The same without a limit.
    bool ReadLine(std::string& line);
    bool ReadLineW(std::u16string& line);

    // Finds the row of the line's first word and reads its arguments. Nothing when no row has the word or an argument
    // is missing.
    static std::optional<KeywordMatch> MatchKeyword(std::span<const KeywordRow> table, const char* line);
    // The same with bare values, which the caller frees with FreeKeywordValues.
    static bool MatchKeyword(const KeywordRow* table, int rowCount, const char* line, int& row, Value*& values,
                             int& valueCount);

private:
    template <typename Char>
    bool NextLine(std::basic_string<Char>& line);
};
