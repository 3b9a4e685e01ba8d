// Packed screen pictures (.tgp), and the packing that they share with the bit masks of module files.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

std::vector<uint8_t> PackLZ(std::span<const uint8_t> bytes);

// `pixels` holds width x height pixels of 5-6-5 bits, row by row.
std::string WriteTgp(uint32_t width, uint32_t height, std::span<const uint16_t> pixels);
