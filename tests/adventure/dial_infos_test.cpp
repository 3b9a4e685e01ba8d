#include "adventure/dial_infos.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "platform/testing.h"
#include "support/damage.h"

namespace {

struct DialInfos : testing::Test {
    bool Load(const std::string& text) {
        sandbox.Write("a.din", text);
        return infos.Load("a.din");
    }

    plat::test::Sandbox sandbox;
    CDialInfos infos;
};

TEST_F(DialInfos, TellsHowEachLineIsSpoken) {
    ASSERT_TRUE(
        Load("VASK_DIAL_INFOS of the mill\r\n"
             "10 0 \"m010\" 0 // the miller\r\n"
             "11\t7  \"two words\"0\n"
             "12 1 \"m012\" 1\n"
             "13 0 \"\" 0\n"
             "14 1 \"m014\"\n"
             "// 15 0 \"m015\" 0\n"
             "VASK_DIAL_INFOS\n"
             "10 1 \"again\" 0"));
    const struct {
        int32_t line;
        bool flag;
        const char* voice;
    } cases[] = {{10, false, "m010"}, {11, true, "two words"}, {12, true, ""}, {13, false, ""}, {14, true, ""}};
    for (const auto& c : cases) {
        const CDialInfo* info = infos.GetInfo(c.line);
        ASSERT_TRUE(info) << c.line;
        EXPECT_EQ(info->flag, c.flag) << c.line;
        EXPECT_EQ(info->voice, c.voice) << c.line;
    }
    EXPECT_FALSE(infos.GetInfo(15));
    EXPECT_FALSE(infos.GetInfo(-1));
}

TEST_F(DialInfos, AFileThatIsNoScriptLeavesNoEntries) {
    ASSERT_TRUE(Load("VASK_DIAL_INFOS\n1 0 \"a\" 0"));
    EXPECT_FALSE(Load("vask_dial_infos\n1 0 \"a\" 0"));
    EXPECT_FALSE(infos.GetInfo(1));
    EXPECT_FALSE(infos.Load("missing.din"));
}

TEST_F(DialInfos, AWrongEntryIsFatalAndNamesItsLine) {
    for (const char* entry : {"1", "1 x \"a\" 0", "1 0", "1 0 a 0", "1 0 \"a 0"}) {
        try {
            Load(std::string("VASK_DIAL_INFOS\n\n") + entry);
            ADD_FAILURE() << entry;
        } catch (const std::domain_error& error) {
            EXPECT_STREQ(error.what(), "Script Dial a.din,\n\n[ligne 3]: Erreur de syntaxe.") << entry;
        }
    }
}

TEST_F(DialInfos, SurvivesAnyDamage) {
    ForEachDamage(std::string("VASK_DIAL_INFOS\n10 0 \"m\" 0\n"), [this](const std::string& text) {
        try {
            Load(text);
        } catch (const std::domain_error&) {
        }
    });
}

}  // namespace
