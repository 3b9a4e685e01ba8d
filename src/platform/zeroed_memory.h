// Memory of zeros for pixels.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>

namespace plat {

struct FreeMemory {
    void operator()(void* memory) const { std::free(memory); }
};
using ZeroedMemory = std::unique_ptr<uint8_t[], FreeMemory>;

// Null when there is not that much. The system has large blocks zeroed already: what nobody draws on costs nothing.
inline ZeroedMemory AllocateZeroed(size_t size) {
    return ZeroedMemory(static_cast<uint8_t*>(std::calloc(size, 1)));
}

}  // namespace plat
