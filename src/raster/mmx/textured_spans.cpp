#include "raster/builds.h"
#include "raster/fill/filler_table.h"

const std::array<SpanFiller, kProcessorTexturedRows>& MmxFillers() {
    static constexpr auto fillers = FillersOf<TexturedDrawer<Build::kMmx>, ProcessorTexturedModes()>();
    return fillers;
}
