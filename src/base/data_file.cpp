#include "base/data_file.h"

#include "base/win_file.h"
#include "platform/crt.h"

std::ifstream OpenDataInput(const char* path) {
    std::ifstream file;
    // Opened so, it keeps the rules for data: a stream alone would read a device, too.
    if (CWinFile().Open(path, CWinFile::kReadShared)) {
        file.open(plat::HostPath(path), std::ios::binary);
    } else {
        file.setstate(std::ios::failbit);
    }
    return file;
}

std::ofstream OpenDataOutput(const char* path) {
    return std::ofstream(plat::HostPath(path), std::ios::binary);
}

bool ReadDataFile(const char* path, std::vector<uint8_t>& bytes) {
    bytes.clear();
    CWinFile file;
    uint32_t size = 0;
    if (!file.Open(path, CWinFile::kReadShared) || !file.GetSize(size)) {
        return false;
    }
    bytes.resize(size);
    if (!file.Read(bytes.data(), size)) {
        bytes.clear();
        return false;
    }
    return true;
}
