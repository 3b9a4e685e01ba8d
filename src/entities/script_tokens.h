// The lines of the entity database and of automata are rows of words and quoted texts.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// A token that begins with a double quote runs to the next one, any other to the next white space. The quotes are not
// part of it. None when a quote is not closed.
std::optional<std::vector<std::string>> SplitTokens(std::string_view line);
