// The table of live handles. A number is never used twice, so that a dead handle is always recognised.
#pragma once

#include <memory>

#include "platform/types.h"

namespace plat {

struct Object {
    virtual ~Object() = default;
    // The part of its end that can fail, for CloseHandle to report. False, with GetLastError.
    virtual bool Close() { return true; }
};

HANDLE AddHandle(std::shared_ptr<Object> object);
// Null, with ERROR_INVALID_HANDLE, for a dead handle.
std::shared_ptr<Object> FindObject(HANDLE handle);
// Takes the handle out of the table; the object lives on while others hold it.
std::shared_ptr<Object> TakeHandle(HANDLE handle);

template <class T>
std::shared_ptr<T> Find(HANDLE handle) {
    return std::dynamic_pointer_cast<T>(FindObject(handle));
}

}  // namespace plat
