// Guards the arrows between the folders: with one include root the compiler cannot.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <string>

namespace fs = std::filesystem;

namespace {

// Folder name to the folders that it may include, itself among them.
std::map<std::string, std::set<std::string>> ReadFolders() {
    std::map<std::string, std::set<std::string>> folders;
    std::ifstream file(FOLDERS_FILE);
    std::string line;
    while (std::getline(file, line)) {
        std::istringstream words(line);
        std::string name;
        words >> name;
        name.pop_back();  // the colon
        auto& uses = folders[name];
        uses.insert(name);
        for (std::string used; words >> used;) {
            uses.insert(used);
        }
    }
    return folders;
}

// Calls visit(file, included name) for each #include of the sources below `root`.
template <class Visit>
void ForEachInclude(const fs::path& root, Visit visit) {
    const std::regex include(R"(^\s*#\s*include\s*[<"]([^>"]+)[>"])");
    for (const auto& entry : fs::recursive_directory_iterator(root)) {
        if (!entry.is_regular_file()) {
            continue;
        }
        std::ifstream file(entry.path());
        std::string line;
        while (std::getline(file, line)) {
            std::smatch match;
            if (std::regex_search(line, match, include)) {
                visit(entry.path(), match[1].str());
            }
        }
    }
}

}  // namespace

TEST(Tree, FoldersIncludeOnlyWhatTheyUse) {
    const auto folders = ReadFolders();
    ASSERT_FALSE(folders.empty());
    ForEachInclude(SOURCE_ROOT, [&](const fs::path& file, const std::string& name) {
        const std::string from = fs::relative(file, SOURCE_ROOT).begin()->string();
        const std::string to = name.substr(0, name.find('/'));
        const auto uses = folders.find(from);
        if (uses != folders.end() && folders.count(to)) {
            EXPECT_TRUE(uses->second.count(to)) << file << " includes " << name;
        }
    });
}

TEST(Tree, OnlyThePlatformMeetsTheHost) {
    const std::regex host(
        R"(^(SDL.*|ft2build\.h|freetype/.*|fontconfig/.*|pulse/.*|alsa/.*|sys/.*|unistd\.h|fcntl\.h|pthread\.h|)"
        R"(dlfcn\.h|spawn\.h|dirent\.h|signal\.h|platform/.*/.*)$)");
    ForEachInclude(SOURCE_ROOT, [&](const fs::path& file, const std::string& name) {
        const std::string from = fs::relative(file, SOURCE_ROOT).begin()->string();
        if (from != "platform" && from != "platform_main") {
            EXPECT_FALSE(std::regex_match(name, host)) << file << " includes " << name;
        }
    });
}
