// Where a module's floor lies in the shade: one bit a pixel, seen from above, in a file with the extension ".smc".
#pragma once

#include <cstdint>
#include <vector>

#include "scene/bounds.h"
#include "scene/frame.h"

struct SmcRecord {
    uint32_t width = 0;
    uint32_t height = 0;
    std::vector<uint8_t> body;  // packed; empty when the file is missing or too short
};

SmcRecord LoadSmc(const char* path);
// Row after row, the low bit first; a clear bit is shade. Empty unless the body holds exactly that many.
std::vector<uint8_t> DecodeSmc(const SmcRecord& record);

// An unpacked mask, laid over a floor.
class CShadeMask {
public:
    // It has the size of the bounds in x and y, and its middle at the origin of the floor's space.
    CShadeMask(const SmcRecord& record, const BoundingBox& floorBounds, const Placement& floor);

    // False for a bad record, or a floor without extent.
    bool IsValid() const { return !bits.empty(); }
    bool IsInShade(const CVector3& worldPoint) const;

private:
    uint32_t width;
    uint32_t height;
    CVector3 extent;
    Placement floor;
    std::vector<uint8_t> bits;
};
