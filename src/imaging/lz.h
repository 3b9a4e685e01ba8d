// Unpacks the pixels of packed pictures and the bit masks of module files.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// Returns the number of bytes written. Damaged data end where they leave either buffer.
size_t UnpackLZ(std::span<const uint8_t> packed, std::span<uint8_t> destination);
