#include "imaging/text_layout.h"

#include <gtest/gtest.h>

#include "platform/crt.h"

namespace {

// Every character is as wide as a space.
constexpr int kCharacter = 10;

std::string Joined(const std::vector<std::u16string_view>& lines) {
    std::string joined;
    for (const auto line : lines) {
        joined += "[" + plat::Utf8(line) + "]";
    }
    return joined;
}

}  // namespace

TEST(TextLayout, CutsParagraphsAndWrapsWords) {
    const struct {
        const char16_t* text;
        int characters;  // that fit into the box
        const char* lines;
        bool wrap = true;
        bool trim = false;
        char16_t noBreakSpace = 0;
    } cases[] = {
        // Paragraphs
        {u"", 9, "[]"},
        {u"a\n", 9, "[a]"},
        {u"\n", 9, "[]"},
        {u"a\n\nb", 9, "[a][][b]"},
        {u"a long line", 4, "[a long line]", false},
        // Words
        {u"  keeps its lead", 16, "[  keeps its lead]"},
        {u"  loses its lead", 11, "[loses its][lead]"},
        {u"one two three", 7, "[one two][three]"},
        {u"one two three", 8, "[one two ][three]"},
        {u"ends on i", 8, "[ends on ][i]"},
        {u"wwwww xxxxx", 5, "[wwwww][xxxxx]"},
        {u"ab      cd", 5, "[ab   ][cd]"},
        {u"ab                cd", 5, "[ab   ][cd]"},
        {u"ab trailing  ", 11, "[ab trailing  ]"},
        {u"        ", 3, "[]"},
        // Words wider than the box
        {u"abcdefgh", 3, "[abc][def][gh]"},
        {u"x abcdefgh y", 3, "[x ][abc][def][gh ][y]"},
        {u"abc def", 0, "[a][b][c][d][e][f]"},
        // Centred lines
        {u"  one   two \n  x ", 6, "[one][two][x]", true, true},
        // A character that joins words
        {u"a#b c", 3, "[a#b][c]", true, false, u'#'},
        {u"c a#b", 4, "[c ][a#b]", true, false, u'#'},
    };
    for (const auto& c : cases) {
        const TextLayoutOptions options = {c.characters * kCharacter, kCharacter, c.wrap, c.trim, c.noBreakSpace};
        const auto widthOf = [](std::u16string_view part) { return static_cast<int>(part.size()) * kCharacter; };
        EXPECT_EQ(Joined(LayoutText(c.text, options, widthOf)), c.lines)
            << plat::Utf8(c.text) << " in " << c.characters;
    }
}
