// The table that decides how every polygon is drawn: one row for each drawing mode, family of destinations and
// processor build.
#pragma once

#include <span>

#include "raster/raster_routines.h"

// Bits of a row's format. A row serves a RowIndex when its format has all bits of the index.
constexpr uint32_t kProcessorPortable = 0x01;
constexpr uint32_t kProcessorFpu = 0x02;
constexpr uint32_t kProcessorMmx = 0x04;
constexpr uint32_t kProcessorPentium2 = 0x08;
constexpr uint32_t kProcessorK63d = 0x10;
constexpr uint32_t kProcessorSse = 0x20;

constexpr uint32_t kPixelClass8 = 0x100;
constexpr uint32_t kPixelClass555 = 0x200;
constexpr uint32_t kPixelClass565 = 0x400;
constexpr uint32_t kPixelClass24 = 0x800;
constexpr uint32_t kPixelClass32 = 0x1000;
constexpr uint32_t kPixelClassOther16 = 0x2000;  // served by the shadow rows alone

struct SpanTableRow {
    uint32_t format;
    uint32_t mode;
    ScanConverter scanConverter;
    EdgeRoutine edgeRoutine;
    SpanFiller spanFiller;
    const char* name;                 // a label; no routine reads it
    RowsFiller rowsFiller = nullptr;  // a quicker way to the span filler's pixels

    bool Serves(uint32_t index) const { return (format & index) == index; }
};

// Row 0 draws outlines. Every row with kModeLinearTwin directly follows the linear row of the same kind.
std::span<const SpanTableRow> SpanTable();
