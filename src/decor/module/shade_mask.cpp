#include "decor/module/shade_mask.h"

#include "base/byte_reader.h"
#include "base/data_file.h"
#include "imaging/lz.h"

namespace {

constexpr size_t kUnusedHeaderBytes = 36;
constexpr uint32_t kLongestSide = 4096;

}  // namespace

SmcRecord LoadSmc(const char* path) {
    std::vector<uint8_t> bytes;
    if (!ReadDataFile(path, bytes)) {
        return {};
    }
    CByteReader in(bytes);
    SmcRecord record;
    record.width = in.Read<uint32_t>();
    record.height = in.Read<uint32_t>();
    in.Take(kUnusedHeaderBytes);
    const std::span<const uint8_t> body = in.Take(in.Left());
    record.body.assign(body.begin(), body.end());
    return record;
}

std::vector<uint8_t> DecodeSmc(const SmcRecord& record) {
    if (record.width > kLongestSide || record.height > kLongestSide || record.width * record.height % 8 != 0) {
        return {};
    }
    const size_t size = record.width * record.height / 8;
    std::vector<uint8_t> bits(size + 1);  // with room to show a body that is too long
    if (UnpackLZ(record.body, bits) != size) {
        return {};
    }
    bits.pop_back();
    return bits;
}

CShadeMask::CShadeMask(const SmcRecord& record, const BoundingBox& floorBounds, const Placement& floor)
    : width(record.width), height(record.height), extent(floorBounds.maximum - floorBounds.minimum), floor(floor) {
    if (extent.x > 0.0f && extent.y > 0.0f) {
        bits = DecodeSmc(record);
    }
}

bool CShadeMask::IsInShade(const CVector3& worldPoint) const {
    if (!IsValid()) {
        return false;
    }
    const CVector3 point = floor.ToInner(worldPoint);
    const auto columns = static_cast<float>(width);
    const auto rows = static_cast<float>(height);
    const float u = point.x * (columns / extent.x) + static_cast<float>(width / 2);
    const float v = rows - (point.y * (rows / extent.y) + static_cast<float>(height / 2));
    if (!(u >= 0.0f && u < columns && v >= 0.0f && v < rows)) {
        return false;
    }
    const uint32_t pixel = static_cast<uint32_t>(v) * width + static_cast<uint32_t>(u);
    return (bits[pixel / 8] >> pixel % 8 & 1) == 0;
}
