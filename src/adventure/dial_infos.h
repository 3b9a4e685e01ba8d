// A chapter's dialogue info script: how each line is spoken, and by which voice file.
//
//     VASK_DIAL_INFOS
//     12  1  "m012"  0    // line, flag, voice file, 0 when the voice exists
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

struct CDialInfo {
    bool flag = false;  // picks the second of the speaker's two talk animations
    std::string voice;  // without folder and extension; empty for a line that is only shown
};

class CDialInfos {
public:
    // False when the file does not open or is no such script. A wrong entry is a fatal error.
    bool Load(const char* path);
    // Null for a line without entry. Of two entries the first counts.
    const CDialInfo* GetInfo(int32_t line) const;

private:
    std::unordered_map<int32_t, CDialInfo> entries;
};
