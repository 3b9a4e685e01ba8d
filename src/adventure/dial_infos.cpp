#include "adventure/dial_infos.h"

#include <cstring>

#include "base/errors.h"
#include "base/text_file.h"
#include "base/text_words.h"

namespace {

constexpr char kHeader[] = "VASK_DIAL_INFOS";

[[noreturn]] void RaiseSyntaxError(const CTextFile& file) {
    RaiseError(1, "Script Dial %s,\n\n[ligne %u]: %s", file.path, file.lineCounter, "Erreur de syntaxe.");
}

// What follows the line's number. Without a voice switch the line has no voice.
CDialInfo ParseEntry(const char* text, const CTextFile& file) {
    int32_t flag = 0;
    if (!text || !ParseInt(text, flag, false)) {
        RaiseSyntaxError(file);
    }
    const char* name = NextWord(text);
    const char* opening = name ? std::strchr(name, '"') : nullptr;
    const char* closing = opening ? std::strchr(opening + 1, '"') : nullptr;
    if (!closing) {
        RaiseSyntaxError(file);
    }
    int32_t silent = 0;
    const bool hasVoice = ParseInt(closing + 1, silent, false) && silent == 0;
    return {flag != 0, hasVoice ? std::string(opening + 1, closing) : std::string()};
}

}  // namespace

bool CDialInfos::Load(const char* path) {
    entries.clear();
    CTextFile file;
    std::string line;
    if (!file.Open(path) || !file.ReadLine(line) || !line.starts_with(kHeader)) {
        return false;
    }
    while (file.ReadLine(line)) {
        int32_t id = 0;
        if (ParseInt(line.c_str(), id, false)) {
            entries.emplace(id, ParseEntry(NextWord(line.c_str()), file));
        }
    }
    return true;
}

const CDialInfo* CDialInfos::GetInfo(int32_t line) const {
    const auto found = entries.find(line);
    return found == entries.end() ? nullptr : &found->second;
}
