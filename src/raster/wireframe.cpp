#include <algorithm>

#include "base/rect.h"
#include "imaging/image_ops.h"
#include "raster/arithmetic.h"
#include "raster/builds.h"
#include "raster/span_registers.h"

namespace {

constexpr uint32_t kWhite = 0xFFFFFFFF;

// Far outside any image; the line drawer can still take differences.
constexpr int32_t kFar = 1 << 24;

POINT PointOf(const RasterVertex& vertex) {
    const auto whole = [](float value) { return std::clamp(TruncateSaturating(value), -kFar, kFar); };
    return {whole(vertex.X), whole(vertex.Y)};
}

}  // namespace

// The outlines of the fan's triangles; what every mode draws that finds no row of its own.
void DrawWireframe() {
    CImageBase* image = g_Raster.DestImage;
    if (!image) {
        return;
    }
    const CRect clip(g_Raster.ClipLeft, g_Raster.ClipTop, g_Raster.ClipRight - 1, g_Raster.ClipBottom - 1);
    const POINT centre = PointOf(g_Raster.VertexArray[0]);
    for (const RasterVertex* vertex = g_Raster.VertexArray + 2; vertex < g_Raster.VertexEnd; vertex++) {
        const POINT previous = PointOf(vertex[-1]);
        const POINT current = PointOf(*vertex);
        DrawLine(*image, centre, previous, clip, kWhite);
        DrawLine(*image, previous, current, clip, kWhite);
        DrawLine(*image, current, centre, clip, kWhite);
    }
}
