// Writes WAVE files of 16-bit samples.
#pragma once

#include <cstdint>
#include <span>
#include <string>

// The samples of two channels alternate, left first.
std::string WriteWav(std::span<const int16_t> samples, uint32_t rate, uint32_t channels);
