// The shapes that the engine's share of a save is made of.
#pragma once

#include <cstdint>
#include <functional>
#include <set>

#include "adventure/linker.h"

// A block of that class, with what `write` puts into it.
void WriteBlock(const char* className, const std::function<void()>& write);

// Into the open block of the list, before its records: in which order its areas are searched.
void WriteAreas(const CLinkerListBase& list);
// Behind them: whom scripts have unloaded. Older readers pass over both.
void WriteUnloaded(const CLinkerListBase& list);

// A block that holds the record of each object.
template <typename T>
void WriteRecords(const char* className, const CLinkerList<T>& list) {
    WriteBlock(className, [&] {
        WriteAreas(list);
        for (const T* object : list.All()) {
            object->Save();
        }
        WriteUnloaded(list);
    });
}

// Calls read(id) inside each nested block of that class, and passes over all others.
bool ForEachRecord(const char* className, const std::function<bool(int32_t id)>& read);

// What WriteRecords wrote. The list gets its areas in the order of the save first.
bool ReadRecords(const char* listClass, const char* recordClass, const std::function<bool(int32_t id)>& read,
                 CLinkerListBase* list = nullptr, std::set<int32_t>* unloaded = nullptr);
