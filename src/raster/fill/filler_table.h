// One filler for each mode of a list.
#pragma once

#include <array>
#include <utility>

#include "raster/fill/span_walk.h"

// Filler<mode>::Fill is the routine.
template <template <uint32_t> class Filler, std::array kModes>
constexpr std::array<SpanFiller, kModes.size()> FillersOf() {
    return []<size_t... kRow>(std::index_sequence<kRow...>) {
        return std::array<SpanFiller, sizeof...(kRow)>{Filler<kModes[kRow] & ~kModeLinearTwin>::Fill...};
    }
    (std::make_index_sequence<kModes.size()>());
}
