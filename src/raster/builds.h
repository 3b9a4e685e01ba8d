// What each processor build brings to the span table.
#pragma once

#include "raster/raster_routines.h"
#include "raster/span_modes.h"

struct SetupPair {
    ScanConverter scanConverter;
    EdgeRoutine edgeRoutine;
};
// Gives the set-up of a build for a mode.
using SetupChoice = SetupPair (*)(uint32_t mode);

void DrawWireframe();

// Portable build
SetupPair PortableSetup(uint32_t mode);  // the same for all
void FillFlat(int32_t first, int32_t end, const EdgeRecord& start);
void FillFlatZ32(int32_t first, int32_t end, const EdgeRecord& start);
void FillZ32(int32_t first, int32_t end, const EdgeRecord& start);
void FillZ16(int32_t first, int32_t end, const EdgeRecord& start);
void FillShadow(int32_t first, int32_t end, const EdgeRecord& start);
const std::array<SpanFiller, kPortableTexturedRows>& PortableFillers();

// Processor builds
SetupPair MmxSetup(uint32_t mode);
SetupPair Pentium2Setup(uint32_t mode);
SetupPair K63dSetup(uint32_t mode);

// MMX and Pentium II rows share their fillers. The second set draws the same three times as fast, on processors with
// AVX2.
const std::array<SpanFiller, kProcessorTexturedRows>& MmxFillers();
const std::array<SpanFiller, kProcessorTexturedRows>& MmxFillersAvx2();
// Beside the second set, for the opaque kinds with a depth test, which characters are drawn with. The others are null.
const std::array<RowsFiller, kProcessorTexturedRows>& MmxRowsFillersAvx2();
const std::array<SpanFiller, kProcessorTexturedRows>& K63dFillers();

// Depth-only and shadow rows
void FillZ32Mmx(int32_t first, int32_t end, const EdgeRecord& start);
void FillZ16Mmx(int32_t first, int32_t end, const EdgeRecord& start);
void FillZ32K63d(int32_t first, int32_t end, const EdgeRecord& start);
void FillZ16K63d(int32_t first, int32_t end, const EdgeRecord& start);
void FillShadowPentium2(int32_t first, int32_t end, const EdgeRecord& start);
void FillShadowSse(int32_t first, int32_t end, const EdgeRecord& start);
void FillShadowK63d(int32_t first, int32_t end, const EdgeRecord& start);
