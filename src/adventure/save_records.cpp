#include "adventure/save_records.h"

#include "base/save_archive.h"

void WriteBlock(const char* className, const std::function<void()>& write) {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", className);
    write();
    CSaveArchive::EndBlock();
}

bool ForEachRecord(const char* className, const std::function<bool(int32_t id)>& read) {
    return CSaveArchive::ForEachBlock([&](const CStr& found) {
        int32_t id = 0;
        return found != className || (CSaveArchive::ReadUInt("ID", id) && read(id));
    });
}

bool ReadRecords(const char* listClass, const char* recordClass, const std::function<bool(int32_t id)>& read) {
    return CSaveArchive::ReadBlock(listClass, [&] { return ForEachRecord(recordClass, read); });
}
