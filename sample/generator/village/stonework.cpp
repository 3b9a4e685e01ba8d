#include "sample/generator/village/stonework.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"

namespace {

float Carving(float x, float y) {
    constexpr Point2 kMedal{0.0f, 3.52f};
    constexpr float kRadius = 0.53f;
    const Point2 p{x, y};
    const float fromMedal = Length(p - kMedal);
    if (fromMedal < kRadius + 0.13f) {
        const float ring = std::abs(fromMedal - kRadius - 0.06f);
        return std::max(Smooth(0.035f, 0.012f, ring), Triskele(p - kMedal, kRadius));
    }
    const float panel = BoxDistance(p, {0.0f, 1.72f}, {0.40f, 1.02f}, 0.06f);
    if (panel < 0.0f) {
        return (1.0f - Braid({p.x, p.y + 0.1f}, 0.72f, 1.02f)) * Smooth(0.0f, -0.03f, panel);
    }
    return Smooth(0.03f, 0.010f, std::abs(panel - 0.06f));
}

}  // namespace

// From a picture of it, which is made once.
float CarvingAt(float x, float y) {
    constexpr int kDots = 160;  // for each metre
    static const CField field =
        MakeField(2 * kDots, 5 * kDots, [](float x, float y) { return Carving(x / kDots - 1.0f, y / kDots); });
    return field.Between((x + 1.0f) * kDots, y * kDots);
}

float Masonry(float x, float y, float rowHeight) {
    const float row = std::floor(y / rowHeight);
    const float length = rowHeight * 2.1f;
    const float along = x / length + 0.5f * row + CellNoise(row, 0);
    const float cell = std::floor(along);
    const float seam = std::min((0.5f - std::abs(along - cell - 0.5f)) * length,
                                (0.5f - std::abs(y / rowHeight - row - 0.5f)) * rowHeight);
    const float shade = CellNoise(cell, row, 5);
    return (0.72f + 0.5f * shade) * (0.55f + 0.45f * Smooth(0.0f, 0.045f, seam));
}
