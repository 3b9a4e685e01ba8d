#include <algorithm>

#include "panorama/occlusion_forms.h"

namespace {

void Farthest(const CImageBase& face, uint16_t* cells, int32_t size) {
    for (int32_t y = 0; y < size; ++y) {
        const int32_t endRow = (y + 1) * face.height / size;
        for (int32_t x = 0; x < size; ++x) {
            const int32_t firstColumn = x * face.width / size;
            const int32_t endColumn = (x + 1) * face.width / size;
            uint32_t farthest = UINT32_MAX;
            for (int32_t row = y * face.height / size; row < endRow; ++row) {
                const auto* depths = face.RowAs<uint32_t>(row);
                for (int32_t column = firstColumn; column < endColumn; ++column) {
                    farthest = std::min(farthest, depths[column]);
                }
            }
            *cells++ = static_cast<uint16_t>(farthest >> 16);
        }
    }
}

void FirstLevel(const uint16_t* cells, uint32_t* texels, int32_t size) {
    for (int32_t y = 0; y < size; y += 2, cells += 2 * size) {
        for (int32_t x = 0; x < size; x += 2) {
            const auto [farthest, nearest] =
                std::minmax({cells[x], cells[x + 1], cells[x + size], cells[x + size + 1]});
            *texels++ = OcclusionTexel(nearest, farthest);
        }
    }
}

void NextLevel(const uint32_t* below, uint32_t* texels, int32_t size) {
    for (int32_t y = 0; y < size; y += 2, below += 2 * size) {
        for (int32_t x = 0; x < size; x += 2) {
            const uint32_t block[] = {below[x], below[x + 1], below[x + size], below[x + size + 1]};
            uint16_t nearest = 0;
            uint16_t farthest = UINT16_MAX;
            for (const uint32_t texel : block) {
                nearest = std::max(nearest, NearestOf(texel));
                farthest = std::min(farthest, FarthestOf(texel));
            }
            *texels++ = OcclusionTexel(nearest, farthest);
        }
    }
}

const uint32_t* FindFarther(const uint32_t* row, TexelSpan span, uint16_t depth) {
    const uint32_t* const end = row + span.last + 1;
    const uint32_t* const found =
        std::find_if(row + span.first, end, [depth](uint32_t texel) { return FarthestOf(texel) <= depth; });
    return found == end ? nullptr : found;
}

}  // namespace

const OcclusionForm kPlainOcclusion = {Farthest, FirstLevel, NextLevel, FindFarther};
