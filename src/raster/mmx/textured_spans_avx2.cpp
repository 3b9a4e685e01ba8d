#include "raster/builds.h"
#include "raster/fill/filler_table.h"

namespace {

// The same source and the same pixels as in textured_spans.cpp, for processors with wider vector registers.
template <uint32_t kMode>
struct Filler {
    [[gnu::target("avx2")]] static void Fill(int32_t first, int32_t end, const EdgeRecord& start) {
        FillTextured<kMode, Build::kMmx>(first, end, start);
    }
};

}  // namespace

const std::array<SpanFiller, kProcessorTexturedRows>& MmxFillersAvx2() {
    static constexpr auto fillers = FillersOf<Filler, ProcessorTexturedModes()>();
    return fillers;
}
