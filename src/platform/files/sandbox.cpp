#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "platform/files/drives.h"
#include "platform/testing.h"

namespace fs = std::filesystem;

plat::test::Sandbox::Sandbox() : oldFolder(fs::current_path()), oldDisc(DiscFolder()), hadHome(getenv("PLAT_HOME")) {
    folder = fs::canonical(fs::temp_directory_path()) / "brennock-XXXXXX";
    if (!mkdtemp(folder.data())) {
        throw std::runtime_error("no temporary folder");
    }
    oldHome = hadHome ? getenv("PLAT_HOME") : "";
    setenv("PLAT_HOME", folder.c_str(), 1);
    fs::current_path(folder);
    SetDisc(nullptr);
}

plat::test::Sandbox::~Sandbox() {
    std::error_code ignored;
    fs::current_path(oldFolder, ignored);
    if (hadHome) {
        setenv("PLAT_HOME", oldHome.c_str(), 1);
    } else {
        unsetenv("PLAT_HOME");
    }
    SetDisc(oldDisc.c_str());
    WaitForDisk(waitedForDisk);
    fs::remove_all(folder, ignored);
}

void plat::test::Sandbox::Write(const std::string& name, const std::string& content) const {
    const fs::path path = fs::path(folder) / name;
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << content;
}

std::string plat::test::Sandbox::Read(const std::string& name) const {
    std::ifstream file(fs::path(folder) / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
