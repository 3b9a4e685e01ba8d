// The one record through which rasterizer states, callers and drawing routines talk.
// Only one rasterizer state may be in use at a time, from its first binding to its last polygon.
#pragma once

#include "raster/raster_routines.h"

class CImageBase;

// The shade table of an 8-bit texture: 35 rows of 256 colours, directly before the texels in memory.
// Row 0 is unshaded, rows 3 to 34 are the 32 shade levels.
constexpr int kShadeTableColours = 35 * 256;
constexpr int kShadeTableBytes = kShadeTableColours * 2;
constexpr int kFirstShadeRow = 3;

// A polygon's corner as callers write it. The scan converter scales the fields in place, so a polygon is written anew
// for every draw.
struct RasterVertex {
    float X, Y;        // pixels
    float Z;           // 1/w: larger is nearer
    float U, V;        // 1.0 is one texture width, one texture height
    float R, G, B, A;  // 0 to 1; B alone is the shade of the shaded modes
};

// One edge of the triangle being walked, with its values on the centre line of the current row.
// Only the values that the mode needs are kept.
struct EdgeRecord {
    int32_t FirstRow, EndRow;  // inside the viewport; the end is exclusive
    float X, Z;
    float dXdy, dZdy;
    float U, V;
    float dUdy, dVdy;
    float Shade, dShadedy;
};

struct SpanRegisters {
    // Polygon: a fan around vertex 0, drawable with three vertices or more. Writers keep to the 64 that fit.
    RasterVertex VertexArray[64];
    RasterVertex* VertexEnd = VertexArray;

    // Selection
    uint32_t CurMode;
    uint32_t CurIndex;
    const char* CurName;
    ScanConverter ScanConverterPtr;
    EdgeRoutine EdgeRoutinePtr;
    SpanFiller SpanFillerPtr;
    RowsFiller RowsFillerPtr;  // may be null; counts only while SpanFillerPtr is the one that it stands for
    SpanFiller RowsFillerStandsFor;

    // Viewport; bottom and right are exclusive here
    int32_t ClipTop, ClipBottom, ClipLeft, ClipRight;

    // Destination and z image; pitches in bytes
    CImageBase* DestImage;
    uint8_t* DestPixels;
    int32_t DestPitch;
    uint8_t* DestRow;
    uint8_t* ZPixels;
    int32_t ZPitch;
    uint8_t* ZRow;
    uint32_t DestRedMask, DestGreenMask;

    // Colours, packed for the destination or the texture
    uint32_t FlatColor;
    uint32_t KeyColor;
    uint16_t BlendRed, BlendGreen, BlendBlue;  // 0 to 32; 16 leaves the source as it is

    // Texture. A texel index is ((u & TexUMask) | (v & TexVMask)) >> TexShift of 32-bit fixed-point u and v.
    uint8_t* TexPixels;
    int32_t TexWidth, TexHeight;
    int32_t TexPitch;      // texels
    int32_t TexPitchLog2;  // log2 of the pitch in bytes
    float UScale, VScale;
    uint32_t TexUMask, TexVMask;
    uint32_t TexShift;
    const uint16_t* ShadeTable;  // read by the portable build; the others find it before the texels

    // The triangle being walked: the edges of its second part (null when there is none) and, as the portable edge
    // routine leaves it, the current span
    EdgeRecord* NextStartEdge;
    EdgeRecord* NextEndEdge;
    const EdgeRecord* CurEdge;
    int32_t SpanStartX, SpanEndX;

    // Gradients per pixel, written once for each triangle
    float dZdx, dUdx, dVdx, dShadeDx;
    float dZdx32, dUdx32, dVdx32;
    int32_t ZStep, UStep, VStep, ShadeStep;

    // The three values of the shadow plane: steps per pixel and per row, values on row 0 and on the current row,
    // constant terms, and the range of the shadow image
    float ShadowRdx, ShadowSdx, ShadowTdx;
    float ShadowRdy, ShadowSdy, ShadowTdy;
    float ShadowR0, ShadowS0, ShadowT0;
    float ShadowRowR, ShadowRowS, ShadowRowT;
    float ShadowRAdd, ShadowSAdd, ShadowTAdd;
    float ShadowOffsetS, ShadowOffsetT;
    float ShadowLowS, ShadowLowT, ShadowHighS, ShadowHighT;
    int32_t ShadowThreshold;
};

extern SpanRegisters g_Raster;

inline bool IsInTexture(int32_t column, int32_t row) {
    return column >= 0 && column < g_Raster.TexWidth && row >= 0 && row < g_Raster.TexHeight;
}
