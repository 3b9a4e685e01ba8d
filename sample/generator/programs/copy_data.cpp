// Copies the sample adventure's texts, scripts and templates into its installation.
//
//     copy_data DATA INSTALLATION
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <string>

#include "sample/generator/install/installation.h"

namespace {

namespace fs = std::filesystem;

// What an earlier run has copied, and DATA has no longer. The names are kept in a file beside the installation.
void RemoveFormerTexts(const fs::path& data, const fs::path& installation) {
    const fs::path names = installation.string() + ".texts";
    std::ifstream former(names);
    for (std::string name; std::getline(former, name);) {
        if (!fs::exists(data / name)) {
            fs::remove(installation / name);
        }
    }
    former.close();
    std::ofstream current(names);
    for (const auto& entry : fs::recursive_directory_iterator(data)) {
        if (entry.is_regular_file()) {
            current << entry.path().lexically_relative(data).string() << '\n';
        }
    }
}

}  // namespace

int main(int argc, char** argv) try {
    if (argc != 3) {
        std::fprintf(stderr, "usage: %s DATA INSTALLATION\n", argv[0]);
        return 2;
    }
    CInstallation(argv[2], "").CopyData(argv[1]);
    RemoveFormerTexts(argv[1], argv[2]);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
