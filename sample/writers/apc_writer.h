// Writes APC files: the game's music, voices and film sound.
#pragma once

#include <cstdint>
#include <span>
#include <string>

// The samples of two channels alternate, left first.
std::string WriteApc(std::span<const int16_t> samples, uint32_t rate, bool stereo);
