#include "entities/script_tokens.h"

#include <algorithm>

#include "base/str.h"

std::optional<std::vector<std::string>> SplitTokens(std::string_view line) {
    std::vector<std::string> tokens;
    for (line = TrimmedLeft(line); !line.empty(); line = TrimmedLeft(line)) {
        if (line.front() != '"') {
            tokens.emplace_back(line.begin(), std::ranges::find_if(line, [](char c) { return IsSpace(c); }));
            line.remove_prefix(tokens.back().size());
            continue;
        }
        const size_t closing = line.find('"', 1);
        if (closing == std::string_view::npos) {
            return std::nullopt;
        }
        tokens.emplace_back(line.substr(1, closing - 1));
        line.remove_prefix(closing + 1);
    }
    return tokens;
}
