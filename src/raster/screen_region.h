#pragma once

#include "imaging/region_mask.h"
#include "raster/viewport_rect.h"

// A point of the screen in pixels.
struct ScreenPoint {
    int32_t x, y;
};

// The part of the screen that rectangles and polygons cover, in cells of a power of two of pixels.
// Expensive work (panorama depth, shadows) is limited to it.
class CScreenRegion : public RegionMask {
public:
    // Forgets everything and sizes the region for an image of width x height pixels.
    void Resize(uint32_t width, uint32_t height);
    // Costs only the rows that were touched.
    void Clear();
    // The rectangle must lie inside the region.
    void AddRect(const ViewportRect& rect);
    // A polygon of n points, which may reach far outside. One that is not monotone in y is added as its fan.
    void AddPolygon(const ScreenPoint* points, uint32_t n);

    int32_t RightX = INT_MIN;  // largest and smallest column touched
    int32_t LeftX = INT_MAX;
    int32_t LastColumn = -1;
    bool Dirty = false;  // something was added since the last clear

private:
    void AddMonotone(const ScreenPoint* points, uint32_t n, uint32_t top);
    void MarkRow(int32_t row, double a, double b);
    void EmptyBounds();
};
