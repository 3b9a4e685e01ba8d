#include "base/str.h"

#include <gtest/gtest.h>

namespace {

TEST(Str, ANullTextGivesTheEmptyString) {
    const char* none = nullptr;
    const char16_t* wideNone = nullptr;
    EXPECT_STREQ(CStr(none).text, "");
    EXPECT_EQ(CStr(none).capacity, 1);
    EXPECT_EQ(CWStr(wideNone).text[0], 0);
    EXPECT_EQ(CWStr(wideNone).capacity, 1);
    EXPECT_TRUE(none + CStr("abc") == "abc");
}

TEST(Str, KeepsItsBufferWhileTheTextFits) {
    CStr string("abcdef");
    const char* buffer = string.text;
    string = "abc";
    EXPECT_EQ(string.capacity, 7);
    EXPECT_EQ(string.length, 3);
    string += "de";
    EXPECT_EQ(string.text, buffer);
    string = "abcdefgh";
    EXPECT_EQ(string.capacity, 9);
}

TEST(Str, TakesPiecesOfItself) {
    CStr string("abcdef");
    string += string;
    EXPECT_STREQ(string.text, "abcdefabcdef");
    string += string.text + 10;
    EXPECT_STREQ(string.text, "abcdefabcdefef");
    string = string.text + 6;
    EXPECT_STREQ(string.text, "abcdefef");
    string.Format("%s-%d", string.text, 7);
    EXPECT_STREQ(string.text, "abcdefef-7");
}

TEST(Str, CutsAndJoins) {
    const CStr abc("abc");
    EXPECT_TRUE(abc.Left(10) == "abc");
    EXPECT_TRUE(abc.Right(10) == "abc");
    EXPECT_TRUE(abc.Right(2) == "bc");
    EXPECT_TRUE(abc.Mid(1) == "bc");
    EXPECT_TRUE(abc.Mid(0, 2) == "ab");
    const CStr path = "Z:\\" + abc + '\\' + "x.db";
    EXPECT_STREQ(path.text, "Z:\\abc\\x.db");
    EXPECT_EQ(path.capacity, path.length + 1);
    EXPECT_TRUE(CStr('-', 3) == "---");
}

TEST(Str, TrimsButLeavesALoneTextOfBlanksOnItsLeft) {
    CStr string("  a b  ");
    string.TrimLeft();
    EXPECT_STREQ(string.text, "a b  ");
    string.TrimRight();
    EXPECT_STREQ(string.text, "a b");
    CStr blanks("   ");
    blanks.TrimLeft();
    EXPECT_EQ(blanks.length, 3);
    blanks.TrimRight();
    EXPECT_EQ(blanks.length, 0);
}

TEST(Str, WalksLines) {
    CStr text("a\r\nb\n");
    EXPECT_TRUE(text.GetLine(0) == "a\r");
    EXPECT_EQ(text.lineCursor, 3);
    EXPECT_TRUE(text.GetLine(3) == "b");
    EXPECT_EQ(text.lineCursor, 5);
    EXPECT_TRUE(text.GetLine(5) == "");
    EXPECT_EQ(text.lineCursor, -1);
    CStr empty;
    EXPECT_TRUE(empty.GetLine(0) == "");
    EXPECT_EQ(empty.lineCursor, -1);
}

TEST(Str, FormatsTextsOfAnyLength) {
    const std::string longText(5000, 'x');
    CStr string;
    string.Format("<%s>", longText.c_str());
    EXPECT_EQ(string.length, 5002);
    CWStr wide;
    wide.Format(u"%s %d", CWStr(longText.c_str()).text, 7);
    EXPECT_EQ(wide.length, 5002);
    EXPECT_TRUE(wide.Right(2) == u" 7");
    wide.Format(u"%hs %.2f %f %d", "\xE9t\xE9", 1.5, -0.25, 7);
    EXPECT_TRUE(wide == u"été 1.50 -0.250000 7");
}

TEST(WStr, ConvertsTheCodePage) {
    EXPECT_TRUE(CWStr("\x80 \xE9t\xE9") == u"€ été");
    EXPECT_TRUE(CWStr("abc", 2) == u"ab");
    EXPECT_TRUE(CStr("a") + CWStr(u"b") == u"ab");
}

TEST(WStr, FindsACharacter) {
    EXPECT_EQ(CWStr().Find(u'a'), -1);
    EXPECT_EQ(CWStr(u"abca").Find(u'a', 1), 3);
    EXPECT_EQ(CWStr(u"abca").Find(u'x'), -1);
}

TEST(WStr, TrimsEverySpaceThereIs) {
    CWStr text(u"\u00A0\u2003a\u3000");
    text.TrimLeft();
    text.TrimRight();
    EXPECT_TRUE(text == u"a");
}

}  // namespace
