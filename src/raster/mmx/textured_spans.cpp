#include <utility>

#include "raster/builds.h"
#include "raster/fill/span_walk.h"

namespace {

constexpr auto kModes = ProcessorTexturedModes();

template <uint32_t kMode>
void Fill(int32_t first, int32_t end, const EdgeRecord& start) {
    FillTextured<kMode, Build::kMmx>(first, end, start);
}

template <size_t... kRow>
constexpr std::array<SpanFiller, sizeof...(kRow)> Fillers(std::index_sequence<kRow...>) {
    return {Fill<kModes[kRow] & ~kModeLinearTwin>...};
}

}  // namespace

const std::array<SpanFiller, kProcessorTexturedRows>& MmxFillers() {
    static constexpr auto fillers = Fillers(std::make_index_sequence<kProcessorTexturedRows>());
    return fillers;
}
