#include "platform/files/host_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <utility>

#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/testing.h"

namespace {

bool waitsForDisk = true;

bool Fail(int code) {
    SetLastError(plat::ErrorFromErrno(code));
    return false;
}

// Waits until a file or a folder is on the disk. A file system that has no such wait says EINVAL.
bool Sync(const std::string& path) {
    if (plat::Fault("fsync")) {
        return false;
    }
    if (!waitsForDisk) {
        return true;
    }
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) {
        return Fail(errno);
    }
    const bool isSynced = fsync(file) == 0 || errno == EINVAL || Fail(errno);
    return (close(file) == 0 || Fail(errno)) && isSynced;
}

}  // namespace

bool plat::test::WaitForDisk(bool on) {
    return std::exchange(waitsForDisk, on);
}

DWORD plat::ErrorFromErrno(int code) {
    switch (code) {
        case ENOENT:
            return ERROR_FILE_NOT_FOUND;
        case ENOTDIR:
        case ENAMETOOLONG:
        case ELOOP:
            return ERROR_PATH_NOT_FOUND;
        case EEXIST:
            return ERROR_ALREADY_EXISTS;
        case ENOSPC:
        case EDQUOT:
        case EFBIG:
            return ERROR_DISK_FULL;
        case EINVAL:
            return ERROR_INVALID_PARAMETER;
        case ENOMEM:
            return ERROR_NOT_ENOUGH_MEMORY;
        default:
            return ERROR_ACCESS_DENIED;
    }
}

bool plat::ReadHostFile(const std::string& path, std::string& content) {
    std::ifstream file(path, std::ios::binary);
    if (!file) {
        return false;
    }
    content.assign(std::istreambuf_iterator<char>(file), {});
    return !file.bad();
}

bool plat::CommitHostFile(const std::string& draft, const std::string& path) {
    if (!Sync(draft)) {
        return false;
    }
    if (rename(draft.c_str(), path.c_str()) != 0) {
        return Fail(errno);
    }
    // For the new name to last. Should this fail, the file is replaced all the same.
    Sync(std::filesystem::path(path).replace_filename("."));
    return true;
}

bool plat::ReplaceHostFile(const std::string& path, const std::string& content) {
    const std::string temporary = path + '.' + std::to_string(getpid()) + ".tmp";
    const int file = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    if (file < 0) {
        return Fail(errno);
    }
    size_t done = 0;
    int error = 0;
    while (done < content.size() && !error) {
        const ssize_t written = write(file, content.data() + done, content.size() - done);
        if (written > 0) {
            done += static_cast<size_t>(written);
        } else if (errno != EINTR) {
            error = errno;
        }
    }
    if (close(file) != 0 && !error) {
        error = errno;
    }
    const bool isReplaced = error ? Fail(error) : CommitHostFile(temporary, path);
    if (!isReplaced) {
        unlink(temporary.c_str());
    }
    return isReplaced;
}
