#include "raster/builds.h"
#include "raster/fill/filler_table.h"

const std::array<SpanFiller, kProcessorTexturedRows>& K63dFillers() {
    static constexpr auto fillers = FillersOf<TexturedDrawer<Build::kK63d>, ProcessorTexturedModes()>();
    return fillers;
}
