#include "shell/icon_table.h"

#include <string>

#include "base/text_words.h"

namespace {

constexpr const char* kPageNames[CIconTable::kPageCount] = {"Objets", "Indices", "Destinations"};

// The numbers at the beginning of a line; false when there are fewer than `count`.
bool ParseNumbers(const char* text, int32_t* numbers, int count) {
    for (int i = 0; i < count; ++i) {
        if (!text || !ParseInt(text, numbers[i], false)) {
            return false;
        }
        text = NextWord(text);
    }
    return true;
}

// The page that a line "[name]" begins; -1 when it begins none.
int ParsePageName(const std::string& line) {
    if (line[0] != '[' || line.find(']') == std::string::npos) {
        return -1;
    }
    CStr name;
    GetWord(line.c_str() + 1, name, true);
    for (int page = 0; page < CIconTable::kPageCount; ++page) {
        if (name == kPageNames[page]) {
            return page;
        }
    }
    return -1;
}

}  // namespace

bool CIconTable::Load(const char* newPath) {
    if (!Open(newPath) || !CheckHeader()) {
        return false;
    }
    ReadPages();
    return true;
}

int32_t CIconTable::Find(int page, int32_t id) const {
    if (page < 0 || page >= kPageCount) {
        return kNoIcon;
    }
    const auto entry = pages[page].find(id);
    return entry != pages[page].end() ? entry->second : kNoIcon;
}

bool CIconTable::CheckHeader() {
    std::string line;
    return ReadLine(line) && line.starts_with("SCRIPT_ICONS");
}

void CIconTable::ReadPages() {
    for (auto& page : pages) {
        page.clear();
    }
    int page = 0;
    std::string line;
    while (ReadLine(line)) {
        // Objects have their value in two halves.
        int32_t numbers[3] = {};
        if (ParseNumbers(line.c_str(), numbers, page == 0 ? 3 : 2)) {
            const uint32_t value =
                page == 0 ? uint32_t(numbers[2]) << 16 | (uint32_t(numbers[1]) & 0xFFFF) : uint32_t(numbers[1]);
            pages[page][numbers[0]] = static_cast<int32_t>(value);
            continue;
        }
        page = ParsePageName(line);
        if (page < 0) {
            RaiseScriptError("Icons Database", lineCounter, "Erreur de syntaxe.");
        }
    }
}
