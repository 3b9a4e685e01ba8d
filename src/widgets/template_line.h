// The words of one widget in an interface template. A widget reads them front to back; past the end every value is
// empty, so a line that was cut short does no harm.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class CTemplateLine {
public:
    static constexpr int32_t kMaxNumber = 100'000'000;

    void Add(const char* token) { tokens.emplace_back(token); }
    bool IsEmpty() const { return tokens.empty(); }
    bool AtEnd() const { return next >= tokens.size(); }

    // Steps to the next word, whatever it is; false at the end.
    bool NextWord();
    // Whether the word of the last NextWord is this keyword, in letters of any case.
    bool Is(std::string_view keyword) const;

    // The values behind it.
    const char* Text();
    int32_t Number();  // at most kMaxNumber: sums of a few stay in range
    bool Flag() { return Number() != 0; }
    // Red, green and blue; a level above 255 counts as 255. The colour is opaque, 0xAARRGGBB.
    uint32_t Colour();

private:
    std::vector<std::string> tokens;
    size_t next = 0;
    std::string_view word;
};
