#include "platform/files/drives.h"

#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <mutex>
#include <sstream>
#include <utility>

#include "platform/ascii.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/testing.h"

namespace fs = std::filesystem;

namespace {

struct Disc {
    std::string folder = {};  // empty without a disc
    std::string label = {};
    bool isMounted = false;
};

struct DiscDrive {
    std::mutex mutex;
    Disc disc;
    bool isSetByTest = false;
    std::string systemRoot;  // above "/proc" and "/dev"
};

DiscDrive& Drive() {
    static DiscDrive& drive = *new DiscDrive;
    return drive;
}

bool IsIn(const Disc& disc) {
    struct stat status;
    return !disc.folder.empty() && stat(disc.folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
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

std::string VolumeLabel(const std::string& device, const std::string& systemRoot) {
    std::error_code error;
    fs::directory_iterator label(systemRoot + "/dev/disk/by-label", error);
    for (; !error && label != fs::directory_iterator(); label.increment(error)) {
        std::error_code ignored;
        if (fs::equivalent(label->path(), device, ignored)) {
            return label->path().filename();
        }
    }
    return {};
}

// The table lists the mounts in the order of time.
Disc DiscMountedLast(const std::string& systemRoot) {
    Disc disc{.isMounted = true};
    std::string device;
    std::ifstream table(systemRoot + "/proc/self/mountinfo");
    for (std::string line; std::getline(table, line);) {
        // Number, parent, device number, root, folder, options, any number of optional fields, "-", type, device.
        std::istringstream words(line);
        const std::vector<std::string> fields{std::istream_iterator<std::string>(words), {}};
        const auto mark = std::ranges::find(fields, "-");
        if (mark - fields.begin() > 5 && fields.end() - mark > 2 && (mark[1] == "iso9660" || mark[1] == "udf")) {
            disc.folder = Unescaped(fields[4]);
            device = Unescaped(mark[2]);
        }
    }
    disc.label = VolumeLabel(device, systemRoot);
    if (disc.label.empty()) {
        disc.label = LastName(disc.folder);
    }
    return disc;
}

enum class Look { kWhenEmpty, kAnew };

// The disc that is in. Between two looks the drive keeps it, whatever else is mounted.
Disc DiscNow(Look look) {
    DiscDrive& drive = Drive();
    const std::lock_guard lock(drive.mutex);
    if (!drive.isSetByTest && (look == Look::kAnew || !IsIn(drive.disc))) {
        const char* folder = getenv("PLAT_CDROM");
        drive.disc = folder && *folder ? DiscIn(folder) : DiscMountedLast(drive.systemRoot);
    }
    return IsIn(drive.disc) ? drive.disc : Disc();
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
    return DiscNow(Look::kWhenEmpty).folder;
}

std::string plat::NamedDiscFolder() {
    const Disc disc = DiscNow(Look::kWhenEmpty);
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
    return LowerAscii(letter) == LowerAscii(kDiscDrive) ? DiscFolder() : std::string();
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
    static UINT current = 0;
    return std::exchange(current, mode);
}
