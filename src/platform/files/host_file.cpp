#include "platform/files/host_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <fstream>
#include <iterator>

#include "platform/kernel.h"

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

bool plat::ReplaceHostFile(const std::string& path, const std::string& content) {
    const std::string temporary = path + '.' + std::to_string(getpid()) + ".tmp";
    const int file = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    if (file < 0) {
        SetLastError(ErrorFromErrno(errno));
        return false;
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
    if (!error && rename(temporary.c_str(), path.c_str()) != 0) {
        error = errno;
    }
    if (error) {
        unlink(temporary.c_str());
        SetLastError(ErrorFromErrno(error));
    }
    return !error;
}
