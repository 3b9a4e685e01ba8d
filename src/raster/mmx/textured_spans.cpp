#include "raster/builds.h"
#include "raster/fill/filler_table.h"

namespace {

struct Drawer {
    template <uint32_t kMode>
    static void Fill(int32_t first, int32_t end, const EdgeRecord& start, bool perspective) {
        FillTextured<kMode, Build::kMmx>(first, end, start, perspective);
    }
};

}  // namespace

const std::array<SpanFiller, kProcessorTexturedRows>& MmxFillers() {
    static constexpr auto fillers = FillersOf<Drawer, ProcessorTexturedModes()>();
    return fillers;
}
