// The three levels of drawing routines and the bits of a drawing mode.
#pragma once

#include <cstdint>

struct EdgeRecord;

// Draws the polygon that the vertex array holds.
using ScanConverter = void (*)();
// Walks the rows of one triangle. `start` is the left edge; the first part ends before row `partEnd`.
using EdgeRoutine = void (*)(EdgeRecord* start, EdgeRecord* end, int32_t partEnd);
// Fills the pixels first <= x < end of the current row; `start` holds the left edge's values on that row.
using SpanFiller = void (*)(int32_t first, int32_t end, const EdgeRecord& start);
// Does for the next rows between two edges what a span filler does for each, and moves the edges and the current row
// on.
using RowsFiller = void (*)(EdgeRecord& start, EdgeRecord& end, int32_t rows);

// Bits of a mode word.
constexpr uint32_t kModeFlat = 0x1;
constexpr uint32_t kModeZ = 0x2;      // z travels along the edges; with kModePerspective it is the divisor
constexpr uint32_t kModeZTest = 0x4;  // the z image is tested, and written by opaque kinds
constexpr uint32_t kModeTexture = 0x8;
constexpr uint32_t kModeDepthTexture16 = 0x10;  // the texture is a 16-bit z image
constexpr uint32_t kModeDestination = 0x20;     // a bound destination, which panorama passes alone ask for
constexpr uint32_t kModeZi32 = 0x100;           // z kinds
constexpr uint32_t kModeZi16 = 0x800;
constexpr uint32_t kModeDepthTexture32 = 0x2000;
constexpr uint32_t kModeTexture8 = 0x8000;  // 8-bit texels, coloured by the shade table
constexpr uint32_t kModeShadow = 0x10000;
constexpr uint32_t kModeWireframe = 0x40000;
constexpr uint32_t kModeShade = 0x100000;  // one interpolated shade term
constexpr uint32_t kModePerspective = 0x200000;
constexpr uint32_t kModeKey = 0x400000;  // texels equal to the key colour are not drawn
constexpr uint32_t kModeAdd = 0x2000000;
constexpr uint32_t kModeSrcSubDest = 0x4000000;
constexpr uint32_t kModeDestSubSrc = 0x8000000;
constexpr uint32_t kModeVar = 0x10000000;         // blend with the factors of SetBlendColor
constexpr uint32_t kModeLinearTwin = 0x40000000;  // the row before this one may draw small polygons

constexpr uint32_t kModeBlends = kModeAdd | kModeSrcSubDest | kModeDestSubSrc | kModeVar;
