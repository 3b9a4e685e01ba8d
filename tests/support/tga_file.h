// A small TGA file, byte by byte.
#pragma once

#include <cstdint>
#include <vector>

struct TgaFile {
    uint8_t type = 2;
    uint8_t depth = 16;
    uint8_t descriptor = 0x20;
    uint8_t idLength = 0;
    uint8_t mapEntries = 0;
    uint8_t mapEntryBits = 0;
    std::vector<uint8_t> body = {};  // identification, colour map and pixels
    uint8_t width = 2;
    uint8_t height = 2;

    std::vector<uint8_t> Make() const {
        std::vector<uint8_t> file = {
            idLength, mapEntryBits != 0, type, 0, 0, mapEntries, 0, mapEntryBits, 0, 0, 0, 0, width, 0, height, 0,
            depth,    descriptor};
        file.insert(file.end(), body.begin(), body.end());
        return file;
    }
};
