// Copies the sample adventure's texts, scripts and templates into its installation.
//
//     copy_data DATA INSTALLATION
#include <cstdio>
#include <exception>

#include "sample/generator/install/installation.h"

int main(int argc, char** argv) try {
    if (argc != 3) {
        std::fprintf(stderr, "usage: %s DATA INSTALLATION\n", argv[0]);
        return 2;
    }
    CInstallation(argv[2], "").CopyData(argv[1]);
    std::filesystem::create_directories(std::filesystem::path(argv[2]) / "Archive");  // for the players' games
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
