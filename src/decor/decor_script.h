// The decor script of a quest: its areas, their modules, and what the things in the modules' scenes are for.
//
//     SCRIPT_DECOR
//     SECTION LAND        // or ZINTER, an interior zone; or IN, where the quest starts
//     ID 2
//     [def, 1]            // the area itself
//     REGION "Le village"
//     [mod, 1]            // one of its modules
//     FILE "VILL1"
//     IN 1 1 0
//     SECTION END
//
// The keywords and their values are listed in decor_script.cpp.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/value.h"

enum class DecorSectionKind { kStart = 1, kLandscape = 2, kInterior = 3 };

// The lines under one pair of brackets.
class CDecorEntry {
public:
    explicit CDecorEntry(int32_t number) : number(number) {}

    int32_t Number() const { return number; }
    // The values of each line of a keyword, which is given in capitals, in the script's order.
    std::span<const CValues> Lines(std::string_view keyword) const;
    const CValues* FirstLine(std::string_view keyword) const;  // null when there is none

    void Add(const char* keyword, CValues values);

private:
    int32_t number;
    std::map<std::string, std::vector<CValues>, std::less<>> lines;
};

struct DecorSection {
    DecorSectionKind kind = DecorSectionKind::kStart;
    int32_t id = 0;
    std::vector<CDecorEntry> definitions;
    std::vector<CDecorEntry> modules;  // in the script's order

    // Of the entry [def, 1], the only definition that counts; empty when there is none.
    const CDecorEntry& Definition() const;
};

class CDecorScript {
public:
    explicit CDecorScript(std::string path) : path(std::move(path)) {}

    // False for a file that is missing, of another kind, or ends inside a section. A bad line is a warning and skipped.
    bool Parse();
    bool IsOfUnknownKind() const { return isOfUnknownKind; }  // the file is there, then

    const DecorSection* FindSection(DecorSectionKind kind, int32_t id) const;  // null when there is none

private:
    std::string path;
    bool isOfUnknownKind = false;
    std::vector<DecorSection> sections;
};
