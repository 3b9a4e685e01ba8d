#include "platform/system/handles.h"

#include <mutex>
#include <unordered_map>

#include "platform/kernel.h"
#include "platform/system/fault.h"

namespace {

struct Table {
    std::mutex mutex;
    std::unordered_map<HANDLE, std::shared_ptr<plat::Object>> objects;
    uintptr_t next = 0x100;
};

Table& AllHandles() {
    static Table& table = *new Table;
    return table;
}

}  // namespace

HANDLE plat::AddHandle(std::shared_ptr<Object> object) {
    Table& table = AllHandles();
    const std::lock_guard lock(table.mutex);
    const HANDLE handle = reinterpret_cast<HANDLE>(table.next);
    table.next += 4;
    table.objects.emplace(handle, std::move(object));
    return handle;
}

std::shared_ptr<plat::Object> plat::FindObject(HANDLE handle) {
    Table& table = AllHandles();
    const std::lock_guard lock(table.mutex);
    const auto found = table.objects.find(handle);
    if (found == table.objects.end()) {
        SetLastError(ERROR_INVALID_HANDLE);
        return nullptr;
    }
    return found->second;
}

std::shared_ptr<plat::Object> plat::TakeHandle(HANDLE handle) {
    Table& table = AllHandles();
    const std::lock_guard lock(table.mutex);
    const auto node = table.objects.extract(handle);
    if (!node) {
        SetLastError(ERROR_INVALID_HANDLE);
        return nullptr;
    }
    return node.mapped();
}

BOOL CloseHandle(HANDLE handle) {
    const std::shared_ptr<plat::Object> object = plat::Fault("CloseHandle") ? nullptr : plat::TakeHandle(handle);
    // One that another thread is still using ends with that use.
    return object && (object.use_count() > 1 || object->Close());
}
