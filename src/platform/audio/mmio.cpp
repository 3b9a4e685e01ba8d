#include "platform/mmio.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <string_view>

#include "platform/kernel.h"
#include "platform/system/fault.h"

struct PlatMmio {
    MMIOPROC procedure;
    MMIOINFO info;

    LRESULT Send(UINT message, LPARAM first, LPARAM second) { return procedure(&info, message, first, second); }
};

namespace {

struct Procedures {
    std::mutex mutex;
    std::map<FOURCC, MMIOPROC> byCode;
};

Procedures& Installed() {
    static Procedures& procedures = *new Procedures;
    return procedures;
}

// Reads this machine's files, by the same messages that installed procedures get.
LRESULT CALLBACK ReadPlainFile(MMIOINFO* info, UINT message, LPARAM first, LPARAM second) {
    const HANDLE file = reinterpret_cast<HANDLE>(info->adwInfo[0]);
    switch (message) {
        case MMIOM_OPEN: {
            const HANDLE opened = CreateFileA(reinterpret_cast<const char*>(first), GENERIC_READ, FILE_SHARE_READ,
                                              nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr);
            info->adwInfo[0] = reinterpret_cast<uintptr_t>(opened);
            return opened == INVALID_HANDLE_VALUE ? MMIOERR_CANNOTOPEN : 0;
        }
        case MMIOM_READ: {
            DWORD done = 0;
            const bool isRead =
                ReadFile(file, reinterpret_cast<void*>(first), static_cast<DWORD>(second), &done, nullptr);
            return isRead ? static_cast<LRESULT>(done) : -1;
        }
        case MMIOM_SEEK: {
            const DWORD position = SetFilePointer(file, static_cast<LONG>(first), nullptr, static_cast<DWORD>(second));
            return position == INVALID_SET_FILE_POINTER ? -1 : static_cast<LRESULT>(position);
        }
        case MMIOM_CLOSE:
            return CloseHandle(file) ? 0 : 1;
        default:
            return -1;
    }
}

// "x.VBFM+wav" belongs to the procedure installed for "VBFM"; all other names are plain files.
MMIOPROC FindProcedure(std::string_view name) {
    const size_t plus = name.rfind('+');
    if (plus != std::string_view::npos && plus >= 5 && name[plus - 5] == '.') {
        const std::string_view code = name.substr(plus - 4, 4);
        const std::lock_guard lock(Installed().mutex);
        const auto found = Installed().byCode.find(mmioFOURCC(code[0], code[1], code[2], code[3]));
        if (found != Installed().byCode.end()) {
            return found->second;
        }
    }
    return ReadPlainFile;
}

// Chunks begin at even places.
int64_t EndOf(const MMCKINFO& chunk) {
    return int64_t{chunk.dwDataOffset} + chunk.cksize + (chunk.cksize & 1);
}

bool SeekTo(HMMIO file, int64_t position) {
    return position <= INT32_MAX && mmioSeek(file, static_cast<LONG>(position), FILE_BEGIN) >= 0;
}

bool ReadWord(HMMIO file, uint32_t& word) {
    uint8_t bytes[4];
    if (mmioRead(file, reinterpret_cast<char*>(bytes), sizeof bytes) != sizeof bytes) {
        return false;
    }
    word = bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
    return true;
}

}  // namespace

HMMIO mmioOpenA(const char* name, MMIOINFO*, DWORD) {
    if (plat::Fault("mmioOpenA")) {
        return nullptr;
    }
    auto* file = new PlatMmio{FindProcedure(name), {}};
    if (file->Send(MMIOM_OPEN, reinterpret_cast<LPARAM>(name), 0) != 0) {
        delete file;
        return nullptr;
    }
    return file;
}

UINT mmioClose(HMMIO file, UINT flags) {
    const auto result = static_cast<UINT>(file->Send(MMIOM_CLOSE, flags, 0));
    delete file;
    return result;
}

LONG mmioRead(HMMIO file, char* buffer, LONG count) {
    if (count < 0 || plat::Fault("mmioRead")) {
        return -1;
    }
    return static_cast<LONG>(file->Send(MMIOM_READ, reinterpret_cast<LPARAM>(buffer), count));
}

LONG mmioSeek(HMMIO file, LONG offset, int origin) {
    return static_cast<LONG>(file->Send(MMIOM_SEEK, offset, origin));
}

UINT mmioDescend(HMMIO file, MMCKINFO* chunk, const MMCKINFO* parent, UINT flags) {
    const MMCKINFO wanted = *chunk;
    const int64_t end = parent ? EndOf(*parent) : INT64_MAX;
    for (;;) {
        MMCKINFO found = {};
        const LONG start = mmioSeek(file, 0, FILE_CURRENT);
        if (start < 0 || start >= end || !ReadWord(file, found.ckid) || !ReadWord(file, found.cksize)) {
            return MMIOERR_CHUNKNOTFOUND;
        }
        found.dwDataOffset = static_cast<DWORD>(start) + 8;
        const bool isForm =
            found.ckid == mmioFOURCC('R', 'I', 'F', 'F') || found.ckid == mmioFOURCC('L', 'I', 'S', 'T');
        if (isForm && !ReadWord(file, found.fccType)) {
            return MMIOERR_CHUNKNOTFOUND;
        }
        const bool isWanted = flags & MMIO_FINDRIFF
                                  ? found.ckid == mmioFOURCC('R', 'I', 'F', 'F') && found.fccType == wanted.fccType
                                  : !(flags & MMIO_FINDCHUNK) || found.ckid == wanted.ckid;
        if (isWanted) {
            *chunk = found;
            return 0;
        }
        if (!SeekTo(file, EndOf(found))) {
            return MMIOERR_CHUNKNOTFOUND;
        }
    }
}

UINT mmioAscend(HMMIO file, const MMCKINFO* chunk, UINT) {
    return SeekTo(file, EndOf(*chunk)) ? 0 : MMIOERR_CANNOTSEEK;
}

MMIOPROC mmioInstallIOProcA(FOURCC code, MMIOPROC procedure, DWORD flags) {
    if (plat::Fault("mmioInstallIOProcA")) {
        return nullptr;
    }
    Procedures& procedures = Installed();
    const std::lock_guard lock(procedures.mutex);
    if (flags & MMIO_INSTALLPROC) {
        procedures.byCode[code] = procedure;
        return procedure;
    }
    const auto node = procedures.byCode.extract(code);
    return node ? node.mapped() : nullptr;
}
