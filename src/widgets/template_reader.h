// Reads the words of an index or layout file one after the other, across its lines.
#pragma once

#include <cstdint>
#include <string>

#include "base/str.h"
#include "base/text_file.h"

class CTemplateReader : public CTextFile {
public:
    // A file that does not open reads like an empty one.
    explicit CTemplateReader(const char* path);

    // The next word's leading letters, digits and underscores. With `skip` one word is passed over first.
    CStr ReadString(bool skip = false);
    int32_t ReadInt(bool skip = false);  // 0 for a word that does not start with digits
    bool ReadBool(bool skip = false);    // "1", "True" or "Vrai", exactly

    bool endReached = false;  // set once a word was wanted that is not there

private:
    std::string line;
    const char* rest = nullptr;  // of `line`, from its next word on; null when it is used up
};
