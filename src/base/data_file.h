// Standard streams over the system's paths: drive letters, backslashes and names of any case. A plain std::ifstream
// knows none of them and finds nothing.
#pragma once

#include <cstdint>
#include <fstream>
#include <vector>

std::ifstream OpenDataInput(const char* path);   // binary; test the stream
std::ofstream OpenDataOutput(const char* path);  // binary, emptied

// The whole file. False, and no bytes, when it does not open or does not read to its end.
bool ReadDataFile(const char* path, std::vector<uint8_t>& bytes);
