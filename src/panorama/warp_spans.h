// The routines that fill the rows of a panorama pass, and what they need beyond the rasterizer's registers.
#pragma once

#include "raster/raster_routines.h"

class CScreenRegion;

constexpr float kCubeDistance = 10;  // of the faces from the eye

struct WarpRegisters {
    // 16-bit z images hold 65536 times the camera's own depth, A - B/z.
    float DepthA, DepthB;

    const CScreenRegion* Region;
    EdgeRoutine WholeRows;  // the edge routine that WalkMarkedCells goes by
};
extern WarpRegisters g_Warp;

enum class WarpFill {
    kColour,    // the texel that a pixel falls into
    kFiltered,  // the four texels around it, each by its share
    kDepth32,
    kDepth16,
    kDepthCopy  // the face's depths, not the view's
};

// All of them write every pixel of the span; depths are not compared.
SpanFiller WarpFillerFor(WarpFill fill, bool portable);

// Draws only the pixels in marked cells of the region.
void WalkMarkedCells(EdgeRecord* start, EdgeRecord* end, int32_t partEnd);
