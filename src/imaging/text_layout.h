// Cuts a text into the lines of a box, by the widths that the caller measures.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

struct TextLayoutOptions {
    int width = 0;  // of the box, in pixels
    int spaceWidth = 1;
    bool wrap = false;
    bool trim = false;          // both ends of every line, for centred text
    char16_t noBreakSpace = 0;  // joins words, measured as a space; 0 = none
};

using TextWidth = std::function<int(std::u16string_view)>;

// The lines are parts of `text`. An empty text has one line; a line feed at the end begins no further one.
std::vector<std::u16string_view> LayoutText(std::u16string_view text, const TextLayoutOptions& options,
                                            const TextWidth& widthOf);
