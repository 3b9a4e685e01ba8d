// The chapter that docs/scripts.md prints, taken from the page and played as the page says.
#include <cmath>
#include <sstream>

#include "objects/objman.h"
#include "quest_fixture.h"

namespace {

std::string TextOf(const std::string& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

class ScriptPage : public QuestTest {
protected:
    // The sample's own story, with the page's chapter in place of its first.
    void SetUp() override {
        QuestTest::SetUp();
        for (const std::string file : {"Scenario/GH_C.snr", "Scenario/Q00H_C.snr", "Scenario/Q00C01_c.din",
                                       "Locale/english/Catalogs/Q00C01_c.cat"}) {
            Put(file, TextOf(SampleFolder() + "/" + file));
        }
        const std::string fence = "```\n";
        const std::string page = TextOf(DOCS "/scripts.md");
        const size_t begin = page.find(fence) + fence.size();
        Put("Scenario/Q00C01_C.snr", page.substr(begin, page.find(fence, begin) - begin));
    }
};

TEST_F(ScriptPage, ItsExampleRunsAsPrinted) {
    ASSERT_TRUE(BeginStory());
    const CObjMan& objects = Quest().World().ObjMan();
    const auto isAtRest = [&] { return objects.TestEntityState(story::kHero); };
    const CVector3 start = HeroPlace();
    const auto metresGone = [&] { return std::sqrt((HeroPlace() - start).LengthSquared()); };

    plat::test::Key(kUp, true);
    ASSERT_TRUE(RunUntil([&] { return metresGone() > 2.5f; }));
    plat::test::Key(kUp, false);
    for (int claps = 1; claps <= 3; ++claps) {
        ASSERT_TRUE(RunUntil(isAtRest));
        Press(kSpace);
        ASSERT_TRUE(RunUntil([&] { return Variable("claps") == claps; }, 5));
    }

    CWStr line;
    uint32_t colour = 0;
    ASSERT_TRUE(RunUntil([&] { return Quest().Engine().GetSubtitle(line, colour); }, 5));
    EXPECT_NE(std::u16string_view(line.text).find(u"goose"), std::u16string_view::npos);
    EXPECT_TRUE(RunUntil([&] { return !objects.IsEntityLocked(story::kHero); }));
    EXPECT_LT(metresGone(), 1.5f);
}

}  // namespace
