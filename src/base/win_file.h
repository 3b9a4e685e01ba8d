// A file of the system. Operations answer true or false; nothing throws.
#pragma once

#include <cstdint>

#include "base/str.h"
#include "platform/types.h"

class CWinFile {
public:
    // The open modes in use. Access, sharing and creation are separate bits, so others can be put together.
    static constexpr uint32_t kRead = 0x10;        // an existing file, alone
    static constexpr uint32_t kReadShared = 0x20;  // an existing file, others may read it too
    static constexpr uint32_t kCreate = 0x1011;    // a new or emptied file to write, alone

    HANDLE handle = nullptr;
    char* path = nullptr;    // of the open file
    uint32_t lastError = 0;  // the system's code for the last operation that failed
    uint32_t bytesDone = 0;  // by the last read

    CWinFile() = default;
    CWinFile(const CWinFile&) = delete;
    CWinFile& operator=(const CWinFile&) = delete;
    virtual ~CWinFile();

    bool Open(const char* path, uint32_t mode);
    bool Close();

    // True only when all `count` bytes went through.
    bool Read(void* buffer, uint32_t count);
    bool Write(const void* buffer, uint32_t count);
    bool Printf(const char* format, ...) PRINTF_FORMAT(2, 3);

    // Origin 0 is the beginning, 1 the current position, 2 the end.
    bool Seek(int32_t distance, uint32_t origin, uint32_t& newPosition);
    bool Tell(uint32_t& position);
    // Always true. A size that cannot be found out is 0. The position stays.
    bool GetSize(uint32_t& size);
    bool ReadToEnd(void* buffer);
};

// Files and folders. The path may hold wildcards: the first match counts.
bool FileExists(const char* path);
bool GetFileSizeByName(const char* path, uint32_t& size);
