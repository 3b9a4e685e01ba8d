#include "raster/builds.h"
#include "raster/fill/filler_table.h"

namespace {

template <uint32_t kMode>
struct Filler {
    static void Fill(int32_t first, int32_t end, const EdgeRecord& start) {
        FillTextured<kMode, Build::kMmx>(first, end, start);
    }
};

}  // namespace

const std::array<SpanFiller, kProcessorTexturedRows>& MmxFillers() {
    static constexpr auto fillers = FillersOf<Filler, ProcessorTexturedModes()>();
    return fillers;
}
