// Which icon stands for which object, clue or destination in the game's inventory pages.
#pragma once

#include <cstdint>
#include <map>

#include "base/text_file.h"

class CIconTable : public CTextFile {
public:
    static constexpr int kPageCount = 3;  // objects, clues, destinations
    static constexpr int32_t kNoIcon = static_cast<int32_t>(0x88888888);

    explicit CIconTable(const char* path = nullptr) : CTextFile(path) {}

    // False, and no change, when the file does not open or is no icon table. A malformed line is a fatal error.
    bool Load(const char* path);

    // kNoIcon for a page or number that the table does not name.
    int32_t Find(int page, int32_t id) const;

private:
    bool CheckHeader();
    void ReadPages();

    std::map<int32_t, int32_t> pages[kPageCount];
};
