// Lets a test make any call of this layer fail once (plat::test::FailNext). Every call asks first.
#pragma once

#include <cstdint>

namespace plat {

// True when this call fails now. `result` then holds what it returns (HRESULTs and status codes).
bool Fault(const char* call, int32_t& result);

// The same for calls that report through GetLastError: it is set already.
bool Fault(const char* call);

// For calls that do no more: `result`, unless a test wants another one.
inline int32_t FaultOr(const char* call, int32_t result) {
    Fault(call, result);
    return result;
}

}  // namespace plat
