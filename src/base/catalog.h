// The texts the player reads, by number.
#pragma once

#include <cstdint>

#include "base/node_list.h"
#include "base/str.h"
#include "base/text_file.h"

class CCatalogEntry : public CNode {
public:
    CWStr text;

    CCatalogEntry(int32_t id, const CWStr& text) : CNode(id, 0), text(text) {}
};

class CCatalog : public CTextFile {
public:
    CNodeList entries;  // in the order of the file; of two with one id the first counts
    int32_t maxId = 0;

    explicit CCatalog(const char* path = nullptr) : CTextFile(path) {}

    // False when the file does not open or is no catalog. An entry without a text is a fatal error.
    bool Load(const char* path);
    // False, and the empty text, for an id that no entry has.
    bool GetString(int32_t id, CWStr& out) const;
    // For a text that an installation may lack.
    CWStr GetString(int32_t id, const char16_t* builtIn) const;

private:
    // The next line of either kind of file.
    bool NextEntryLine(std::u16string& line);
    bool CheckMagic();
    [[noreturn]] void RaiseSyntaxError();
};
