#include "panorama/occlusion_map.h"

#include <algorithm>
#include <bit>

#include "base/cpu_info.h"
#include "panorama/occlusion_forms.h"
#include "raster/arithmetic.h"

namespace {

constexpr float kDepthUnits = 32768.0f;

const OcclusionForm& Form() {
    return g_CpuFeatures & kCpuSse2 ? kVectorOcclusion : kPlainOcclusion;
}

// Float depths are rare: panoramas are loaded into the depth format of the scene.
void FarthestOfFloats(const CImageBase& face, uint16_t* cells, int32_t size) {
    for (int32_t cell = 0; cell < size * size; ++cell) {
        const int32_t x = cell % size;
        const int32_t y = cell / size;
        float farthest = 1.0f;
        for (int32_t row = y * face.height / size; row < (y + 1) * face.height / size; ++row) {
            const auto* depths = face.RowAs<float>(row);
            farthest = std::min(
                farthest, *std::min_element(depths + x * face.width / size, depths + (x + 1) * face.width / size));
        }
        cells[cell] = static_cast<uint16_t>(std::max(farthest, 0.0f) * kDepthUnits);
    }
}

}  // namespace

void COcclusionMap::Init(uint32_t newSize) {
    size = newSize;
    const int cells = static_cast<int>(size);
    const int levelCount = std::countr_zero(size);
    map.Create(cells, cells, CPixelFormat().SetFromCode(kFormatZ16));
    pyramid.Create(cells / 2, cells / 2, CPixelFormat().SetFromCode(kFormatA8R8G8B8), 0, levelCount);
    auto* texels = reinterpret_cast<uint32_t*>(pyramid.pixels);
    for (int level = 1; level <= levelCount; ++level) {
        const uint32_t width = size >> level;
        levels[level] = {texels, width};
        texels += width * width;
    }
}

void COcclusionMap::SetScale(float faceWidth, float faceHeight) {
    scaleX = static_cast<float>(size) / faceWidth;
    scaleY = static_cast<float>(size) / faceHeight;
}

void COcclusionMap::Build(CImageBase& mapImage, CImageBase& faceDepths) {
    const int sourceFormat = faceDepths.format.GetCode();
    if (mapImage.format.GetCode() != kFormatZ16 || (sourceFormat != kFormatD32 && sourceFormat != kFormatZ32)) {
        return;
    }
    const CImageLock mapLock(mapImage, kImageWrite);
    const CImageLock depthLock(faceDepths, kImageRead);
    auto* cells = mapImage.RowAs<uint16_t>(0);
    (sourceFormat == kFormatD32 ? FarthestOfFloats : Form().farthest)(faceDepths, cells, mapImage.width);
}

void COcclusionMap::BuildLevel() {
    Form().firstLevel(map.RowAs<uint16_t>(0), levels[1].texels, static_cast<int32_t>(size));
    for (size_t level = 1; levels[level].width > 1; ++level) {
        Form().nextLevel(levels[level].texels, levels[level + 1].texels, static_cast<int32_t>(levels[level].width));
    }
}

bool COcclusionMap::IsVisible(float left, float top, float right, float bottom, float depth) const {
    // What comes nearer than 1 is still before all decor.
    const auto wanted = static_cast<uint16_t>(std::clamp(TruncateSaturating(depth * kDepthUnits), 0, UINT16_MAX));
    const int32_t lastCell = static_cast<int32_t>(size) - 1;
    const auto cellAt = [lastCell](float place) { return std::clamp(TruncateSaturating(place), 0, lastCell); };
    const TexelSpan columns = {cellAt(left * scaleX), cellAt(right * scaleX)};
    const TexelSpan rows = {cellAt(top * scaleY), cellAt(bottom * scaleY)};

    // The level at which the rectangle lies in one texel.
    const auto differing = static_cast<uint32_t>((columns.first ^ columns.last) | (rows.first ^ rows.last));
    const int coarsest = std::bit_width(differing);
    if (coarsest == 0) {
        return map.RowAs<uint16_t>(rows.first)[columns.first] <= wanted;
    }
    const auto findFarther = Form().findFarther;
    for (int shift = coarsest; shift > 0; --shift) {
        const Level& level = levels[shift];
        const uint32_t* found = nullptr;
        for (int32_t row = rows.first >> shift; row <= rows.last >> shift && !found; ++row) {
            found = findFarther(level.texels + static_cast<size_t>(row) * level.width,
                                {columns.first >> shift, columns.last >> shift}, wanted);
        }
        if (!found) {
            return false;
        }
        if (NearestOf(*found) <= wanted) {
            return true;
        }
    }
    return true;
}
