// A coarse coverage mask of an image: 64 cells a row, cell 0 in the top bit.
#pragma once

#include <climits>
#include <cstdint>
#include <vector>

struct RegionMask {
    std::vector<uint64_t> Rows;  // one mask for each pixel row
    int32_t TopRow = INT_MAX;    // first and last row that hold marked cells; first > last when nothing is marked
    int32_t BottomRow = INT_MIN;
    uint32_t CellWidth = 1;  // pixels, a power of two
    uint32_t Columns = 64;
};
