// One filler for each mode of a list.
#pragma once

#include <array>
#include <utility>

#include "raster/fill/span_walk.h"

// The textured fillers of a build.
template <Build kBuild>
struct TexturedDrawer {
    template <uint32_t kMode>
    static void Fill(int32_t first, int32_t end, const EdgeRecord& start, bool perspective) {
        FillTextured<kMode, kBuild>(first, end, start, perspective);
    }
};

// Drawer::Fill<kMode> draws the pixels of a mode with and without perspective. It is a type because g++ takes routines
// that are made from local templates of two files for the same ones.
template <class Drawer, uint32_t kMode>
void FillMode(int32_t first, int32_t end, const EdgeRecord& start) {
    constexpr uint32_t kPixels = kMode & ~(kModeLinearTwin | kModePerspective | kModeZ);
    Drawer::template Fill<kPixels>(first, end, start, kMode & kModePerspective);
}

template <class Drawer, std::array kModes>
constexpr std::array<SpanFiller, kModes.size()> FillersOf() {
    return []<size_t... kRow>(std::index_sequence<kRow...>) {
        return std::array<SpanFiller, sizeof...(kRow)>{FillMode<Drawer, kModes[kRow]>...};
    }
    (std::make_index_sequence<kModes.size()>());
}
