// What the programs of tests/programs have in common. They open a window for whoever looks at them; a script plays them
// as tests.
#pragma once

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <string>

inline bool IsScripted() {
    return std::getenv("PLAT_SCRIPT") != nullptr;
}

// A folder for the files that the program writes for itself.
inline std::filesystem::path MakeProgramFolder(const std::string& name) {
    const char* home = std::getenv("PLAT_HOME");
    const std::filesystem::path folder = std::filesystem::path(home ? home : "/tmp") / name;
    std::filesystem::create_directories(folder);
    return folder;
}

// For SetAppErrorCallback, in place of the game's message box.
inline void PrintErrorAndEnd(const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    std::_Exit(1);
}
