#include "raster/builds.h"
#include "raster/fill/filler_table.h"

namespace {

// The same source and the same pixels as in textured_spans.cpp, for processors with wider vector registers.
struct Drawer {
    template <uint32_t kMode>
    [[gnu::target("avx2")]] static void Fill(int32_t first, int32_t end, const EdgeRecord& start, bool perspective) {
        FillTextured<kMode, Build::kMmx>(first, end, start, perspective);
    }
};

}  // namespace

const std::array<SpanFiller, kProcessorTexturedRows>& MmxFillersAvx2() {
    static constexpr auto fillers = FillersOf<Drawer, ProcessorTexturedModes()>();
    return fillers;
}
