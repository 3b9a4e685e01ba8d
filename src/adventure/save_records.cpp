#include "adventure/save_records.h"

#include <iterator>
#include <sstream>

#include "base/save_archive.h"

namespace {

constexpr char kAreas[] = "Areas";
constexpr char kUnloaded[] = "Unloaded";

void RestoreAreas(CLinkerListBase& list) {
    if (CStr order; CSaveArchive::ReadString(kAreas, order)) {
        std::istringstream numbers(order.text);
        list.ArrangeAreas({std::istream_iterator<int32_t>(numbers), {}});
    }
}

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

void WriteAreas(const CLinkerListBase& list) {
    std::ostringstream order;
    for (const int32_t area : list.AreaOrder()) {
        order << area << ' ';
    }
    CSaveArchive::WriteString(kAreas, order.str().c_str());
}

void WriteUnloaded(const CLinkerListBase& list) {
    for (const int32_t id : list.Unloaded()) {
        WriteBlock(kUnloaded, [id] { CSaveArchive::WriteUInt("ID", id); });
    }
}

bool ReadRecords(const char* listClass, const char* recordClass, const std::function<bool(int32_t id)>& read,
                 CLinkerListBase* list, std::set<int32_t>* unloaded) {
    return CSaveArchive::ReadBlock(listClass, [&] {
        if (list) {
            RestoreAreas(*list);
        }
        return CSaveArchive::ForEachBlock([&](const CStr& found) {
            int32_t id = 0;
            if (unloaded && found == kUnloaded && CSaveArchive::ReadUInt("ID", id)) {
                unloaded->insert(id);
            }
            return found != recordClass || (CSaveArchive::ReadUInt("ID", id) && read(id));
        });
    });
}
