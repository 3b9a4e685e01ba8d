#include "platform/home.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

namespace {

std::string Variable(const char* name) {
    const char* value = getenv(name);
    return value ? value : "";
}

// A folder that the desktop names. It has to be absolute: otherwise each program would look somewhere else.
std::string DesktopFolder(const char* name) {
    const std::string folder = Variable(name);
    return folder.starts_with('/') ? folder : "";
}

std::string UserFolder() {
    const std::string home = Variable("HOME");
    const passwd* user = home.empty() ? getpwuid(getuid()) : nullptr;
    return user ? user->pw_dir : home;
}

void CreateFolder(const std::string& folder) {
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
}

// A folder for locks that only this user can write; empty when there is none.
std::string LockFolder() {
    const std::string home = Variable("PLAT_HOME");
    if (!home.empty()) {
        CreateFolder(home);
        return home;
    }
    // A shell that took over another user's environment names that user's folder, and one from afar may name none.
    const std::string user = std::to_string(getuid());
    for (const std::string& session : {DesktopFolder("XDG_RUNTIME_DIR"), "/run/user/" + user}) {
        if (access(session.c_str(), W_OK) == 0) {
            return session;
        }
    }
    // Everyone can write to /tmp: a folder of that name may be another user's.
    const std::string folder = "/tmp/brennock-" + user;
    mkdir(folder.c_str(), 0700);
    struct stat status;
    const bool isOurs = lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == getuid();
    return isOurs ? folder : std::string();
}

}  // namespace

std::string plat::HomeFolder() {
    std::string folder = Variable("PLAT_HOME");
    if (folder.empty()) {
        const std::string config = DesktopFolder("XDG_CONFIG_HOME");
        folder = (config.empty() ? UserFolder() + "/.config" : config) + "/brennock";
    }
    CreateFolder(folder);
    return folder;
}

std::string plat::RegistryFile() {
    return HomeFolder() + "/registry.txt";
}

int plat::OpenMarker(std::string name, bool& isHeldElsewhere) {
    for (char& c : name) {
        c = c == '/' || c == '\\' ? '_' : c;
    }
    const std::string path = LockFolder() + '/' + name + ".lock";
    const int descriptor = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    isHeldElsewhere = descriptor >= 0 && flock(descriptor, LOCK_EX | LOCK_NB) != 0;
    return descriptor;
}
