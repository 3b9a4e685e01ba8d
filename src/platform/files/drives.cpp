#include "platform/files/drives.h"

#include <sys/stat.h>

#include <cstdlib>
#include <cstring>
#include <mutex>
#include <utility>

#include "platform/ascii.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/testing.h"

namespace {

struct DiscDrive {
    std::mutex mutex;
    std::string folder;
};

// GetFullPathNameA compares the disc's folder with the current one, which the system gives without links.
std::string RealFolder(const char* folder) {
    char* real = folder ? realpath(folder, nullptr) : nullptr;
    const std::string result = real ? real : "";
    free(real);
    return result;
}

DiscDrive& Disc() {
    static DiscDrive& drive = *new DiscDrive{{}, RealFolder(getenv("PLAT_CDROM"))};
    return drive;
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
    DiscDrive& drive = Disc();
    const std::lock_guard lock(drive.mutex);
    struct stat status;
    const bool isIn = !drive.folder.empty() && stat(drive.folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
    return isIn ? drive.folder : std::string();
}

void plat::test::SetDisc(const char* hostFolder) {
    DiscDrive& drive = Disc();
    const std::lock_guard lock(drive.mutex);
    drive.folder = RealFolder(hostFolder);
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
    const std::string folder = plat::DriveFolder(letter);
    if (folder.empty()) {
        SetLastError(letter ? ERROR_NOT_READY : ERROR_PATH_NOT_FOUND);
        return FALSE;
    }
    const std::string name = folder.substr(folder.rfind('/') + 1);
    if (label && name.size() >= labelSize) {
        SetLastError(ERROR_MORE_DATA);
        return FALSE;
    }
    if (label) {
        memcpy(label, name.c_str(), name.size() + 1);
    }
    return TRUE;
}

UINT SetErrorMode(UINT mode) {
    static UINT current = 0;
    return std::exchange(current, mode);
}
