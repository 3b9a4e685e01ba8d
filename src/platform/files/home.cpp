#include "platform/files/home.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

namespace {

std::string Variable(const char* name) {
    const char* value = getenv(name);
    return value ? value : "";
}

}  // namespace

std::string plat::RegistryFile() {
    std::string folder = Variable("PLAT_HOME");
    if (folder.empty()) {
        const std::string config = Variable("XDG_CONFIG_HOME");
        folder = (config.empty() ? Variable("HOME") + "/.config" : config) + "/brennock";
    }
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    return folder + "/registry.txt";
}

std::string plat::LockFolder() {
    const std::string home = Variable("PLAT_HOME");
    if (!home.empty()) {
        std::error_code ignored;
        std::filesystem::create_directories(home, ignored);
        return home;
    }
    // A shell that took over another user's environment names that user's folder.
    const std::string session = Variable("XDG_RUNTIME_DIR");
    if (!session.empty() && access(session.c_str(), W_OK) == 0) {
        return session;
    }
    // Everyone can write to /tmp: a folder of that name may be another user's.
    const std::string folder = "/tmp/brennock-" + std::to_string(getuid());
    mkdir(folder.c_str(), 0700);
    struct stat status;
    const bool isOurs = lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == getuid();
    return isOurs ? folder : std::string();
}
