// The lines of the story: a walkthrough hears only some of them, and in one language.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <string>
#include <vector>

#include "base/catalog.h"
#include "support/sample_folder.h"

namespace {

namespace fs = std::filesystem;

// The numbers of the lines that a chapter's script can have spoken. A USE of a group may have its line for an id.
std::vector<int32_t> LinesOf(const fs::path& script) {
    static const std::regex single(R"((?:COMMENT[ (]+|TEST +|SET \$hint, |^    ID +(?=\d\d))(\d+))");
    static const std::regex exchange(R"(\((\d+), (\d+))");
    std::vector<int32_t> lines;
    std::ifstream file(script);
    for (std::string text; std::getline(file, text);) {
        const bool isTalk = text.find("TALK ") != std::string::npos;
        for (std::sregex_iterator match(text.begin(), text.end(), isTalk ? exchange : single), end; match != end;
             ++match) {
            for (size_t i = 1; i < match->size(); ++i) {
                lines.push_back(std::stoi(match->str(i)));
            }
        }
    }
    return lines;
}

TEST(SampleLines, StandInTheCatalogsOfBothLanguages) {
    int chapters = 0;
    for (const auto& entry : fs::directory_iterator(SampleFolder() + "/Scenario")) {
        if (!std::regex_match(entry.path().filename().string(), std::regex(R"(Q\d\dC\d\d_.\.snr)"))) {
            continue;
        }
        ++chapters;
        const std::vector<int32_t> lines = LinesOf(entry.path());
        EXPECT_FALSE(lines.empty()) << entry.path();
        for (const std::string language : {"english", "french"}) {
            const std::string path =
                SampleFolder() + "/Locale/" + language + "/Catalogs/" + entry.path().stem().string() + ".cat";
            CCatalog catalog;
            ASSERT_TRUE(catalog.Load(path.c_str())) << path;
            for (const int32_t line : lines) {
                CWStr text;
                EXPECT_TRUE(catalog.GetString(line, text)) << path << " lacks line " << line;
            }
        }
    }
    EXPECT_GE(chapters, 6);
}

}  // namespace
