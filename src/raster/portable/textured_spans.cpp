#include "raster/builds.h"
#include "raster/fill/filler_table.h"

const std::array<SpanFiller, kPortableTexturedRows>& PortableFillers() {
    static constexpr auto fillers = FillersOf<TexturedDrawer<Build::kPortable>, PortableTexturedModes()>();
    return fillers;
}
