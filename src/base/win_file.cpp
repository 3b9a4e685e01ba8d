#include "base/win_file.h"

#include <memory>
#include <utility>

#include "platform/kernel.h"

CWinFile::~CWinFile() {
    if (handle) {
        Close();
    }
    delete[] path;
}

bool CWinFile::Open(const char* newPath, uint32_t mode) {
    if (handle) {
        Close();
    }
    // `newPath` may be the old one.
    const std::unique_ptr<char[]> oldPath(std::exchange(path, nullptr));

    static constexpr DWORD kAccess[] = {GENERIC_READ, GENERIC_WRITE, GENERIC_READ | GENERIC_WRITE,
                                        GENERIC_READ | GENERIC_WRITE};
    const uint32_t sharing = mode >> 4 & 7;
    const DWORD share =
        (sharing == 2 || sharing == 4 ? FILE_SHARE_READ : 0) | (sharing == 3 || sharing == 4 ? FILE_SHARE_WRITE : 0);
    const DWORD disposition = !(mode & 0x1000) ? OPEN_EXISTING : mode & 0x2000 ? OPEN_ALWAYS : CREATE_ALWAYS;
    const HANDLE opened =
        CreateFileA(newPath, kAccess[mode & 3], share, nullptr, disposition, FILE_ATTRIBUTE_NORMAL, nullptr);
    if (opened == INVALID_HANDLE_VALUE) {
        lastError = GetLastError();
        handle = nullptr;
        return false;
    }
    handle = opened;
    path = NewText(newPath);
    return true;
}

bool CWinFile::Close() {
    if (!CloseHandle(handle)) {
        lastError = GetLastError();
        return false;
    }
    handle = nullptr;
    return true;
}

bool CWinFile::Read(void* buffer, uint32_t count) {
    if (count == 0) {
        return true;
    }
    bytesDone = 0;
    if (ReadFile(handle, buffer, count, &bytesDone, nullptr) && bytesDone == count) {
        return true;
    }
    lastError = GetLastError();
    return false;
}

bool CWinFile::Write(const void* buffer, uint32_t count) {
    if (count == 0) {
        return true;
    }
    DWORD written = 0;
    if (WriteFile(handle, buffer, count, &written, nullptr) && written == count) {
        return true;
    }
    lastError = GetLastError();
    return false;
}

bool CWinFile::Printf(const char* format, ...) {
    va_list values;
    va_start(values, format);
    const std::string text = FormatTextV(format, values);
    va_end(values);
    return Write(text.data(), static_cast<uint32_t>(text.size()));
}

bool CWinFile::Seek(int32_t distance, uint32_t origin, uint32_t& newPosition) {
    const DWORD position = SetFilePointer(handle, distance, nullptr, origin);
    if (position == INVALID_SET_FILE_POINTER) {
        lastError = GetLastError();
        return false;
    }
    newPosition = position;
    return true;
}

bool CWinFile::Tell(uint32_t& position) {
    return Seek(0, FILE_CURRENT, position);
}

bool CWinFile::GetSize(uint32_t& size) {
    size = 0;
    uint32_t position = 0;
    if (Tell(position) && Seek(0, FILE_END, size)) {
        uint32_t ignored;
        Seek(static_cast<int32_t>(position), FILE_BEGIN, ignored);
    }
    return true;
}

bool CWinFile::ReadToEnd(void* buffer) {
    uint32_t position = 0;
    uint32_t size = 0;
    return Tell(position) && GetSize(size) && Read(buffer, size - position);
}

namespace {

bool FindOne(const char* path, WIN32_FIND_DATAA& found) {
    const HANDLE search = FindFirstFileA(path, &found);
    if (search == INVALID_HANDLE_VALUE) {
        return false;
    }
    FindClose(search);
    return true;
}

}  // namespace

bool FileExists(const char* path) {
    WIN32_FIND_DATAA found;
    return FindOne(path, found);
}

bool GetFileSizeByName(const char* path, uint32_t& size) {
    WIN32_FIND_DATAA found;
    if (!FindOne(path, found)) {
        return false;
    }
    size = found.nFileSizeLow;
    return true;
}
