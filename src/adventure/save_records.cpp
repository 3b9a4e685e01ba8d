#include "adventure/save_records.h"

#include "base/save_archive.h"

namespace {

constexpr char kUnloaded[] = "Unloaded";

}  // namespace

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

void WriteUnloaded(const CLinkerListBase& list) {
    for (const int32_t id : list.Unloaded()) {
        WriteBlock(kUnloaded, [id] { CSaveArchive::WriteUInt("ID", id); });
    }
}

bool ReadRecords(const char* listClass, const char* recordClass, const std::function<bool(int32_t id)>& read,
                 std::set<int32_t>* unloaded) {
    return CSaveArchive::ReadBlock(listClass, [&] {
        return CSaveArchive::ForEachBlock([&](const CStr& found) {
            int32_t id = 0;
            if (unloaded && found == kUnloaded && CSaveArchive::ReadUInt("ID", id)) {
                unloaded->insert(id);
            }
            return found != recordClass || (CSaveArchive::ReadUInt("ID", id) && read(id));
        });
    });
}
