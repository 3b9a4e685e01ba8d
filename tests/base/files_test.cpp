// Files, the script reader, keyword tables and catalogs.
#include <gtest/gtest.h>

#include <filesystem>

#include "base/catalog.h"
#include "base/data_file.h"
#include "base/text_words.h"
#include "base/win_file.h"
#include "platform/kernel.h"
#include "platform/testing.h"
#include "support/damage.h"

namespace {

// A text as a UTF-16 file holds it, behind its byte-order mark.
std::string WideFile(const std::u16string& text) {
    return "\xFF\xFE" + std::string(reinterpret_cast<const char*>(text.data()), text.size() * 2);
}

struct Files : testing::Test {
    plat::test::Sandbox box;
};

using WinFile = Files;

TEST_F(WinFile, ReadsExactlyOrFails) {
    box.Write("data/a.bin", "0123456789");
    CWinFile file;
    char buffer[16] = {};
    EXPECT_TRUE(file.Read(buffer, 0));
    ASSERT_TRUE(file.Open("DATA\\A.BIN", CWinFile::kRead));
    uint32_t position = 0;
    uint32_t size = 0;
    EXPECT_TRUE(file.Seek(-4, FILE_END, position));
    EXPECT_EQ(position, 6u);
    EXPECT_TRUE(file.GetSize(size));
    EXPECT_EQ(size, 10u);
    EXPECT_FALSE(file.Read(buffer, 10));
    EXPECT_EQ(file.bytesDone, 4u);
    EXPECT_EQ(file.lastError, ERROR_HANDLE_EOF);
    EXPECT_TRUE(file.Seek(8, FILE_BEGIN, position));
    EXPECT_TRUE(file.ReadToEnd(buffer));
    EXPECT_EQ(std::string(buffer, 4), "8989");
    EXPECT_FALSE(file.Seek(-1, FILE_BEGIN, position));
    EXPECT_EQ(file.lastError, ERROR_NEGATIVE_SEEK);
    EXPECT_TRUE(file.Open(file.path, CWinFile::kRead));
}

TEST_F(WinFile, OpensByItsMode) {
    CWinFile file;
    EXPECT_FALSE(file.Open("missing.txt", CWinFile::kRead));
    EXPECT_EQ(file.handle, nullptr);
    EXPECT_EQ(file.lastError, ERROR_FILE_NOT_FOUND);

    box.Write("old.txt", "old text");
    ASSERT_TRUE(file.Open("old.txt", CWinFile::kCreate));
    const std::string longName(3000, 'n');
    EXPECT_TRUE(file.Printf("%s=%d", longName.c_str(), 7));
    ASSERT_TRUE(file.Open("other.txt", CWinFile::kCreate));  // closes the first
    EXPECT_EQ(box.Read("old.txt"), longName + "=7");
    EXPECT_TRUE(file.Close());
    EXPECT_FALSE(file.Close());
}

TEST_F(WinFile, FindsFilesAndFoldersByName) {
    box.Write("data/a.bin", "0123456789");
    uint32_t size = 0;
    EXPECT_TRUE(FileExists("data"));
    EXPECT_TRUE(FileExists("data\\*.bin"));
    EXPECT_FALSE(FileExists("data\\*.txt"));
    EXPECT_TRUE(GetFileSizeByName("data\\a.bin", size));
    EXPECT_EQ(size, 10u);
    EXPECT_FALSE(GetFileSizeByName("data\\b.bin", size));
}

TEST_F(Files, StreamsTakeWindowsPaths) {
    box.Write("Locale/English/a.txt", "text");
    std::string word;
    OpenDataInput("locale\\english\\A.TXT") >> word;
    EXPECT_EQ(word, "text");
    OpenDataOutput("locale\\english\\b.txt") << "more";
    EXPECT_EQ(box.Read("Locale/English/b.txt"), "more");
    std::vector<uint8_t> bytes;
    EXPECT_TRUE(ReadDataFile("locale\\english\\a.txt", bytes));
    EXPECT_EQ(bytes.size(), 4u);
    EXPECT_FALSE(ReadDataFile("locale\\english\\c.txt", bytes));
}

// A read would never end.
TEST_F(Files, OnlyRegularFilesAreData) {
    std::filesystem::create_symlink("/dev/zero", "zero.db");
    std::vector<uint8_t> bytes;
    EXPECT_FALSE(OpenDataInput("zero.db"));
    EXPECT_FALSE(ReadDataFile("zero.db", bytes));
    EXPECT_FALSE(OpenDataInput("."));
    EXPECT_FALSE(CTextFile("zero.db").Open());
}

using TextFile = Files;

TEST_F(TextFile, GivesTheLinesThatHoldSomething) {
    const struct {
        std::string content;
        std::vector<std::string> lines;
        uint32_t lineCounter;
    } cases[] = {
        {"a\r\n\r\n// c\r\n  b  // x", {"a", "b"}, 4},
        {"a\nb\n", {"a", "b"}, 2},
        {"\r\n \n\t\n", {}, 3},
        {"", {}, 0},
        {"x", {"x"}, 1},
        {"NAME \"a//b\"\n", {"NAME \"a"}, 1},
    };
    for (const auto& c : cases) {
        box.Write("narrow.txt", c.content);
        box.Write("wide.txt", WideFile(std::u16string(c.content.begin(), c.content.end())));
        CTextFile narrow("narrow.txt");
        CTextFile wide("wide.txt");
        ASSERT_TRUE(narrow.Open());
        ASSERT_TRUE(wide.Open());
        EXPECT_TRUE(wide.isWide);
        EXPECT_EQ(wide.length, c.content.size());
        char line[64];
        char16_t wideLine[64];
        for (const std::string& expected : c.lines) {
            ASSERT_TRUE(narrow.ReadLine(line, sizeof(line)));
            EXPECT_EQ(line, expected);
            ASSERT_TRUE(wide.ReadLineW(wideLine, 64));
            EXPECT_EQ(wideLine, std::u16string(expected.begin(), expected.end()));
        }
        EXPECT_FALSE(narrow.ReadLine(line, sizeof(line)));
        EXPECT_FALSE(wide.ReadLineW(wideLine, 64));
        EXPECT_EQ(narrow.lineCounter, c.lineCounter) << c.content;
        EXPECT_EQ(wide.lineCounter, c.lineCounter) << c.content;
    }
}

TEST_F(TextFile, CutsALineToTheBuffer) {
    box.Write("a.txt", "0123456789\nnext");
    CTextFile file("a.txt");
    ASSERT_TRUE(file.Open());
    char line[8];
    EXPECT_TRUE(file.ReadLine(line, sizeof(line)));
    EXPECT_STREQ(line, "0123456");
    EXPECT_TRUE(file.ReadLine(line, sizeof(line)));
    EXPECT_STREQ(line, "next");
}

TEST_F(TextFile, AFileNotReadWholeDoesNotOpen) {
    box.Write("a.txt", "text");
    CTextFile file("a.txt");
    plat::test::FailNext("ReadFile", 0);
    EXPECT_FALSE(file.Open());
    EXPECT_FALSE(file.Open("missing.txt"));
    EXPECT_STREQ(file.path, "missing.txt");
}

constexpr KeywordRow kTable[] = {{"LOOP", "su"}, {"SYNC", "u"}, {"END", ""}, {"NAMES", "ss"}};

TEST(KeywordTable, MatchesTheWholeWordWithItsArguments) {
    const struct {
        const char* line;
        int row;  // -1 when the line does not match
        const char* text;
        uint32_t number;
    } cases[] = {
        {"loop \"a b\" 3", 0, "a b", 3}, {"LOOP \"\" 4294967295 rest", 0, "", 4294967295u},
        {"LOOP \"a\"", -1, nullptr, 0},  {"LOOP \"a", -1, nullptr, 0},
        {"LOOP a 3", -1, nullptr, 0},    {"LOOP \"a\" x", 0, "a", 0},
        {"END extra", 2, nullptr, 0},    {"SYNCTIME 3", -1, nullptr, 0},
        {"SYN 3", -1, nullptr, 0},       {"SYNC", -1, nullptr, 0},
        {"NAMES \"a\"", -1, nullptr, 0}, {"", -1, nullptr, 0},
    };
    for (const auto& c : cases) {
        int row;
        int count;
        Value* values;
        const bool matches = CTextFile::MatchKeyword(kTable, std::size(kTable), c.line, row, values, count);
        EXPECT_EQ(matches ? row : -1, c.row) << c.line;
        EXPECT_EQ(count, c.text ? 2 : 0) << c.line;
        if (c.text && values) {
            EXPECT_STREQ(values[0].s, c.text);
            EXPECT_EQ(values[1].u, c.number);
        }
        if (matches) {
            FreeKeywordValues(count, values, kTable[row].letters);
        } else {
            EXPECT_EQ(values, nullptr);
        }
    }
}

TEST(TextWords, ReadsNumbersAndQuotedTexts) {
    int32_t number = 0;
    EXPECT_FALSE(ParseInt("-5", number, false));
    EXPECT_TRUE(ParseInt(" -5x", number, true));
    EXPECT_EQ(number, -5);
    EXPECT_TRUE(ParseInt("4294967297", number, false));
    EXPECT_EQ(number, 1);
    EXPECT_FALSE(ParseInt("  ", number, false));

    CStr text("old");
    EXPECT_TRUE(GetQuoted("\"\"", text));
    EXPECT_STREQ(text.text, "");
    EXPECT_FALSE(GetQuoted("\"", text));
    char small[4];
    EXPECT_TRUE(CopyQuoted("x \"abcdef\"", small, sizeof(small)));
    EXPECT_STREQ(small, "abc");
}

TEST(TextWords, WalksWords) {
    const std::string line = "FX_1 two  three";
    CStr word;
    GetWord(line.c_str(), word, false);
    EXPECT_STREQ(word.text, "FX_1");
    GetWord(line.c_str(), word, true);
    EXPECT_STREQ(word.text, "FX");
    const char* next = NextWord(line.c_str());
    EXPECT_STREQ(next, "two  three");
    EXPECT_STREQ(NextWord(next), "three");
    EXPECT_EQ(NextWord("three"), nullptr);
    EXPECT_EQ(NextWord("three  "), nullptr);
    EXPECT_STREQ(NextWord("  a"), "a");
    EXPECT_EQ(SkipSpaces(""), nullptr);
}

using Catalog = Files;

const std::string kCatalog =
    "// texts\r\nVASK_CATALOG 1.0\r\n\r\n"
    "120 \"First|second\"\r\n"
    "5 \"x\" \"y\"\r\n"
    "a 6 \"ignored\"\r\n"
    "5 \"later\"\r\n";

TEST_F(Catalog, FindsTheTextOfAnIdInBothKindsOfFile) {
    box.Write("narrow.cat", kCatalog);
    box.Write("wide.cat", WideFile(std::u16string(kCatalog.begin(), kCatalog.end())));
    for (const char* path : {"narrow.cat", "wide.cat"}) {
        CCatalog catalog;
        ASSERT_TRUE(catalog.Load(path));
        EXPECT_EQ(catalog.entries.count, 3);
        EXPECT_EQ(catalog.maxId, 120);
        CWStr text;
        EXPECT_TRUE(catalog.GetString(120, text));
        EXPECT_TRUE(text == u"First\nsecond");
        EXPECT_TRUE(catalog.GetString(5, text));
        EXPECT_TRUE(text == u"x");
        for (const int32_t missing : {-1, 6, 121}) {
            text = u"old";
            EXPECT_FALSE(catalog.GetString(missing, text));
            EXPECT_TRUE(text == u"");
        }
    }
}

TEST_F(Catalog, IsInUtf8BehindItsMark) {
    box.Write("a.cat", "\xEF\xBB\xBFVASK_CATALOG\n1 \"\xC3\x89t\xC3\xA9\"");
    CCatalog catalog;
    CWStr text;
    EXPECT_TRUE(catalog.Load("a.cat") && catalog.GetString(1, text));
    EXPECT_TRUE(text == u"\u00C9t\u00E9");
}

TEST_F(Catalog, AnEntryWithoutATextIsASyntaxError) {
    for (const char* entry : {"7 words", "7", "7 \"a // b\""}) {
        box.Write("a.cat", std::string("VASK_CATALOG\n\n") + entry);
        CCatalog catalog;
        try {
            catalog.Load("a.cat");
            ADD_FAILURE() << entry;
        } catch (const std::domain_error& error) {
            EXPECT_STREQ(error.what(), "Catalog a.cat,\n\n[ligne 3]: Erreur de syntaxe.");
        }
    }
}

TEST_F(Catalog, ADamagedFileLoadsOrIsRefused) {
    for (const std::string& good : {kCatalog, WideFile(std::u16string(kCatalog.begin(), kCatalog.end()))}) {
        ForEachDamage(good, [this](const std::string& bytes) {
            box.Write("a.cat", bytes);
            CCatalog catalog;
            try {
                const bool loaded = catalog.Load("a.cat");
                EXPECT_TRUE(loaded || catalog.entries.count == 0);
            } catch (const std::domain_error& error) {
                EXPECT_NE(std::string(error.what()).find("Erreur de syntaxe."), std::string::npos);
            }
        });
    }
}

TEST_F(TextFile, ADamagedScriptStillEndsLineByLine) {
    const std::string good = "LOOP \"a b\" 3 // comment\r\n\r\n  SYNC 12\r\nNAMES \"a\" \"b\"\r\nEND";
    ForEachDamage(good, [this](const std::string& bytes) {
        box.Write("a.txt", bytes);
        CTextFile file("a.txt");
        ASSERT_TRUE(file.Open());
        std::string line;
        while (file.ReadLine(line)) {
            int row;
            int count;
            Value* values;
            if (CTextFile::MatchKeyword(kTable, std::size(kTable), line.c_str(), row, values, count)) {
                FreeKeywordValues(count, values, kTable[row].letters);
            }
        }
        EXPECT_LE(file.lineCounter, 7u);
    });
}

}  // namespace
