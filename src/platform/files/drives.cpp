#include "platform/files/drives.h"

#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <sstream>
#include <utility>

#include "platform/ascii.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/testing.h"
#include "platform/user.h"

namespace fs = std::filesystem;

namespace {

struct Disc {
    std::string folder = {};  // empty without a disc
    std::string label = {};
    bool isMounted = false;
};

struct DiscDrive {
    std::mutex mutex;
    Disc disc;  // keeps its label when it is taken out
    bool isSetByTest = false;
    std::string systemRoot;  // above "/proc" and "/dev"
};

DiscDrive& Drive() {
    static DiscDrive& drive = *new DiscDrive;
    return drive;
}

// An unmounted disc may leave its folder behind, with nothing in it.
bool IsIn(const Disc& disc) {
    std::error_code ignored;
    return fs::directory_iterator(disc.folder, ignored) != fs::directory_iterator();
}

std::string LastName(const std::string& path) {
    return path.substr(path.rfind('/') + 1);
}

Disc DiscIn(const char* folder) {
    // GetFullPathNameA compares the disc's folder with the current one, which the system gives without links.
    char* real = folder ? realpath(folder, nullptr) : nullptr;
    const std::string path = real ? real : "";
    free(real);
    return {.folder = path, .label = LastName(path)};
}

// The mount table writes a blank as "\040".
std::string Unescaped(const std::string& field) {
    std::string text;
    for (size_t i = 0; i < field.size(); ++i) {
        const bool isEscape = field[i] == '\\';
        text += isEscape ? static_cast<char>(strtol(field.substr(i + 1, 3).c_str(), nullptr, 8)) : field[i];
        i += isEscape ? 3 : 0;
    }
    return text;
}

// `device` is its number as the mount table has it, "11:0".
std::string VolumeLabel(const std::string& device, const std::string& systemRoot) {
    std::error_code error;
    fs::directory_iterator label(systemRoot + "/dev/disk/by-label", error);
    for (; !error && label != fs::directory_iterator(); label.increment(error)) {
        struct stat node;
        if (stat(label->path().c_str(), &node) == 0 &&
            std::to_string(major(node.st_rdev)) + ':' + std::to_string(minor(node.st_rdev)) == device) {
            return label->path().filename();
        }
    }
    return {};
}

// The one mounted last, or with that label, if there is one. The table lists the mounts in the order of time.
Disc MountedDisc(const std::string& systemRoot, const std::string& label) {
    Disc disc;
    std::ifstream table(systemRoot + "/proc/self/mountinfo");
    for (std::string line; std::getline(table, line);) {
        if (line.find(" - iso9660 ") == std::string::npos && line.find(" - udf ") == std::string::npos) {
            continue;
        }
        std::istringstream words(line);
        std::string number, parent, device, root, folder;
        words >> number >> parent >> device >> root >> folder;
        Disc next = {.folder = Unescaped(folder), .label = VolumeLabel(device, systemRoot), .isMounted = true};
        if (next.label.empty()) {
            next.label = LastName(next.folder);
        }
        if (label.empty() || next.label == label) {
            disc = std::move(next);
        }
    }
    return disc;
}

enum class Look { kAgain, kAnew };

// The disc that is in; one without a folder is out. Between two new looks only that disc counts, whatever else is
// mounted or in the player's folder.
Disc DiscNow(Look look) {
    DiscDrive& drive = Drive();
    const std::lock_guard lock(drive.mutex);
    if (!drive.isSetByTest && (look == Look::kAnew || drive.disc.isMounted || !IsIn(drive.disc))) {
        const std::string label = look == Look::kAnew ? std::string() : drive.disc.label;
        const char* folder = getenv("PLAT_CDROM");
        const Disc found = folder && *folder ? DiscIn(folder) : MountedDisc(drive.systemRoot, label);
        const bool isWanted = IsIn(found) && (label.empty() || found.label == label);
        drive.disc = isWanted ? found : Disc{.label = label};
    }
    return IsIn(drive.disc) ? drive.disc : Disc{.label = drive.disc.label};
}

void ForgetDisc() {
    DiscDrive& drive = Drive();
    const std::lock_guard lock(drive.mutex);
    drive.disc = {};
}

std::atomic<UINT> errorMode = 0;

// Whether to look for the disc that is out once more. Whoever refuses it is not asked again.
bool AskForDisc(const std::string& label) {
    if (label.empty() || errorMode & SEM_FAILCRITICALERRORS) {
        return false;
    }
    const std::string question = "The disc " + label + " is not in the drive.\nPlease insert it again.";
    if (MessageBoxA(nullptr, question.c_str(), "No disc", MB_OKCANCEL | MB_ICONWARNING) == IDOK) {
        return true;
    }
    ForgetDisc();
    return false;
}

// 0 for a path without a drive and for a drive that does not exist.
char DriveOf(const char* path) {
    const char letter = path && plat::HasDrive(path) ? plat::LowerAscii(path[0]) : '\0';
    for (const char known : {plat::kDiscDrive, plat::kRootDrive}) {
        if (letter == plat::LowerAscii(known)) {
            return known;
        }
    }
    return 0;
}

}  // namespace

std::string plat::DiscFolder() {
    return DiscNow(Look::kAgain).folder;
}

std::string plat::NamedDiscFolder() {
    const Disc disc = DiscNow(Look::kAgain);
    return disc.isMounted ? std::string() : disc.folder;
}

void plat::test::SetDisc(const char* hostFolder) {
    DiscDrive& drive = Drive();
    const std::lock_guard lock(drive.mutex);
    drive.disc = DiscIn(hostFolder);
    drive.isSetByTest = true;
}

void plat::test::SetSystemRoot(const char* hostFolder) {
    DiscDrive& drive = Drive();
    const std::lock_guard lock(drive.mutex);
    drive.disc = {};
    drive.isSetByTest = false;
    drive.systemRoot = hostFolder;
}

std::string plat::DriveFolder(char letter) {
    if (LowerAscii(letter) == LowerAscii(kRootDrive)) {
        return "/";
    }
    if (LowerAscii(letter) != LowerAscii(kDiscDrive)) {
        return {};
    }
    Disc disc = DiscNow(Look::kAgain);
    while (disc.folder.empty() && AskForDisc(disc.label)) {
        disc = DiscNow(Look::kAgain);
    }
    return disc.folder;
}

DWORD GetLogicalDriveStringsA(DWORD size, char* buffer) {
    // The disc drive is listed without a disc too: a program looks for the drive first and asks for the disc then.
    static constexpr char roots[] = "D:\\\0Z:\\\0";
    if (plat::Fault("GetLogicalDriveStringsA")) {
        return 0;
    }
    if (size < sizeof roots) {
        return sizeof roots;
    }
    memcpy(buffer, roots, sizeof roots);
    return sizeof roots - 1;
}

UINT GetDriveTypeA(const char* root) {
    switch (DriveOf(root)) {
        case plat::kDiscDrive:
            return DRIVE_CDROM;
        case plat::kRootDrive:
            return DRIVE_FIXED;
        default:
            return DRIVE_NO_ROOT_DIR;
    }
}

BOOL GetVolumeInformationA(const char* root, char* label, DWORD labelSize, DWORD*, DWORD*, DWORD*, char*, DWORD) {
    if (plat::Fault("GetVolumeInformationA")) {
        return FALSE;
    }
    const char letter = DriveOf(root);
    const Disc volume = letter == plat::kDiscDrive ? DiscNow(Look::kAnew) : Disc{.folder = plat::DriveFolder(letter)};
    if (volume.folder.empty()) {
        SetLastError(letter ? ERROR_NOT_READY : ERROR_PATH_NOT_FOUND);
        return FALSE;
    }
    if (label && volume.label.size() >= labelSize) {
        SetLastError(ERROR_MORE_DATA);
        return FALSE;
    }
    if (label) {
        memcpy(label, volume.label.c_str(), volume.label.size() + 1);
    }
    return TRUE;
}

UINT SetErrorMode(UINT mode) {
    return errorMode.exchange(mode);
}
