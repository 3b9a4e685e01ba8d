#include "imaging/text_layout.h"

#include <algorithm>

#include "base/str.h"

namespace {

using View = std::u16string_view;

View Trimmed(View text) {
    return TrimmedRight(TrimmedLeft(text));
}

std::vector<View> Paragraphs(View text) {
    std::vector<View> paragraphs;
    for (size_t begin = 0;;) {
        const size_t end = std::min(text.find(u'\n', begin), text.size());
        paragraphs.push_back(text.substr(begin, end - begin));
        if (end + 1 >= text.size()) {
            return paragraphs;
        }
        begin = end + 1;
    }
}

// Fills lines word by word. Positions count from the paragraph's first character.
class ParagraphWrapper {
public:
    ParagraphWrapper(View paragraph, View measured, const TextLayoutOptions& options, const TextWidth& widthOf)
        : paragraph(paragraph),
          measured(measured),
          options(options),
          widthOf(widthOf),
          room(std::max(0, options.width)) {}

    std::vector<View> Wrap() {
        size_t wordStart = NextWord(0);
        if (wordStart == paragraph.size()) {
            return {View()};
        }
        while (wordStart < paragraph.size()) {
            const size_t wordEnd = EndOfWord(wordStart);
            const size_t next = NextWord(wordEnd);
            PlaceSpaces(wordStart);
            // What follows the last word is split with it.
            PlaceWord(wordEnd, next == paragraph.size() ? next : wordEnd);
            position = wordEnd;
            wordStart = next;
        }
        if (lineStart == 0) {
            return {paragraph};
        }
        Cut(paragraph.size());
        return lines;
    }

private:
    size_t NextWord(size_t from) const {
        return std::find_if_not(paragraph.begin() + from, paragraph.end(), [](char16_t c) { return IsSpace(c); }) -
               paragraph.begin();
    }
    size_t EndOfWord(size_t from) const {
        return std::find_if(paragraph.begin() + from, paragraph.end(), [](char16_t c) { return IsSpace(c); }) -
               paragraph.begin();
    }

    // Ends the line. White space alone makes no line: it stood before a word that had to go on.
    void Cut(size_t end) {
        const View line = TrimmedLeft(paragraph.substr(lineStart, end - lineStart));
        if (!line.empty()) {
            lines.push_back(line);
        }
        lineStart = end;
        room = std::max(0, options.width);
    }

    void PlaceSpaces(size_t wordStart) {
        while (position < wordStart) {
            const size_t spaces = wordStart - position;
            const size_t fitting = room / options.spaceWidth;
            if (spaces <= fitting) {
                room -= static_cast<int>(spaces) * options.spaceWidth;
                position = wordStart;
            } else if (position == lineStart) {
                // A line loses its leading spaces, so an empty one takes any number of them.
                position = lineStart = wordStart;
            } else {
                position += fitting;
                Cut(position);
            }
        }
    }

    void PlaceWord(size_t wordEnd, size_t splitEnd) {
        const int width = widthOf(measured.substr(position, wordEnd - position));
        if (width > room && position > lineStart) {
            Cut(position);
        }
        if (width <= room) {
            room -= width;
            return;
        }
        for (size_t length = 1; position + length <= splitEnd; ++length) {
            if (length > 1 && widthOf(measured.substr(position, length)) > room) {
                position += length - 1;
                Cut(position);
                length = 1;
            }
        }
        room = std::max(0, room - widthOf(measured.substr(position, splitEnd - position)));
    }

    const View paragraph;
    const View measured;
    const TextLayoutOptions& options;
    const TextWidth& widthOf;

    std::vector<View> lines;
    int room;  // what is left of the current line, in pixels
    size_t lineStart = 0;
    size_t position = 0;  // up to here the paragraph is placed
};

}  // namespace

std::vector<View> LayoutText(View text, const TextLayoutOptions& options, const TextWidth& widthOf) {
    std::vector<View> lines;
    for (const View paragraph : Paragraphs(text)) {
        const View whole = options.trim ? Trimmed(paragraph) : paragraph;
        std::u16string measured(whole);
        if (options.noBreakSpace) {
            std::ranges::replace(measured, options.noBreakSpace, u' ');
        }
        if (!options.wrap || widthOf(measured) <= options.width) {
            lines.push_back(whole);
            continue;
        }
        for (const View line : ParagraphWrapper(whole, measured, options, widthOf).Wrap()) {
            lines.push_back(options.trim ? Trimmed(line) : line);
        }
    }
    return lines;
}
