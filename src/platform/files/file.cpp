#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <string>
#include <utility>

#include "platform/ascii.h"
#include "platform/crt.h"
#include "platform/files/drives.h"
#include "platform/files/host_file.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/system/handles.h"
#include "platform/system/threads.h"

namespace {

BOOL Fail(DWORD code) {
    SetLastError(code);
    return FALSE;
}

BOOL FailWithErrno() {
    return Fail(plat::ErrorFromErrno(errno));
}

struct File final : plat::Object {
    explicit File(int descriptor) : descriptor(descriptor) {}
    ~File() override { Close(); }

    // Some file systems tell only now that a write has failed.
    bool Close() override { return descriptor < 0 || close(std::exchange(descriptor, -1)) == 0 || FailWithErrno(); }

    int descriptor;
};

struct FindHandle : plat::Object {};

// A missing file and a missing folder above it have different codes.
DWORD OpenError(int code, const std::string& hostPath) {
    const size_t separator = hostPath.rfind('/');
    const bool hasFolder = separator != std::string::npos && separator > 0;
    if (code == ENOENT && (hostPath.empty() || (hasFolder && access(hostPath.substr(0, separator).c_str(), F_OK)))) {
        return ERROR_PATH_NOT_FOUND;
    }
    return plat::ErrorFromErrno(code);
}

int OpenFlags(DWORD access, DWORD disposition) {
    int flags = O_CLOEXEC | O_RDONLY;
    if (access & GENERIC_WRITE) {
        flags = O_CLOEXEC | (access & GENERIC_READ ? O_RDWR : O_WRONLY);
    }
    if (disposition == CREATE_ALWAYS) {
        flags |= O_CREAT | O_TRUNC;
    } else if (disposition == OPEN_ALWAYS) {
        flags |= O_CREAT;
    }
    return flags;
}

DWORD Attributes(const struct stat& status) {
    if (S_ISDIR(status.st_mode)) {
        return FILE_ATTRIBUTE_DIRECTORY;
    }
    return status.st_mode & S_IWUSR ? FILE_ATTRIBUTE_NORMAL : FILE_ATTRIBUTE_READONLY;
}

// `*` stands for any run of characters, `?` for one.
bool Matches(const char* name, const char* pattern) {
    const char* star = nullptr;
    const char* retry = nullptr;
    while (*name) {
        if (*pattern == '*') {
            star = ++pattern;
            retry = name;
        } else if (*pattern == '?' || plat::LowerAscii(*pattern) == plat::LowerAscii(*name)) {
            ++pattern;
            ++name;
        } else if (star) {
            pattern = star;
            name = ++retry;
        } else {
            return false;
        }
    }
    while (*pattern == '*') {
        ++pattern;
    }
    return *pattern == 0;
}

// The path of the first match in name order; empty when there is none.
std::string FirstMatch(const std::string& path) {
    const size_t nameAt = path.find_last_of("\\/:") + 1;
    std::string pattern = path.substr(nameAt);
    if (pattern.find_first_of("*?") == std::string::npos) {
        return plat::HostPath(path.c_str());
    }
    if (pattern == "*.*") {
        pattern = "*";
    }
    const std::string above = nameAt ? path.substr(0, nameAt) : ".";
    if (plat::HostPath(above.c_str()).empty()) {
        return {};
    }
    std::string best, bestFolder;
    for (const std::string& folder : plat::HostFolders(above)) {
        DIR* entries = opendir(folder.c_str());
        while (const dirent* entry = entries ? readdir(entries) : nullptr) {
            const std::string_view name = entry->d_name;
            if (name != "." && name != ".." && Matches(entry->d_name, pattern.c_str()) &&
                (best.empty() || plat::LessNoCase()(name, best))) {
                best = name;
                bestFolder = folder;
            }
        }
        if (entries) {
            closedir(entries);
        }
    }
    return best.empty() ? best : bestFolder + '/' + best;
}

}  // namespace

HANDLE CreateFileA(const char* path, DWORD access, DWORD, void*, DWORD disposition, DWORD, HANDLE) {
    if (plat::Fault("CreateFileA")) {
        return INVALID_HANDLE_VALUE;
    }
    const std::string hostPath = plat::HostPath(path);
    // Before it is opened: a pipe or a device may wait for ever, or never end.
    struct stat status;
    if (stat(hostPath.c_str(), &status) == 0 && !S_ISREG(status.st_mode)) {
        SetLastError(ERROR_ACCESS_DENIED);
        return INVALID_HANDLE_VALUE;
    }
    const int descriptor = open(hostPath.c_str(), OpenFlags(access, disposition), 0666);
    if (descriptor < 0) {
        SetLastError(OpenError(errno, hostPath));
        return INVALID_HANDLE_VALUE;
    }
    return plat::AddHandle(std::make_shared<File>(descriptor));
}

BOOL ReadFile(HANDLE handle, void* buffer, DWORD count, DWORD* done, void*) {
    plat::ParkIfSuspended();
    *done = 0;
    const auto file = plat::Find<File>(handle);
    if (!file || plat::Fault("ReadFile")) {
        return FALSE;
    }
    while (*done < count) {
        const ssize_t got = read(file->descriptor, static_cast<char*>(buffer) + *done, count - *done);
        if (got == 0) {
            SetLastError(ERROR_HANDLE_EOF);  // for callers that count on more
            break;
        }
        if (got > 0) {
            *done += static_cast<DWORD>(got);
        } else if (errno != EINTR) {
            return FailWithErrno();
        }
    }
    plat::ParkIfSuspended();
    return TRUE;
}

BOOL WriteFile(HANDLE handle, const void* buffer, DWORD count, DWORD* done, void*) {
    *done = 0;
    const auto file = plat::Find<File>(handle);
    if (!file || plat::Fault("WriteFile")) {
        return FALSE;
    }
    while (*done < count) {
        const ssize_t written = write(file->descriptor, static_cast<const char*>(buffer) + *done, count - *done);
        if (written >= 0) {
            *done += static_cast<DWORD>(written);
        } else if (errno != EINTR) {
            return FailWithErrno();
        }
    }
    return TRUE;
}

DWORD SetFilePointer(HANDLE handle, LONG distance, LONG*, DWORD origin) {
    static constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    const auto file = plat::Find<File>(handle);
    if (!file || plat::Fault("SetFilePointer")) {
        return INVALID_SET_FILE_POINTER;
    }
    if (origin > FILE_END) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return INVALID_SET_FILE_POINTER;
    }
    const off_t position = lseek(file->descriptor, distance, origins[origin]);
    if (position < 0) {
        SetLastError(ERROR_NEGATIVE_SEEK);
        return INVALID_SET_FILE_POINTER;
    }
    return static_cast<DWORD>(position);
}

DWORD GetFileSize(HANDLE handle, DWORD*) {
    const auto file = plat::Find<File>(handle);
    struct stat status;
    if (!file || plat::Fault("GetFileSize")) {
        return INVALID_FILE_SIZE;
    }
    if (fstat(file->descriptor, &status) != 0) {
        FailWithErrno();
        return INVALID_FILE_SIZE;
    }
    return static_cast<DWORD>(status.st_size);
}

BOOL DeleteFileA(const char* path) {
    if (plat::Fault("DeleteFileA")) {
        return FALSE;
    }
    return unlink(plat::HostPath(path).c_str()) == 0 || FailWithErrno();
}

BOOL MoveFileExA(const char* from, const char* to, DWORD flags) {
    if (plat::Fault("MoveFileExA")) {
        return FALSE;
    }
    const std::string target = plat::HostPath(to);
    if (!(flags & MOVEFILE_REPLACE_EXISTING) && access(target.c_str(), F_OK) == 0) {
        return Fail(ERROR_ALREADY_EXISTS);
    }
    return plat::CommitHostFile(plat::HostPath(from), target);
}

HANDLE FindFirstFileA(const char* path, WIN32_FIND_DATAA* data) {
    if (plat::Fault("FindFirstFileA")) {
        return INVALID_HANDLE_VALUE;
    }
    struct stat status;
    const std::string pattern = path ? path : "";
    const std::string found = pattern.empty() || plat::IsSeparator(pattern.back()) ? "" : FirstMatch(pattern);
    if (found.empty() || stat(found.c_str(), &status) != 0) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return INVALID_HANDLE_VALUE;
    }
    *data = {};
    data->dwFileAttributes = Attributes(status);
    data->nFileSizeLow = static_cast<DWORD>(status.st_size);
    found.copy(data->cFileName, sizeof data->cFileName - 1, found.rfind('/') + 1);
    return plat::AddHandle(std::make_shared<FindHandle>());
}

BOOL FindClose(HANDLE find) {
    return plat::TakeHandle(find) != nullptr;
}

DWORD GetFileAttributesA(const char* path) {
    struct stat status;
    if (plat::Fault("GetFileAttributesA")) {
        return INVALID_FILE_ATTRIBUTES;
    }
    if (stat(plat::HostPath(path).c_str(), &status) != 0) {
        FailWithErrno();
        return INVALID_FILE_ATTRIBUTES;
    }
    return Attributes(status);
}

BOOL CreateDirectoryA(const char* path, void*) {
    if (plat::Fault("CreateDirectoryA")) {
        return FALSE;
    }
    return mkdir(plat::HostPath(path).c_str(), 0777) == 0 || FailWithErrno();
}
